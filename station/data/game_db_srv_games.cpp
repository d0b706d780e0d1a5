// Registration in games, stored bets and the history of winning numbers.

#include <algorithm>
#include <array>
#include <cstdio>
#include <numeric>
#include <utility>

#include "framework/application.h"
#include "framework/return_codes.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv_object.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"

using platform::DatabaseStatement;

namespace {

constexpr int COLUMNS = 26;
constexpr int ROWS = 11;
constexpr int CELLS = COLUMNS * ROWS;

// ",X0Y0,X0Y1 ... X25Y10": the order of the stored grid.
std::string CellNames() {
    std::string names;
    for (int x = 0; x < COLUMNS; ++x)
        for (int y = 0; y < ROWS; ++y) names += ",X" + std::to_string(x) + "Y" + std::to_string(y);
    return names;
}

const std::string CLOSE_BETS = "execute procedure C_CLOSE_BETS(?, ?, ?, ?, ?, ?, ?)";
const std::string INSERT_GRID = [] {
    std::string text =
        "insert into BETS_HISTORY(GAME_ID,CLIENT_IP,CREDITS_ON_TABLE" + CellNames() + ") values (?,?,?";
    for (int i = 0; i < CELLS; ++i) text += ",?";
    return text + ")";
}();

}  // namespace

int TGameDBSrvObject::GetWinNumberForGame(int64_t gameId) {
    return Ask(Weight::Incidental, "select RES_WIN_NUM from C_GET_WIN_NUM(?)", {gameId});
}

int TGameDBSrvObject::GetWinCreditForGame(const std::string&, int64_t gameId) {
    return Ask(Weight::Incidental, "select RES_WIN_CRE from C_GET_WIN_CRE(?, ?, ?)",
               {StationAddress(pApplication), WheelAddress(pApplication), gameId});
}

int TGameDBSrvObject::IsClientInGame(const std::string& clientIP) {
    return Ask(Weight::Incidental, "select RESULT from C_IS_REG(?)", {clientIP});
}

int TGameDBSrvObject::RegisterClient(const std::string& clientIP, int64_t gameId, int64_t credits,
                                     int langId) {
    return InTransaction([&] {
        PrepareCloseOfBets();  // which is in a hurry then
        return Ask(Weight::Essential, "select RESULT from C_REG(?, ?, ?, ?)",
                   {clientIP, gameId, credits, int64_t{langId}});
    });
}

int TGameDBSrvObject::UnregisterClient(const std::string& clientIP, int64_t gameId) {
    return Ask(Weight::Essential, "select RESULT from C_UNREG(?, ?)", {clientIP, gameId});
}

int TGameDBSrvObject::RefuseLateBets(int64_t gameId, int tooLateSeconds) {
    if (tooLateSeconds == 0) return RET_OK;
    const int result =
        Ask(Weight::Essential, "select RESULT from C_BETS_IN_TIME(?, ?)", {gameId, int64_t{tooLateSeconds}});
    if (result == TOO_LATE) LogLateness(gameId);
    return result;
}

// An hour is no cheat's, but that of a clock that was set.
void TGameDBSrvObject::LogLateness(int64_t gameId) {
    Run(Weight::Incidental,
        "select datediff(second from GAME_P30_START to current_timestamp) from GAME_PHASE_DATA "
        "where GAME_ID = GAME_NUMBER(?)",
        {gameId}, [&](DatabaseStatement& row) {
            if (row.Fetch())
                pApplication->WriteLog(brix2::LT_WARNING, static_cast<int>(gameId),
                                       "By the database's clock bets closed %lld seconds ago.",
                                       static_cast<long long>(row.Integer(0)));
        });
}

void TGameDBSrvObject::PrepareCloseOfBets() {
    try {
        for (const std::string& text : {CLOSE_BETS, INSERT_GRID, JACKPOT_BET}) Prepared(text).Prepare();
    } catch (const platform::DatabaseError& error) {
        std::printf("IBPP:SQLEXCEPTION %s\n", error.what());
    }
}

int TGameDBSrvObject::SaveClientBets(const std::string& clientIP, int64_t gameId, TClosingBets& bets) {
    if (pBets == nullptr) pBets = pApplication->FindModule<TBets>("Bets1");
    if (pBets == nullptr) return RET_PARAM_ERROR;
    return InTransaction([&] {
        int result = RET_GENERAL_ERROR;
        int64_t creditsLeft = 0;
        if (countsOf != clientIP && !SendCounts()) return result;
        Run(Weight::Essential, CLOSE_BETS,
            {clientIP, gameId, bets.Cashable, bets.Playable, int64_t{bets.TooLateSeconds},
             int64_t{bets.WasCutOff}, std::exchange(counts, "")},
            [&](DatabaseStatement& row) {
                if (!row.Fetch()) return;
                result = static_cast<int>(row.Integer(0));
                creditsLeft = row.Integer(1);
                bets.RefusedAccount = result == RET_OK ? 0 : static_cast<int>(row.Integer(2));
                bets.ClosedMsAgo = row.Integer(3);
                bookingTransaction = row.Integer(4);
            });
        if (result != RET_OK) return result;
        Values values{gameId, clientIP, creditsLeft};
        for (int x = 0; x < COLUMNS; ++x)
            for (int y = 0; y < ROWS; ++y) values.emplace_back(int64_t{pBets->getBet(x, y)});
        return Change(Weight::Essential, INSERT_GRID, values);
    });
}

int TGameDBSrvObject::RestoreClientBets(const std::string& clientIP, int64_t gameId, int64_t* creditsOnTable,
                                        int64_t* betSum) {
    if (pGameClient == nullptr) pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    if (pGameClient == nullptr) return RET_PARAM_ERROR;
    static const std::string select =
        "select CREDITS_ON_TABLE" + CellNames() +
        " from BETS_HISTORY where GAME_ID = ? and CLIENT_IP = ? and SETTLED is null";

    bool found = false;
    int64_t credits = 0;
    std::array<int, CELLS> bets{};
    if (!Run(Weight::Incidental, select, {gameId, clientIP}, [&](DatabaseStatement& row) {
            found = row.Fetch();
            if (!found) return;
            credits = row.Integer(0);
            for (int i = 0; i < CELLS; ++i) bets[i] = std::max(0, static_cast<int>(row.Integer(i + 1)));
        }))
        return RET_GENERAL_ERROR;
    if (!found) return 1;

    for (int i = 0; i < CELLS; ++i)
        if (bets[i] > 0) pGameClient->AddBet(i / ROWS, i % ROWS, bets[i]);
    if (creditsOnTable != nullptr) *creditsOnTable = credits;
    if (betSum != nullptr) *betSum = std::accumulate(bets.begin(), bets.end(), int64_t{0});
    return RET_OK;
}

int TGameDBSrvObject::HasClientBets(const std::string& clientIP, int64_t gameId) {
    return Ask(Weight::Incidental,
               "select count(*) from BETS_HISTORY where GAME_ID = ? and CLIENT_IP = ? and SETTLED is null",
               {gameId, clientIP});
}

int TGameDBSrvObject::SettleClientBets(const std::string& clientIP, int64_t gameId) {
    return Change(Weight::Essential,
                  "update BETS_HISTORY set SETTLED = 1 where GAME_ID = ? and CLIENT_IP = ?",
                  {gameId, clientIP});
}

int TGameDBSrvObject::EraseClientBets(const std::string& clientIP, int64_t gameId, int tooLateSeconds) {
    return InTransaction([&] {
        if (const int refusal = RefuseLateBets(gameId, tooLateSeconds)) return refusal;
        return Change(Weight::Essential, "delete from BETS_HISTORY where GAME_ID = ? and CLIENT_IP = ?",
                      {gameId, clientIP});
    });
}

int TGameDBSrvObject::LoadNumbers(const std::string& sql, int count) {
    std::vector<int> numbers;
    int64_t newest = 0;
    if (!Run(Weight::Incidental, sql, {int64_t{count}}, [&](DatabaseStatement& row) {
            numbers.clear();
            while (row.Fetch()) {
                numbers.push_back(static_cast<int>(row.Integer(0)));
                newest = std::max(newest, row.Integer(1));
            }
        }))
        return RET_GENERAL_ERROR;
    WinNumbers = std::move(numbers);
    NewestWinNumberGame = static_cast<int>(newest);
    return RET_OK;
}

int TGameDBSrvObject::LoadWinNums(int count) {
    return LoadNumbers("select RES_WIN_NUM, RES_GAME_ID from C_WIN_NUM_HIST(?) order by RES_GAME_ID", count);
}

int TGameDBSrvObject::LoadHotCold(int count) {
    return LoadNumbers(
        "select RES_WIN_NUM, max(RES_GAME_ID) from C_WIN_NUM_HIST(?) "
        "group by RES_WIN_NUM order by count(*), RES_WIN_NUM",
        count);
}
