#include "station/screen/bottom_panel_zerk2.h"

#include <cmath>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/whclientdrv.h"
#include "station/game/game_client.h"
#include "station/game/game_sa.h"
#include "station/game/roulette_client.h"
#include "station/gui/language_caption.h"
#include "station/gui/roulette_numbers.h"
#include "station/screen/statistics_frame.h"

using brix2::pApp;

namespace {

constexpr uint32_t LAST_GAME_SHOWN_MS = 3000;  // after the bets of the next one opened
constexpr int SHOW_TABLE = 2;

}  // namespace

gcn::Widget* TBottomPanelZERK2::getWidgetAt(int x, int y) {
    for (auto widget = mWidgets.rbegin(); widget != mWidgets.rend(); ++widget) {
        if ((*widget)->isVisible() && (*widget)->getDimension().isPointInRect(x, y) &&
            !dynamic_cast<const TStyleLabel*>(*widget))
            return *widget;
    }
    return nullptr;
}

bool TBottomPanelZERK2::isReadyForNewGame() {
    return !pJackpotBanner || !pJackpotBanner->isVisible();
}

bool TBottomPanelZERK2::isPopUpVisible() {
    return !isReadyForNewGame() || pPresets->isVisible() || pSelector->isVisible() ||
           pStatistics->isVisible() || (pPayoutPanel && pPayoutPanel->isVisible());
}

std::vector<gcn::Widget*> TBottomPanelZERK2::getPopUps() {
    std::vector<gcn::Widget*> popUps = TBottomPanel::getPopUps();
    popUps.insert(popUps.end(), {pPresets, pSelector, pPayoutPanel});
    return popUps;
}

// --- Every frame. What stays the same costs nothing: only differing texts are set, only differing pixels
// drawn.

void TBottomPanelZERK2::logic() {
    if (!isVisible()) return;
    RefreshStatus();
    RefreshAmounts();
    RefreshKeys();
    RefreshChips();
    if (jackpot) jackpot->Refresh(showsCredits);
    // An attendant confirms a hand pay on the keypad while the station is locked.
    pLockPicture->setVisible(showsLock && !(pPayoutPanel && pPayoutPanel->isVisible()));
    pLockPicture->requestMoveToTop();
    logicChildren();
}

void TBottomPanelZERK2::RefreshStatus() {
    lblStatus->setCaption(pGameSA->GetGamePhaseDescription(whclientdrv::GamePhase(MasterLink())));
    // A station that comes back in the middle of a game goes on with it from its preparation.
    lblStatus->setVisible(!pGameSA->PreparingClient || pClient->RegGameId != 0);
    lblGameId->setCaption(wordGame + ": " + MyUtils::int2str(pClient->GetLastValidGameId()));
    const int timeLeft = pClient->AreBetsAllowed() ? whclientdrv::TimeLeftPercent(MasterLink()) : 0;
    pTimeBar->SetPosition(100 - timeLeft, true);
    if (pMessageBox && !whclientdrv::IsServerCommunicationOK(MasterLink()))
        pMessageBox->ShowMessage("CRITICAL ERROR:", "Communication error with central computer.",
                                 "Please wait...", 500);
}

void TBottomPanelZERK2::RefreshAmounts() {
    if (const int bet = pClient->GetClientBetCredit()) betToDisplay = bet;
    if (const int win = pClient->GetClientWinCredit()) winToDisplay = win;
    const auto show = [this](TStyleLabel* label, int credits) {
        label->setCaption(AmountText(*pClient, credits, showsCredits));
    };
    show(lblCredit, ShownCredit());
    show(lblBet, betToDisplay);
    show(lblMaxWin, pClient->GetClientMaxPossibleWin());
    ShowWin();
}

void TBottomPanelZERK2::ShowWin() {
    TStyleOdoValueLabel::mAnimateTaskDelayForNextChange = WIN_STEP_MS;
    if (showsCredits) {
        lblWin->setValue(pClient->CreditToVirtualCredit(winToDisplay), 1, true);
    } else {
        lblWin->setValue(std::llround(pClient->CreditToMoney(winToDisplay) * 100), 100, true);
    }
}

void TBottomPanelZERK2::RefreshKeys() {
    TPlayerStatus status;
    status.playCredit = pClient->GetClientPlayCredit();
    status.betCredit = pClient->GetClientBetCredit();
    status.payoutBalance = pClient->GetPlayerPayoutBalance(false);
    status.isLocked = pClient->GetClientLock() != LOCK_NONE;
    status.isPayoutPossible = pClient->IsPayoutPossible() && !IsWinKeptOut();
    status.fittingViews = pClient->CheckBetsBoardCompatibility();
    const TEnabledKeys enabled =
        EnabledKeys(status, {settings.SelectWhilePlaying % 2 != 0 && pSelector->HasChoice(),
                             settings.LockButtonDisabled == 0, settings.PayoutButton});
    btnDenomi->setEnabled(enabled.denomination);
    btnDenomiLimits->setEnabled(enabled.denomination);
    btnRepeat->setEnabled(enabled.repeat);
    btnLock->setEnabled(enabled.lock);
    btnPay->setEnabled(enabled.payout);
    btnTrackToTable->setEnabled(enabled.toTable);
    btnTrack->setEnabled(enabled.toTrack);

    btnStart->longPressLocked = !pClient->GetPlayboardLock();
    btnStart->dimmed = isStartDimmed;

    const ERepeatText text = RepeatText(btnRepeat->longPressLocked, status.betCredit);
    if (text == repeatText) return;
    repeatText = text;
    CaptionRepeat();
}

// Two chips may have one value; the last of them is shown as chosen.
void TBottomPanelZERK2::RefreshChips() {
    const int value = pClient->GetBettingChipValue();
    for (int i = CHIP_BUTTONS - 1; i >= 0; --i) {
        if (ChipValue(i) != value) continue;
        if (!chips[i]->isMarked()) chips[i]->setMarked(true);
        if (i != 0 && eraser != EEraser::Clear) ShowEraser(EEraser::Clear);
        return;
    }
}

// --- Another station has started the game: the key asks this player to follow.

void TBottomPanelZERK2::BlinkStart() {
    const bool isAsked = (pClient->GetClientBetCredit() > 0 || pClient->GetClientPlayCredit() > 0) &&
                         whclientdrv::WasStartButtonPressedByOtherClient(MasterLink()) > 0;
    isStartDimmed = isAsked && !isStartDimmed;
}

// --- The round

void TBottomPanelZERK2::OnBetsOpen() {
    btnStart->setEnabled(true);
    pApp->RunOnceAfter(LAST_GAME_SHOWN_MS, this, &TBottomPanel::OnClearBetValueToDisplay,
                       "TBottomPanelZERK2::OnClearBetValueToDisplay, 3000");
    pApp->RunOnceAfter(LAST_GAME_SHOWN_MS, this, &TBottomPanelZERK2::ClearLastWin,
                       "TBottomPanelZERK2::OnHideLastWinNumberInfo, 3000");
    if (MayRepeatAtOpening() && btnRepeat->longPressLocked) RepeatBetsAtOpening();
}

void TBottomPanelZERK2::RepeatBetsAtOpening() {
    if (pClient->GetPlayerBalance() == 0) {
        btnRepeat->setEnabled(false);  // unlocks it too
        return;
    }
    ShowText(LanguageText(1531, "Repeating Bets..."), 3500);
    pClient->RepeatBets();
    action("btnStart", this);
}

void TBottomPanelZERK2::OnBetsClosed() {
    ClearLastWin();
    btnStart->setEnabled(false);
    // Nobody should begin the next game with the chip that takes bets away.
    if (selectedChip == 0 && ChipValue(0) == CHIP_ERASER) PressChip(1);
}

void TBottomPanelZERK2::OnCalculateWins(const std::string&, intptr_t number, intptr_t) {
    if (number < 0 || number > DOUBLE_ZERO_NUMBER) return;
    AddNewWinNumberToHistory(static_cast<int>(number));
    pLastWin->index = static_cast<int>(number);
}

void TBottomPanelZERK2::OnCalculateWinsDone(const std::string&, intptr_t, intptr_t) {
    winToDisplay = pClient->GetClientWinCredit();
}

// --- Locks

void TBottomPanelZERK2::OnClientLock() {
    setEnabled(false);
    pBoardPanel->setEnabled(false);
    const int lock = pClient->GetClientLock();
    showsLock = lock != LOCK_HOPPER;
    if (lock == LOCK_HANDPAY_REQUESTED) ShowAmounts(false);  // nobody else sees what the player has
}

void TBottomPanelZERK2::OnClientUnlock() {
    setEnabled(true);
    pBoardPanel->setEnabled(true);
    showsLock = false;
    ShowAmounts(true);
}

void TBottomPanelZERK2::ShowAmounts(bool visible) {
    lblCredit->setVisible(visible);
    lblBet->setVisible(visible);
    lblWin->setVisible(visible);
    lblMaxWin->setVisible(visible && !jackpot);
}

// --- What the player changed

void TBottomPanelZERK2::OnTableTrackToggle(const std::string&, intptr_t view, intptr_t) {
    if (view == VIEW_TABLE) {
        ShowView(TScreenView::Table);
        pClient->SetWideBet(0);
    } else if (view == VIEW_TRACK) {
        ShowView(TScreenView::Track);
        for (size_t i = 0; i < wideBets.size(); ++i)
            if (wideBets[i]->isMarked()) SetWideBet(static_cast<int>(i));
    }
}

// The next player finds the screen as a new one.
void TBottomPanelZERK2::OnScreensaverShow() {
    SetWideBet(0);
    pApp->GenerateAction("ToggleTrackMode", SHOW_TABLE);
    selectedChip = 1;
    pClient->SetBettingChipValue(ChipValue(selectedChip));
}

void TBottomPanelZERK2::OnStakeChange() {
    pClient->SetBettingChipValue(ChipValue(selectedChip));
    CaptionLimits();
    refreshChipsValues();
}

void TBottomPanelZERK2::ShowMessageToPlayer(const std::string& name, intptr_t data, intptr_t userData) {
    if (name == "OnSetVirtualCreditCoefficient") {
        CaptionLimits();  // they show the new value, and need no box
        return;
    }
    TBottomPanel::ShowMessageToPlayer(name, data, userData);
}
