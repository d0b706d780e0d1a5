#include "station/screen/amount_text.h"

#include "framework/my_utils.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/panels/panel_base.h"

TBalanceDisplay BalanceDisplay(int64_t setting) {
    constexpr TBalanceDisplay DISPLAYS[] = {
        // starts in credits, can toggle, chips follow
        {false, false, false}, {true, false, false}, {false, true, false}, {true, true, false},
        {false, false, true},  {true, false, false}, {false, true, true},  {true, true, true},
    };
    return DISPLAYS[setting >= 0 && setting <= 7 ? setting : 4];
}

std::string AmountText(TGameClient& client, long long credits, bool inCredits) {
    return inCredits ? MyUtils::int2str(client.CreditToVirtualCredit(credits))
                     : MyUtils::currency2string(client.CreditToMoney(credits));
}

std::string MoneyText(TGameClient& client, long long virtualCredits) {
    return MyUtils::currency2string(client.CreditToMoney(client.VirtualCreditToCredit(virtualCredits)));
}

TTwoLines LimitLines(TGameClient& client, const TBetStake& stake) {
    const auto line = [&](int textId, const char* defaultText, int limit) {
        return LanguageText(textId, defaultText) + ": " + MoneyText(client, limit) + " " +
               TPanelBase::Currency;
    };
    const int most = stake.MaxBet[BET_PLAIN];
    return {line(1526, "Min Bet", stake.MinBet[BET_PLAIN]), most > 0 ? line(1527, "Max Bet", most) : ""};
}

std::string ChipText(TGameClient& client, int chipValue, bool inCredits) {
    if (chipValue == CHIP_MAX_BET) return "max";
    if (chipValue == CHIP_ERASER) return "X";
    return inCredits ? MyUtils::itos(chipValue) : MoneyText(client, chipValue);
}
