#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "station/gui/attendant_windows.h"
#include "station/gui/style_image_list.h"
#include "station/gui/style_lights2.h"
#include "station/gui/style_odo_value_label.h"
#include "station/gui/style_time_bar.h"
#include "station/screen/bottom_panel.h"
#include "station/screen/jackpot_area.h"
#include "station/screen/player_keys.h"
#include "station/screen/player_screen_places.h"
#include "station/screen/player_screen_settings.h"
#include "station/screen/presets_panel_zerk2.h"
#include "station/screen/virtual_credit_select.h"

// Makes the player's pay-out keypad, which stands above this folder.
using TPayoutPanelMaker =
    std::function<TPayoutPanelBase*(gcn::Container* parent, int x, int y, int width, int height)>;

// The player's screen of 1280 x 1024, which always plays with the double zero. Despite its name it covers the
// whole screen. Its widgets are made in bottom_panel_zerk2_layout.cpp, what a key does stands in
// bottom_panel_zerk2_keys.cpp, what follows the round and every frame in bottom_panel_zerk2.cpp.
class TBottomPanelZERK2 : public TBottomPanel {
public:
    // With the board "BoardGraphics1" that it shows. Null, and said in the log, when the board can't be made.
    static TBottomPanelZERK2* Make(gcn::Container* parent, int x, int y, int width, int height,
                                   const TPayoutPanelMaker& makePayoutPanel);

    bool isReadyForNewGame() override;
    bool isPopUpVisible() override;
    void HideJackpotWin() override { OnJackpotWinHide(); }
    gcn::Widget* getClientLockPicture() override { return pLockPicture; }
    std::vector<gcn::Widget*> getPopUps() override;

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    // A text lets touches through to the key below it.
    gcn::Widget* getWidgetAt(int x, int y) override;

    void OnBetsOpen() override;
    void OnBetsClosed() override;
    void OnCalculateWins(const std::string& name, intptr_t number, intptr_t userData) override;
    void OnCalculateWinsDone(const std::string& name, intptr_t number, intptr_t userData) override;
    void OnClientLock() override;
    void OnClientUnlock() override;
    void ShowMessageToPlayer(const std::string& name, intptr_t data, intptr_t userData) override;
    void OnTableTrackToggle(const std::string& name, intptr_t view, intptr_t userData) override;
    void OnScreensaverShow() override;
    void OnStakeChange() override;
    void OnLanguageChange() override;
    void refreshChipsValues() override;

private:
    // As "OnTableTrackToggle" names the views
    enum EView { VIEW_TABLE = 1, VIEW_TRACK = 2 };
    static constexpr int WIN_STEP_MS = 50;  // ten steps count a win

    struct TKey;        // a push key and its texts
    struct TOperation;  // what a key does
    static const TKey KEYS[];
    static const TOperation OPERATIONS[];
    static const TOperation BETTING_OPERATIONS[];

    TBottomPanelZERK2(gcn::Container* parent, int x, int y, int width, int height,
                      const TPayoutPanelMaker& makePayoutPanel);

    // --- Layout, in this order: later ones lie above and are touched first
    void AddTimeBar();
    void AddKeys();
    TStyleButton2* AddKey(const TKey& key);
    void AddBetMode();
    void AddWideBets();
    void AddMiniatures();
    TStyleLights2* AddMiniature(const char* place, const std::string& folder, TScreenPoint offset);
    void AddLastWin();
    void AddJackpot();
    void AddChips();
    void AddTexts();
    void AddWin();
    TStyleLabel* AddText(const char* place, int fontSize = 0, int textWidth = 0);
    void AddHistoryBar();
    void AddPopUps(gcn::Container* parent, const TPayoutPanelMaker& makePayoutPanel);

    void ShowView(TScreenView view);

    // --- Captions
    void CaptionKeys();
    void CaptionLimits();
    void CaptionCredit();
    void CaptionRepeat();
    void CaptionFooter();
    void CaptionBetMode();
    void ShowEraser(EEraser state);

    // --- Every frame
    void RefreshStatus();
    void RefreshAmounts();
    void ShowWin();
    void ShowAmounts(bool visible);
    void RefreshKeys();
    void RefreshChips();

    // --- Keys
    void BetByKey(const std::string& eventId, gcn::Widget* widget);
    void ShowNoCreditWarning();
    void PressChip(int chip);
    void PressEraser();
    void SetWideBet(int index);
    void OnLockKey();
    void OnStartKey();
    void OnPayKey();
    void OnMemoryKey();
    void OnTrackKey();
    void OnBetModeKey();
    void OnDenominationKey() { pSelector->HotChange(); }
    void OnLanguageKey();
    void OnPresetsKey() { pPresets->show(); }
    void OnStatisticsKey();
    void OnNeighbourKey();
    void OnNextChipKey();
    void RepeatGame(gcn::Widget* historyButton);

    // --- Round
    void RepeatBetsAtOpening();
    void ClearLastWin() { pLastWin->index = TStyleImageList::NONE; }
    void BlinkStart();

    const TPlayerScreenSettings settings;

    TStyleTimeBar* pTimeBar = nullptr;
    std::vector<TStyleButton2*> keys;  // as KEYS; those that change by themselves have a name too
    TStyleButton2* btnLock = nullptr;
    TStyleButton2* btnPay = nullptr;
    TStyleButton2* btnDenomi = nullptr;
    TStyleButton2* btnDenomiLimits = nullptr;
    TStyleButton2* btnLang = nullptr;
    TStyleButton2* btnStart = nullptr;
    TStyleButton2* btnRepeat = nullptr;
    TStyleButton2* btnTrack = nullptr;
    TStyleButton2* btnTrackToTable = nullptr;
    TStyleRadioButton* btnBetMode = nullptr;
    std::vector<TStyleRadioButton*> wideBets;

    TStyleLights2* pMiniTrack = nullptr;
    TStyleLights2* pMiniTable = nullptr;
    TStyleImageList* pLastWin = nullptr;
    std::unique_ptr<TJackpotArea> jackpot;  // null: the station has none

    TStyleLabel* lblStatus = nullptr;
    TStyleLabel* lblGameId = nullptr;
    TStyleLabel* lblStationCaption = nullptr;
    TStyleLabel* lblCreditCaption = nullptr;
    TStyleLabel* lblBetCaption = nullptr;
    TStyleLabel* lblWinCaption = nullptr;
    TStyleLabel* lblMaxWinCaption = nullptr;
    TStyleLabel* lblCredit = nullptr;
    TStyleLabel* lblBet = nullptr;
    TStyleOdoValueLabel* lblWin = nullptr;
    TStyleLabel* lblMaxWin = nullptr;
    TStyleLabel* lblFooter1 = nullptr;
    TStyleLabel* lblFooter2 = nullptr;
    TStyleLabel* lblWeb = nullptr;

    TVirtualCreditSelect* pSelector = nullptr;
    TPayoutPanelBase* pPayoutPanel = nullptr;
    TPresetsPanelZERK2* pPresets = nullptr;
    TStyleContainer* pLockPicture = nullptr;

    std::string wordGame;  // of the line that is written every frame
    EEraser eraser = EEraser::Clear;
    ERepeatText repeatText = TEXT_REPEAT;
    bool isStartDimmed = false;
    bool showsLock = false;
};
