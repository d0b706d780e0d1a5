// What every layout does in each frame, in the course of a game and under a lock.

#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "station/data/lang_messages.h"
#include "station/game/application/roulette_client.h"
#include "station/game/bets/bet_rules.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/game/round/game_sa.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/numbers/roulette_numbers.h"
#include "station/screen/bottom_panel.h"

using brix2::pApp;

// --- Every frame. What stays the same costs nothing: only differing pixels are drawn.

void TBottomPanel::logic() {
    if (!isVisible()) return;
    if (const int bet = pClient->GetClientBetCredit()) betToDisplay = bet;
    if (const int win = pClient->GetClientWinCredit()) winToDisplay = win;
    RefreshLanguage();
    RefreshStatus();
    RefreshStart();
    RefreshKeys();
    RefreshDisplays();
    // A press that something else has taken is no choice.
    if (!wideBets[wideBet]->isMarked()) wideBets[wideBet]->setMarked(true);
    btnStart->dimmed = isStartDimmed;
    pLockPicture->setVisible(showsLock);
    pLockPicture->requestMoveToTop();
    logicChildren();
}

std::string TBottomPanel::StatusText() {
    if (pClient->HighestAwaitedNumber < 0)
        return WithLastingTexts(pGameSA->GetGamePhaseDescription(whclientdrv::GamePhase(MasterLink())));
    return pClient->HighestAwaitedNumber < 10 ? LanguageText(1796, "Touch a number from 0 to 9")
                                              : LanguageText(1795, "Touch a number");
}

void TBottomPanel::RefreshStatus() {
    lblStatus->setCaption(StatusText());
    lblGameId->setCaption(wordGame + ": " + MyUtils::int2str(pClient->GetLastValidGameId()));
    const int timeLeft = pClient->AreBetsAllowed() ? whclientdrv::TimeLeftPercent(MasterLink()) : 0;
    pTimeBar->SetPosition(100 - timeLeft, timeBarGlides);
    if (pMessageBox && pGameSA->EndingPhase == 0 && !whclientdrv::IsServerCommunicationOK(MasterLink()))
        pMessageBox->ShowMessage(
            "CRITICAL ERROR:", "Communication error with central computer.",
            pClient->GetClientBetCredit() != 0 ? "Your stake is kept. Please wait..." : "Please wait...",
            500);
}

TPlayerStatus TBottomPanel::PlayerStatus() const {
    TPlayerStatus status;
    status.playCredit = pClient->GetClientPlayCredit();
    status.betCredit = pClient->GetClientBetCredit();
    status.payoutBalance = pClient->GetPlayerPayoutBalance(false);
    status.isLocked = pClient->GetClientLock() != LOCK_NONE;
    status.isPayoutPossible = pClient->IsPayoutPossible() && !IsWinKeptOut();
    status.fittingViews = pClient->CheckBetsBoardCompatibility();
    return status;
}

// Two chips may have one value; the last of them is shown as chosen.
int TBottomPanel::MarkChosenChip() {
    const int value = pClient->GetBettingChipValue();
    int chip = CHIP_BUTTONS - 1;
    while (chip >= 0 && ChipValue(chip) != value) --chip;
    if (chip >= 0 && !chips[chip]->isMarked()) chips[chip]->setMarked(true);
    return chip;
}

// Once in a betting time, however that ends. A master whose count has fallen counts anew.
void TBottomPanel::RefreshStart() {
    const int presses = whclientdrv::WasStartButtonPressedByOtherClient(MasterLink());
    if (presses < std::exchange(countedPresses, presses)) ForgetStartPress();
    // Nobody has to wait for credits that can't be bet.
    if (presses > 0 && IsOutOfPlay() && pClient->AreBetsOpen()) PressStart();
    btnStart->setEnabled(pClient->AreBetsAllowed() && startPressedInGame != pClient->RegGameId);
}

// Whoever is just being paid a part goes on playing. A machine that takes longer waits for an attendant.
bool TBottomPanel::IsOutOfPlay() const {
    constexpr uint32_t LONGEST_PAYMENT_MS = 60000;
    const int lock = pClient->GetClientLock();
    const bool isBeingPaid =
        IsMachinePaying(lock) && platform::Ticks() - pClient->GetClientLockTimestamp() < LONGEST_PAYMENT_MS;
    if (lock != LOCK_NONE && !isBeingPaid) return true;
    return pClient->HasPlayerLeft() || (!pClient->CanBet() && !pSelector->HasPlayableChoice());
}

// Another station has started the game: the key asks this player to follow.
void TBottomPanel::BtnStartBlink() {
    const bool isAsked = (pClient->GetClientBetCredit() > 0 || pClient->GetClientPlayCredit() > 0) &&
                         whclientdrv::WasStartButtonPressedByOtherClient(MasterLink()) > 0;
    isStartDimmed = isAsked && !isStartDimmed;
}

// --- The round

void TBottomPanel::OnBetsOpen() {
    betsOpenAt = platform::Ticks();
    pSelector->OnBetsOpen();  // before a chip is chosen from the stake that comes with it
    AddMissedGamesToHistory();
    if (pClient->GetClientBetCredit() == 0) LayEraserDown();  // they open again after every pause
    // Whoever can't bet any more may pay in again until the next game has ended.
    const bool canBet = IsEnoughToBet(pBets->pCurrentStake, pClient->GetPlayerBalance(),
                                      pClient->GetVirtualCreditCoefficient());
    if (!canBet && pClient->GetClientLastBet() == 0) SelectChip(1);
    RefreshStart();
    pApp->RunOnceAfter(LAST_GAME_SHOWN_MS, this, &TBottomPanel::OnClearBetValueToDisplay,
                       "TBottomPanel::OnClearBetValueToDisplay, 3000");
}

void TBottomPanel::OnBetsClosed() {
    ClearLastWin();
    ForgetStartPress();
    LayEraserDown();
}

// Nobody should begin a game with the chip that takes bets away.
void TBottomPanel::LayEraserDown() {
    if (selectedChip == 0 && ChipValue(0) == CHIP_ERASER) SelectChip(1);
}

void TBottomPanel::OnCalculateWins(const std::string&, intptr_t number, intptr_t) {
    if (number < 0 || number > NUMBER_DOUBLE_ZERO) return;
    AddNewWinNumberToHistory(static_cast<int>(number));
    pLastWin->index = static_cast<int>(number);
}

// --- Locks

void TBottomPanel::OnClientLock() {
    setEnabled(false);
    pBoardPanel->setEnabled(false);
    showsLock = pClient->GetClientLock() != LOCK_HOPPER;
}

void TBottomPanel::OnClientUnlock() {
    setEnabled(true);
    pBoardPanel->setEnabled(true);
    showsLock = false;
}

// --- What the player changed

void TBottomPanel::OnTableTrackToggle(const std::string&, intptr_t view, intptr_t) {
    if (view == SHOWN_TABLE) {
        ShowView(TScreenView::Table);
        pClient->SetWideBet(0);
    } else if (view == SHOWN_TRACK) {
        ShowView(TScreenView::Track);
        SetWideBet(wideBet);
    }
}

// The next player finds the screen as a new one.
void TBottomPanel::WelcomeNextPlayer() {
    SetWideBet(0);
    pApp->GenerateAction(Action::ToggleTrackMode, WANTED_TABLE);
    pSelector->BeginAnew();
    SelectChip(1);  // of the stake that has just come
    if (showsCredits != balanceDisplay.startsInCredits) OnCreditToggleKey();
    if (pHistoryBar) pHistoryBar->ForgetValues();  // the games in which the last one has bet
    isLanguageDue = true;
}

// While coins fall, or a transfer ends, the last one still reads what he is paid.
void TBottomPanel::RefreshLanguage() {
    if (!isLanguageDue || pClient->GetClientLock() != LOCK_NONE) return;
    isLanguageDue = false;
    pLangMessages->BackToDefault();
}

void TBottomPanel::OnStakeChange() {
    if (pClient->GetPlayerBalance() == 0) selectedChip = 1;  // the next player's stake
    pClient->SetBettingChipValue(ChipValue(selectedChip));
    refreshChipsValues();
}
