#pragma once

#include "station/game/bets/stake_settings.h"
#include "station/gui/panels/panel_base.h"
#include "station/screen/denominations.h"

constexpr int STAKES = 8;

// Where the player chooses what one of his credits is worth, or the limits that he plays with, when he first
// has credit. It opens by itself, and closes again at once when there is nothing to choose.
class TVirtualCreditSelect : public TPanelBase {
public:
    // With hotChangeAllowed the player changes by a key of his screen, and this never stays open.
    TVirtualCreditSelect(gcn::Container* parent, int x, int y, int width, int height, bool hotChangeAllowed,
                         const TSelectorPlaces& places = SELECTOR_1280);

    bool HasChoice() const;
    bool HasPlayableChoice() const;  // his credits are enough for a bet at one of them
    void HotChange();                // to the next one
    void OnBetsOpen();
    void BeginAnew();  // for the next player

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    void draw(gcn::Graphics* graphics) override;
    int OnShow() override;
    int AfterShow() override;

protected:
    bool IsTouchable(const gcn::Widget& child) const override;

private:
    void ReadParameters();
    TStyleButton2* AddKey(const char* id, const char* pictures, const TScreenArea& areaInWindow);
    void AddDenominationButtons();
    void AddStakeButtons();
    void Caption();
    bool StaysOpen();
    void Apply(int coefficient);
    void ApplyFirst();

    const bool HotChangeAllowed;
    const TSelectorPlaces places;
    int Mode = MODE_SINGLE;
    TDenominations Denominations;
    TStyleButton2* DenomiButtons[DENOMINATIONS] = {};
    TStyleButton2* Cards[DENOMINATIONS] = {};  // around them, and touched in their place; null without one
    TStyleButton2* StakeButtons[STAKES] = {};  // null for an empty slot
    int StakeButtonCount = 0;
    int answeredInGame = -1;  // the player may still pay in for the stake that he has chosen there
    bool isNextDue = false;   // the last bets keep what they were placed with
};
