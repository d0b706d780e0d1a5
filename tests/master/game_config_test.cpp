#include "master/game/game_config.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

namespace {

std::vector<int32_t> Defaults() {
    std::vector<int32_t> values;
    for (const TGameParam& param : GameParams()) values.push_back(param.Default);
    return values;
}

int32_t& ValueOf(std::vector<int32_t>& values, const std::string& name) {
    const auto& params = GameParams();
    const auto found =
        std::find_if(params.begin(), params.end(), [&](const TGameParam& p) { return name == p.Name; });
    EXPECT_NE(found, params.end()) << name;
    return values[found - params.begin()];
}

// The defaults need no correction, and every name fits into the database.
TEST(GameConfig, DefaultsAreSound) {
    std::vector<std::string> notices;
    const TConfigData config = MakeConfig(GameParams(), Defaults(), notices);
    EXPECT_TRUE(notices.empty()) << notices.front();
    EXPECT_EQ(config.DemoTimeMs, 60000);
    EXPECT_EQ(config.DelayBeforeShutdownMS, 120000);
    std::set<std::string> names;
    for (const TGameParam& param : GameParams()) {
        EXPECT_LE(std::string(param.Name).size(), 40u) << param.Name;
        EXPECT_TRUE(names.insert(param.Name).second) << param.Name << " stands twice";
    }
}

// Whatever scripts and hands have stored, the game gets values that it can work with, and the log tells.
TEST(GameConfig, BadValuesAreReplaced) {
    const struct {
        const char* Name;
        int32_t Value;
        int32_t TConfigData::*Field;
        int32_t Used;
    } cases[] = {
        {"GAME_TIME", -5, &TConfigData::GameTimeMs, 20000},
        {"BALL_OUT_TIME", 2000000000, &TConfigData::BallOutTimeMs, 5000},
        {"MOTOR_SPEED_BLOW_OUT_1", 99, &TConfigData::BlowOutMotorSpeed1, 9},
        {"BLOW_TIMES_PRESET", 8, &TConfigData::BlowTimesPreset, 4},
        {"GAME_TIME_RANDOM", 0, &TConfigData::GameTimeRandomMs, 0},
    };
    for (const auto& test : cases) {
        std::vector<int32_t> values = Defaults();
        ValueOf(values, test.Name) = test.Value;
        std::vector<std::string> notices;
        EXPECT_EQ(MakeConfig(GameParams(), values, notices).*test.Field, test.Used) << test.Name;
        EXPECT_EQ(notices.empty(), test.Value == 0) << test.Name;
    }
}

// Blow times stay within their interval, or the default one when it is turned round, and the preset chooses.
TEST(GameConfig, BlowTimes) {
    std::vector<int32_t> values = Defaults();
    ValueOf(values, "BLOW_TIME_0_MIN") = 1000;
    ValueOf(values, "BLOW_TIME_0_MAX") = 1001;
    ValueOf(values, "BLOW_TIME_1_MIN") = 5000;
    ValueOf(values, "BLOW_TIME_1_MAX") = 4000;
    const struct {
        int Preset;
        std::set<int> Groups;
    } cases[] = {{0, {0}},       {1, {1}},    {2, {2}},    {3, {0, 1, 2}},
                 {4, {0, 1, 2}}, {5, {0, 1}}, {6, {1, 2}}, {7, {0, 2}}};
    for (const auto& test : cases) {
        ValueOf(values, "BLOW_TIMES_PRESET") = test.Preset;
        std::vector<std::string> notices;
        TConfigData config = MakeConfig(GameParams(), values, notices);
        for (const int time : config.BlowTimes[0]) EXPECT_TRUE(time == 1000 || time == 1001) << time;
        for (const int time : config.BlowTimes[1]) EXPECT_TRUE(time >= 1700 && time <= 2700) << time;
        for (int group = 0; group < BLOW_PRESETS; ++group) std::fill_n(config.BlowTimes[group], 10, group);
        std::set<int> groups;
        int next = 0;
        for (int i = 0; i < 100; ++i)
            groups.insert(ChooseBlowTime(config, [&](int count) { return next++ / 3 % count; }));
        EXPECT_EQ(groups, test.Groups) << "preset " << test.Preset;
    }
}

}  // namespace
