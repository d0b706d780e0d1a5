#include "station/screen/denominations.h"

#include <gmock/gmock.h>

#include "tests/station/screen/trial_screen.h"

namespace {

using testing::ElementsAre;

// The key steps through what is offered, and passes over what the balance can't be shown in.
TEST(Denominations, StepThroughTheOfferedOnesThatFit) {
    const struct {
        const char* name;
        std::array<int, 3> coefficients;
        bool allowIndivisible;
        int credits, current, next;
    } cases[] = {
        {"first to second", {1, 2, 5}, true, 7, 1, 2},
        {"second to third", {1, 2, 5}, true, 7, 2, 5},
        {"third to first", {1, 2, 5}, true, 7, 5, 1},
        {"no third", {1, 5, 1}, true, 7, 5, 1},
        {"no second", {1, 1, 5}, true, 7, 1, 5},
        {"no second, and the first is none of 1", {2, 1, 5}, true, 7, 2, 5},
        {"the second is the first", {2, 2, 5}, true, 7, 2, 5},
        {"the second doesn't divide the balance", {1, 2, 5}, false, 5, 1, 5},
        {"none divides it", {10, 20, 50}, false, 7, 20, 10},
        {"unknown before", {1, 2, 5}, true, 7, 3, 1},
    };
    for (const auto& it : cases) {
        const TDenominations denominations{it.coefficients, it.allowIndivisible};
        EXPECT_EQ(denominations.ValidFrom(denominations.SlotAfter(it.current), it.credits), it.next)
            << it.name;
    }
    EXPECT_FALSE(TDenominations{}.HasChoice());
}

TEST(Denominations, KeysStandEvenlyOnTheScreen) {
    EXPECT_THAT(DenominationPlaces({{1, 2, 5}, true}, 1280), ElementsAre(172, 566, 960));
    EXPECT_THAT(DenominationPlaces({{1, 5, 1}, true}, 1280), ElementsAre(278, 852, 0));
    EXPECT_THAT(DenominationPlaces({{1, 1, 5}, true}, 1280), ElementsAre(278, 0, 852));
    EXPECT_THAT(StakePlaces(1), ElementsAre(581));
    EXPECT_THAT(StakePlaces(3), ElementsAre(313, 580, 847));
    EXPECT_THAT(StakePlaces(4), ElementsAre(279, 479, 679, 879));
}

TEST(Denominations, EveryKeyHasAPictureOfItsOwn) {
    constexpr int WIDTH = 1280;
    for (const std::array<int, 3>& coefficients : {std::array{1, 5, 1}, {1, 1, 5}, {1, 2, 5}}) {
        const TDenominations denominations{coefficients, true};
        const auto lefts = DenominationPlaces(denominations, WIDTH);
        int free = 0;
        for (int slot = 0; slot < DENOMINATIONS; ++slot) {
            if (!denominations.IsOffered(slot)) continue;
            const TScreenArea& frame = SELECTOR_1280.denominationFrame.area;
            const int left = lefts[static_cast<size_t>(slot)] + frame.x;
            EXPECT_GE(left, free) << slot;
            free = left + frame.width;
        }
        EXPECT_LE(free, WIDTH);
    }
}

// Though he pays in before bets open, and the last one has left cents that are no coin.
TEST(Denominations, TheNextPlayerBeginsWithTheFirstOneOrTheLowestStake) {
    constexpr int CENTS = 50;
    for (const int mode : {MODE_DENOMINATIONS, MODE_STAKES}) {
        TTrialScreen screen({{"DENOMINATION_MODE", mode},
                             {"VIRTUAL_CREDIT_COEFF_2", 10},
                             {"STAKE_0_ENABLE", 1},
                             {"STAKE_1_ENABLE", 1},
                             {"STAKE1_MIN_BET_35_1", 5}});
        TGameClientObject& client = screen.Game.Client;
        screen.Game.Bets.setStake(5);
        if (mode == MODE_DENOMINATIONS) client.SetVirtualCreditCoefficient(10);
        client.AddBet(12, 3, 100);
        screen.PlayUntilWin(0);
        client.PayOUT(MCID_KEY_CASHABLE, client.GetPlayerBalance() - CENTS, 0);
        screen.Pass(60);
        screen.Game.GiveCredits(0, 500 + CENTS);
        screen.GoToNextGame();
        EXPECT_EQ(client.GetVirtualCreditCoefficient(), 1);
        EXPECT_EQ(screen.Game.Bets.pCurrentStake->StakeValue, screen.Game.Bets.getMinimalStakeValueCredits());
    }
}

// He may still win with his last bets, and play on.
TEST(Denominations, StayThoseOfAPaidPlayerUntilAnotherOnePaysIn) {
    for (const int mode : {MODE_DENOMINATIONS, MODE_STAKES}) {
        for (const bool isNextHere : {false, true}) {
            TTrialScreen screen({{"DENOMINATION_MODE", mode},
                                 {"VIRTUAL_CREDIT_COEFF_2", 10},
                                 {"STAKE_0_ENABLE", 1},
                                 {"STAKE_1_ENABLE", 1},
                                 {"STAKE1_MIN_BET_35_1", 5}});
            TGameClientObject& client = screen.Game.Client;
            const auto played = [&] {
                return client.GetVirtualCreditCoefficient() * screen.Game.Bets.pCurrentStake->StakeValue;
            };
            mode == MODE_STAKES ? void(screen.Game.Bets.setStake(5)) : client.SetVirtualCreditCoefficient(10);
            const int chosen = played();
            client.AddBet(12, 3, 100);
            client.DenyBets();
            client.SaveBets();
            client.PayOUT(MCID_KEY_CASHABLE, client.GetPlayerBalance(), 0);
            screen.Pass(60);
            if (isNextHere) client.PayIN(MCID_KEY_CASHABLE, 5, 1, nullptr, false);
            screen.Pass(60);
            EXPECT_GT(client.CalculateWins(17), 0);
            screen.GoToNextGame();
            EXPECT_EQ(played(), isNextHere ? 1 : chosen) << mode;
        }
    }
}

// His last bets still lie on the table when he is paid.
TEST(Denominations, RepeatBetsNoMoreThanBeforeTheCashOut) {
    TTrialScreen screen({{"DENOMINATION_MODE", MODE_DENOMINATIONS}, {"VIRTUAL_CREDIT_COEFF_2", 10}});
    TGameClient& client = screen.Game.Client;
    client.SetVirtualCreditCoefficient(10);
    client.AddBet(12, 3, 100);
    screen.PlayUntilWin(0);
    client.PayOUT(MCID_KEY_CASHABLE, client.GetPlayerBalance(), 0);
    screen.Pass(60);
    screen.Game.GiveCredits(0, 2000);
    screen.GoToNextGame();
    client.SetVirtualCreditCoefficient(10);
    client.RepeatBets();
    EXPECT_EQ(client.GetClientBetCredit(), 100);
}

TEST(Denominations, TheWholeCardChooses) {
    constexpr TScreenArea CHIP{700, 460, 20, 20};  // in the middle
    for (const int credits : {0, 5}) {
        TTrialScreen screen({{"DENOMINATION_MODE", 1},
                             {"ALLOW_DENOMINATION_SELECT_WHILE_PLAYING", 0},
                             {"ALLOW_INDIVISIBLE_DENOMINATIONS", 0},
                             {"VIRTUAL_CREDIT_COEFF_2", 10},
                             {"VIRTUAL_CREDIT_COEFF_3", 100}});
        if (credits) screen.Game.GiveCredits(0, credits);
        screen.Raise("VirtualCreditSelectShow");
        screen.Touch(CHIP);
        const bool isDivisible = credits == 0;
        EXPECT_EQ(screen.Game.Client.GetVirtualCreditCoefficient(), isDivisible ? 10 : 1);
        EXPECT_EQ(screen.Panel->isPopUpVisible(), !isDivisible);
    }
}

}  // namespace
