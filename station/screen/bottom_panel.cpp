#include "station/screen/bottom_panel.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "station/data/game_db_srv.h"
#include "station/data/gui_message_data.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/gui/attendant_windows.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/numbers/roulette_numbers.h"
#include "station/screen/board_graphics_object.h"
#include "station/screen/hot_cold_panel.h"
#include "station/screen/statistics_frame.h"

using brix2::pApp;

namespace {

constexpr int NUMBERS_IN_HISTORY = 80;
constexpr int HOT_AND_COLD_EVERY = 5;  // games
constexpr int NO_NUMBER = -1;

constexpr uint32_t TIME_TO_READ_MS = 4000;
constexpr uint32_t NEW_TROUBLE_MS = 10000;  // a renewal that comes late doesn't make it new

constexpr uint32_t BANNER_COMES_AFTER_MS = 3000;
constexpr uint32_t BANNER_GOES_AFTER_MS = 20000;

constexpr struct {
    const char* action;
    const char* title;
} DEVICE_MESSAGES[] = {
    {Action::ShowAFTMessage, "Online system message:"},
    {Action::ShowBillMessage, "Bill acceptor message:"},
    {Action::ShowTicketMessage, "Ticket printer message:"},
    {Action::ShowCoinMessage, "Coin acceptor message:"},
    {Action::SystemMessage, "System message:"},
};

int64_t BalanceSetting() {
    int64_t setting = 2;
    if (TPanelBase::pDBSrv)
        TPanelBase::pDBSrv->ReadOrAddParamPS(
            pApp->GetParam("ClientIP")->AsString(), "SHOW_MAIN_BALANCE_IN_CREDIT", &setting, nullptr, setting,
            "2", "ShowMainBalanceInCredit",
            "Ali naj bo stanje v glavnem okencu prikazano v kreditih 1, ce 0 bo prikazano v denarju.",
            PARAMETER_LANGUAGE);
    return setting;
}

// The last one that is added stands first. Places without a number are emptied of those from before.
template <class Target>
void AddHotAndCold(Target& target, const std::vector<int>& rarestFirst) {
    const int count = static_cast<int>(rarestFirst.size());
    for (int i = Target::HOT_OR_COLD; i-- > 0;) {
        target.addColdNumber(i < count ? rarestFirst.begin()[i] : NO_NUMBER);
        target.addHotNumber(i < count ? rarestFirst.rbegin()[i] : NO_NUMBER);
    }
}

}  // namespace

TBottomPanel::TBottomPanel(gcn::Container* parent, int x, int y, int width, int height,
                           TPlayerScreenSettings (*readSettings)())
    : TPlayerPanel(parent, x, y, width, height),
      settings(readSettings()),
      btnCreditToggle(AddButton("btnCreditDisplayToggle", "", 0, 0, 0, 0, nullptr, "", 0xFFFFFF)),
      balanceDisplay(BalanceDisplay(BalanceSetting())),
      showsCredits(balanceDisplay.startsInCredits) {
    pPanelBottomGlobal = this;
    setOpaque(false);
    btnCreditToggle->setEnabled(balanceDisplay.canToggle);
    Listen();
    pApp->RunEvery(500, this, &TBottomPanel::BtnStartBlink, "TBottomPanel::BtnStartBlink, 500");
}

TBottomPanel::~TBottomPanel() {
    if (pPanelBottomGlobal == this) pPanelBottomGlobal = nullptr;
}

void TBottomPanel::Listen() {
    pApp->AddActionListener(Action::SAOpenBetsEnter, this, &TBottomPanel::OnBetsOpen);
    pApp->AddActionListener(Action::SACloseBetsEnter, this, &TBottomPanel::OnBetsClosed);
    pApp->AddActionListener(Action::SAEnterErrorGameError, this, &TBottomPanel::ForgetStartPress);
    pApp->AddActionListener(Action::SACalculateWinsCreate, this, &TBottomPanel::OnCalculateWins);
    pApp->AddActionListener(Action::SACalculateWinsExecute, this, &TBottomPanel::OnCalculateWinsDone);
    pApp->AddActionListener(Action::OnClientLock, this, &TBottomPanel::OnClientLock);
    pApp->AddActionListener(Action::OnClientUnlock, this, &TBottomPanel::OnClientUnlock);
    pApp->AddActionListener(Action::ClientClearBet, this, &TBottomPanel::OnClearBetValueToDisplay);
    // What wasn't stored is the player's credit again.
    pApp->AddActionListener(Action::SAPrepareClientEnter, this, &TBottomPanel::OnClearBetValueToDisplay);
    pApp->AddActionListener(Action::ClientOnChipValueChange, this, &TBottomPanel::OnBettingChipValueChange);
    pApp->AddActionListener(Action::SAPrepareClientRecoverBets, this, &TBottomPanel::ShowMessageToPlayer);
    pApp->AddActionListener(Action::OnSetVirtualCreditCoefficient, this, &TBottomPanel::ShowMessageToPlayer);
    pApp->AddActionListener(Action::OnTableTrackToggle, this, &TBottomPanel::OnTableTrackToggle);
    pApp->AddActionListener(Action::OnScreenSaverShow, this, &TBottomPanel::OnScreensaverShow);
    pApp->AddActionListener(Action::OnPlayerLeft, this, &TBottomPanel::WelcomeNextPlayer);
    pApp->AddActionListener(Action::OnBetsStakeChange, this, &TBottomPanel::OnStakeChange);
    pApp->AddActionListener(Action::OnSetVirtualCreditCoefficient, this, &TBottomPanel::OnDenomiChange);
    pApp->AddActionListener(Action::LanguageChanged, this, &TBottomPanel::OnLanguageChange);
    pApp->AddActionListener(Action::JackpotWon, this, &TBottomPanel::OnJackpotWon);
    for (const auto& message : DEVICE_MESSAGES)
        pApp->AddActionListener(message.action, this, &TBottomPanel::ShowMessageToPlayer);
    pApp->AddActionListener(Action::HideAFTMessage, this, &TBottomPanel::HideMessage);
}

void TBottomPanel::HideMessage() {
    if (pMessageBox) pMessageBox->HideMessage();
}

void TBottomPanel::ShowText(const std::string& text, int showMs, int textId) {
    if (pMessageBox) pMessageBox->ShowMessage("", text, "", showMs, 0, textId);
}

bool TBottomPanel::IsTouchable(const gcn::Widget& child) const {
    return !dynamic_cast<const TStyleLabel*>(&child);
}

// The keys of neighbouring chips may overlap.
gcn::Widget* TBottomPanel::getWidgetAt(int x, int y) {
    gcn::Widget* const widget = TPlayerPanel::getWidgetAt(x, y);
    if (std::find(std::begin(chips), std::end(chips), widget) == std::end(chips)) return widget;
    const auto isNearer = [x](const gcn::Widget* one, const gcn::Widget* other) {
        const auto distance = [x](const gcn::Widget* chip) {
            return std::abs(x - chip->getX() - chip->getWidth() / 2);
        };
        return distance(one) < distance(other);
    };
    return *std::min_element(std::begin(chips), std::end(chips), isNearer);
}

bool TBottomPanel::isReadyForNewGame() {
    return !pJackpotBanner || !pJackpotBanner->isVisible();
}

bool TBottomPanel::isPopUpVisible() {
    return !isReadyForNewGame() || pSelector->isVisible() || IsTableCovered() || IsKeypadOpen();
}

std::vector<gcn::Widget*> TBottomPanel::getPopUps() {
    return {pMessageBox, pStatistics, pJackpotBanner, pSelector, pPayoutPanel};
}

bool TBottomPanel::IsTableCovered() const {
    return pStatistics && pStatistics->isVisible();
}

// --- The round

void TBottomPanel::KeepWinsOutOfCreditUntilShown() {
    pApp->AddActionListener(Action::SACalculateWinsCreate, this, &TBottomPanel::KeepWinOut);
    pApp->AddActionListener(Action::OnPayIN, this, &TBottomPanel::OnPayIn);
    // After an error the round may not come to its end.
    for (const char* end : {Action::SAWaitGUIDoneExit, Action::SAEnterError, Action::SAPrepareClientEnter,
                            Action::SAOpenBetsEnter})
        pApp->AddActionListener(end, this, &TBottomPanel::LetWinIn);
}

void TBottomPanel::KeepWinOut() {
    creditBeforeWin = pClient->GetClientPlayCredit();
}

void TBottomPanel::OnPayIn(const std::string&, intptr_t credits, intptr_t) {
    if (creditBeforeWin) *creditBeforeWin += static_cast<int>(credits);
}

int TBottomPanel::ShownCredit() const {
    const int credit = pClient->GetClientPlayCredit();
    return std::min(credit, creditBeforeWin.value_or(credit));
}

bool TBottomPanel::IsWinKeptOut() const {
    return ShownCredit() != pClient->GetClientPlayCredit();
}

bool TBottomPanel::IsFirstOpening() {
    return std::exchange(openedGame, pClient->RegGameId) != pClient->RegGameId;
}

bool TBottomPanel::IsBusy() {
    const bool isMenuOpen = pAttendantMenu && pAttendantMenu->IsAttendantMenuOpened();
    return !isReadyForNewGame() || pSelector->isVisible() || IsKeypadOpen() || isMenuOpen ||
           pClient->GetClientLock() != LOCK_NONE;
}

// --- Chips

int TBottomPanel::ChipValue(int chip) const {
    return pBets && pBets->pCurrentStake ? pBets->pCurrentStake->ChipValue[chip] : chip;
}

void TBottomPanel::refreshChipsValues() {
    const bool inCredits = showsCredits || !balanceDisplay.chipsFollow;
    for (int i = 0; i < CHIP_BUTTONS; ++i)
        if (chips[i]) chips[i]->setCaption(ChipText(*pClient, ChipValue(i), inCredits));
    if (pBoardPanel && pBoardPanel->pBoardGraphics)
        pBoardPanel->pBoardGraphics->setShowValuesInCurrency(!inCredits);
}

void TBottomPanel::OnBettingChipValueChange(const std::string&, intptr_t value, intptr_t) {
    for (int i = 0; i < CHIP_BUTTONS; ++i) {
        if (ChipValue(i) != value) continue;
        selectedChip = i;
        return;
    }
    selectedChip = 1;
    pClient->SetBettingChipValue(ChipValue(selectedChip));
    std::puts("OnBettingChipValueChange set to DEFAULT = CHIP1");
}

// --- Messages

std::string TBottomPanel::CreditWorthText() const {
    return MyUtils::ToLowercase("1 " + LanguageText(709, "Credit") + " = " + MoneyText(*pClient, 1)) + " " +
           Currency;
}

void TBottomPanel::ShowDenomination() {
    const std::string worth = "1 " + LanguageText(709, "Credit") + " = " + MoneyText(*pClient, 1);
    const bool isAnyoneTold = pClient->GetClientPlayCredit() > 0 && !pClient->HasPlayerLeft();
    if (isAnyoneTold && !MyUtils::trim(Currency).empty()) ShowText(worth + " " + Currency, 2000);
    if (lblDenomination) lblDenomination->setCaption(CreditWorthText());
    const TBetStake* stake = pBets ? pBets->pCurrentStake : nullptr;
    if (!stake) return;
    const TTwoLines limits = LimitLines(*pClient, *stake);
    if (lblMinBet) lblMinBet->setCaption(limits.first);
    if (lblMaxBet) lblMaxBet->setCaption(limits.second);
}

void TBottomPanel::ShowMessageToPlayer(const std::string& name, intptr_t data, intptr_t) {
    if (name == Action::OnSetVirtualCreditCoefficient) {
        ShowDenomination();
        return;
    }
    if (!pMessageBox || data == 0) return;
    if (name == Action::SAPrepareClientRecoverBets) {
        pMessageBox->ShowMessage(pLangMessages->GetMessage(786), MyUtils::int2str(data),
                                 pLangMessages->GetMessage(787), 6000);
        return;
    }
    for (const auto& message : DEVICE_MESSAGES) {
        if (name != message.action) continue;
        const auto [text, showMs] = reinterpret_cast<const TGUIMessageData*>(data)->get();
        TellWhileItLasts(message.title, text, showMs);
    }
}

bool TBottomPanel::TLastingText::IsOver() const {
    return platform::Ticks() - toldAt > showMs;
}

// Later it stands in the status line.
void TBottomPanel::TellWhileItLasts(const std::string& title, const std::string& text, uint32_t showMs) {
    TLastingText& last = lastingTexts[title];
    const bool isNew = last.text != text || platform::Ticks() - last.toldAt > NEW_TROUBLE_MS;
    last = {text, platform::Ticks(), showMs};
    if (isNew) pMessageBox->ShowLongText(title, text, static_cast<int>(std::max(showMs, TIME_TO_READ_MS)));
}

bool TBottomPanel::IsStillTold(const std::string& title) const {
    const auto last = lastingTexts.find(title);
    return last != lastingTexts.end() && !last->second.IsOver();
}

void TBottomPanel::EndText(const std::string& title, const std::string& text) {
    const auto last = lastingTexts.find(title);
    if (last == lastingTexts.end() || last->second.text != text) return;
    if (pMessageBox->GetCell(0, 1)->getCaption() == title) HideMessage();  // else another text is there
    lastingTexts.erase(last);
}

std::string TBottomPanel::WithLastingTexts(std::string status) {
    for (auto text = lastingTexts.begin(); text != lastingTexts.end();) {
        const auto& [title, last] = *text;
        const bool isOver = last.IsOver();
        if (!isOver) status += (status.empty() ? "" : "   -   ") + title + " " + last.text;
        // Kept for good, it would come back when the clock has gone round.
        const bool isOld = isOver && platform::Ticks() - last.toldAt > NEW_TROUBLE_MS;
        text = isOld ? lastingTexts.erase(text) : std::next(text);
    }
    return status;
}

// --- Jackpot

void TBottomPanel::OnJackpotWon(const std::string&, intptr_t data, intptr_t) {
    if (data == 0) return;
    const double amount = static_cast<double>(*reinterpret_cast<const int64_t*>(data)) / 100.0;
    const std::string text =
        showsCredits ? MyUtils::itos(pClient->CreditToVirtualCredit(pClient->MoneyToCredit(amount))) + " " +
                           MyUtils::ToLowercase(LanguageText(1011, "Credit"))
                     : Currency + " " + MyUtils::currency2string(amount);
    if (lblJackpotAmount) lblJackpotAmount->setCaption(text);
    if (pMessageBox) pMessageBox->ShowMessage("********* JACKPOT *********", "YOU WIN!", text, 3000);
    pApp->RunOnceAfter(BANNER_COMES_AFTER_MS, this, &TBottomPanel::OnJackpotWinShow,
                       "TBottomPanel::OnJackpotWinShow, 3000");
    pApp->RunOnceAfter(BANNER_GOES_AFTER_MS, this, &TBottomPanel::OnJackpotWinHide,
                       "TBottomPanel::OnJackpotWinHide, 20000");
}

void TBottomPanel::OnJackpotWinShow() {
    if (!pJackpotBanner) return;
    pJackpotBanner->setVisible(true);
    pJackpotBanner->requestMoveToTop();
}

void TBottomPanel::OnJackpotWinHide() {
    if (pJackpotBanner) pJackpotBanner->setVisible(false);
}

// --- Last numbers

void TBottomPanel::RefreshWinNumberHistory() {
    if (!pDBSrv) return;
    pDBSrv->LoadWinNums(NUMBERS_IN_HISTORY);
    for (int number : pDBSrv->WinNumbers) AddToHistory(number, 0);
    lastGameInHistory = pDBSrv->NewestWinNumberGame;
    ReloadHotCold();
}

void TBottomPanel::AddToHistory(int number, int gameToRepeat) {
    if (pHistoryBar) pHistoryBar->AddNumber(number, gameToRepeat);
    if (pStatistics) pStatistics->addNumber(number);
}

// The wheel plays on while a station starts or is cut off.
void TBottomPanel::AddMissedGamesToHistory() {
    const int game = pClient->RegGameId;
    if (!pDBSrv || game == 0) return;
    for (int missed = std::max(lastGameInHistory + 1, game - NUMBERS_IN_HISTORY); missed < game; ++missed) {
        const int number = pDBSrv->GetWinNumberForGame(missed);
        if (number == RET_GENERAL_ERROR) break;
        if (number >= 0) AddToHistory(number, 0);
    }
    lastGameInHistory = game - 1;
}

void TBottomPanel::AddNewWinNumberToHistory(int number) {
    if (NumberColor(number) == TNumberColor::None) return;
    const int game = pClient->RegGameId;
    // A win that met a lost database or a power cut is calculated when its number stands there already.
    if (game != 0 && game <= lastGameInHistory) return;
    AddMissedGamesToHistory();
    lastGameInHistory = game;
    AddToHistory(number, pClient->GetBetsValueFromGame(game) > 0 ? game : 0);
    if (game % HOT_AND_COLD_EVERY == 0) ReloadHotCold();
}

void TBottomPanel::ReloadHotCold() {
    if (!pDBSrv || (!pStatistics && !pHotColdPanel)) return;
    if (pDBSrv->LoadHotCold(TGameDBSrv::GAMES_FOR_HOT_AND_COLD) != RET_OK) return;
    if (pStatistics) AddHotAndCold(*pStatistics, pDBSrv->WinNumbers);
    if (pHotColdPanel) AddHotAndCold(*pHotColdPanel, pDBSrv->WinNumbers);
}
