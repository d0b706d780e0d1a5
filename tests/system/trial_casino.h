#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "database/wheel_database.h"
#include "platform/database_statement.h"
#include "tests/platform/trial_server.h"
#include "tests/real_time/game_lost.h"
#include "tests/system/program.h"
#include "tests/waiting.h"

// What follows the names of the station's programs and of its pictures' folder.
#ifndef STATION_BUILD
#define STATION_BUILD ""
#endif

// A database server, a master on the playing board, and stations whose players bet one credit on each number
// of their half of the table: the first station on the lower half, the second on the upper one, and so on. Of
// two neighbours one wins every game and the other loses it.
class TrialCasino {
public:
    static constexpr int STAKE = 19;
    static constexpr int WIN = 36;
    static constexpr int PAID_IN = 10000;  // credits

    // With a port the master plays on the board behind it, else on the null board.
    explicit TrialCasino(std::string stationProgram = BUILD_DIR "/played-station" STATION_BUILD,
                         const std::string& masterProgram = BUILD_DIR "/wheelhost",
                         const std::string& boardPort = "", int betSeconds = 8)
        : folder(TrialFolder::Path() / "casino"),
          master(masterProgram, folder / "master.out"),
          port(std::to_string(TrialServer::FreePort())),
          stationProgram(std::move(stationProgram)) {
        std::filesystem::remove_all(folder);  // of the test before
        std::filesystem::create_directories(folder / "Wheelhost");
        address = server.Address();
        address.Path = (folder / "wheel.fdb").string();
        std::filesystem::permissions(folder, std::filesystem::perms::all);
        database::CreateOrUpdate(address);
        Set("192.168.0.254", "CB_PORT", 0, boardPort);
        for (const auto& [name, value] : std::map<std::string, int>{{"CB_TYPE", boardPort.empty() ? 0 : 3},
                                                                    {"DEMO_TIME", betSeconds},
                                                                    {"GAME_TIME", betSeconds},
                                                                    {"GAME_TIME_RANDOM", 0},
                                                                    {"BALL_OUT_TIME", 2},
                                                                    {"WARN_BEFORE_GAME_TIME_ELAPSES", 1},
                                                                    {"SAME_WIN_NUMBER_MAX", 0}})
            Set("192.168.0.254", name, value);
        Set("192.168.0.0", "IS_DOUBLE_ZERO", 1);
        Set("192.168.0.0", "ROULETTE_NAME", 0, "Trial");  // a station may be up before the master
        Set("192.168.0.0", "RPC_PORT_RNG1", std::stoi(port));
        StartMaster();
    }

    // --- The programs

    void StartMaster() { master.Start(MasterSettings()); }
    Program::Environment MasterSettings() const {
        return {{"eSRV_DB_SERVER_IP", address.Server},
                {"eSRV_DB_PATH", address.Path},
                {"eSRV_DB_UNAME", address.User},
                {"eSRV_DB_PASS", address.Password},
                {"eSRV_LOG_FILE_PATH", (folder / "master.log").string()},
                {"eSRV_RPC_PORT", port},
                {"eSRV_MASTER_IP", "192.168.0.254"},
                {"eSRV_ENABLE_RPC", "true"},
                {"eSRV_LISTEN_IP_ADDRESS", "127.0.0.1"},
                {"INSTALL_ROOT", folder.string()},
                {"SDL_VIDEODRIVER", "dummy"},
                {"SDL_AUDIODRIVER", "dummy"}};
    }

    int Port() const { return std::stoi(port); }

    Program& AddStation(const std::string& plug = "") {
        const std::string number = std::to_string(stations.size() + 1);
        stations.emplace_back(stationProgram, folder / ("station" + number + ".out"));
        StartStation(stations.size() - 1, plug);
        return stations.back();
    }
    void StartStation(size_t index, const std::string& plug = "") {
        stations[index].Start(SettingsOf(index, plug));
    }
    Program::Environment SettingsOf(size_t index, const std::string& plug = "") const {
        const std::string number = std::to_string(index + 1);
        const std::string home = (folder / ("station" + number)).string();
        std::filesystem::create_directories(home);
        Program::Environment settings{{"CLIENT_IP", "127.0.0." + number},
                                      {"MASTER_IP", "192.168.0.254"},
                                      {"ROULETTE_IP", "192.168.0.0"},
                                      {"WORKING_DIR", BUILD_DIR "/artwork" STATION_BUILD},
                                      {"OLD_GAMES_DIR", home},
                                      {"STATE_DIR", home + "/own"},
                                      {"DB_SRV", address.Server},
                                      {"DB_PATH", address.Path},
                                      {"DB_UNAME", address.User},
                                      {"DB_PASS", address.Password},
                                      {"LOG_FILENAME", home + "/kv7.log"},
                                      {"SDL_VIDEODRIVER", "dummy"},
                                      {"SDL_AUDIODRIVER", "dummy"},
                                      {"TRIAL_MONEY", std::to_string(PAID_IN / 100)},
                                      {"PLAYER_LEAVES", (folder / "closing-time").string()},
                                      {"FIRST_NUMBER", std::to_string(FirstNumber(index))},
                                      {"PLUG", plug}};
        for (const auto& [name, value] : stationSettings) settings[name] = value;
        return settings;
    }

    // The players of the stations bet no more.
    void HoldPlayers() { std::ofstream(folder / "closing-time") << "\n"; }
    // Stations come up at any moment of a betting time. Players who were held until now all begin in the same
    // game, and have all its time.
    bool LetPlayersBegin() {
        for (const Program& station : stations)
            if (!WaitFor([&] { return station.Count("@SAGameInitEnter") > 0; }, 120)) return false;
        const int balls = master.Count("Phase 31: ");
        return WaitFor([&] { return master.Count("Phase 31: ") > balls; }, 120) &&
               std::filesystem::remove(folder / "closing-time");
    }
    // Players stop betting, and whoever still plays a game plays it to its end.
    bool Close() {
        HoldPlayers();
        const int games = master.Count(newGame);
        return WaitFor([&] { return master.Count(newGame) >= games + 2; }, 120);
    }

    template <class Condition>
    static bool WaitFor(Condition condition, int seconds) {
        return HoldsWithin(seconds, condition, Sleeping(std::chrono::milliseconds(20)));
    }

    void Set(const std::string& owner, const std::string& name, int value) {
        Set(owner, name, value, std::to_string(value));
    }
    void Set(const std::string& owner, const std::string& name, int value, const std::string& text) {
        Sql("select RESULT from SET_PARAM('" + owner + "', 'test', '" + name + "', null, null, 14, " +
            std::to_string(value) + ", '" + text + "')");
    }

    // --- The database

    std::vector<std::vector<int64_t>> Sql(const std::string& text) {
        platform::DatabaseConnection connection(address);
        connection.Connect();
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, text);
        statement.Execute();
        std::vector<std::vector<int64_t>> rows;
        while (!statement.Columns().empty() && statement.Fetch()) {
            rows.emplace_back();
            for (size_t i = 0; i < statement.Columns().size(); ++i)
                rows.back().push_back(statement.Integer(i));
        }
        transaction.Commit();
        return rows;
    }
    // Procedures, triggers and tables change while nobody is connected: the server may die of it when one is
    // in use. It believes in a killed program for a moment, so it is started anew as well.
    void Redefine(const std::vector<std::string>& texts) {
        master.Kill();
        for (Program& station : stations) station.Kill();
        server.Kill();
        server.Start();
        for (const std::string& text : texts) Sql(text);
    }
    int64_t Counter(size_t station, int counter) {
        return Sql("select RES_COUNTER_VALUE from GET_DIGITAL_CNT('" + Ip(station) + "', " +
                   std::to_string(counter) + ")")
            .at(0)
            .at(0);
    }
    static std::string Ip(size_t station) { return "192.168.0." + std::to_string(station + 1); }

    static int FirstNumber(size_t station) { return station % 2 == 0 ? 0 : STAKE; }
    static int64_t WinOf(size_t station, int64_t number) {
        const int first = FirstNumber(station);
        return number >= first && number < first + STAKE ? WIN : 0;
    }

    struct Game {
        int64_t Id, Number, Staked, Won, Returned;
    };
    // What moved between the station and the wheel, by game.
    std::vector<Game> Games(size_t station) {
        const std::string ip = "'" + Ip(station) + "'";
        std::vector<Game> games;
        for (const auto& row :
             Sql("select t.GAME_ID, coalesce(max(p.WIN_NUMBER), -1), "
                 "sum(iif(t.FROM_IP = " +
                 ip +
                 " and t.CLIENT_IP = 'Roulette', t.CREDIT_VALUE, 0)), "
                 "sum(iif(t.TO_IP = " +
                 ip +
                 " and t.CLIENT_IP = 'Roulette', t.CREDIT_VALUE, 0)), "
                 "sum(iif(t.TO_IP = " +
                 ip +
                 " and t.CLIENT_IP = 'Bet Restore', t.CREDIT_VALUE, 0)) "
                 "from CREDIT_TRANSFERS t left join GAME_PHASE_DATA p on p.GAME_ID = t.GAME_ID "
                 "where " +
                 ip +
                 " in (t.FROM_IP, t.TO_IP) and t.CLIENT_IP <> 'MONEY_IN' "
                 "group by t.GAME_ID order by t.GAME_ID"))
            games.push_back({row[0], row[1], row[2], row[3], row[4]});
        return games;
    }

    TrialServer server;
    platform::DatabaseAddress address;
    const std::filesystem::path folder;
    Program master;
    std::string newGame = "Phase 20: New game";  // as the master tells it
    std::deque<Program> stations;
    Program::Environment stationSettings;  // in place of the usual ones

private:
    const std::string port;
    const std::string stationProgram;
};
