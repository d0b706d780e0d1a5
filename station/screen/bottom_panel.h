#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "station/gui/attendant_windows.h"
#include "station/gui/messages/message_box.h"
#include "station/gui/numbers/style_number_bar.h"
#include "station/gui/player_panel.h"
#include "station/gui/widgets/style_image_list.h"
#include "station/gui/widgets/style_time_bar.h"
#include "station/screen/amount_text.h"
#include "station/screen/board_panel.h"
#include "station/screen/player_keys.h"
#include "station/screen/player_screen_places.h"
#include "station/screen/player_screen_settings.h"
#include "station/screen/virtual_credit_select.h"

class THotColdPanel;
class TStatisticsFrame;

constexpr int CHIP_BUTTONS = 6;

// Makes the player's pay-out keypad, which stands above this folder.
using TPayoutPanelMaker =
    std::function<TPayoutPanelBase*(gcn::Container* parent, int x, int y, int width, int height)>;

// A key that only places or takes away bets.
struct TBettingKey {
    const char* id;
    int (*place)(TGameClient& client);
};

// The part of the player's screen that every layout has: it follows the game, shows the messages to the
// player, captions the chips, feeds the last numbers and knows the usual keys. A layout makes the widgets.
class TBottomPanel : public TPlayerPanel {
public:
    ~TBottomPanel() override;

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void keyPress(const gcn::Key& key) override;
    void logic() override;

    bool isReadyForNewGame() override;
    bool isPopUpVisible() override;
    void HideJackpotWin() override { OnJackpotWinHide(); }
    gcn::Widget* getClientLockPicture() override { return pLockPicture; }
    gcn::Widget* getWidgetAt(int x, int y) override;
    std::vector<gcn::Widget*> getPopUps() override;
    void TellWhileItLasts(const std::string& title, const std::string& text, uint32_t showMs) override;
    bool IsStillTold(const std::string& title) const;
    void EndText(const std::string& title, const std::string& text);  // it was read elsewhere

    virtual void ResetLockPending() { lockPending = false; }

    // The round and the player's credits, by their actions
    virtual void OnBetsOpen();
    virtual void OnBetsClosed();
    void ForgetStartPress() { startPressedInGame = -1; }
    virtual void OnCalculateWins(const std::string& name, intptr_t number, intptr_t userData);
    virtual void OnCalculateWinsDone(const std::string&, intptr_t /*number*/, intptr_t) {}
    virtual void OnClientLock();
    virtual void OnClientUnlock();
    virtual void OnClearBetValueToDisplay() { betToDisplay = winToDisplay = 0; }
    virtual void OnBettingChipValueChange(const std::string& name, intptr_t value, intptr_t userData);
    virtual void ShowMessageToPlayer(const std::string& name, intptr_t data, intptr_t userData);
    virtual void OnJackpotWon(const std::string& name, intptr_t cents, intptr_t userData);
    virtual void OnJackpotWinShow();
    virtual void OnJackpotWinHide();
    virtual void OnTableTrackToggle(const std::string& name, intptr_t view, intptr_t userData);
    virtual void OnScreensaverShow() { WelcomeNextPlayer(); }
    virtual void OnStakeChange();
    virtual void OnDenomiChange() { refreshChipsValues(); }
    virtual void OnLanguageChange() {}

    virtual void refreshChipsValues();
    // Of the last games, as the database knows them; nothing is cleared before.
    virtual void RefreshWinNumberHistory();
    virtual void AddNewWinNumberToHistory(int number);
    virtual void ReloadHotCold();

protected:
    // A text lets touches through to the key below it.
    bool IsTouchable(const gcn::Widget& child) const override;

    static constexpr uint32_t LAST_GAME_SHOWN_MS = 3000;  // after the bets of the next one opened
    static constexpr int GAMES_IN_STATISTICS = 200;

    TBottomPanel(gcn::Container* parent, int x, int y, int width, int height,
                 TPlayerScreenSettings (*readSettings)());

    // --- bottom_panel_parts.cpp. Areas are the screen's.
    static bool LoadBoard(TBoardGraphicsObject* board);  // as "BoardGraphics1"; false: it is gone, and logged
    void AddBoardPanel();
    void AddTimeBar(TPanelBase& panel, const TScreenArea& area, bool glides);
    // Beside this panel: they stay usable while it is locked.
    void AddKeypad(gcn::Container* parent, const TPayoutPanelMaker& make, const TScreenArea& area);
    void AddMessageBox(gcn::Container* parent, const TScreenArea& area);
    void AddLockPicture(gcn::Container* parent, const TScreenArea& area);

    // --- bottom_panel_round.cpp
    virtual void RefreshKeys() = 0;  // these two in every frame
    virtual void RefreshDisplays() = 0;
    virtual void ShowView(TScreenView view) = 0;
    virtual void WelcomeNextPlayer();
    TPlayerStatus PlayerStatus() const;
    int MarkChosenChip();  // answers it, or -1
    void RefreshStart();
    bool IsOutOfPlay() const;
    void ClearLastWin() { pLastWin->index = TStyleImageList::NONE; }

    // --- bottom_panel_keys.cpp
    virtual TPanelBase* PopUpFor(const std::string& eventId);  // the open one that takes this key, or null
    virtual void BetByKey(const std::string& eventId, gcn::Widget* widget);
    virtual void OnKey(const std::string& eventId);  // all that don't bet
    virtual void PressChip(int chip);
    void OnStartKey();
    void PressStart();
    virtual void OnPayKey();
    void OnLanguageKey();
    virtual void OnStatisticsKey();
    void SelectChip(int chip);
    bool IsKeypadOpen() const { return pPayoutPanel && pPayoutPanel->isVisible(); }

    int ChipValue(int chip) const;  // virtual credits, of the current stake
    // "1 credit = 0.10 EUR"
    std::string CreditWorthText() const;
    void ShowText(const std::string& text, int showMs, int textId = 0);
    void TellThereIsNothingToRepeat();
    void HideMessage();

    // For a layout that counts a win up before it adds it to the credit. Only the screen waits: to everybody
    // else the win is the player's as soon as it is booked.
    void KeepWinsOutOfCreditUntilShown();
    int ShownCredit() const;
    bool IsWinKeptOut() const;

    // Bets open again after every pause and lost link. Asked at each opening; true at the first of a game.
    bool IsFirstOpening();
    bool IsBusy();                        // the player, or an attendant, with something else than bets
    virtual bool IsTableCovered() const;  // by the statistics: no key may bet unseen

    const TPlayerScreenSettings settings;

    // Every layout has these.
    TStyleButton2* btnStart = nullptr;
    TStyleButton2* btnLock = nullptr;
    TStyleButton2* btnPay = nullptr;
    std::vector<TStyleRadioButton*> wideBets;  // 0, 1, 2, 4 and 6 neighbours, as far as it has keys
    TStyleTimeBar* pTimeBar = nullptr;
    TStyleImageList* pLastWin = nullptr;
    TStyleLabel* lblStatus = nullptr;
    TStyleLabel* lblGameId = nullptr;
    TVirtualCreditSelect* pSelector = nullptr;
    TStyleContainer* pLockPicture = nullptr;
    TMessageBox* pMessageBox = nullptr;
    TStyleRadioButton* chips[CHIP_BUTTONS] = {};
    TBoardPanel* pBoardPanel = nullptr;
    TStatisticsFrame* pStatistics = nullptr;

    // What it leaves null of these isn't there.
    TPayoutPanelBase* pPayoutPanel = nullptr;
    TStyleNumberBar* pHistoryBar = nullptr;
    TPanelBase* pJackpotBanner = nullptr;
    TStyleLabel* lblJackpotAmount = nullptr;
    TStyleButton2* btnCreditToggle;  // lies over the amounts and can't be seen
    TStyleLabel* lblDenomination = nullptr;
    TStyleLabel* lblMinBet = nullptr;
    TStyleLabel* lblMaxBet = nullptr;
    THotColdPanel* pHotColdPanel = nullptr;

    std::string wordGame;  // of the line that is written every frame
    TBalanceDisplay balanceDisplay;
    bool showsCredits;  // else money
    bool lockPending = false;
    uint32_t lockAskedAt = 0;
    // When REPEAT has laid the last bets on an empty table, or has ended AUTO REPEAT.
    std::optional<uint32_t> repeatedAt;
    int startPressedInGame = -1;  // the master counts presses: a second one would be another player's
    int countedPresses = 0;       // by the master, of all stations
    int selectedChip = 1;
    size_t wideBet = 0;    // the one of wideBets that holds
    int betToDisplay = 0;  // credits; they stay when the game client has cleared them
    int winToDisplay = 0;

private:
    void Listen();
    void ShowDenomination();
    void RefreshLanguage();
    void RefreshStatus();
    std::string StatusText();
    std::string WithLastingTexts(std::string status);
    void AddToHistory(int number, int gameToRepeat);
    void AddMissedGamesToHistory();
    void BtnStartBlink();
    void LayEraserDown();
    void ShowNoCreditWarning();
    void SetWideBet(size_t index);
    void OnNextChipKey();
    void OnNeighbourKey();
    void OnRepeatKey();
    void OnMemoryKey();
    void OnClearKey();
    void OnTrackKey();
    void OnLockKey();
    void OnCreditToggleKey();
    void KeepWinOut();
    void LetWinIn() { creditBeforeWin.reset(); }
    void OnPayIn(const std::string& name, intptr_t credits, intptr_t userData);

    struct TLastingText {
        std::string text;
        uint32_t toldAt = 0;
        uint32_t showMs = 0;
        bool IsOver() const;
    };
    std::map<std::string, TLastingText> lastingTexts;  // by their titles

    std::optional<int> creditBeforeWin;
    int openedGame = 0;
    uint32_t betsOpenAt = 0;
    int lastGameInHistory = 0;
    bool timeBarGlides = false;
    bool isStartDimmed = false;
    bool showsLock = false;
    bool isLanguageDue = false;  // for the next player
};

inline TBottomPanel* pPanelBottomGlobal = nullptr;  // the one player's screen
