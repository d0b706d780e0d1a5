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

// Every bet on the table is also one in the jackpot. Who plays in which game stands in the jackpot's database
// with the bet, and who has won from the game's number on: whenever something was missed, that is asked
// again.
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

    void EnterBet(int gameId, int credits) override;
    void TakeBetBack(int gameId) override;

    // True when the jackpot's database can be used right now. Waits for another server at most that long.
    bool DoConnectionCheck() { return DoConnectionCheck(ConnectTimeoutMs); }
    bool DoConnectionCheck(uint32_t patienceMs);

private:
    enum TGambleStatus { LOST = 0, WON = 2, NO_BET = -2 };

    void ReadParameters();
    void ConnectOtherServer(const std::string& server);
    void ListenToGame();
    bool IsKeptElsewhere() const { return JackpotDBSrv != GameDBSrv; }

    void OnBetsOpen() { BetsOpen = true; }
    void OnBetsGone() { BetsOpen = false; }
    void OnRecovery();
    void OnNewGameStart();
    void OnPlayerBet();
    void OnPlayerBetDelayed();
    void OnBetPlaced();
    void OnWinsCalculate(const std::string& action, intptr_t winNumber, intptr_t);
    void OnGetUpdateLuckyNumberTimer();
    bool CanBeWon() const;
    bool MayBet() const;

    void PlaceBet(int gameId, int credits);
    std::optional<std::string> NumbersThatWin() const;
    int64_t BetCentsOn(int number) const;
    bool IsEnough(int64_t cents) const { return MinBetCents > 0 && cents >= MinBetCents; }

    // Brings to its end whatever the databases say is open: a draw, a prize. Nothing happens when all is
    // done.
    void Settle(uint32_t patienceMs);
    void SettleLater() { Settle(0); }
    // Both are given what was noted as owed, and leave what is. False: they could not tell.
    bool Draw(const TOwedPrize& noted);
    bool Gamble(int luckyNumber, const TOwedPrize& noted);
    bool PayPrize();
    int BookPrize(int64_t credits);
    std::optional<TOwedPrize> ReadOwed();  // nothing: nobody knows
    int StoreOwed(const TOwedPrize& prize);

    int64_t WholeCredits(int64_t cents);
    int64_t WorthInCents(int64_t credits) const;
    void Log(unsigned level, const std::string& text);

    const TAskMaster askMaster;
    TBets* Bets = nullptr;
    TGameClient* GameClient = nullptr;

    std::string ClientId;  // this station among all that play for the jackpot
    std::string StatusText;
    int64_t PotValueCents = 0;
    int64_t ReloadPotValueCents = 0;
    bool Enabled = false;
    uint32_t ConnectTimeoutMs = 0;

    bool Connected = false;
    std::future<bool> connecting;  // while it runs, JackpotDBSrv is its

    bool BetsOpen = false;
    int BetResult = -1;    // 0: the jackpot has taken the last bet
    int EnteredGame = 0;   // whose draw is still to come
    int DrawnNumber = -1;  // of the running game

    // The prize that the player has still to get. Without a value the databases are to be asked.
    std::optional<TOwedPrize> owed;
    int64_t WonShareCents = 0;  // in whole credits; "JackpotWon" points here
    int PayinResult = 0;
};
