#include "station/menus/keys/pin_dialog.h"

#include "framework/action_names.h"
#include "framework/app_gui_module.h"
#include "framework/application.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/keys/key_programm.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr int TRIES = 3;

std::string EventOf(char digit) {
    return std::string("btn") + digit;
}

}  // namespace

TPinDialog::TPinDialog(gcn::Container* parent, int x, int y, int width, int height)
    : TPinDialogBase(parent, x, y, width, height) {
    AddTitle(*this, "Please Enter PIN");
    lblPinStars = AddText(*this, "", {25, 70, 253, 20}, gcn::Graphics::CENTER);
    AddDigitButtons(*this, {100, 61});
    AddButton("btnClear", "<-", 25, 361, 80, 54, pPanelButtons, "[ CLR ]", WHITE);
    AddButton("btnRepeat", LanguageText(609, "OK"), 200, 361, 80, 54, pPanelButtons, "[ RPT ]", WHITE)
        ->sound = SOUND_VALIDATE;
}

void TPinDialog::ShowAndAuthenitcate(const std::string& pin, const std::string& rights) {
    // That menu would stay open behind the dialog, and neither could be touched.
    if (TKeyProgramm::HoldsMenuOpen())
        return pApp->WriteLog(OPERATOR_WARNING, "No PIN was asked for: keys are being programmed."), void();
    ExpectedPin = pin;
    AccessRights = rights;
    Show();
}

int TPinDialog::OnShow() {
    pApp->GenerateAction(Action::HideAdminMenu);
    if (auto* help = pApp->FindModule<brix2::TAppGuiModule>("Help1")) help->Hide();  // it covers everything
    FailedTries = 0;
    lblPinStars->setCaption("");
    return 0;
}

int TPinDialog::OnHide() {
    ExpectedPin.clear();
    AccessRights.clear();
    EnteredPin.clear();
    return 0;
}

void TPinDialog::logic() {
    if (!isVisible()) return;
    // A menu that was opened over it has taken the cabinet's keys along.
    if (!pAttendantMenu || !pAttendantMenu->IsAttendantMenuOpened()) requestFocus();
    logicChildren();
}

void TPinDialog::action(const std::string& eventId, gcn::Widget*) {
    if (!isVisible()) return;
    if (eventId == "btnRepeat" && !EnteredPin.empty()) return Check();
    for (char digit = '0'; digit <= '9'; ++digit)
        if (eventId == EventOf(digit)) EnteredPin += digit;
    if (eventId == "btnClear" && !EnteredPin.empty()) EnteredPin.pop_back();
    lblPinStars->setCaption(std::string(EnteredPin.size(), '*'));
}

void TPinDialog::Check() {
    if (EnteredPin == ExpectedPin) {
        pAdminKeySystem->KeyIn("ONEUSE_PERMIT" + AccessRights);
        Hide();
    } else if (++FailedTries >= TRIES) {
        Hide();
    } else {
        EnteredPin.clear();
        lblPinStars->setCaption("Invalid PIN, Please try again.");
    }
}
