#pragma once

#include <functional>
#include <future>
#include <optional>

#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"

class TBets;
class TGameClient;

// What the master tells about the jackpot.
struct TJackpotNews {
    int64_t potCents = 0;
    int64_t reloadPotCents = 0;
    std::string status;
    int luckyNumber = -1;
    bool isJackpotGame = false;
};

// Every bet on the table is also one in the jackpot: it is drawn when the game has its number, and a share
// that was won is kept in the wheel's database until the player has its credits.
class TJackpotClientObject : public TJackpotClient {
public:
    using TAskMaster = std::function<TJackpotNews()>;

    TJackpotClientObject();  // asks over the station's own link
    explicit TJackpotClientObject(TAskMaster askMaster) : askMaster(std::move(askMaster)) {}

    int Load(void* data) override;
    int Unload() override;

    std::string getStatus() override { return StatusText; }
    bool isJackpotEnabled() override { return Enabled && Connected; }
    int JackpotReset() override;
    int jSetToValue(int64_t cents) override;
    int jOnOff(bool enabled) override;
    int64_t getPotValueCents() override { return WholeCredits(PotValueCents); }
    int64_t getReloadPotValueCents() override { return WholeCredits(ReloadPotValueCents); }

    // True when the jackpot's database can be used right now. Waits for another server at most
    // JACKPOT_CONNECT_TIMEOUT_MS.
    bool DoConnectionCheck();

private:
    enum TGambleStatus { LOST = 0, WAITING = 1, WON = 2, NO_BET = -2 };

    void ReadParameters();
    void ConnectOtherServer(const std::string& server);
    void ListenToGame();

    void OnBetsOpen() { BetsOpen = true; }
    void OnBetsGone() { BetsOpen = false; }
    void OnNewGameStart();
    void OnPlayerBet();
    void OnPlayerBetDelayed();
    void OnWinsCalculate(const std::string& action, intptr_t winNumber, intptr_t);
    void OnGetUpdateLuckyNumberTimer();

    // 1 the player shall win, 2 not, 0 leaves it to the jackpot's own draw.
    int WaitingPrize(int winLoose);
    int AskForShare() { return WaitingPrize(2); }
    int Gamble(int winLoose);
    void OnGambled(int status);

    // What a lost connection or a power cut has left open, if anything.
    void SettlePrize();
    void OnPrizeWon();
    void PayPrize();
    int BookPrize(int64_t credits);
    void MoveRemainder(int64_t cents);
    std::optional<TOwedPrize> ReadOwed();  // nothing: nobody knows
    int StoreOwed(int64_t cents, int winLoose);

    void PlaceOneCreditBet();
    void ResetSoon();
    void JackpotAutomaticReset();
    void CheckIfAutoResetSuccessful();

    int64_t WholeCredits(int64_t cents);
    int64_t WorthInCents(int64_t credits);
    void Log(unsigned level, const std::string& text);

    const TAskMaster askMaster;
    TBets* Bets = nullptr;
    TGameClient* GameClient = nullptr;

    std::string ClientId;  // this station among all that play for the jackpot
    std::string Message;   // of the last procedure
    std::string StatusText;
    int64_t PotValueCents = 0;
    int64_t ReloadPotValueCents = 0;
    bool Enabled = false;
    bool AutoReset = false;
    uint32_t ConnectTimeoutMs = 0;

    bool Connected = false;
    std::future<bool> connecting;  // while it runs, JackpotDBSrv is its

    bool BetsOpen = false;
    int BetResult = -1;  // 0: the bet of this game is placed
    int GambleStatus = LOST;
    int GameId = 0;
    int AutoResetRetries = 0;

    // The prize that the player has still to get, as the wheel's database has it: the whole pot in cents, or
    // SHARE_OPEN while other winners have still to draw. Without a value nobody knows. Only at 0 bets are
    // placed.
    std::optional<int64_t> owed;
    int64_t WonShareCents = 0;  // in whole credits; "JackpotWon" points here
    int PayinResult = 0;
};
