#include "variants/master-legacy/legacy_game.h"

#include <string_view>

#include "variants/master-legacy/legacy_states.h"

TSAStateMyBase* TLegacyGame::NewState(TGamePhase state) {
    switch (int{state}) {
        case GAME_INIT_STATE:
            return new TSLegacyInitRG(this);
        case CHECKING_LAST_NUMBER_STATE:
            return new TSLegacyPhase21a(this);
        case PREPARING_BALL_STATE:
            return new TSLegacyPhase21b(this);
        case BETS_OPEN_STATE:
            return new TSLegacyPhase22(this);
        case BETS_ARE_CLOSING_STATE:
            return new TSLegacyPhase23(this);
        case BALL_OUT_STATE:
            return new TSLegacyPhase24(this);
        case ERROR_CAN_NOT_FIND_BALL_STATE:
            return new TSLegacyCanNotFindBall(this, *FindErrorRule(state));
        case POWER_POWERSAVE2:
            return new TSLegacyPowerSave2(this);
        default:
            return TRGSAObject::NewState(state);
    }
}

const std::vector<TGameParam>& TLegacyGame::ConfigParams() const {
    static const std::vector<TGameParam> params = [] {
        std::vector<TGameParam> list;
        for (TGameParam param : GameParams()) {
            const std::string_view name = param.Name;
            if (name == "POWER_FAILURE_SHUTDOWN_DELAY_SEC") continue;  // read when the mains power fails
            if (name == "AUTO_RESUME_IF_BALL_FOUND_IN_EJECT") param.Default = 1;
            if (name == "BLOW_TIMES_PRESET") {
                list.push_back({"BETS_OPEN_MODE", 2, 0, 2, 1, "SearchForBallBeforeOpeningBets",
                                BETS_OPEN_MODE_DESCRIPTION, &TConfigData::BetsOpenMode});
            }
            list.push_back(param);
        }
        return list;
    }();
    return params;
}

const TGameTexts& TLegacyGame::Texts() const {
    static const TGameTexts texts{
        "Ball if found and ready.",
        "Blowing from %d with blowtime %d",
        "BlowTime is %d",
        "The ball made %d laps on the circumference.",
        "Ball laps count error. The ball made only %d laps.",
    };
    return texts;
}
