#include "station/gui/menu_panel_base.h"

#include "framework/application.h"
#include "station/gui/message_font.h"

using brix2::pApp;

namespace {

constexpr char CLICK[] = "menu_select.wav";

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
    pApp->AddActionListener("HideAdminMenu", this, &TMenuPanelBase::Hide);
    pApp->AddEventListener(this, true);
}

TMenuPanelBase::~TMenuPanelBase() {
    pApp->RemoveEventListener(this);
}

void TMenuPanelBase::ShowMessage(const std::string& title, const std::string& text, const std::string& text2,
                                 int ms) {
    pMessageBox->ShowMessage(title, text, text2, ms);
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
    pApp->GenerateAction("HideAdminMenu");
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
