#pragma once

#include <vector>

#include "station/gui/panels/setup_base.h"

class TKeyProperties;

// The ten slots for the attendants' keys. Keys are changed in the reader while it is open, so nothing but its
// own Exit closes the menus then, or that nobody is there. Made for 820 x 710.
class TKeyProgramm : public TSetupBase {
public:
    TKeyProgramm(gcn::Container* parent, int x, int y, int width, int height);

    static bool HoldsMenuOpen();

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int Show() override;  // -1 without the right to it
    int OnShow() override;
    int AfterShow() override;
    int OnHide() override;

private:
    struct TSlot {
        TStyleRadioButton* selector;
        TStyleButton2* edit;
        TStyleButton2* program;
        TKeyProperties* editor;
    };

    TSlot AddSlot(int number);
    void UpdateButtons() override;
    void Select(int number);
    void ShowKey(const std::string& code, const std::string& name, bool isNewKey);

    void GiveWay();
    bool LacksMasterKey() const;
    bool MustStayOpen() const;
    void Program();
    void Delete();
    void DeleteAll();
    void Leave();

    const bool AllowNoMasterKey;
    std::vector<TSlot> slots;
    int selected = 1;
    std::string nameShownFor;  // what is typed stays until the field has another key to show
    TStyleLabel* lblKeyCode;
    TDBEdit* edtKeyName;
    TStyleLabel* lblNoKey;
    TStyleButton2* btnDelete;
    TStyleButton2* btnDeleteAll;
};
