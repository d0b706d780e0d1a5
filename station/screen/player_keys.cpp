#include "station/screen/player_keys.h"

#include "station/game/bets/bets.h"

#include <cmath>

namespace {

constexpr double MOST_CREDITS = 1e7;
constexpr double ROUNDING = 1e-6;  // 10 credits of 0.01 are 0.1, whatever the last bit says

}  // namespace

TEnabledKeys EnabledKeys(const TPlayerStatus& status, const TPlayerKeySettings& settings) {
    TEnabledKeys keys;
    keys.denomination = settings.canChangeDenomination && status.betCredit < 1;
    keys.repeat = status.playCredit != 0;
    keys.lock = settings.canLock && (status.playCredit > 0 || status.betCredit > 0);
    keys.payout = settings.payoutKey != PAYOUT_OFF && status.payoutBalance >= 1 && status.betCredit == 0 &&
                  !status.isLocked && status.isPayoutPossible;
    keys.toTable = (status.fittingViews & FITS_TABLE) != 0;
    keys.toTrack = (status.fittingViews & FITS_TRACK) != 0;
    return keys;
}

ERepeatText RepeatText(bool isLatched, int betCredit) {
    return isLatched ? ERepeatText::AutoRepeat : betCredit != 0 ? ERepeatText::Double : ERepeatText::Repeat;
}

EEraser EraserAfter(int buttonClearResult, int betCredit) {
    if (buttonClearResult == 0) return EEraser::ClearAll;
    return buttonClearResult == -1 && betCredit != 0 ? EEraser::Denied : EEraser::Clear;
}

int FewestCreditsWorth(double money, double moneyOfOneCredit) {
    if (moneyOfOneCredit <= 0) return 0;
    const double credits = std::ceil(money / moneyOfOneCredit - ROUNDING);
    return credits > MOST_CREDITS ? 0 : credits < 1 ? 1 : static_cast<int>(credits);
}
