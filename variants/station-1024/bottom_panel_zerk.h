#pragma once

#include <memory>
#include <vector>

#include "station/screen/bottom_panel.h"
#include "variants/station-1024/jackpot_info.h"
#include "variants/station-1024/panel_places.h"
#include "variants/station-1024/style_lights.h"

// The player's screen of 1024 x 768, for the wheel with one zero or with two. Its widgets are made in
// bottom_panel_zerk_layout.cpp.
class TBottomPanelZERK : public TBottomPanel {
public:
    // With the board "BoardGraphics1" that it shows. Null, and said in the log, when the board can't be made.
    static TBottomPanelZERK* Make(gcn::Container* parent, int x, int y, int width, int height,
                                  const TPayoutPanelMaker& makePayoutPanel);

    void OnBetsOpen() override;
    void OnBetsClosed() override;
    void OnCalculateWins(const std::string& name, intptr_t number, intptr_t userData) override;
    void OnCalculateWinsDone(const std::string& name, intptr_t number, intptr_t userData) override;
    void OnClientLock() override;
    void OnClientUnlock() override;
    void OnStakeChange() override;
    void refreshChipsValues() override;
    int getMessageRise() override;

private:
    struct TKey {
        screen1024::TKeyPlace place;
        TStyleButton2* button;
    };

    TBottomPanelZERK(gcn::Container* parent, int x, int y, int width, int height,
                     const TPayoutPanelMaker& makePayoutPanel);

    // --- Layout, in this order: later ones lie above and are touched first
    void AddKeys();
    void AddWideBets();
    void AddChips();
    void AddLights();
    void AddBalance();
    void AddStatusLines();
    void AddHistory();
    void AddLastWin();
    void AddPopUps(gcn::Container* parent, const TPayoutPanelMaker& makePayoutPanel);
    TStyleButton2* Key(const std::string& id, TScreenView view = TScreenView::Both) const;
    void CaptionInLanguage();

    // --- Every frame
    void RefreshKeys() override;
    void RefreshDisplays() override;
    void RefreshBalance();
    void RefreshDevices();
    void ShowView(TScreenView view) override;

    // --- Keys
    TPanelBase* PopUpFor(const std::string& eventId) override;
    void BetByKey(const std::string& eventId, gcn::Widget* widget) override;
    void OnPayKey() override;
    void OnLanguageChange() override { CaptionInLanguage(); }

    const bool doubleZero;

    std::vector<TKey> keys;
    TStyleButton2* btnDenomi = nullptr;
    TStyleButton2* btnTrack = nullptr;
    TStyleButton2* btnTrack2 = nullptr;  // back to the table

    TStyleLights* numberLights = nullptr;
    TStyleListBox* balanceBox = nullptr;
    std::unique_ptr<TJackpotInfo> jackpot;
    TStyleLabel* masterStatusLabel = nullptr;
    TStyleLabel* stationLabel = nullptr;
    TStyleLabel* disclaimerLabel = nullptr;
    TStyleLabel* billStatusLabel = nullptr;
    TStyleLabel* ticketStatusLabel = nullptr;
    TStyleLabel* coinStatusLabel = nullptr;
};
