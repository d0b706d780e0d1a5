#include "variants/station-1024/bottom_panel_zerk.h"

#include "framework/application.h"
#include "link/client/whclientdrv.h"
#include "station/devices/money_acceptor.h"
#include "station/game/application/roulette_client.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/gui/numbers/roulette_numbers.h"
#include "station/screen/statistics_frame.h"

// --- Every frame

void TBottomPanelZERK::RefreshKeys() {
    TPlayerStatus status = PlayerStatus();
    status.payoutBalance = status.playCredit;
    if (!pClient->AreBetsAllowed() && pClient->GetClientLastBet() != 0) status.fittingViews = 0;
    const TEnabledKeys enabled = EnabledKeys(
        status, {settings.SelectWhilePlaying != 0, settings.LockButtonDisabled == 0, settings.PayoutButton});
    btnDenomi->setEnabled(enabled.denomination);
    btnLock->setEnabled(enabled.lock);
    btnPay->setEnabled(enabled.payout);
    btnTrack->setEnabled(enabled.toTrack);
    btnTrack2->setEnabled(enabled.toTable);
}

void TBottomPanelZERK::RefreshDisplays() {
    wordGame = LanguageText(768, "Game");
    masterStatusLabel->setCaption(whclientdrv::IsServerCommunicationOK(MasterLink())
                                      ? LanguageText(766, "Master visible")
                                      : LanguageText(767, "No master!"));
    btnDenomi->setCaption(MoneyText(*pClient, 1));
    RefreshBalance();
    RefreshDevices();
    jackpot->Refresh(showsCredits);
    MarkChosenChip();
}

// The status screens have the place of the player's own messages. Above it they hide only the table, below it
// keys that don't work under a lock.
int TBottomPanelZERK::getMessageRise() {
    if (!pMessageBox->isVisible() || pClient->AreBetsAllowed()) return 0;
    return pLockPicture->isVisible() ? -screen1024::MESSAGE_BOX.height : screen1024::MESSAGE_BOX.height;
}

void TBottomPanelZERK::RefreshBalance() {
    const auto show = [this](int row, const std::string& caption, int credits) {
        balanceBox->SetCellCaption(0, row, caption);
        balanceBox->SetCellCaption(0, row + 1, AmountText(*pClient, credits, showsCredits));
    };
    const auto word = [](int id, const char* text) { return InCapitals(LanguageText(id, text)); };
    show(0, showsCredits ? word(1011, "Credit") : Currency, pClient->GetClientPlayCredit());
    show(2, word(1013, "BET"), betToDisplay);
    show(4, word(1012, "WIN"), winToDisplay);
}

void TBottomPanelZERK::RefreshDevices() {
    const auto show = [](TStyleLabel* label, const char* device, bool (TMoneyAcceptor::*isThere)(),
                         std::string (TMoneyAcceptor::*status)()) {
        label->setVisible(pMoneyAcceptor && (pMoneyAcceptor->*isThere)());
        if (label->isVisible()) label->setCaption(device + (pMoneyAcceptor->*status)());
    };
    show(billStatusLabel, "Bill: ", &TMoneyAcceptor::IsBillAcceptorConnected,
         &TMoneyAcceptor::getBillAcceptorStatus);
    show(ticketStatusLabel, "Ticket: ", &TMoneyAcceptor::IsTicketPrinterConnected,
         &TMoneyAcceptor::getTicketPrinterStatus);
    show(coinStatusLabel, "Coin: ", &TMoneyAcceptor::IsCoinConnected, &TMoneyAcceptor::getCoinStatus);
}

void TBottomPanelZERK::ShowView(TScreenView view) {
    for (const TKey& key : keys)
        key.button->setVisible(key.place.view == TScreenView::Both || key.place.view == view);
    for (TStyleRadioButton* wideBet : wideBets) wideBet->setVisible(view == TScreenView::Track);
}

// --- The round

void TBottomPanelZERK::OnBetsOpen() {
    TBottomPanel::OnBetsOpen();
    pLastWin->index = pHistoryBar->GetSlot(0).number;  // it may have missed the last game
    numberLights->Running = false;
    numberLights->TargetNumber = -1;
}

void TBottomPanelZERK::OnBetsClosed() {
    TBottomPanel::OnBetsClosed();
    numberLights->Running = true;
    numberLights->TargetNumber = -1;  // a station that joins late has missed the opening
}

void TBottomPanelZERK::OnCalculateWins(const std::string& name, intptr_t number, intptr_t userData) {
    TBottomPanel::OnCalculateWins(name, number, userData);
    if (number >= 0 && number <= NUMBER_DOUBLE_ZERO) numberLights->TargetNumber = static_cast<int>(number);
}

void TBottomPanelZERK::OnCalculateWinsDone(const std::string&, intptr_t, intptr_t) {
    if (pClient->GetClientWinCredit() > 0) brix2::pApp->PlaySound("credit_transfer.wav");
}

void TBottomPanelZERK::OnClientLock() {
    TBottomPanel::OnClientLock();
    balanceBox->NHide();
}

void TBottomPanelZERK::OnClientUnlock() {
    TBottomPanel::OnClientUnlock();
    balanceBox->NShow();
}

void TBottomPanelZERK::OnStakeChange() {
    TBottomPanel::OnStakeChange();
    // Nor does the next one's stake cover what the last one reads of his payment.
    if (pClient->GetClientPlayCredit() == 0 || pClient->HasPlayerLeft()) return;
    const TTwoLines limits = LimitLines(*pClient, *pBets->pCurrentStake);
    pMessageBox->ShowMessage("", limits.first, limits.second, 3500);
}

// --- Keys

// Any key closes the statistics, and does nothing else.
TPanelBase* TBottomPanelZERK::PopUpFor(const std::string& eventId) {
    if (TPanelBase* popUp = TBottomPanel::PopUpFor(eventId)) return popUp;
    return pStatistics->isVisible() && eventId != "btnStatistics" ? pStatistics : nullptr;
}

void TBottomPanelZERK::BetByKey(const std::string& eventId, gcn::Widget* widget) {
    TBottomPanel::BetByKey(eventId == "btnOrphans1" ? "btnOrphans" : eventId, widget);
}

void TBottomPanelZERK::OnPayKey() {
    if (settings.SelectWhilePlaying == SELECT_BY_PAY_KEY) return pSelector->HotChange();
    TBottomPanel::OnPayKey();
    if (IsKeypadOpen()) brix2::pApp->GenerateAction("CashOutButtonPressed");
}
