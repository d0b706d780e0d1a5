#include "master/game/game_config.h"

#include "master/random_draw.h"

namespace {

constexpr int HOUR = 3600;
constexpr int SPEED_CODES = 18;
constexpr int SECONDS = 1000;  // factor from the database's unit

constexpr char SHUTDOWN_DELAY[] =
    "Koliko casa po izpadu napajanja gremo v izklop rulete(cas v sekundah). 0 pomeni, da ruleta ne gre v "
    "izklop.";

TGameParam Speed(const char* name, int code, const char* caption, int32_t TConfigData::*field) {
    return {name, code, 0, SPEED_CODES, 1, caption, "Wheel speed code 0 to 18", field};
}

TGameParam Resume(const char* name, const char* caption, int32_t TConfigData::*field) {
    return {name, 1, 0, 1, 1, caption, "Does the game go on by itself once the cause is gone", field};
}

struct TBlowRange {
    int32_t TConfigData::*Min;
    int32_t TConfigData::*Max;
    int DefaultMin;
    int DefaultMax;
};
constexpr TBlowRange BLOW_RANGES[BLOW_PRESETS] = {
    {&TConfigData::BlowTime0Min, &TConfigData::BlowTime0Max, 1300, 2200},
    {&TConfigData::BlowTime1Min, &TConfigData::BlowTime1Max, 1700, 2700},
    {&TConfigData::BlowTime2Min, &TConfigData::BlowTime2Max, 2000, 3000},
};

std::string Replaced(const std::string& name, int64_t value, int64_t by) {
    return "GMSA: " + name + "=" + std::to_string(value) + " can not be used, taking " + std::to_string(by) +
           ".";
}

}  // namespace

const std::vector<TGameParam>& GameParams() {
    static const std::vector<TGameParam> params = {
        {"DEMO_TIME", 60, 0, 24 * HOUR, SECONDS, "Demo Time",
         "Betting time while no station has credits, 0-wait for credits", &TConfigData::DemoTimeMs},
        {"GAME_TIME", 20, 1, HOUR, SECONDS, "Game Time", "Betting time once a station has credits",
         &TConfigData::GameTimeMs},
        {"GAME_TIME_RANDOM", 10, 0, HOUR, SECONDS, "Game Time Random", "Up to this is added to the game time",
         &TConfigData::GameTimeRandomMs},
        {"BET_PLACED_TIME", 0, 0, HOUR, SECONDS, "Bet Time", "Bets close this long after the last bet, 0-off",
         &TConfigData::BetPlacedTimeMs},
        {"BET_PLACED_TIME_RANDOM", 4, 0, HOUR, SECONDS, "Bet Time Random",
         "Up to this is added to the bet time", &TConfigData::BetPlacedTimeRandomMs},
        {"BALL_OUT_TIME", 5, 0, 60, SECONDS, "Ball Out Time", "The ball is blown this long before bets close",
         &TConfigData::BallOutTimeMs},
        {"WARN_BEFORE_GAME_TIME_ELAPSES", 5, 0, 60, SECONDS, "Warn Before Game Time Elapses",
         "Bets are announced to close this long before the ball is blown",
         &TConfigData::WarnBeforeGameTimeElapsesMs},

        Speed("MOTOR_SPEED_INIT", 3, "Init Wheel Speed", &TConfigData::InitMotorSpeed),
        Speed("MOTOR_SPEED_SEARCH_FOR_BALL", 4, "Ball Search Wheel Speed",
              &TConfigData::SearchForBallMotorSpeed),
        Speed("MOTOR_SPEED_BETS_OPEN_1", 10, "Bets Open Wheel Speed", &TConfigData::BetsOpenMotorSpeed1),
        Speed("MOTOR_SPEED_BETS_CLOSING", 11, "Bets Closing Wheel Speed",
              &TConfigData::BetsClosingMotorSpeed),
        Speed("MOTOR_SPEED_BLOW_OUT_1", 9, "Ball Blow Wheel Speed", &TConfigData::BlowOutMotorSpeed1),
        Speed("MOTOR_SPEED_BLOW_OUT_2", 9, "Ball Out Wheel Speed", &TConfigData::BlowOutMotorSpeed2),
        Speed("MOTOR_SPEED_BETS_CLOSED_1", 17, "Bets Close Wheel Speed", &TConfigData::BetsClosedMotorSpeed1),
        Speed("MOTOR_SPEED_READ_WIN_NUMBER_1", 3, "Read Number Wheel Speed 1",
              &TConfigData::ReadWinNumberMotorSpeed1),
        Speed("MOTOR_SPEED_READ_WIN_NUMBER_2", 4, "Read Number Wheel Speed 2",
              &TConfigData::ReadWinNumberMotorSpeed2),
        Speed("MOTOR_SPEED_READ_WIN_NUMBER_3", 2, "Read Number Wheel Speed 3",
              &TConfigData::ReadWinNumberMotorSpeed3),
        {"DISABLE_MOTOR_WHILE_TIME_GREATER_THAN", 9999, 0, 32767, SECONDS,
         "Disable Motor While Time Greater Than", "The wheel rests while more betting time than this is left",
         &TConfigData::DisableMotorWhileTimeGreterThan},

        {"SEARCH_FOR_BALL_RETRIES", 3, 0, 100, 1, "Search For Ball Retries",
         "How often the drum is raised before the game stops without a ball",
         &TConfigData::SearchForBallRetries},
        {"WIN_NUMBER_READ_TIMEOUT", 60, 1, 600, SECONDS, "Win Number Read Timeout",
         "How long the ball may take from bets close to its number", &TConfigData::WinNumberReadTimeoutMs},
        {"WAIT_FOR_CLIENTS_TIMEOUT", 30, 1, 600, SECONDS, "Wait For Clients Timeout",
         "How long a finished game waits for its stations", &TConfigData::WaitForClientsTimeoutMs},
        {"SAME_WIN_NUMBER_MAX", 5, 0, 20, 1, "Same Win Number Max",
         "The game stops when a number would come this many times in a row, 0-never",
         &TConfigData::SameWinNumberMax},
        {"STOP_GAME_IF_WIN_NUMBER_KNOWN_WHILE_BO", 1, 0, 1, 1, "Stop Game If Number Known While Bets Open",
         "Does the game stop when the ball falls while bets are open",
         &TConfigData::StopGameIfWinNumberKnownWhileBO},

        Resume("AUTO_RESUME_IF_WIN_NUMBER_KNOWN", "AutoResumeIfWinNumberKnown",
               &TConfigData::AutoResumeIfWinNumberKnown),
        Resume("AUTO_RESUME_IF_CAN_NOT_READ_WIN_NUMBER", "AutoResumeIfCanNotReadWinNumber",
               &TConfigData::AutoResumeIfCanNotReadWinNumber),
        Resume("AUTO_RESUME_IF_SAME_WIN_NUMBER", "AutoResumeIfSameWinNumber",
               &TConfigData::AutoResumeIfSameWinNumber),
        Resume("AUTO_RESUME_IF_WIN_NUMBER_CHECK", "AutoResumeIfWinNumberCheck",
               &TConfigData::AutoResumeIfWinNumberCheck),
        Resume("AUTO_RESUME_IF_CONFIGURATION_OK", "AutoResumeIfConfigurationOK",
               &TConfigData::AutoResumeIfConfigurationOK),
        Resume("AUTO_RESUME_IF_BALL_SPEED", "AutoResumeIfBallSpeed", &TConfigData::AutoResumeIfBallSpeed),
        Resume("AUTO_RESUME_IF_DOOR_CLOSED", "AutoResumeIfDoorClosed", &TConfigData::AutoResumeIfDoorClosed),
        Resume("AUTO_RESUME_IF_BALL_OUT_TIMEOUT", "AutoResumeIfBallOutTimeout",
               &TConfigData::AutoResumeIfBallOutTimeout),
        Resume("AUTO_RESUME_IF_BALL_LAPS_COUNT", "AutoResumeIfBallLapsCount",
               &TConfigData::AutoResumeIfBallLapsCount),
        Resume("AUTO_RESUME_IF_BALL_IN_EJECT", "AutoResumeIfBallInEject",
               &TConfigData::AutoResumeIfBallInEject),
        Resume("AUTO_RESUME_IF_BALL_IN_CYLINDER", "AutoResumeIfBallInCylinder",
               &TConfigData::AutoResumeIfBallInCylinder),
        Resume("AUTO_RESUME_IF_BALL_ON_WHEEL_AND_RIM", "AutoResumeIfBallOnWheelAndRim",
               &TConfigData::AutoResumeIfBallOnWheelAndRim),
        Resume("AUTO_RESUME_IF_TWO_BALLS", "AutoResumeIfTwoBalls", &TConfigData::AutoResumeIfTwoBalls),
        Resume("AUTO_RESUME_IF_BALL_LOST", "AutoResumeIfBallLost", &TConfigData::AutoResumeIfBallLost),
        Resume("AUTO_RESUME_IF_WHEEL_SPEED", "AutoResumeIfWheelSpeed", &TConfigData::AutoResumeIfWheelSpeed),
        Resume("AUTO_RESUME_AFTER_POWER_DOWN", "AutoResumeAfterPowerDown",
               &TConfigData::AutoResumeAfterPowerDown),
        Resume("AUTO_RESUME_IF_COMMUNICATION_OK", "AutoResumeIfCommunicationOK",
               &TConfigData::AutoResumeIfCommunicationOK),
        {"AUTO_RESUME_IF_BALL_FOUND_IN_EJECT", 0, 0, 1, 1, "AutoResumeIfBallFound",
         "Ali naj se igra samodejno nadaljuje, ce zaznamo zogico v ejectu.",
         &TConfigData::AutoResumeIfBallFound},
        {"ALLOW_SHUTDOWN_IF_ERROR", 1, 0, 1, 1, "Allow Shutdown If Error",
         "May the roulette be restarted or shut down while an error stops the game",
         &TConfigData::AllowShutdownIfError},
        {"POWER_FAILURE_SHUTDOWN_DELAY_SEC", 120, 0, 24 * HOUR, SECONDS, "Power Failure Shutdown Delay[sec]",
         SHUTDOWN_DELAY, &TConfigData::DelayBeforeShutdownMS},
        {"WIN_NUMBER_ALGO_RETRIES", 3, 1, 20, 1, "Win Number Algo Retries",
         "How often all three reading speeds are tried", &TConfigData::WinNumberAlgoRetries},

        {"BLOW_TIMES_PRESET", 4, 0, 7, 1, "Blow Times Preset",
         "0,1,2-that interval, 5-0 or 1, 6-1 or 2, 7-0 or 2, else all", &TConfigData::BlowTimesPreset},
        {"BLOW_TIME_0_MIN", 1300, 100, 10000, 1, "Blow Time 0 Min", "Shortest blow of interval 0 in ms",
         &TConfigData::BlowTime0Min},
        {"BLOW_TIME_0_MAX", 2200, 100, 10000, 1, "Blow Time 0 Max", "Longest blow of interval 0 in ms",
         &TConfigData::BlowTime0Max},
        {"BLOW_TIME_1_MIN", 1700, 100, 10000, 1, "Blow Time 1 Min", "Shortest blow of interval 1 in ms",
         &TConfigData::BlowTime1Min},
        {"BLOW_TIME_1_MAX", 2700, 100, 10000, 1, "Blow Time 1 Max", "Longest blow of interval 1 in ms",
         &TConfigData::BlowTime1Max},
        {"BLOW_TIME_2_MIN", 2000, 100, 10000, 1, "Blow Time 2 Min", "Shortest blow of interval 2 in ms",
         &TConfigData::BlowTime2Min},
        {"BLOW_TIME_2_MAX", 3000, 100, 10000, 1, "Blow Time 2 Max", "Longest blow of interval 2 in ms",
         &TConfigData::BlowTime2Max},
        {"BLOW_AT_LAST_WIN_NUMBER", 0, 0, 1, 1, "Blow At Last Win Number",
         "1-blow when the wheel stands at the last number, 0-at once", &TConfigData::BlowAtLastWinNumber},
        {"BLOW_IF_ERROR_NO_BALL_TO_START_GAME", 1, 0, 1, 1, "Blow If No Ball To Start Game",
         "Is a long blow tried when no ball is found", &TConfigData::BlowIfErroNoBallToStartNewGame},
    };
    return params;
}

TConfigData MakeConfig(const std::vector<TGameParam>& params, const std::vector<int32_t>& values,
                       std::vector<std::string>& notices, TConfigData data) {
    for (size_t i = 0; i < params.size(); ++i) {
        const TGameParam& param = params[i];
        int32_t value = i < values.size() ? values[i] : param.Default;
        if (value < param.Min || value > param.Max) {
            notices.push_back(Replaced(param.Name, value, param.Default));
            value = param.Default;
        }
        data.*param.Field = value * param.Factor;
    }

    for (int preset = 0; preset < BLOW_PRESETS; ++preset) {
        const TBlowRange& range = BLOW_RANGES[preset];
        int32_t shortest = data.*range.Min;
        int32_t longest = data.*range.Max;
        if (shortest >= longest) {
            notices.push_back("GMSA: blow times " + std::to_string(shortest) + " to " +
                              std::to_string(longest) + " can not be used, taking " +
                              std::to_string(range.DefaultMin) + " to " + std::to_string(range.DefaultMax) +
                              ".");
            shortest = range.DefaultMin;
            longest = range.DefaultMax;
        }
        for (int32_t& time : data.BlowTimes[preset]) time = DrawBetween(shortest, longest);
    }

    // Both work, but an operator will hardly have meant them.
    if (data.DemoTimeMs > 0 && data.GameTimeMs > data.DemoTimeMs) {
        notices.push_back("GMSA: GAME_TIME is longer than DEMO_TIME.");
    }
    if (data.GameTimeMs <= data.BallOutTimeMs + data.WarnBeforeGameTimeElapsesMs) {
        notices.push_back("GMSA: GAME_TIME leaves no time before the ball is blown.");
    }
    return data;
}

int ChooseBlowTime(const TConfigData& config, const std::function<int(int)>& drawBelow) {
    int preset = config.BlowTimesPreset;
    switch (preset) {
        case 0:
        case 1:
        case 2:
            break;
        case 5:
            preset = drawBelow(2);
            break;
        case 6:
            preset = 1 + drawBelow(2);
            break;
        case 7:
            preset = 2 * drawBelow(2);
            break;
        default:
            preset = drawBelow(BLOW_PRESETS);
    }
    return config.BlowTimes[preset][drawBelow(BLOW_TIMES_IN_PRESET)];
}
