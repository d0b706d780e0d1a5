#pragma once

#include <memory>
#include <vector>

#include "station/gui/board/style_lights2.h"
#include "station/gui/widgets/style_odo_value_label.h"
#include "station/screen/bottom_panel.h"
#include "station/screen/jackpot_area.h"
#include "station/screen/player_screen_places.h"
#include "station/screen/presets_panel_zerk2.h"

// The player's screen of 1280 x 1024, which always plays with the double zero. Despite its name it covers the
// whole screen. Its widgets are made in bottom_panel_zerk2_layout.cpp, what a key does stands in
// bottom_panel_zerk2_keys.cpp, what follows the round and every frame in bottom_panel_zerk2.cpp.
class TBottomPanelZERK2 : public TBottomPanel {
public:
    // With the board "BoardGraphics1" that it shows. Null, and said in the log, when the board can't be made.
    static TBottomPanelZERK2* Make(gcn::Container* parent, int x, int y, int width, int height,
                                   const TPayoutPanelMaker& makePayoutPanel);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    std::vector<gcn::Widget*> getPopUps() override;
    int getMessageRise() override { return pPresets->isVisible() ? MESSAGE_RISE_ABOVE_PRESETS : 0; }
    void ShowCreditAfterWin() override;

    void OnBetsOpen() override;
    void OnBetsClosed() override;
    void OnCalculateWinsDone(const std::string& name, intptr_t number, intptr_t userData) override;
    void OnClientLock() override;
    void OnClientUnlock() override;
    void ShowMessageToPlayer(const std::string& name, intptr_t data, intptr_t userData) override;
    void OnStakeChange() override;
    void OnLanguageChange() override;
    void refreshChipsValues() override;

private:
    static constexpr int WIN_STEP_MS = 50;  // ten steps count a win
    static constexpr int MESSAGE_RISE_ABOVE_PRESETS = 210;

    struct TKey;  // a push key and its texts
    static const TKey KEYS[];

    TBottomPanelZERK2(gcn::Container* parent, int x, int y, int width, int height,
                      const TPayoutPanelMaker& makePayoutPanel);

    // --- Layout, in this order: later ones lie above and are touched first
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

    void ShowView(TScreenView view) override;
    bool IsTableCovered() const override;

    // --- Captions
    void CaptionKeys();
    void CaptionLimits();
    void CaptionCredit();
    void CaptionRepeat();
    void CaptionFooter();
    void CaptionBetMode();
    void ShowEraser(EEraser state);

    // --- Every frame
    void RefreshDisplays() override;
    void RefreshAmounts();
    void ShowWin();
    void ShowAmounts(bool visible);
    void RefreshKeys() override;

    // --- Keys
    void BetByKey(const std::string& eventId, gcn::Widget* widget) override;
    void OnKey(const std::string& eventId) override;
    void PressChip(int chip) override;
    void PressEraser();
    void OnBetModeKey();
    void SetBetMode(bool drags);
    void OpenPresets();
    void RepeatGame(gcn::Widget* historyButton);

    // --- Round
    void RepeatBetsWhenFree();
    void EndAutoRepeat();
    void WelcomeNextPlayer() override;
    void OnPayOut(const std::string& name, intptr_t credits, intptr_t userData);

    std::vector<TStyleButton2*> keys;  // as KEYS; those that change by themselves have a name too
    TStyleButton2* btnDenomi = nullptr;
    TStyleButton2* btnDenomiLimits = nullptr;
    TStyleButton2* btnLang = nullptr;
    TStyleButton2* btnRepeat = nullptr;
    TStyleButton2* btnTrack = nullptr;
    TStyleButton2* btnTrackToTable = nullptr;
    TStyleRadioButton* btnBetMode = nullptr;

    TStyleLights2* pMiniTrack = nullptr;
    TStyleLights2* pMiniTable = nullptr;
    std::unique_ptr<TJackpotArea> jackpot;  // null: the station has none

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
    TStyleLabel* lblNotice = nullptr;

    TPresetsPanelZERK2* pPresets = nullptr;
    TStyleButton2* btnBesidePresets = nullptr;  // all that no other key takes, while they are open

    bool dragsChips = false;
    bool isRepeatDue = false;
    EEraser eraser = EEraser::Clear;
    ERepeatText repeatText = ERepeatText::Repeat;
};
