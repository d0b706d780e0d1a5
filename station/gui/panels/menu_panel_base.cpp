#include "station/gui/panels/menu_panel_base.h"

#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/messages/message_font.h"

using brix2::pApp;

namespace {

constexpr char CLICK[] = "menu_select.wav";
constexpr int ERROR_MS = 4000;
constexpr int PLEASE_WAIT_MS = 100;

bool Answers(const gcn::Widget* widget, const std::string& eventId) {
    if (const auto* button = dynamic_cast<const TStyleButton2*>(widget)) return button->Answers(eventId);
    if (const auto* choice = dynamic_cast<const TStyleRadioButton*>(widget)) return choice->Answers(eventId);
    return false;
}

gcn::Rectangle MessagePlace(int panelWidth, int panelHeight) {
    if (pApp->GetParam("ScreenW")->AsInteger() == 1280)
        return {panelWidth / 2 - 362, panelHeight / 2 - 49, 724, 98};
    return {panelWidth / 2 - 250, panelHeight / 2 - 50, 499, 100};
}

}  // namespace

TMenuPanelBase::TMenuPanelBase(gcn::Container* parent, int x, int y, int width, int height)
    : TPanelBase(parent, x, y, width, height) {
    const gcn::Rectangle place = MessagePlace(width, height);
    pMessageBox =
        new TMessageBox(this, place.x, place.y, place.width, place.height, 1, 5,
                        LoadPicture("MsgPanel.png", place.width, place.height), MessageFont(), 10, 5);
    pApp->AddActionListener(Action::HideAdminMenu, this, &TMenuPanelBase::Hide);
    pApp->AddEventListener(this, true);
}

TMenuPanelBase::~TMenuPanelBase() {
    pApp->RemoveEventListener(this);
}

void TMenuPanelBase::ShowMessage(const std::string& title, const std::string& text, const std::string& text2,
                                 int ms) {
    pMessageBox->ShowMessage(title, text, text2, ms);
}

void TMenuPanelBase::ShowError(const std::string& whatFailed) {
    ShowMessage("ERROR", "", whatFailed, ERROR_MS);
}

void TMenuPanelBase::ShowDatabaseError() {
    ShowError(LanguageText(52, "Database error"));
}

void TMenuPanelBase::ShowPleaseWait() {
    ShowMessage("", LanguageText(787, "Please wait..."), "", PLEASE_WAIT_MS);
}

void TMenuPanelBase::HideMessage() {
    pMessageBox->HideMessage();
}

void TMenuPanelBase::ShareMessageBoxOf(const TMenuPanelBase& menu) {
    if (pMessageBox == menu.pMessageBox) return;
    delete pMessageBox;
    pMessageBox = menu.pMessageBox;
}

void TMenuPanelBase::Exit() {
    pApp->GenerateAction(Action::HideAdminMenu);
}

int TMenuPanelBase::Hide() {
    secondPress.Disarm();
    awaitedPanel = nullptr;
    return TPanelBase::Hide();
}

void TMenuPanelBase::HidePanelsInside() {
    awaitedPanel = nullptr;
    for (gcn::Widget* child : std::list(Children())) {
        auto* panel = dynamic_cast<TMenuPanelBase*>(child);
        if (!panel) continue;
        panel->HidePanelsInside();
        panel->Hide();
    }
}

TMenuPanelBase* TMenuPanelBase::FrontPanel() {
    for (auto child = Children().rbegin(); child != Children().rend(); ++child) {
        auto* panel = dynamic_cast<TMenuPanelBase*>(*child);
        if (panel && panel->isVisible()) return panel->FrontPanel();
    }
    return this;
}

void TMenuPanelBase::ShowSoon(TPanelBase* panel, const char* taskName) {
    awaitedPanel = panel;
    pApp->RunOnceAfter(ONE_FRAME_MS, this, &TMenuPanelBase::ShowAwaitedPanel, taskName);
    ShowPleaseWait();
}

void TMenuPanelBase::ShowAwaitedPanel() {
    TPanelBase* const panel = std::exchange(awaitedPanel, nullptr);
    if (panel && isVisible()) panel->Show();
}

bool TMenuPanelBase::KeyHolds(EKeyRight right) {
    return pAdminKeySystem && pAdminKeySystem->KeyHasPermissionFor(right, 0);
}

void TMenuPanelBase::AddSecondId(const std::string& secondId, const std::string& buttonId) {
    secondIds[secondId] = buttonId;
}

void TMenuPanelBase::AddKeyWithoutButton(const std::string& eventId) {
    keysWithoutButton.insert(eventId);
}

// The buttons of a panel inside this one are that panel's.
gcn::Widget* TMenuPanelBase::ButtonFor(const std::string& eventId, const TStyleContainer& container) const {
    for (gcn::Widget* child : container.Children()) {
        if (Answers(child, eventId) && typingButtons.count(child) == 0) return child;
        const auto* group = dynamic_cast<const TStyleContainer*>(child);
        if (!group || dynamic_cast<const TMenuPanelBase*>(group)) continue;
        if (gcn::Widget* button = ButtonFor(eventId, *group)) return button;
    }
    return nullptr;
}

bool TMenuPanelBase::LacksKey() const {
    if (NeedsKey) return !pAdminKeySystem->IsKeyAuthenticatedAtTheMoment();
    const auto* outer = dynamic_cast<const TMenuPanelBase*>(getParent());
    return outer && outer->LacksKey();
}

void TMenuPanelBase::Act(const std::string& eventId, gcn::Widget* source) {
    if (eventId != "btnClear" && LacksKey()) return ShowError("-No key present-");
    if (secondPress.IsAnswerRepeated(eventId)) return;
    action(eventId, source);
    secondPress.HasActed();
}

void TMenuPanelBase::Receive(const std::string& eventId, gcn::Widget* source) {
    if (!isVisible() || eventId == DISABLED_EVENT_ID) return;
    UpdateButtons();  // the key may be another one than in the last frame
    if (source && source != this) {
        const bool isDisabled = !source->isEnabled() || source->getActionEventId() == DISABLED_EVENT_ID;
        if (!source->isVisible() || isDisabled) return;
        return typingButtons.count(source) != 0 ? Type(eventId) : Act(eventId, source);
    }
    if (TMenuPanelBase* front = FrontPanel(); front != this) {  // a touch beside it has moved the focus here
        front->TakeFocus();
        return front->Receive(eventId, front);
    }
    const auto second = secondIds.find(eventId);
    const std::string& id = second == secondIds.end() ? eventId : second->second;
    gcn::Widget* const button = ButtonFor(id, *this);
    if (auto* asking = dynamic_cast<TStyleComfirmButton2*>(button)) return asking->Press();
    if (button || keysWithoutButton.count(id) != 0) return Act(id, this);
    Type(eventId);
}

void TMenuPanelBase::logic() {
    if (!isVisible()) return;
    UpdateButtons();
    logicChildren();
}

TStyleButton2* TMenuPanelBase::AddButton(const std::string& id, const std::string& caption, int x, int y,
                                         int width, int height, const TPanelButtonImages* images,
                                         const std::string& line2, const gcn::Color& color) {
    TStyleButton2* button = TPanelBase::AddButton(id, caption, x, y, width, height, images, line2, color);
    button->sound = CLICK;
    return button;
}

TStyleComfirmButton2* TMenuPanelBase::AddComfirmButton(const std::string& id, const std::string& caption,
                                                       int x, int y, int width, int height,
                                                       const TPanelButtonImages* images,
                                                       const std::string& line2, const gcn::Color& color) {
    TStyleComfirmButton2* button =
        TPanelBase::AddComfirmButton(id, caption, x, y, width, height, images, line2, color);
    button->sound = CLICK;
    return button;
}

int TMenuPanelBase::Ioctl(unsigned, intptr_t) {
    return 0;
}
