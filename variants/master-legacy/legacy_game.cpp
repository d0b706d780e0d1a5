#include "variants/master-legacy/legacy_game.h"

#include <string_view>
#include <utility>

#include "variants/master-legacy/legacy_states.h"

TSAStateMyBase* TLegacyGame::NewState(TGameState state) {
    switch (state) {
        case TGameState::Init:
            return new TSLegacyInitRG(this);
        case TGameState::Phase21a:
            return new TSLegacyPhase21a(this);
        case TGameState::Phase21b:
            return new TSLegacyPhase21b(this);
        case TGameState::Phase22:
            return new TSLegacyPhase22(this);
        case TGameState::Phase23:
            return new TSLegacyPhase23(this);
        case TGameState::Phase24:
            return new TSLegacyPhase24(this);
        case TGameState::ErrorNoBall:
            return new TSLegacyCanNotFindBall(this, *FindErrorRule(state));
        case TGameState::PowerSave2:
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

// Each failure counts once, as soon as it can be acted on.
bool TLegacyGame::HasMainPowerFailed(int id, int) {
    const int status = pCBDriver->GetMainPowerStatus(true);
    if (status == TVCBDriver::POWER_FAILURE_EVENT) isFailureNew = true;
    if (status == TVCBDriver::POWER_OK || status == TVCBDriver::POWER_OK_EVENT) isFailureNew = false;
    return MayHeedMainPower(id) && std::exchange(isFailureNew, false);
}
