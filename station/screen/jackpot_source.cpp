#include "station/screen/jackpot_source.h"

#include "framework/my_utils.h"
#include "station/data/jackpot_client.h"
#include "station/game/client/game_client.h"
#include "station/game/wheel_setting.h"
#include "station/gui/numbers/roulette_numbers.h"
#include "station/gui/panels/panel_base.h"
#include "station/screen/player_keys.h"

namespace {

constexpr int64_t MOST_WITH_CURRENCY = 99999999999;  // cents

}  // namespace

TJackpotLook JackpotLook(const TJackpotFacts& facts) {
    TJackpotLook look;
    look.showsPot = facts.isEnabled && (facts.isActive || facts.isJackpotGame);
    look.takesPart = facts.isJackpotGame && look.showsPot;
    if (look.takesPart && facts.hasLuckyNumber) {
        look.ball = NumberCaption(facts.luckyNumber);
        if (look.ball.empty() && facts.showsQuestionMark) look.ball = "?";
    }
    return look;
}

TJackpotSource::TJackpotSource()
    : potDecimals(WheelSetting("JACKPOT_POT_VALUE_DECIMAL_PLACES", "2", "Pot value decimal plces",
                               "Koliko decimalnih mest prikazujemo na display-u za POT Value. Podprte "
                               "vrednosti so 0 in 2")),
      showsQuestionMark(WheelSetting("JACKPOT_QUESTIONMARK_WHEN_HIDEN", "0",
                                     "Show questionmark when Lucky hidden",
                                     "Ali prikazujemo ? ko je skrt Lucky number - npr. ce je "
                                     "J_GOLD_LUCKY_WHILE_BETS_OPEN=false") != 0) {}

TJackpotFacts TJackpotSource::Facts() const {
    TJackpotClient& jackpot = *TPanelBase::pJackpotClient;
    return {jackpot.IsJackpotGame, jackpot.isJackpotEnabled(), jackpot.Mode != 0,
            jackpot.LuckyNumber,   showsQuestionMark,          jackpot.getStatus() == "ACTIVE"};
}

std::string TJackpotSource::PotInMoney() const {
    const int64_t cents = TPanelBase::pJackpotClient->getPotValueCents();
    const std::string currency = cents <= MOST_WITH_CURRENCY ? TPanelBase::Currency + " " : "";
    return currency + (potDecimals != 0 ? MyUtils::currency2string(static_cast<double>(cents) / 100.0)
                                        : MyUtils::int2str(cents / 100));
}

int TJackpotSource::MinBetCredits() const {
    if (TPanelBase::pJackpotClient->Mode == 0) return 0;  // any bet wins at random
    TGameClient& client = *TPanelBase::pClient;
    return FewestCreditsWorth(TPanelBase::pJackpotClient->MinBetCents / 100.0,
                              client.CreditToMoney(client.VirtualCreditToCredit(1)));
}
