// What the keys do that every layout has.

#include "framework/action_names.h"
#include "framework/application.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "station/data/lang_messages.h"
#include "station/game/application/roulette_client.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/game/round/game_sa.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/input/board_keys.h"
#include "station/gui/widgets/second_press.h"
#include "station/screen/bottom_panel.h"
#include "station/screen/player_keys.h"
#include "station/screen/statistics_frame.h"

using brix2::pApp;

namespace {

constexpr int LOCK_AGAIN_MS = 4000;

constexpr int WIDE_BETS[] = {0, 1, 2, 4, 6};

// Some have no button, but a key of the button board.
const TBettingKey BETS[] = {
    {"btnZerroGame", [](TGameClient& client) { return client.ZerroGame(); }},
    {"btnBigSeries", [](TGameClient& client) { return client.BigSeries(); }},
    {"btnBigSeries1", [](TGameClient& client) { return client.BigSeries(); }},
    {"btnOrphans", [](TGameClient& client) { return client.Orphans(); }},
    {"btnSeries58", [](TGameClient& client) { return client.Serie58(); }},
    {"btnBet",
     [](TGameClient& client) { return client.AddBet(client.GetCurrentBetX(), client.GetCurrentBetY()); }},
    {"btnMax", [](TGameClient& client) { return client.MaxBet(); }},
    {"btnNeighb1", [](TGameClient& client) { return client.Lateral(2, LATERAL_NEIGHBOURS); }},
};

}  // namespace

void TBottomPanel::action(const std::string& eventId, gcn::Widget* widget) {
    if (pClient->GetClientLock() != LOCK_NONE) return;
    if (TPanelBase* popUp = PopUpFor(eventId)) return popUp->action(eventId, widget);
    if (!isReadyForNewGame()) return;
    ShowNoCreditWarning();
    if (!IsTableCovered()) BetByKey(eventId, widget);
    OnKey(eventId);
}

// Of a key with two meanings the first one is for the menus.
void TBottomPanel::keyPress(const gcn::Key& key) {
    const std::vector<std::string> ids = BoardKeyEventIds(key.getValue());
    if (!ids.empty()) action(ids.back(), this);
}

TPanelBase* TBottomPanel::PopUpFor(const std::string&) {
    if (IsKeypadOpen()) return pPayoutPanel;
    return pSelector->isVisible() ? pSelector : nullptr;
}

void TBottomPanel::BetByKey(const std::string& eventId, gcn::Widget*) {
    for (const TBettingKey& bet : BETS)
        if (eventId == bet.id) bet.place(*pClient);
    if (eventId == "btnRepeat") OnRepeatKey();
    if (eventId == "btnMem") OnMemoryKey();
    if (eventId == "btnClear") OnClearKey();
    if (eventId == "btnNeighb") OnNeighbourKey();
    for (int i = 0; i < CHIP_BUTTONS; ++i)
        if (eventId == "btnChip" + std::to_string(i + 1)) PressChip(i);
}

void TBottomPanel::OnKey(const std::string& eventId) {
    static constexpr struct {
        const char* id;
        void (TBottomPanel::*run)();
    } OPERATIONS[] = {
        {"btnChip", &TBottomPanel::OnNextChipKey},
        {"btnLock", &TBottomPanel::OnLockKey},
        {"btnLang", &TBottomPanel::OnLanguageKey},
        {"btnTrack", &TBottomPanel::OnTrackKey},
        {"btnStart", &TBottomPanel::OnStartKey},
        {"btnPay", &TBottomPanel::OnPayKey},
        {"btnStatistics", &TBottomPanel::OnStatisticsKey},
        {"btnCloseStatistics", &TBottomPanel::OnStatisticsKey},
        {"btnCreditDisplayToggle", &TBottomPanel::OnCreditToggleKey},
    };
    for (const auto& operation : OPERATIONS)
        if (eventId == operation.id) (this->*operation.run)();
    if (eventId == "btnHelp") pApp->GenerateAction(Action::ShowHelp);
    if (eventId == "btnDenomi") pSelector->HotChange();
    for (size_t i = 0; i < wideBets.size(); ++i)
        if (eventId == wideBets[i]->getEventId()) SetWideBet(i);
}

void TBottomPanel::ShowNoCreditWarning() {
    if (pClient->GetClientPlayCredit() > 0 || pClient->GetClientBetCredit() > 0 || !pClient->AreBetsAllowed())
        return;
    ShowText(LanguageText(201, "--- INSERT CREDIT ---"), 3500);
}

// --- Chips

void TBottomPanel::SelectChip(int chip) {
    selectedChip = chip;
    pClient->SetBettingChipValue(ChipValue(chip));
    chips[chip]->setMarked(true);
}

void TBottomPanel::OnNextChipKey() {
    SelectChip((selectedChip + 1) % CHIP_BUTTONS);
}

// The chip that is chosen already bets on the cell under the cursor.
void TBottomPanel::PressChip(int chip) {
    selectedChip = chip;
    const int x = pClient->GetCurrentBetX();
    const int y = pClient->GetCurrentBetY();
    if (pClient->GetBettingChipValue() == ChipValue(chip) && pBets->checkBet(x, y) == 0) {
        pClient->AddBet(x, y);
    } else {
        pClient->SetBettingChipValue(ChipValue(chip));
    }
}

void TBottomPanel::SetWideBet(size_t index) {
    wideBet = index;
    wideBets[index]->setMarked(true);
    pClient->SetWideBet(WIDE_BETS[index]);
}

// --- Bets

void TBottomPanel::OnNeighbourKey() {
    pClient->Lateral(settings.LateralBetMaxWidth, LATERAL_GROW);
}

// Each stake has its own last game and its own memory.
void TBottomPanel::TellThereIsNothingToRepeat() {
    if (pClient->GetClientPlayCredit() > 0) ShowText("NOTHING TO REPEAT", 2500, 1797);
}

void TBottomPanel::OnRepeatKey() {
    // Whoever taps twice wants the bets of his last game, and not the double.
    if (repeatedAt && platform::Ticks() - *repeatedAt < TSecondPress::DOUBLE_TAP_MS) return;
    const bool wasEmpty = pClient->GetClientBetCredit() == 0;
    // Nor does he want to double what has come back by itself when bets opened again.
    if (!wasEmpty && platform::Ticks() - betsOpenAt < TSecondPress::DOUBLE_TAP_MS) return;
    const int result = pClient->RepeatBets();
    const bool isEmpty = pClient->GetClientBetCredit() == 0;
    if (wasEmpty && !isEmpty) repeatedAt = platform::Ticks();
    if (result == 1 && isEmpty) TellThereIsNothingToRepeat();
}

void TBottomPanel::OnMemoryKey() {
    switch (pClient->MemoryGame()) {
        case 0:
            return TellThereIsNothingToRepeat();
        case 1:
            return ShowText("SAVED TO MEMORY", 2500, 210);
        case 2:
            return ShowText("LOADED FROM MEMORY", 2500, 211);
        default:
            return;
    }
}

void TBottomPanel::OnClearKey() {
    const int result = pClient->ButtonClear(true);
    if (EraserAfter(result, pClient->GetClientBetCredit()) == EEraser::Denied) ShowText("Denied", 2500, 1719);
}

// The board changes the view if the bets allow it, and "OnTableTrackToggle" then changes the keys.
void TBottomPanel::OnTrackKey() {
    SetWideBet(0);
    pApp->GenerateAction(Action::ToggleTrackMode, WANTED_OTHER);
}

// --- The station

void TBottomPanel::OnLanguageKey() {
    pLangMessages->NextLanguage();
}

void TBottomPanel::OnStatisticsKey() {
    pStatistics->TogleVisible();
}

void TBottomPanel::OnCreditToggleKey() {
    showsCredits = !showsCredits;
    refreshChipsValues();
}

void TBottomPanel::OnLockKey() {
    if (!btnLock->isEnabled()) return;
    if (!lockPending) {
        lockPending = true;
        lockAskedAt = platform::Ticks();
        pApp->RunOnceAfter(LOCK_AGAIN_MS, this, &TBottomPanel::ResetLockPending,
                           "TBottomPanel::ResetLockPending, 4000");
        ShowText("Press lock again to lock...", LOCK_AGAIN_MS, 713);
        return;
    }
    if (platform::Ticks() - lockAskedAt < TSecondPress::DOUBLE_TAP_MS) return;
    lockPending = false;
    HideMessage();
    // The status screen tells it too, but for a game error that it has to tell instead.
    if (pClient->LockClient(LOCK_HANDPAY_REQUESTED) == 0 &&
        pGameSA->IsGameError(whclientdrv::GamePhase(MasterLink())))
        ShowText("Playboard is locked", LOCK_AGAIN_MS, 207);
}

void TBottomPanel::OnStartKey() {
    RefreshStart();  // bets may have closed since the last frame
    if (btnStart->isEnabled()) PressStart();
    RefreshStart();
}

// The master ends the betting time of those who have money, and counts whoever presses.
void TBottomPanel::PressStart() {
    if (startPressedInGame == pClient->RegGameId || pClient->GetPlayerBalance() == 0) return;
    const int result = whclientdrv::GameStart(MasterLink());
    if (result == whclientdrv::RET_MASTER_AWAY || result == whclientdrv::RET_DEVICE_BUSY) return;
    pApp->WriteLog(0, "GAME_START signal sent to wheelhost.");
    startPressedInGame = pClient->RegGameId;
}

void TBottomPanel::OnPayKey() {
    RefreshKeys();  // a bet may have come since the last frame
    if (!btnPay->isEnabled()) return;
    if (settings.PayoutButton == PAYOUT_AT_ONCE) {
        pClient->StartUnattendedPayOUT(pClient->GetPlayerPayoutBalance(false));
    } else if (pPayoutPanel) {
        pPayoutPanel->AttendantMode = 0;
        pPayoutPanel->Show();
    }
}
