#pragma once

#include <memory>
#include <string>
#include <vector>

#include "station/data/addresses.h"
#include "station/gui/editors/db_button.h"
#include "station/gui/editors/db_edit.h"
#include "station/gui/editors/param_slide_value.h"
#include "station/gui/input/keypad_typing.h"
#include "station/gui/panels/menu_panel_base.h"

class TDBParam;

// Whose parameters were saved, and so what has to be restarted.
enum TSavedFor : int { SAVED_FOR_STATION = 1, SAVED_FOR_WHEEL = 2, SAVED_FOR_MASTER = 4 };

enum TSaveResult : int { SAVE_DONE = 0, SAVE_NOTHING_CHANGED = 1, SAVE_FAILED = -1, SAVE_REFUSED = -2 };

// A panel of parameters: a row binds one parameter of an owner's address to a widget, and everything else is
// done here. Reading, saving and deleting each happen whole or not at all.
class TSetupBase : public TMenuPanelBase {
public:
    // Made for 820 x 710. The keypad types letters by repeated presses.
    TSetupBase(gcn::Container* parent, int x, int y, int width, int height, bool keypad);

    // The caption stands in the 150 pixels from x on, the widget of the given size behind it.
    TParamSlideValue* AddValueSelect(const std::string& caption, const std::string& name,
                                     const std::string& owner, int x, int y, int width, int height,
                                     bool vertical, bool textMode);
    int AddValue2ValueSelect(TParamSlideValue* selector, const std::string& caption, const std::string& value,
                             int64_t number);
    TDBButton* AddCheckBox(const std::string& caption, const std::string& name, const std::string& owner,
                           int x, int y, int width, int height);
    // Here (x, y) is the field's place, and the caption stands to its left.
    TDBEdit* AddTextEdit(const std::string& caption, const std::string& name, const std::string& owner, int x,
                         int y, int width, int height, bool textField);

    int SetCaption(const std::string& text);
    int SetNavVisible(bool visible);

    int Show() override;
    void action(const std::string& eventId, gcn::Widget* widget) override;

    // A text refuses to save; it is shown to the operator.
    virtual std::string BeforeSaveData(const std::string& /*address*/) { return ""; }
    // Writes what the panel has beside its rows, with DBPilot; below 0 nothing at all is saved.
    virtual int AfterSaveData(const std::string& /*address*/) { return 0; }
    // What may happen only once the values are safe. A text tells the operator what of it failed.
    virtual std::string AfterCommitData() { return ""; }
    virtual void AfterRefreshData() {}

    // A TSaveResult, of which the operator has been told. Nothing is saved while the last reading has failed.
    virtual int Save();
    virtual int SaveForAll();  // as the value of every station that has none of its own
    virtual int Refresh();
    // Deletes what the station and the master have of their own, and shows nothing new.
    virtual int Defaults();

protected:
    // A parameter that is read and saved with the rows, and has no widget.
    std::shared_ptr<TDBParam> Bind(const std::string& name, const std::string& owner);
    // For AfterSaveData, when it isn't the database that has failed: return FailSave("what").
    int FailSave(const std::string& what);

    void Type(const std::string& eventId) override;  // into the focused field

    TStyleLabel* pCaptionLabel;
    TStyleLabel* pInfoLabel;
    TStyleButton2* pBtnSave;  // while it is hidden nothing saves
    TStyleButton2* pBtnExit;
    TStyleButton2* pBtnOdd;
    TStyleButton2* pBtnEven;
    TStyleButton2* pBtnBlack;
    TStyleButton2* pBtnRed;
    TStyleButton2* pBtnTextMode = nullptr;  // only with a keypad
    bool NoRefreshOnShow = false;
    int ExtraSaveFlags = 0;                         // TSavedFor that every save counts in
    std::vector<std::shared_ptr<TDBParam>> Params;  // one to a row

private:
    template <class Row>
    Row* Listen(Row* row);
    template <class Row>
    void AddRowCaption(Row* row, const std::string& caption, int x, int y, int height, bool longFirstLine);
    TStyleLabel* AddLine(const std::string& text, int right, int y);
    int SaveChanges(const std::string& address, bool forAll);
    int WriteChanges(const std::string& address, bool forAll);
    std::string Refusal(const std::string& address);

    TKeypadTyping typing;
    std::vector<std::pair<std::string, const TDBEdit*>> textFields;  // by their captions
    std::string saveFailure;
    bool hasRefreshFailed = false;
};
