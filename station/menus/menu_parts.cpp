#include "station/menus/menu_parts.h"

#include <ctime>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/client/whclientdrv.h"
#include "station/game/application/roulette_client.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/attendant_windows.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/system_gui.h"
#include "station/screen/bottom_panel.h"

namespace {

constexpr int BUTTON_HEIGHT = 54;
constexpr int ON_PLAYERS_SCREEN_MS = 60000;
constexpr char FOR_THE_ATTENDANT[] = "For the attendant:";

TStyleButton2* Add(TMenuPanelBase& panel, const TMenuButton& button, int width,
                   const TPanelButtonImages* images) {
    const std::string caption =
        button.textId != 0 ? LanguageText(button.textId, button.caption) : button.caption;
    TStyleButton2* added = panel.AddButton(button.eventId, caption, button.x, button.y, width, BUTTON_HEIGHT,
                                           images, button.key, WHITE);
    added->sound = button.sound;
    return added;
}

// The menu isn't a place for its panels' messages: the next touch there would wipe them. Its own come one by
// one, each at the touch that hides the last.
bool IsPanelFree(TMenuPanelBase& panel) {
    if (!pAttendantMenu) return panel.isVisible();
    if (!pAttendantMenu->isVisible() || pAttendantMenu->FrontPanel() != &panel) return false;
    return &panel != pAttendantMenu || !panel.IsMessageUnread();
}

// Without its master the station writes only that there. What he was told last may still be unread.
bool IsPlayersScreenFree() {
    const auto* saver = brix2::pApp->FindModule<brix2::TAppGuiModule>("ScreenSaver1");
    auto* screen = brix2::pApp->FindModule<TSystemGUI>("GUI1");
    return pPanelBottomGlobal && screen && !screen->IsAttendantMenuOpen() && !(saver && saver->Visible) &&
           !pPanelBottomGlobal->IsStillTold(FOR_THE_ATTENDANT) &&
           whclientdrv::IsServerCommunicationOK(MasterLink());
}

}  // namespace

TStyleButton2* AddSmallButton(TMenuPanelBase& panel, const TMenuButton& button) {
    return Add(panel, button, 80, TPanelBase::pPanelButtons);
}

TStyleButton2* AddBigButton(TMenuPanelBase& panel, const TMenuButton& button) {
    return Add(panel, button, 140, TPanelBase::pPanelBigButtons);
}

TStyleButton2* AddExitButton(TMenuPanelBase& smallPanel) {
    return AddSmallButton(smallPanel, {"btnClear", 608, "Exit", "[ CLR ]", 25, 361, SOUND_BACK});
}

std::vector<TStyleButton2*> AddDigitButtons(TPanelBase& smallPanel, const TDigitButtons& digits) {
    std::vector<TStyleButton2*> buttons;
    for (int digit = 0; digit <= 9; ++digit) {
        const TMenuPoint place = digits.PlaceOf(digit);
        const std::string caption = std::to_string(digit);
        buttons.push_back(smallPanel.AddButton("btn" + caption, caption, place.x, place.y, 80, BUTTON_HEIGHT,
                                               TPanelBase::pPanelButtons, "[ " + caption + " ]", WHITE));
    }
    return buttons;
}

TStyleLabel* AddText(TPanelBase& panel, const std::string& text, const gcn::Rectangle& place,
                     gcn::Graphics::Alignment alignment, int color) {
    TStyleLabel* label = panel.AddLabel(text, place.x, place.y, place.width, place.height, color);
    label->setAlignment(alignment);
    return label;
}

TStyleLabel* AddTitle(TPanelBase& smallPanel, const std::string& text) {
    return AddText(smallPanel, text, {25, 22, 253, 23}, gcn::Graphics::CENTER);
}

void ShareParentsMessageBox(TMenuPanelBase& panel) {
    if (const auto* menu = dynamic_cast<TMenuPanelBase*>(panel.getParent())) panel.ShareMessageBoxOf(*menu);
}

bool CanTellAttendant(TMenuPanelBase& panel) {
    return IsPanelFree(panel) || IsPlayersScreenFree();
}

// The player's own messages leave the status screens' box alone, and are repeated in his status line.
bool TellAttendant(TMenuPanelBase& panel, const std::string& title, const std::string& text,
                   const std::string& text2) {
    const std::string dash = text.empty() || text2.empty() ? "" : " - ";
    const std::string line = title + " " + text + dash + text2;
    if (IsPanelFree(panel)) {
        panel.ShowMessage(title, text, text2, UNTIL_HIDDEN);
        if (pPanelBottomGlobal) pPanelBottomGlobal->EndText(FOR_THE_ATTENDANT, line);
        return true;
    }
    if (!IsPlayersScreenFree()) return false;
    pPanelBottomGlobal->TellWhileItLasts(FOR_THE_ATTENDANT, line, ON_PLAYERS_SCREEN_MS);
    return true;
}

int ContinueIfStopped(whclientdrv::TMyData* link) {
    if (!whclientdrv::DoesMasterAnswer(link)) return whclientdrv::RET_MASTER_AWAY;
    return IsRegularPhase(whclientdrv::GamePhase(link)) ? GAME_RUNS : whclientdrv::ContinueGame(link);
}

bool IsSentToMaster(TMenuPanelBase& panel, int result) {
    if (result == whclientdrv::RET_SUCCESS) return true;
    const char* reason = "The command was not sent to the roulette.";
    if (result == GAME_RUNS) reason = "The game is running.";
    if (result == whclientdrv::RET_MASTER_AWAY) reason = MASTER_AWAY;
    if (result == whclientdrv::RET_MASTER_REFUSES) reason = MASTER_REFUSES;
    if (result == whclientdrv::RET_WHEEL_IS_ELSEWHERE)
        reason = "This hall shows another wheel: order it there.";
    panel.ShowError(reason);
    return false;
}

std::string KeyDescription(TAdminKeySystem& keys) {
    return keys.GetCurrentKeyNumber() != NO_KEY ? keys.GetCurrentKeyDescription()
                                                : keys.GetLastKeyDescription();
}

std::string MoneyText(double money) {
    return MyUtils::currency2string(money) + " " + TPanelBase::Currency;
}

std::string CreditsAsMoney(long long credits) {
    return MoneyText(TPanelBase::pClient->CreditToMoney(credits));
}

std::string CreditsAsShown(long long credits) {
    return MyUtils::int2str(TPanelBase::pClient->CreditToVirtualCredit(credits));
}

std::string LocalTime(const char* format) {
    char text[64] = "";
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    if (localtime_r(&now, &local)) std::strftime(text, sizeof text, format, &local);
    return text;
}
