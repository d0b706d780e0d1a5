#include "station/screen/bottom_panel_zerk2.h"

#include <cmath>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "platform/clock.h"
#include "station/game/bets/bet_rules.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"

using brix2::pApp;

bool TBottomPanelZERK2::IsTableCovered() const {
    return TBottomPanel::IsTableCovered() || pPresets->isVisible();
}

std::vector<gcn::Widget*> TBottomPanelZERK2::getPopUps() {
    std::vector<gcn::Widget*> popUps = TBottomPanel::getPopUps();
    popUps.push_back(pPresets);
    return popUps;
}

// --- Every frame

void TBottomPanelZERK2::RefreshDisplays() {
    RefreshAmounts();
    if (MarkChosenChip() > 0 && eraser != EEraser::Clear) ShowEraser(EEraser::Clear);
    if (jackpot) jackpot->Refresh(showsCredits);
}

void TBottomPanelZERK2::RefreshAmounts() {
    const auto show = [this](TStyleLabel* label, int credits) {
        label->setCaption(AmountText(*pClient, credits, showsCredits));
    };
    show(lblCredit, ShownCredit());
    show(lblBet, betToDisplay);
    show(lblMaxWin, pClient->GetClientMaxPossibleWin());
    ShowWin();
}

void TBottomPanelZERK2::ShowCreditAfterWin() {
    lblCredit->setCaption(AmountText(*pClient, pClient->GetClientPlayCredit(), showsCredits));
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
    const TPlayerStatus status = PlayerStatus();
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
    if (btnBetMode->isMarked() != dragsChips) btnBetMode->setMarked(dragsChips);
    if (pPresets->isVisible() && !pClient->AreBetsAllowed()) pPresets->hide();
    btnBesidePresets->setVisible(pPresets->isVisible());
    pMessageBox->setY(PictureArea("messageBox").y - getMessageRise());

    RepeatBetsWhenFree();
    const ERepeatText text = RepeatText(btnRepeat->longPressLocked, status.betCredit);
    if (text == repeatText) return;
    if (repeatText == ERepeatText::AutoRepeat) repeatedAt = platform::Ticks();
    repeatText = text;
    CaptionRepeat();
}

// --- The round

void TBottomPanelZERK2::OnBetsOpen() {
    TBottomPanel::OnBetsOpen();
    pApp->RunOnceAfter(LAST_GAME_SHOWN_MS, this, &TBottomPanelZERK2::ClearLastWin,
                       "TBottomPanelZERK2::OnHideLastWinNumberInfo, 3000");
    if (IsFirstOpening()) isRepeatDue = btnRepeat->longPressLocked;
    RepeatBetsWhenFree();
}

void TBottomPanelZERK2::OnBetsClosed() {
    TBottomPanel::OnBetsClosed();
    if (std::exchange(isRepeatDue, false) && pClient->GetClientLock() == LOCK_NONE)
        pApp->GenerateAction(Action::ClientBetsDeniedNoneGiven);
}

void TBottomPanelZERK2::RepeatBetsWhenFree() {
    if (AreCreditsLeaving(pClient->GetClientLock())) isRepeatDue = false;  // the player wants it out
    if (!isRepeatDue || IsBusy() || !pClient->AreBetsAllowed()) return;
    isRepeatDue = false;
    if (!btnRepeat->longPressLocked || pClient->GetClientBetCredit() != 0) return;
    const int credit = pClient->GetPlayerBalance();
    if (credit == 0) return EndAutoRepeat();
    // Nobody has chosen a part of his bets, and the next player's money is never bet.
    if (pClient->VirtualCreditToCredit(TotalLastGameBet(*pBets->pCurrentStake)) > credit) {
        pApp->GenerateAction(Action::ClientNotEnoughCreditNoneGiven);
        return EndAutoRepeat();
    }
    if (pClient->RepeatBets() < 0) return EndAutoRepeat();
    if (pClient->GetClientBetCredit() == 0) return TellThereIsNothingToRepeat();
    ShowText(LanguageText(1531, "Repeating Bets..."), 3500);
    action("btnStart", this);
}

void TBottomPanelZERK2::EndAutoRepeat() {
    btnRepeat->setEnabled(false);  // unlocks it, and the next frame enables it again
}

// Whoever was paid has left, also if a rest stays that is no whole coin. Only a win that the accounting
// system takes by itself, above its limit, leaves him playing.
void TBottomPanelZERK2::OnPayOut(const std::string&, intptr_t credits, intptr_t) {
    const bool isWinForHost = pClient->GetLastMonConvID() == MCID_AFT_CASHABLE &&
                              credits == pClient->GetClientLastWin() && pClient->GetPlayerBalance() > 0;
    if (!isWinForHost) EndAutoRepeat();
}

void TBottomPanelZERK2::OnCalculateWinsDone(const std::string&, intptr_t, intptr_t) {
    winToDisplay = pClient->GetClientWinCredit();
}

void TBottomPanelZERK2::WelcomeNextPlayer() {
    TBottomPanel::WelcomeNextPlayer();
    SetBetMode(settings.TouchBetMode == 0);
}

// --- Locks

void TBottomPanelZERK2::OnClientLock() {
    TBottomPanel::OnClientLock();
    // Nobody else sees what the player has.
    if (pClient->GetClientLock() == LOCK_HANDPAY_REQUESTED) ShowAmounts(false);
}

void TBottomPanelZERK2::OnClientUnlock() {
    TBottomPanel::OnClientUnlock();
    ShowAmounts(true);
}

void TBottomPanelZERK2::ShowAmounts(bool visible) {
    lblCredit->setVisible(visible);
    lblBet->setVisible(visible);
    lblWin->setVisible(visible);
    lblMaxWin->setVisible(visible && !jackpot);
}

// --- What the player changed

void TBottomPanelZERK2::OnStakeChange() {
    TBottomPanel::OnStakeChange();
    CaptionLimits();
}

void TBottomPanelZERK2::ShowMessageToPlayer(const std::string& name, intptr_t data, intptr_t userData) {
    if (name == Action::OnSetVirtualCreditCoefficient) {
        CaptionLimits();  // they show the new value, and need no box
        return;
    }
    TBottomPanel::ShowMessageToPlayer(name, data, userData);
}
