#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// The master's database console: one connection and one transaction for the whole program. Any thread may
// call it; an operation waits while another thread uses the database. Results below 0 are failures.
namespace dbcon {

struct TMyData;
extern TMyData* pMyData;  // null while there is no console

// 0; -1 a text is empty, -2 no connection, -3 anything else. User and password are the parameters DBUser and
// DBPass. The master's address is the parameter MasterIP, as it is at each call.
int Init(const std::string& server, const std::string& path);
// The same with the master's address fixed for good.
int Init(const std::string& masterAddress, const std::string& server, const std::string& path);
int Destroy();

// This program plays the games of the database. From now on each new connection ends what an earlier one has
// left behind, which may hold the game's row. -1 when that can't be done.
int TakeGames();

int Connect();  // 0; 1 when it was connected
int Disconnect();
bool IsConnected();
// The number of the connection on which the database answers, at once; else 0. Another number than before
// tells that it was away in between.
unsigned AnsweringConnection();
int RepairConnection();
// What to do when the database has lacked something that this program asks for, or another program plays with
// it; else "".
std::string SchemaAdvice();
// The regular care of the database: a moment's work.
int ServiceDatabase();

// The caller holds the console from the start to the end of its transaction.
int StartTransaction();
int CommitTransaction();  // below 0 also when a parameter could not be read since the start
int RollbackTransaction();

// Tells whether the database has left a parameter unanswered that this thread asked for since this object was
// made. What stands in its place then is no setting of anybody's. A missing parameter is an answer.
class TReading {
public:
    TReading();
    bool HasFailed() const;

private:
    const unsigned failedBefore;
};

// Null destinations are skipped. Below 0 the parameter is missing or could not be read.
int GetParamInt(const std::string& name, int32_t* number, std::string* text, std::string* caption,
                std::string* description, int languageId);
int GetParamFloat(const std::string& name, double* number, std::string* text, std::string* caption,
                  std::string* description, int languageId);
int SetParamInt(const std::string& user, const std::string& name, int32_t number, const std::string& text,
                const std::string& caption, const std::string& description, int languageId);
// Adds a missing parameter with its default; gives the default whenever it can't be read. Always 0.
int ReadOrAddParam(const std::string& name, int32_t* number, std::string* text, int32_t numberDefault,
                   const std::string& textDefault, const std::string& caption, const std::string& description,
                   int languageId);
int ReadOrAddParamForClient(const std::string& address, const std::string& name, int32_t* number,
                            std::string* text, int32_t numberDefault, const std::string& textDefault,
                            const std::string& caption, const std::string& description, int languageId);

int OpenGame(int32_t* gameId);
int CloseGame(int32_t gameId);
// winNumber -1 and an empty text leave what is stored. The number counts from phase 40 on and then for good.
constexpr int ANOTHER_NUMBER_IS_STORED = -3;
constexpr int GAME_IS_CLOSED = -2;
constexpr int UNKNOWN_GAME = -1;
constexpr int FAILED_TO_SAVE = -5;
// With phases 24 and 30 closeInMs tells when bets close; below 0 they closed that long ago.
int SaveGameState(int32_t gameId, int state, int winNumber, const std::string& text = "",
                  std::optional<int32_t> closeInMs = {});

// The number that wins the jackpot in this game, -1 for none. A game that was interrupted keeps its first,
// which is then given back.
int SaveLuckyNumber(int32_t gameId, int16_t* luckyNumber);

// On which number the game has won the jackpot, -1 for none; NO_GAME while it has no number.
int GetJackpotOutcome(int32_t gameId, int* luckyNumber);

struct TLastGame {
    int32_t GameID = 0;
    int State = 0;  // last one saved, also an error state
    int Phase = 0;  // last regular phase
    int WinNumber = -1;
};
constexpr int NO_GAME = -1;
int GetLastGame(TLastGame& game);

// For how long after the closing any station may save its bets.
int GetBetSavingSeconds();
int CountClientsInGame(int32_t gameId, bool withCreditOnly);
int CountStakes(int32_t gameId);                       // the stations whose bets are stored
int GetWinNumberHistory(uint8_t* numbers, int count);  // newest first; 255 where there is none

int GetProfit(int days, int64_t* credits);  // bets minus wins of all stations

int WriteLog(uint32_t gameId, uint32_t type, const std::string& message);

struct TInstance {
    std::string MasterIP;
    std::string RouletteIP;
    std::string Name;
};
// Tells the database that this machine is here, and learns its addresses from it.
int RegisterInstance(const std::string& hardwareAddress, const std::string& version,
                     const std::string& status, TInstance* instance);

std::string itoa(int64_t value, int base);

}  // namespace dbcon
