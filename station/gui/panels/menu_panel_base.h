#pragma once

#include <map>
#include <set>

#include "framework/app_module.h"
#include "station/game/keys/attendant_key.h"
#include "station/gui/messages/message_box.h"
#include "station/gui/panels/panel_base.h"
#include "station/gui/widgets/second_press.h"

constexpr char NOT_AVAILABLE[] = "N/A";  // stands for a value that could not be read

// Every screen of the attendant and the operator. It has a message box of its own, is offered the devices'
// events before all others, and closes with the whole attendant menu.
class TMenuPanelBase : public TPanelBase, public brix2::TAppModule {
public:
    TMenuPanelBase(gcn::Container* parent, int x, int y, int width, int height);
    ~TMenuPanelBase() override;

    void ShowMessage(const std::string& title, const std::string& text, const std::string& text2, int ms);
    void ShowError(const std::string& whatFailed);
    void ShowDatabaseError();
    void ShowPleaseWait();  // for the frame before a query
    void HideMessage();
    bool IsMessageUnread() const { return pMessageBox->IsUntilHidden(); }
    // A panel that opens over its menu shows its messages there. The menu has to outlive it.
    void ShareMessageBoxOf(const TMenuPanelBase& menu);
    virtual void Exit();  // closes all menu panels
    int Hide() override;
    void HidePanelsInside();
    // Of the open panels inside this one the one in front, however deep it lies; else this one.
    TMenuPanelBase* FrontPanel();

    // The cabinet's keys know nothing of the screen, so an event reaches action() only while a button with
    // its id is visible and enabled. The source of a key is the panel itself. A button that asks first asks a
    // key, too.
    void Receive(const std::string& eventId, gcn::Widget* source) final;
    void logic() override;  // UpdateButtons(), then the children's

    // With the click of the menus.
    using TPanelBase::AddButton;
    using TPanelBase::AddComfirmButton;
    TStyleButton2* AddButton(const std::string& id, const std::string& caption, int x, int y, int width,
                             int height, const TPanelButtonImages* images, const std::string& line2,
                             const gcn::Color& color) override;
    TStyleComfirmButton2* AddComfirmButton(const std::string& id, const std::string& caption, int x, int y,
                                           int width, int height, const TPanelButtonImages* images,
                                           const std::string& line2, const gcn::Color& color) override;

    int Ioctl(unsigned code, intptr_t data) override;  // SDL events, as any module gets them
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }

    // The menu may stay open when the key is taken out. This panel and those inside it can then only be left.
    bool NeedsKey = false;

protected:
    static constexpr uint32_t ONE_FRAME_MS = 30;  // after ShowPleaseWait(), so that it is to be seen

    static bool KeyHolds(EKeyRight right);  // the key in the reader

    // Shows and enables the buttons by the key's rights and the devices. Called in every frame and before
    // every event, so it has to be cheap.
    virtual void UpdateButtons() {}
    void AddSecondId(const std::string& secondId, const std::string& buttonId);  // arrives as the button's id
    void AddKeyWithoutButton(const std::string& eventId);                        // always arrives
    // The buttons of a keypad, and the cabinet's keys that no button answers, end in Type() and never in
    // action().
    void AddTypingButton(const gcn::Widget* button) { typingButtons.insert(button); }
    virtual void Type(const std::string& /*eventId*/) {}

    // Opens a panel that reads the database, once "Please wait..." is on the screen, unless this one has
    // closed.
    void ShowSoon(TPanelBase* panel, const char* taskName);

    TMessageBox* pMessageBox;
    TSecondPress secondPress;  // closing the panel disarms it

private:
    gcn::Widget* ButtonFor(const std::string& eventId, const TStyleContainer& container) const;
    bool LacksKey() const;
    void Act(const std::string& eventId, gcn::Widget* source);
    void ShowAwaitedPanel();

    std::map<std::string, std::string> secondIds;
    std::set<std::string> keysWithoutButton;
    std::set<const gcn::Widget*> typingButtons;
    TPanelBase* awaitedPanel = nullptr;
};
