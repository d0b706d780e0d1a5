#pragma once

#include <optional>
#include <string>
#include <vector>

#include "station/gui/message_box.h"
#include "station/gui/player_panel.h"
#include "station/gui/style_number_bar.h"
#include "station/screen/amount_text.h"
#include "station/screen/board_panel.h"

class THotColdPanel;
class TStatisticsFrame;

constexpr int CHIP_BUTTONS = 6;

// The part of the player's screen that every layout has: it follows the game, shows the messages to the
// player, captions the chips and feeds the last numbers. A layout makes the widgets; what it leaves null
// isn't there.
class TBottomPanel : public TPlayerPanel {
public:
    TBottomPanel(gcn::Container* parent, int x, int y, int width, int height);
    ~TBottomPanel() override;

    void action(const std::string& eventId, gcn::Widget* widget) override;

    std::vector<gcn::Widget*> getPopUps() override;

    virtual void ResetLockPending() { lockPending = false; }

    // The round and the player's credits, by their actions
    virtual void OnBetsOpen() {}
    virtual void OnBetsClosed() {}
    virtual void OnCalculateWins(const std::string&, intptr_t /*number*/, intptr_t) {}
    virtual void OnCalculateWinsDone(const std::string&, intptr_t /*number*/, intptr_t) {}
    virtual void OnClientLock() {}
    virtual void OnClientUnlock() {}
    virtual void OnClearBetValueToDisplay() { betToDisplay = winToDisplay = 0; }
    virtual void OnBettingChipValueChange(const std::string& name, intptr_t value, intptr_t userData);
    virtual void ShowMessageToPlayer(const std::string& name, intptr_t data, intptr_t userData);
    virtual void OnJackpotWon(const std::string& name, intptr_t cents, intptr_t userData);
    virtual void OnJackpotWinShow();
    virtual void OnJackpotWinHide();
    virtual void OnTableTrackToggle(const std::string&, intptr_t /*view*/, intptr_t) {}
    virtual void OnScreensaverShow() {}
    virtual void OnStakeChange() {}
    virtual void OnDenomiChange() { refreshChipsValues(); }
    virtual void OnLanguageChange() {}

    virtual void refreshChipsValues();
    // Of the last games, as the database knows them; nothing is cleared before.
    virtual void RefreshWinNumberHistory();
    virtual void AddNewWinNumberToHistory(int number);
    virtual void ReloadHotCold();

protected:
    int ChipValue(int chip) const;  // virtual credits, of the current stake
    // "1 credit = 0.10 EUR"
    std::string CreditWorthText() const;
    // "Min Bet: 0.10 EUR" and "Max Bet: ...", of a plain number
    std::string LimitText(int textId, const char* defaultText, int virtualCredits) const;
    void ShowText(const std::string& text, int showMs, int textId = 0);
    void HideMessage();

    // For a layout that counts a win up before it adds it to the credit. Only the screen waits: to everybody
    // else the win is the player's as soon as it is booked.
    void KeepWinsOutOfCreditUntilShown();
    int ShownCredit() const;
    bool IsWinKeptOut() const;

    // Bets open again after every pause and lost link. Asked at each opening; true at the first of a game,
    // when the table is empty and nobody is busy with the station.
    bool MayRepeatAtOpening();
    bool IsTableCovered() const;  // by the statistics: no key may bet unseen

    TMessageBox* pMessageBox = nullptr;
    TStyleRadioButton* chips[CHIP_BUTTONS] = {};
    TBoardPanel* pBoardPanel = nullptr;
    TStyleNumberBar* pHistoryBar = nullptr;
    TPanelBase* pJackpotBanner = nullptr;
    TStyleLabel* lblJackpotAmount = nullptr;
    TStyleButton2* btnCreditToggle;  // lies over the amounts and can't be seen
    TStyleLabel* lblDenomination = nullptr;
    TStyleLabel* lblMinBet = nullptr;
    TStyleLabel* lblMaxBet = nullptr;
    TStatisticsFrame* pStatistics = nullptr;
    THotColdPanel* pHotColdPanel = nullptr;

    TBalanceDisplay balanceDisplay;
    bool showsCredits;  // else money
    bool lockPending = false;
    int selectedChip = 1;
    int betToDisplay = 0;  // credits; they stay when the game client has cleared them
    int winToDisplay = 0;

private:
    void Listen();
    void ShowDenomination();
    void KeepWinOut();
    void LetWinIn() { creditBeforeWin.reset(); }
    void OnPayIn(const std::string& name, intptr_t credits, intptr_t userData);

    std::optional<int> creditBeforeWin;
    int openedGame = 0;
};

inline TBottomPanel* pPanelBottomGlobal = nullptr;  // the one player's screen
