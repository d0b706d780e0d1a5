#include "framework/application.h"
#include "link/whclientdrv.h"
#include "station/data/lang_messages.h"
#include "station/game/bets.h"
#include "station/game/game_client.h"
#include "station/game/roulette_client.h"
#include "station/gui/language_caption.h"
#include "station/screen/bottom_panel_zerk2.h"
#include "station/screen/statistics_frame.h"

using brix2::pApp;

namespace {

constexpr int SHOWN_FOR_MS = 5000;  // transparent chips and possible wins
constexpr int LOCK_AGAIN_MS = 4000;
constexpr int TOGGLE_VIEW = 3;

constexpr int WIDE_BETS[] = {0, 1, 2, 4};

// Keys that only place or take away bets. The racetrack's bands are named by their place, not by their bet.
// Some have no button here, but a key of the button board.
const struct {
    const char* id;
    int (*place)(TGameClient& client);
} BETS[] = {
    {"btnZerroGame", [](TGameClient& client) { return client.ZerroGame(); }},
    {"btnBigSeries", [](TGameClient& client) { return client.BigSeries(); }},
    {"btnBigSeries1", [](TGameClient& client) { return client.BigSeries(); }},
    {"btnOrphans", [](TGameClient& client) { return client.Orphans(); }},
    {"btnOrphans1", [](TGameClient& client) { return client.TrackOrphans(false); }},
    {"btnSeries58", [](TGameClient& client) { return client.Serie58(); }},
    {"btnBigSeriesTrack", [](TGameClient& client) { return client.TrackSerie58(true); }},
    {"btnOrphansTrack", [](TGameClient& client) { return client.TrackOrphans(true); }},
    {"btnSeries58Track", [](TGameClient& client) { return client.TrackBigSeries(true); }},
    {"btnRepeat", [](TGameClient& client) { return client.RepeatBets(); }},
    {"btnUndo", [](TGameClient& client) { return client.BetsUndo(); }},
    {"btnClear", [](TGameClient& client) { return client.ButtonClear(true); }},
    {"btnBet",
     [](TGameClient& client) { return client.AddBet(client.GetCurrentBetX(), client.GetCurrentBetY()); }},
    {"btnMax", [](TGameClient& client) { return client.MaxBet(); }},
    {"btnNeighb1", [](TGameClient& client) { return client.Lateral(2, 2); }},
    {"btnAdditionalRedLeft", [](TGameClient& client) { return client.RedLeftTrack(); }},
    {"btnAdditionalBlackLeft", [](TGameClient& client) { return client.BlackLeftTrack(); }},
    {"btnAdditionalRedRight", [](TGameClient& client) { return client.RedRightTrack(); }},
    {"btnAdditionalBlackRight", [](TGameClient& client) { return client.BlackRightTrack(); }},
};

const struct {
    const char* id;
    const char* action;
    intptr_t data;
} REQUESTS[] = {
    {"btnHelp", "ShowHelp", 0},
    {"btnShowPossibleWins", "TogglePossibleWinsOnNumbers", SHOWN_FOR_MS},
    {"btnShowChipsTransparent", "ToggleChipsTransparent", SHOWN_FOR_MS},
};

}  // namespace

struct TBottomPanelZERK2::TOperation {
    const char* id;
    void (TBottomPanelZERK2::*run)();
};

const TBottomPanelZERK2::TOperation TBottomPanelZERK2::OPERATIONS[] = {
    {"btnChip", &TBottomPanelZERK2::OnNextChipKey},
    {"btnBetMode", &TBottomPanelZERK2::OnBetModeKey},
    {"btnLock", &TBottomPanelZERK2::OnLockKey},
    {"btnLang", &TBottomPanelZERK2::OnLanguageKey},
    {"btnTrack", &TBottomPanelZERK2::OnTrackKey},
    {"btnStart", &TBottomPanelZERK2::OnStartKey},
    {"btnDenomi", &TBottomPanelZERK2::OnDenominationKey},
    {"btnPay", &TBottomPanelZERK2::OnPayKey},
    {"btnStatistics", &TBottomPanelZERK2::OnStatisticsKey},
    {"btnCloseStatistics", &TBottomPanelZERK2::OnStatisticsKey},
};

const TBottomPanelZERK2::TOperation TBottomPanelZERK2::BETTING_OPERATIONS[] = {
    {"btnMem", &TBottomPanelZERK2::OnMemoryKey},
    {"btnNeighb", &TBottomPanelZERK2::OnNeighbourKey},
    {"btnPresets", &TBottomPanelZERK2::OnPresetsKey},
};

void TBottomPanelZERK2::action(const std::string& eventId, gcn::Widget* widget) {
    if (pClient->GetClientLock() != LOCK_NONE) return;
    if (pPayoutPanel && pPayoutPanel->isVisible()) return pPayoutPanel->action(eventId, widget);
    if (pSelector->isVisible()) return pSelector->action(eventId, widget);
    if (!isReadyForNewGame()) return;
    ShowNoCreditWarning();

    if (!IsTableCovered()) BetByKey(eventId, widget);
    for (const auto& request : REQUESTS)
        if (eventId == request.id) pApp->GenerateAction(request.action, request.data);
    for (const TOperation& operation : OPERATIONS)
        if (eventId == operation.id) (this->*operation.run)();
    for (size_t i = 0; i < wideBets.size(); ++i)
        if (eventId == wideBets[i]->getEventId()) SetWideBet(static_cast<int>(i));
    if (eventId == "btnCreditDisplayToggle") {
        TBottomPanel::action(eventId, widget);
        CaptionCredit();
    }
}

void TBottomPanelZERK2::BetByKey(const std::string& eventId, gcn::Widget* widget) {
    for (const auto& bet : BETS)
        if (eventId == bet.id) bet.place(*pClient);
    for (const TOperation& operation : BETTING_OPERATIONS)
        if (eventId == operation.id) (this->*operation.run)();
    for (int i = 0; i < CHIP_BUTTONS; ++i)
        if (eventId == CHIP_BUTTON_PLACES[static_cast<size_t>(i)].eventId) PressChip(i);
    if (eventId == "historyButton") RepeatGame(widget);
}

void TBottomPanelZERK2::ShowNoCreditWarning() {
    if (pClient->GetClientPlayCredit() > 0 || pClient->GetClientBetCredit() > 0 || !pClient->AreBetsAllowed())
        return;
    ShowText(LanguageText(201, "--- INSERT CREDIT ---"), 3500);
}

// --- Chips

void TBottomPanelZERK2::OnNextChipKey() {
    selectedChip = (selectedChip + 1) % CHIP_BUTTONS;
    pClient->SetBettingChipValue(ChipValue(selectedChip));
}

// The chip that is chosen already bets on the cell under the cursor.
void TBottomPanelZERK2::PressChip(int chip) {
    selectedChip = chip;
    const int value = ChipValue(chip);
    const int x = pClient->GetCurrentBetX();
    const int y = pClient->GetCurrentBetY();
    const bool isChosen = pClient->GetBettingChipValue() == value;
    if (isChosen && chip == 0 && value == CHIP_ERASER && pClient->AreBetsAllowed()) {
        PressEraser();
    } else if (isChosen && (chip == 0 || pBets->checkBet(x, y) == 0)) {
        pClient->AddBet(x, y);
    } else {
        pClient->SetBettingChipValue(value);
    }
}

void TBottomPanelZERK2::PressEraser() {
    const int result = pClient->ButtonClear(eraser == EEraser::ClearAll);
    ShowEraser(EraserAfter(result, pClient->GetClientBetCredit()));
}

void TBottomPanelZERK2::SetWideBet(int index) {
    wideBets[static_cast<size_t>(index)]->setMarked(true);
    pClient->SetWideBet(WIDE_BETS[index]);
}

// --- Bets

void TBottomPanelZERK2::OnNeighbourKey() {
    pClient->Lateral(settings.LateralBetMaxWidth, 4);
}

void TBottomPanelZERK2::OnMemoryKey() {
    switch (pClient->MemoryGame()) {
        case 1:
            return ShowText("SAVED TO MEMORY", 2500, 210);
        case 2:
            return ShowText("LOADED FROM MEMORY", 2500, 211);
        default:
            return;
    }
}

void TBottomPanelZERK2::RepeatGame(gcn::Widget* historyButton) {
    const auto* button = dynamic_cast<const TStyleButton2*>(historyButton);
    if (button && button->tag != 0) pClient->RepeatBetsFromGame(button->tag);
}

void TBottomPanelZERK2::OnBetModeKey() {
    pApp->PlaySound("selection.wav", -1);
    pApp->GenerateAction(btnBetMode->isMarked() ? "SetBetModeDragDrop" : "SetBetModePaint");
}

// The board changes the view if the bets allow it, and "OnTableTrackToggle" then changes the keys.
void TBottomPanelZERK2::OnTrackKey() {
    SetWideBet(0);
    pApp->GenerateAction("ToggleTrackMode", TOGGLE_VIEW);
}

// --- The station

void TBottomPanelZERK2::OnLanguageKey() {
    pLangMessages->NextLanguage();
}

void TBottomPanelZERK2::OnStatisticsKey() {
    pPresets->hide();
    pStatistics->TogleVisible();
}

void TBottomPanelZERK2::OnLockKey() {
    if (!btnLock->isEnabled()) return;
    if (!lockPending) {
        lockPending = true;
        pApp->RunOnceAfter(LOCK_AGAIN_MS, this, &TBottomPanel::ResetLockPending,
                           "TBottomPanelZERK2::ResetLockPending,4000");
        ShowText("Press lock again to lock...", LOCK_AGAIN_MS, 713);
        return;
    }
    lockPending = false;
    HideMessage();
    if (pClient->LockClient(LOCK_HANDPAY_REQUESTED) == 0) ShowText("Playboard is locked", LOCK_AGAIN_MS, 207);
}

void TBottomPanelZERK2::OnStartKey() {
    if (!btnStart->isEnabled() || pClient->GetPlayerBalance() == 0) return;
    whclientdrv::GameStart(MasterLink());
    pApp->WriteLog(0, "GAME_START signal sent to wheelhost.");
    btnStart->setEnabled(false);
}

void TBottomPanelZERK2::OnPayKey() {
    if (!btnPay->isEnabled()) return;
    if (settings.PayoutButton == PAYOUT_AT_ONCE) {
        pClient->StartUnattendedPayOUT(pClient->GetPlayerPayoutBalance(false));
    } else if (pPayoutPanel) {
        pPayoutPanel->AttendantMode = 0;
        pPayoutPanel->Show();
    }
}
