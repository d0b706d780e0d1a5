#include "tests/system/evening/evidence.h"

#include <filesystem>
#include <fstream>

#include "platform/database_statement.h"

namespace evening {
namespace {

using Row = platform::DatabaseStatement;

class Reader {
public:
    Reader(const platform::DatabaseAddress& address, Books& books) : connection(address), books(books) {}

    void Each(const std::string& sql, const std::function<void(const Row&)>& use) {
        Row row(snapshot, sql);
        for (row.Execute(); row.Fetch();) use(row);
    }
    // The first column is an address.
    void EachOfStation(const std::string& sql, const std::function<void(StationBooks&, const Row&)>& use) {
        Each(sql, [&](const Row& row) {
            for (size_t i = 0; i < books.Stations.size(); ++i)
                if (row.Text(0) == "192.168.0." + std::to_string(i + 1)) use(books.Stations[i], row);
        });
    }

private:
    platform::DatabaseConnection connection;
    platform::DatabaseTransaction snapshot{connection, {platform::Access::Read}};
    Books& books;
};

std::string MomentOf(const std::string& column) {
    return "datediff(millisecond from timestamp '1970-01-01 00:00' to " + column + ")";
}

Way WayOf(int64_t kindOfMoney) {
    if (kindOfMoney >= 2000) return kindOfMoney >= 3000 ? COINS : BILLS;
    return kindOfMoney >= 1005 ? TICKETS : kindOfMoney >= 1003 ? TRANSFERS : ATTENDANT;
}

void ReadMoney(Reader& reader) {
    reader.EachOfStation(
        "select CLIENT_IP, MON_OPERATION_TYPE, MON_C_ID, sum(MON_CREDIT_VALUE) from MONETARY "
        "where CONFIRMED = 1 group by 1, 2, 3",
        [](StationBooks& station, const Row& row) {
            (row.Text(1) == "OUT" ? station.Out : station.In)[WayOf(row.Integer(2))] += row.Integer(3);
        });
    reader.EachOfStation(
        "select CLIENT_IP, COUNTER_INDEX, COUNTER_VALUE from DIGITAL_COUNTERS",
        [](StationBooks& station, const Row& row) { station.Counters[row.Integer(1)] = row.Integer(2); });
    reader.EachOfStation("select CLIENT_IP, OWED_CENTS from JACKPOT_OWED",
                         [](StationBooks& station, const Row& row) { station.JackpotOwed = row.Integer(1); });
}

void ReadPlays(Reader& reader, int firstGame) {
    reader.EachOfStation(
        "select CLIENT_IP, GAME_ID from GAME_CLIENTS",
        [](StationBooks& station, const Row& row) { station.RegisteredIn = row.Integer(1); });
    reader.EachOfStation("select FROM_IP, GAME_ID, CREDIT_VALUE, " + MomentOf("TIME_STAMP") +
                             " from CREDIT_TRANSFERS where CLIENT_IP = 'Roulette'",
                         [&](StationBooks& station, const Row& row) {
                             station.Staked += row.Integer(2);
                             if (row.Integer(1) < firstGame) return;
                             Play& play = station.Plays[row.Integer(1)];
                             play.Staked += row.Integer(2);
                             play.Saved = std::max(play.Saved, row.Integer(3));
                         });
    reader.EachOfStation("select TO_IP, GAME_ID, CREDIT_VALUE, CLIENT_IP from CREDIT_TRANSFERS",
                         [&](StationBooks& station, const Row& row) {
                             const int game = row.Integer(1);
                             const int64_t credits = row.Integer(2);
                             const std::string reason = row.Text(3);
                             if (reason == "Jackpot Win") station.Jackpots += credits;
                             if (reason == "Payout Abort") station.NotPaidByHopper += credits;
                             if (reason == "Bet Restore") station.Returned += credits;
                             if (reason == "Roulette") station.Won += credits;
                             if (game < firstGame) return;
                             if (reason == "Bet Restore") station.Plays[game].Returned += credits;
                             if (reason == "Jackpot Win") station.Plays[game].Jackpots.push_back(credits);
                             if (reason != "Roulette") return;
                             station.Plays[game].Won += credits;
                             ++station.Plays[game].Payments;
                         });

    std::string cells;
    for (int i = 0; i < COLUMNS * ROWS; ++i)
        cells += ", X" + std::to_string(i / ROWS) + "Y" + std::to_string(i % ROWS);
    reader.EachOfStation("select CLIENT_IP, GAME_ID" + cells +
                             " from BETS_HISTORY where GAME_ID >= " + std::to_string(firstGame),
                         [](StationBooks& station, const Row& row) {
                             for (int i = 0; i < COLUMNS * ROWS; ++i)
                                 if (const int64_t credits = row.Integer(2 + i))
                                     station.Plays[row.Integer(1)].Stored[{i / ROWS, i % ROWS}] = credits;
                         });
}

}  // namespace

Books ReadBooks(const platform::DatabaseAddress& address, size_t stations, int firstGame) {
    Books books;
    books.Stations.resize(stations);
    Reader reader(address, books);
    reader.Each("select GAME_ID, WIN_NUMBER, LUCKY_NUMBER, " + MomentOf("GAME_P30_START") + ", " +
                    MomentOf("GAME_P40_START") +
                    " from GAME_PHASE_DATA where GAME_ID >= " + std::to_string(firstGame),
                [&](const Row& row) {
                    Game& game = books.Games[row.Integer(0)] = {{}, {}, row.Integer(3), row.Integer(4)};
                    if (!row.IsNull(1)) game.Number = row.Integer(1);
                    if (!row.IsNull(2) && row.Integer(2) >= 0) game.Lucky = row.Integer(2);
                });
    reader.Each(
        "select " + MomentOf("WIN_TIME") + ", iif(JACKPOT_ID = 'GOLD', null, " + MomentOf("LAST_UPDATE") +
            ") from JACKPOT_PHASE_DATA where WIN_TIME is not null",
        [&](const Row& row) {
            books.DarkJackpots.push_back({row.Integer(0), row.IsNull(1) ? INT64_MAX : row.Integer(1)});
        });
    reader.Each("select sum(SHARE_CENTS * WIN_COUNT) from JACKPOT_PHASE_DATA",
                [&](const Row& row) { books.JackpotsDrawn = row.Integer(0); });
    ReadMoney(reader);
    ReadPlays(reader, firstGame);
    return books;
}

std::optional<Size> SizeOf(int process) {
    const std::string folder = "/proc/" + std::to_string(process);
    Size size;
    std::ifstream status(folder + "/status");
    for (std::string word; status >> word;) {
        if (word == "RssAnon:") status >> size.MemoryKB;
        if (word == "Threads:") status >> size.Threads;
    }
    std::error_code gone;
    for (std::filesystem::directory_iterator file(folder + "/fd", gone), end; file != end;
         file.increment(gone))
        ++size.Files;
    return size.MemoryKB > 0 && !gone ? std::optional(size) : std::nullopt;
}

}  // namespace evening
