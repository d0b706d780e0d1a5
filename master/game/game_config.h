#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

constexpr int BLOW_PRESETS = 3;
constexpr int BLOW_TIMES_IN_PRESET = 10;

// What operators set about the game, as the game module uses it. Times are ms where the name says so.
struct TConfigData {
    int32_t DemoTimeMs, GameTimeMs, GameTimeRandomMs, BetPlacedTimeMs, BetPlacedTimeRandomMs;
    int32_t BallOutTimeMs, WarnBeforeGameTimeElapsesMs;
    int32_t BetsOpenMode = 2;  // read when the automaton starts
    int32_t BetSavingMs = 0;   // after bets close, at the station that may take longest

    int32_t InitMotorSpeed, SearchForBallMotorSpeed, BetsOpenMotorSpeed1, BetsClosingMotorSpeed;
    int32_t BlowOutMotorSpeed1, BlowOutMotorSpeed2, BetsClosedMotorSpeed1;
    int32_t ReadWinNumberMotorSpeed1, ReadWinNumberMotorSpeed2, ReadWinNumberMotorSpeed3;
    int32_t DisableMotorWhileTimeGreterThan;  // ms

    int32_t SearchForBallRetries, WinNumberAlgoRetries;
    int32_t WinNumberReadTimeoutMs, WaitForClientsTimeoutMs;
    int32_t SameWinNumberMax, StopGameIfWinNumberKnownWhileBO;

    int32_t BlowAtLastWinNumber, BlowTimesPreset, BlowIfErroNoBallToStartNewGame;
    int32_t BlowTime0Min, BlowTime0Max, BlowTime1Min, BlowTime1Max, BlowTime2Min, BlowTime2Max;
    int32_t BlowTimes[BLOW_PRESETS][BLOW_TIMES_IN_PRESET];  // drawn at every reading

    // Does the game go on by itself once the cause of its error is gone?
    int32_t AutoResumeIfWinNumberKnown, AutoResumeIfCanNotReadWinNumber, AutoResumeIfSameWinNumber;
    int32_t AutoResumeIfWinNumberCheck, AutoResumeIfCommunicationOK, AutoResumeIfConfigurationOK;
    int32_t AutoResumeIfBallSpeed, AutoResumeIfDoorClosed, AutoResumeIfBallOutTimeout;
    int32_t AutoResumeIfBallLapsCount, AutoResumeIfBallInEject, AutoResumeIfBallInCylinder;
    int32_t AutoResumeIfBallOnWheelAndRim, AutoResumeIfTwoBalls, AutoResumeIfBallLost;
    int32_t AutoResumeIfWheelSpeed, AutoResumeAfterPowerDown, AutoResumeIfBallFound;

    int32_t AllowShutdownIfError;
    int32_t DelayBeforeShutdownMS;  // after a mains failure; 0 never
};

// One database parameter of the game. A value outside the limits is replaced by the default.
struct TGameParam {
    const char* Name;
    int32_t Default;
    int32_t Min;
    int32_t Max;
    int32_t Factor;  // seconds in the database, ms in the program
    const char* Caption;
    const char* Description;
    int32_t TConfigData::*Field;
};

constexpr char BETS_OPEN_MODE_DESCRIPTION[] =
    "0-Naj ruleta najprej pozre zogico in zatem odpre stave, 1-naj odpre stave med poziranjem, zogice - brez "
    "WinNumberCheck, 2-Naj ruleta odpre stave in za tem pozre zogico(priporočeno)";

// In the order in which they are read.
const std::vector<TGameParam>& GameParams();

// Takes the values as read, in the order of the parameters, and says in `notices` what it replaced. What no
// parameter sets stays as it is in `data`.
TConfigData MakeConfig(const std::vector<TGameParam>& params, const std::vector<int32_t>& values,
                       std::vector<std::string>& notices, TConfigData data = {});

// The length of one blow in ms, by the preset's rule for choosing a group.
int ChooseBlowTime(const TConfigData& config, const std::function<int(int)>& drawBelow);
