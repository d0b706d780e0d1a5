#include "master/jackpot/jackpot_server_object.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <system_error>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "link/game_phases.h"
#include "master/dbcon.h"
#include "master/random_draw.h"
#include "platform/clock.h"
#include "platform/database_server.h"

using brix2::pApp;

namespace {

constexpr char WHEEL[] = "192.168.0.0";
constexpr int LANGUAGE = 14;
constexpr std::chrono::milliseconds FIRST_PASS{5000};
constexpr std::chrono::milliseconds PASS_EVERY{3000};
constexpr int16_t NO_LUCKY_NUMBER = -3;
constexpr int16_t NO_NUMBER = -1;
constexpr uint32_t SHOW_WON_MS = 18000;

int ReadWheelParam(const std::string& name, int byDefault, const char* caption, const char* description) {
    int32_t value = byDefault;
    dbcon::ReadOrAddParamForClient(WHEEL, name, &value, nullptr, byDefault, std::to_string(byDefault),
                                   caption, description, LANGUAGE);
    return value;
}

std::string ReadWheelText(const char* name, int32_t* number, int32_t numberDefault, const char* textDefault,
                          const char* caption, const char* description) {
    std::string text;
    dbcon::ReadOrAddParamForClient(WHEEL, name, number, &text, numberDefault, textDefault, caption,
                                   description, LANGUAGE);
    return text;
}

}  // namespace

int TJackpotServerObject::Load(void*) {
    pRG = pApp->FindModule<TRGSA>("GameMan1");
    if (!pRG) {
        std::puts("wheelhost: ERROR: TJackpotServer can not get modules pointers. Exiting...");
        return -1;
    }
    const std::string gameServer = pApp->GetParam("DBServer")->AsString();
    if (dbcon::GetParamInt("JACKPOT_DB_SRV", nullptr, &databaseServer, nullptr, nullptr, 11) < 0) {
        databaseServer = gameServer;
    }
    std::printf(ConnectDatabase() ? "Jackpot DB connected to %s:%s - SUCCESS!\n"
                                  : "Jackpot DB connecting to %s:%s - FAILED!\n",
                databaseServer.c_str(), pApp->GetParam("DBPath")->AsString().c_str());
    hasOtherServer =
        platform::DatabaseServerWithPort(databaseServer) != platform::DatabaseServerWithPort(gameServer);
    std::printf("###Jackpot DisconnectAfterQuery=%s\n", IsOfAnotherWheel() ? "true" : "false");
    database.DBDisconnect();

    pApp->AddActionListener(Action::RGSAPhase21aCreate, this, &TJackpotServerObject::OnNewGame);
    pApp->AddActionListener(Action::RGSAPhase21bEnter, this, &TJackpotServerObject::OnBetsOpen);
    ReadBonusSpin();
    try {
        thread.Start([this] { MainInThreadJackpot(); });
        std::puts("Jackpot thread started and running.");
    } catch (const std::system_error&) {
        std::puts("Error while starting thread for JackpotUpdate. Jackpot will remain disabled.");
    }
    return 0;
}

int TJackpotServerObject::Unload() {
    thread.Stop();
    return 0;
}

void TJackpotServerObject::ReadBonusSpin() {
    dbcon::StartTransaction();
    bonusSpin.Enabled =
        ReadWheelParam("BONUSSPIN_ENABLE", 0, "Bonus Spin Enable", "Bonus spin enabled or disabled") != 0;
    bonusSpin.Chance = std::atoi(
        ReadWheelText("BONUSSPIN_CHANCE", nullptr, 300, "300", "Bonus Spin Chance", "One game in that many")
            .c_str());
    ParseGrpValues(ReadWheelText("BONUSSPIN_MULTIPLIER", nullptr, 0,
                                 "10:20:30:50:100:200:", "Bonus Spin Multiplier", "Multipliers in percent"),
                   bonusSpin.Multipliers);
    ParseGrpValues(ReadWheelText("BONUSSPIN_DAYS", nullptr, 0, "0:1:2:3:4:5:6:", "Bonus Spin Days",
                                 "Week days, 0 is Sunday"),
                   bonusSpin.Days);
    ParseGrpValues(ReadWheelText("BONUSSPIN_HOURS", nullptr, 0,
                                 "0:1:2:3:4:5:6:7:8:9:10:11:12:13:14:16:17:18:19:20:21:22:23:",
                                 "Bonus Spin Hours", "Hours of the day"),
                   bonusSpin.Hours);
    const std::string days =
        ReadWheelText("BONUSSPIN_HOLD_AMOUNT", &bonusSpin.HoldAmount, 1000000, "30", "Bonus Spin Hold Amount",
                      "Number: credits that the wheel must have won, text: within that many days");
    bonusSpin.HoldDays = std::atoi(days.c_str());
    dbcon::CommitTransaction();
}

void TJackpotServerObject::OnNewGame() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    const auto profit = [](int days) {
        int64_t credits = 0;
        return dbcon::GetProfit(days, &credits) < 0 ? 0 : credits;
    };
    const int multiplier = DrawBonusSpin(bonusSpin, local, profit, DrawBelow);
    if (multiplier > 0) std::printf("BonusSPIN with %d %%\n", multiplier);

    std::lock_guard<std::mutex> lock(mutex);
    isUndecided = true;
    isJackpotGame = 0;
    lIsBonusSpinGame = multiplier > 0 ? 1 : 0;
    lBonusSpinSuggestedMultiplierPercent = bonusSpin.Enabled ? multiplier : 100;
    lFreeSpinInNextGame = 0;
}

// A game that is played again has another lucky number.
void TJackpotServerObject::OnBetsOpen() {
    std::lock_guard<std::mutex> lock(mutex);
    isUndecided = true;
}

int TJackpotServerObject::DecideGame(uint32_t gameId, const TJackpotLevelRules* rules, int levelsOn) {
    const int played = DecideJackpotGame(draw, rules, levelsOn, DrawBelow);
    if (played > 0) {
        pApp->WriteLog(brix2::LT_INFO, gameId,
                       "This is a jackpot game for %s *********************************",
                       levels[played - 1].Name);
    }
    return played;
}

void TJackpotServerObject::DecideNewGame() {
    {
        std::lock_guard<std::mutex> lock(mutex);
        if (!std::exchange(isUndecided, false)) return;
    }
    uint32_t gameId = 0;
    int16_t lucky = NO_NUMBER;
    pRG->GetGameData(&gameId, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, &lucky, nullptr);

    const dbcon::TReading settings;
    dbcon::StartTransaction();
    const int enabled = ReadWheelParam("JACKPOT_ENABLE", 0, "Jackpot Enable", EnableDescription());
    const int levelsOn = enabled == 0 ? 0 : enabled == 2 ? Levels() : 1;
    TJackpotLevelRules rules[JACKPOT_LEVELS];
    bool show[JACKPOT_LEVELS] = {};
    for (int i = 0; i < levelsOn; ++i) {
        const std::string name = levels[i].Name;
        // The panel edits one mode for all levels; a level may have its own.
        const int mode =
            ReadWheelParam("JACKPOT_MODE", 1, "Jackpot Mode", "Jackpot mode. Lucky number=1, Random=0");
        rules[i].Mode = mode;
        if (ModeKey(name) != "JACKPOT_MODE")
            dbcon::GetParamInt(ModeKey(name), &rules[i].Mode, nullptr, nullptr, nullptr, 0);
        show[i] = ReadWheelParam(
                      "J_" + name + "_LUCKY_WHILE_BETS_OPEN", 0, "Show Jackpot While Bet Open",
                      "If false, jackpot lucky number will remain hidden while bets are open and show at "
                      "bets close.") != 0;
        rules[i].EveryMin = ReadWheelParam("J_" + name + "_EVERY_MIN", 10, "Jackpot Game Every Min",
                                           "Play one jackpot game randomly between Min and Max");
        rules[i].EveryMax = ReadWheelParam("J_" + name + "_EVERY_MAX", 30, "Jackpot Game Every Max",
                                           "Play one jackpot game randomly between Min and Max");
    }
    const bool autoReset =
        ReadWheelParam("JACKPOT_AUTO_RESET", 0, "Jackpot AutoReset",
                       "After a Jackpot has occoured, can the machine start over with jackpot counting.") !=
        0;
    dbcon::CommitTransaction();
    if (settings.HasFailed()) {
        std::lock_guard<std::mutex> lock(mutex);
        isUndecided = true;  // at the next pass
        return;
    }

    jEnabled = enabled;
    AutoReset = autoReset;
    if (gameId != drawnGame) playedLevel = levelsOn > 0 ? DecideGame(gameId, rules, levelsOn) : 0;
    drawnGame = gameId;
    int played = playedLevel;
    if (played == 0) lucky = NO_NUMBER;
    // Stations draw by what is stored.
    const int stored = dbcon::SaveLuckyNumber(static_cast<int32_t>(gameId), &lucky);
    played = stored == 0 && lucky != NO_NUMBER ? std::max(played, 1) : 0;
    std::lock_guard<std::mutex> lock(mutex);
    for (int i = 0; i < levelsOn; ++i) levels[i].ShowLuckyWhileBetsOpen = show[i];
    if (!isUndecided)
        isJackpotGame = static_cast<int16_t>(played);  // else it was decided for a game that is over
    luckyNumber = stored == 0 ? lucky : NO_NUMBER;
}

void TJackpotServerObject::ShowFailure(const std::string& status) {
    std::lock_guard<std::mutex> lock(mutex);
    for (TLevel& level : levels) {
        level.ValueCents = level.ReloadPotValueCents = 0;
        level.Status = status;
    }
    isJackpotGame = 0;
}

bool TJackpotServerObject::ConnectDatabase() {
    return database.isConnected() || database.DBConnect(databaseServer, pApp->GetParam("DBPath")->AsString(),
                                                        pApp->GetParam("DBUser")->AsString(),
                                                        pApp->GetParam("DBPass")->AsString()) == 0;
}

void TJackpotServerObject::AskDatabase() {
    if (jEnabled == 0) return ShowFailure("Jackpot disabled");
    if (!ConnectDatabase()) {
        std::puts("ERROR no connection to JACKPOT Server. Will retry later...");
        return ShowFailure("ERROR connecting to jackpot server(" + databaseServer + ":" +
                           pApp->GetParam("DBPath")->AsString() + ")");
    }
    const bool isOfAnotherWheel = IsOfAnotherWheel();
    if (isOfAnotherWheel) TellOutcomes();
    for (int i = 0; i < Levels(); ++i) {
        TJackpotDatabase::TJackpotState state;
        // A passing conflict leaves what was shown before.
        if (database.jGetStatus(levels[i].Name, state) == -4) continue;
        std::lock_guard<std::mutex> lock(mutex);
        levels[i].ValueCents = state.PotCents;
        levels[i].ReloadPotValueCents = state.ReloadPotCents;
        levels[i].Status = state.Status;
    }
    for (int i = 0; AutoReset && i < Levels(); ++i) ResetWhenSeen(levels[i]);
    if (isOfAnotherWheel) database.DBDisconnect();
}

// One server has many names, so only the database itself can tell.
bool TJackpotServerObject::IsOfAnotherWheel() {
    return hasOtherServer &&
           dbcon::GetParamInt("J_GOLD_GROUP_ID", nullptr, &wheel, nullptr, nullptr, 11) >= 0 &&
           database.jIsOfWheel(wheel) == 0;
}

// Another wheel's server knows no games of this one. Told, it draws for stations that can't ask.
void TJackpotServerObject::TellOutcomes() {
    for (int game = 0; (game = database.jGetUntoldGame(wheel, game)) > 0;) {
        int lucky = NO_NUMBER;
        const int result = dbcon::GetJackpotOutcome(game, &lucky);
        if (result == dbcon::NO_GAME) continue;
        // The first game that has won counts, so none may overtake another.
        if (result != 0 || database.jTellOutcome(wheel, game, lucky) != 0) return;
    }
}

// Once everybody has seen that it was won. It asks again until it is done, and no winner has to live for
// that.
void TJackpotServerObject::ResetWhenSeen(TLevel& level) {
    if (level.Status != "WIN") return level.WonSince.reset();
    if (!level.WonSince) level.WonSince = platform::Ticks();
    if (platform::Ticks() - *level.WonSince < SHOW_WON_MS) return;
    std::string caption;
    if (database.jReset(level.Name, caption) == 0)
        pApp->WriteLog(brix2::LT_CRITICAL_INFO, 0, "Jackpot %s: %s", level.Name, caption.c_str());
}

void TJackpotServerObject::UpdateJackpotStatus() {
    DecideNewGame();
    AskDatabase();
}

void TJackpotServerObject::MainInThreadJackpot() {
    for (bool goesOn = thread.Wait(FIRST_PASS); goesOn; goesOn = thread.Wait(PASS_EVERY)) {
        try {
            UpdateJackpotStatus();
        } catch (const std::exception&) {
            std::puts("JackpotServer Thread exception1");
        }
    }
    database.DBDisconnect();
}

int16_t TJackpotServerObject::getLuckyNumber() {
    int16_t phase = 0, lucky = 0;
    pRG->GetGameData(nullptr, nullptr, nullptr, nullptr, nullptr, &phase, nullptr, &lucky, nullptr);
    std::lock_guard<std::mutex> lock(mutex);
    if (isJackpotGame == 0 || phase == STARTING_GAME_STATE || phase > CLOSING_GAME_STATE)
        return NO_LUCKY_NUMBER;
    const bool isShown = levels[isJackpotGame - 1].ShowLuckyWhileBetsOpen ||
                         (phase >= WAITING_WIN_NUMBER_STATE && !isUndecided);
    if (!isShown) return NO_LUCKY_NUMBER;
    return luckyNumber == NO_NUMBER ? lucky : luckyNumber;
}

int16_t TJackpotServerObject::getIsJackpotGame() {
    std::lock_guard<std::mutex> lock(mutex);
    return isJackpotGame;
}

int32_t TJackpotServerObject::getIsBonusSpinGame() {
    std::lock_guard<std::mutex> lock(mutex);
    return lIsBonusSpinGame;
}

int32_t TJackpotServerObject::getBonusSpinSuggestedMultiplierPercent() {
    std::lock_guard<std::mutex> lock(mutex);
    return lBonusSpinSuggestedMultiplierPercent;
}

int32_t TJackpotServerObject::getIsFreeSpinInNextGame() {
    std::lock_guard<std::mutex> lock(mutex);
    return lFreeSpinInNextGame;
}

int64_t TJackpotServerObject::getValueCents(int level) {
    if (level < 0 || level >= JACKPOT_LEVELS) return 0;
    std::lock_guard<std::mutex> lock(mutex);
    return levels[level].ValueCents;
}

int64_t TJackpotServerObject::getReloadValueCents(int level) {
    if (level < 0 || level >= JACKPOT_LEVELS) return 0;
    std::lock_guard<std::mutex> lock(mutex);
    return levels[level].ReloadPotValueCents;
}

std::string TJackpotServerObject::getJackpotStatus(int level) {
    if (level < 0 || level >= JACKPOT_LEVELS) return "";
    std::lock_guard<std::mutex> lock(mutex);
    return levels[level].Status;
}
