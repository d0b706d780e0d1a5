#include "station/data/jackpot_client_object.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "platform/database_server.h"
#include "station/data/booking_news.h"
#include "station/data/game_db_srv_object.h"
#include "station/game/application/roulette_client.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"

using namespace brix2;

namespace {

const std::string JACKPOT = "GOLD";
const std::string WON_STATUS = "WIN";

constexpr int64_t SHARE_OPEN = -1;
constexpr int NO_CONNECTION = -170;
constexpr int NO_LUCKY_NUMBER = -1;
constexpr int AUTO_RESET_RETRIES = 7;

constexpr uint32_t SHARE_WAIT_MS = 2000;
constexpr uint32_t TRY_AGAIN_MS = 5000;
constexpr uint32_t FIRST_CONNECTION_MS = 3000;

TJackpotNews NewsFromMaster() {
    whclientdrv::TMyData* const master = MasterLink();
    TJackpotNews news;
    news.potCents = whclientdrv::JackpotPotValueCents(master);
    news.reloadPotCents = whclientdrv::JackpotReloadPotValueCents(master);
    news.status = whclientdrv::JackpotStatus(master);
    news.luckyNumber = whclientdrv::JackpotLuckyNumber(master);
    news.isJackpotGame = whclientdrv::IsJackpotGame(master) > 0;
    return news;
}

// Whole cents of an amount that may lie a hair below them.
int64_t Cents(double money) {
    return static_cast<int64_t>(std::floor(money * 100 + 1e-6));
}

// Runs on a thread of its own. A connection that looks alive may have been cut, so it is really used.
bool Reach(TGameDBSrv& database) {
    if (!database.isConnected() && database.DBConnect(database.DBSRVIP, database.DBFileName, database.DBUName,
                                                      database.DBPassword) != RET_OK)
        return false;
    database.StartTransaction();
    const bool answers = database.IsTransactionStarted();
    database.RollbackTransaction();
    return answers;
}

}  // namespace

TJackpotClientObject::TJackpotClientObject() : TJackpotClientObject(NewsFromMaster) {}

int TJackpotClientObject::Load(void*) {
    GameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    GameClient = pApplication->FindModule<TGameClient>("GameClient1");
    Bets = pApplication->FindModule<TBets>("Bets1");
    if (!GameDBSrv || !GameClient || !Bets || !pApplication->GetModuleByName("GameSA1")) return -1;

    ReadParameters();
    pApplication->RunEvery(1000, this, &TJackpotClientObject::OnGetUpdateLuckyNumberTimer,
                           "TJackpotClient::OnGetUpdateLuckyNumberTimer, 1000");
    pApplication->RunOnceAfter(SHARE_WAIT_MS, this, &TJackpotClientObject::SettlePrize,
                               "TJackpotClient::SettlePrize, 2000");
    if (Enabled)
        ListenToGame();
    else
        Log(LT_CONSOLE_MESSAGE, "Jackpot is disabled.");
    return 0;
}

void TJackpotClientObject::ReadParameters() {
    const std::string wheel = pApplication->GetParam("RouletteIP")->AsString();
    const auto text = [&](const char* name, const char* caption, const std::string& value,
                          const char* description) {
        return pApplication->GetOrSetParam(wheel, name, value, true, caption, description, false)->AsString();
    };
    const auto number = [&](const char* name, const char* caption, const char* value,
                            const char* description) {
        return std::atoi(text(name, caption, value, description).c_str());
    };

    Available = number("JACKPOT_AVAILABLE", "Jackpot Available", "0", "Factory setting.");
    const int isOn =
        number("JACKPOT_ENABLE", "Jackpot Enable", "0", "If <> 0 the client will participate in jackpot.");
    Enabled = Available != 0 && isOn != 0;
    std::string server =
        text("JACKPOT_DB_SRV", "Jackpot DBServer Socket", pApplication->GetParam("DBServer")->AsString(),
             "IP/Port pair for jackpot db server. Default is 127.0.0.1/3050");
    AutoReset =
        number("JACKPOT_AUTO_RESET", "Jackpot AutoReset", "0",
               "After a Jackpot has occoured, can the machine start over with jackpot counting.") != 0;
    Mode = number("JACKPOT_MODE", "Jackpot Mode", "1",
                  "If 0 jackpot will occour randomly based on J_GOLD_FREQUENCY; If 1 Jackpot will occour if "
                  "player bets on lucky number...");
    ConnectTimeoutMs = static_cast<uint32_t>(std::max(
        0, number("JACKPOT_CONNECT_TIMEOUT_MS", "Jackpot Connect Timeout", "150",
                  "Timeout when trying to connect with jackpot server. Value in miliseconds, apply to string "
                  "value.")));
    MinBetCents = number("JACKPOT_MIN_BET_CENTS", "Jackpot Treshold[credits]", "10",
                         "Treshold in base account credits, that the player must bet on a winnumber to win "
                         "the jackpot.");
    // The master's; the first station that starts brings its row.
    number("J_GOLD_EVERY_MIN", "Jackpot Gold Every", "30",
           "Every how many games a jackpot game is played on Gold Jackpot.");
    ClientId = text("J_GOLD_GROUP_ID", "Jackpot Group id", "R1.",
                    "When multiple roulettes connect to same jackpot level, this parameter identifies the "
                    "roulette. Set this to a unique value for each machine. MAX 5 characters!!!") +
               "Station" + pApplication->GetParam("PLAYSTATION_NUMBER")->AsString();

    JackpotDBSrv = GameDBSrv;
    server = platform::DatabaseServerWithPort(server);
    if (Enabled && server != GameDBSrv->DBSRVIP) {
        ConnectOtherServer(server);
    } else {
        Connected = GameDBSrv->isConnected();
        if (Enabled) Log(LT_CONSOLE_MESSAGE, "Jackpot connected to LOCAL SERVER " + server + ".");
    }
}

void TJackpotClientObject::ConnectOtherServer(const std::string& server) {
    auto* other = new TGameDBSrvObject;
    other->Init(pApplication, "JackpotDBSrv1", nullptr);
    other->DBSRVIP = server;
    other->DBFileName = pApplication->GetParam("DBPath")->AsString();
    other->DBUName = pApplication->GetParam("DBUser")->AsString();
    other->DBPassword = pApplication->GetParam("DBPass")->AsString();
    other->ConnectionName = ClientId + " of " + GameDBSrv->DBSRVIP;
    JackpotDBSrv = other;

    const uint32_t usual = std::exchange(ConnectTimeoutMs, FIRST_CONNECTION_MS);
    if (DoConnectionCheck()) {
        Log(LT_CONSOLE_MESSAGE, "Jackpot connected to REMOTE SERVER " + server + ".");
    } else {
        std::printf("Con not connect to %s. Jackpot will try to reconect later...\n", server.c_str());
        Log(LT_CRITICAL_INFO,
            "Con not connect to REMOTE SERVER " + server + ". Jackpot will try to reconect later...");
    }
    ConnectTimeoutMs = usual;
}

void TJackpotClientObject::ListenToGame() {
    using Self = TJackpotClientObject;
    for (const char* action :
         {Action::SAPrepareClientRecoverBets, Action::SAEnterErrorGameError, Action::SAEnterErrorRPCError})
        pApplication->AddActionListener(action, this, &Self::OnBetsGone);
    pApplication->AddActionListener(Action::SAOpenBetsEnter, this, &Self::OnBetsOpen);
    pApplication->AddActionListener(Action::ClientAfterBet, this, &Self::OnPlayerBet);
    pApplication->AddActionListener(Action::SACalculateWinsCreate, this, &Self::OnWinsCalculate);
    pApplication->AddActionListener(Action::SAGameInitExit, this, &Self::OnNewGameStart);
}

int TJackpotClientObject::Unload() {
    if (connecting.valid()) connecting.wait();
    pApplication->RemoveActionListeners(this);
    pApplication->RemoveTimedTasks(this);
    if (JackpotDBSrv != GameDBSrv) JackpotDBSrv->Destroy();
    JackpotDBSrv = GameDBSrv;
    return 0;
}

bool TJackpotClientObject::DoConnectionCheck() {
    if (JackpotDBSrv == GameDBSrv) return Connected = true;
    const uint32_t start = platform::Ticks();
    if (!connecting.valid())
        connecting = std::async(std::launch::async, [database = JackpotDBSrv] { return Reach(*database); });
    const bool isDone =
        connecting.wait_for(std::chrono::milliseconds(ConnectTimeoutMs)) == std::future_status::ready;
    Connected = isDone && connecting.get();
    std::printf("Jackpot connection: %s after %u ms\n", Connected ? "ok" : "none", platform::Ticks() - start);
    return Connected;
}

// --- What the master tells

void TJackpotClientObject::OnGetUpdateLuckyNumberTimer() {
    try {
        const TJackpotNews news = askMaster();
        if (news.potCents > PotValueCents)
            pApplication->GenerateAction("JackpotPotIncrement",
                                         static_cast<int32_t>(news.potCents - PotValueCents));
        PotValueCents = news.potCents;
        ReloadPotValueCents = news.reloadPotCents;
        StatusText = news.status;
        if (StatusText != WON_STATUS) GambleStatus = LOST;
        LuckyNumber = news.luckyNumber;
        IsJackpotGame = BetsOpen && news.isJackpotGame;
    } catch (const std::exception&) {
        IsJackpotGame = false;
        StatusText = "ERROR";
        LuckyNumber = NO_LUCKY_NUMBER;
    }
}

void TJackpotClientObject::OnNewGameStart() {
    LuckyNumber = NO_LUCKY_NUMBER;
    BetsOpen = false;
}

// --- The bet

// All stations close their bets at the same moment and shouldn't all write at once.
void TJackpotClientObject::OnPlayerBet() {
    pApplication->RunOnceAfter(static_cast<uint32_t>(random() % 200 * 10), this,
                               &TJackpotClientObject::OnPlayerBetDelayed,
                               "TJackpotClient::OnPlayerBetDelayed, ((random()%200)*10)");
}

void TJackpotClientObject::OnPlayerBetDelayed() {
    if (GambleStatus > LOST || owed != 0) return;
    BetResult =
        DoConnectionCheck()
            ? JackpotDBSrv->jBet(JACKPOT, ClientId, WorthInCents(GameClient->GetClientBetCredit()), Message)
            : NO_CONNECTION;
    Log(LT_CONSOLE_MESSAGE, "Jackpot(jBet): Bet result: " + std::to_string(BetResult) + ", Msg: " + Message);
}

// --- The draw

void TJackpotClientObject::OnWinsCalculate(const std::string&, intptr_t winNumber, intptr_t) {
    if (GambleStatus > LOST || owed != 0 || BetResult != 0) return;
    BetResult = -1;  // a bet plays in one game only
    GameId = GameClient->RegGameId;
    if (Mode == 0) {
        WaitingPrize(0);
        return;
    }
    if (!IsJackpotGame) {
        std::puts("Not Jackpot game, skipping Gamble");
        return;
    }
    int x = 0;
    int y = 0;
    const int number = static_cast<int>(winNumber);
    if (Bets->GetNumberXY(number, &x, &y) != 0) {
        pApplication->WriteLog(LT_DEBUG_ERROR, 0,
                               "JackpotClient::OnWInsCalculate GetNumberXY() ERROR for number %d", number);
        return;
    }
    const int64_t betCents = WorthInCents(Bets->getBet(x, y));
    pApplication->WriteLog(
        LT_CONSOLE_MESSAGE, 0,
        "JackpotClient: bet %lld cents on number %d(%d,%d), lucky number %d, minimum %d cents",
        static_cast<long long>(betCents), number, x, y, LuckyNumber, MinBetCents);
    WaitingPrize(number == LuckyNumber && MinBetCents > 0 && betCents >= MinBetCents ? 1 : 2);
}

int TJackpotClientObject::WaitingPrize(int winLoose) {
    if (Mode == 0) winLoose = 0;
    const int status = DoConnectionCheck() ? Gamble(winLoose) : RET_GENERAL_ERROR;
    pApplication->WriteLog(LT_CONSOLE_MESSAGE, 0,
                           "TJackpotClient::WaitingPrize, JackpotWinStatus=%d, WinLoose=%d, WinPotCents=%lld",
                           status, winLoose, static_cast<long long>(owed.value_or(0)));
    if (status != RET_GENERAL_ERROR) {
        OnGambled(status);
        return 0;
    }
    GambleStatus = status;
    // The answer may have got lost behind the draw.
    pApplication->RunOnceAfter(SHARE_WAIT_MS, this, &TJackpotClientObject::SettlePrize,
                               "TJackpotClient::SettlePrize, 2000");
    return -1;
}

// The draw is final only together with the note of what it owes the player. When another server keeps the
// jackpot, the note comes first.
int TJackpotClientObject::Gamble(int winLoose) {
    int status = RET_GENERAL_ERROR;
    int64_t next = 0;
    std::optional<int64_t> noted = owed;
    const int done = JackpotDBSrv->InTransaction([&] {
        int64_t potCents = 0;
        status = JackpotDBSrv->jGamble(JACKPOT, ClientId, winLoose, 1, potCents, Message);
        if (status == RET_GENERAL_ERROR) return status;
        next = status == WON                  ? potCents
               : status == WAITING            ? SHARE_OPEN
               : status == NO_BET && owed > 0 ? *owed  // won by the draw whose answer got lost
                                              : 0;
        if (next == noted) return RET_OK;
        noted.reset();  // should this be repeated, the note has to follow
        return StoreOwed(next, winLoose);
    });
    owed.reset();
    if (done < 0) return RET_GENERAL_ERROR;
    owed = next;
    return status;
}

void TJackpotClientObject::OnGambled(int status) {
    GambleStatus = status;
    Log(LT_CONSOLE_MESSAGE,
        "Jackpot(jGamble): Gamble result: " + std::to_string(status) + ", Msg: " + Message);
    if (owed > 0) {
        OnPrizeWon();
    } else if (status == WAITING) {
        pApplication->RunOnceAfter(SHARE_WAIT_MS, this, &TJackpotClientObject::AskForShare,
                                   "TJackpotClient::WaitingPrize, 2000");
    } else if (status == LOST) {
        pApplication->GenerateAction("JackpotLost");
    } else {
        Log(LT_CRITICAL_INFO, Message);
        if (status == WON) ResetSoon();  // the pot was empty
    }
}

// --- The prize

int TJackpotClientObject::StoreOwed(int64_t cents, int winLoose) {
    const std::string station = pApplication->GetParam("ClientIP")->AsString();
    return GameDBSrv->jSetOwed(station, {cents, winLoose}, JackpotDBSrv != GameDBSrv);
}

std::optional<TOwedPrize> TJackpotClientObject::ReadOwed() {
    return GameDBSrv->jGetOwed(pApplication->GetParam("ClientIP")->AsString());
}

void TJackpotClientObject::SettlePrize() {
    const std::optional<TOwedPrize> prize = ReadOwed();
    if (!prize) {
        pApplication->RunOnceAfter(TRY_AGAIN_MS, this, &TJackpotClientObject::SettlePrize,
                                   "TJackpotClient::SettlePrize, 5000");
        return;
    }
    const int64_t cents = prize->Cents;
    owed = cents;
    // Another server may not have been sure yet of what was noted here.
    if (cents == SHARE_OPEN || (cents > 0 && JackpotDBSrv != GameDBSrv))
        WaitingPrize(prize->WinLoose);
    else if (cents > 0)
        OnPrizeWon();
}

void TJackpotClientObject::OnPrizeWon() {
    const int64_t credits = GameClient->MoneyToCredit(*owed / 100.0);
    WonShareCents = WorthInCents(credits);
    const std::string currency = pApplication->GetParam("BILL_CURRENCY")->AsString();
    pApplication->WriteLog(LS_JACKPOT | LT_CRITICAL_INFO, 0,
                           "Jackpot won by this terminal(%s); Whole Pot Value %.2f%s. Won Pot Share = "
                           "%.2f%s(%lld credits/fichas)",
                           ClientId.c_str(), *owed / 100.0, currency.c_str(), WonShareCents / 100.0,
                           currency.c_str(), static_cast<long long>(credits));
    PayPrize();
}

void TJackpotClientObject::PayPrize() {
    const int64_t prizeCents = *owed;
    const int before = std::exchange(PayinResult, BookPrize(GameClient->MoneyToCredit(prizeCents / 100.0)));
    if (PayinResult != 0) {
        if (before != PayinResult)
            Log(LT_CRITICAL_ERROR, "Jackpot: the won credits could not be booked yet(" +
                                       std::to_string(PayinResult) + "), trying until they are.");
        pApplication->RunOnceAfter(TRY_AGAIN_MS, this, &TJackpotClientObject::PayPrize,
                                   "TJackpotClient::PayPrize, 5000");
        return;
    }
    owed = 0;
    pApplication->GenerateAction(Action::JackpotWon, reinterpret_cast<intptr_t>(&WonShareCents));
    MoveRemainder(prizeCents - WonShareCents);

    const std::string currency = pApplication->GetParam("BILL_CURRENCY")->AsString();
    const std::string winners = Message.substr(0, Message.find_first_not_of("0123456789"));
    GameClient->PushGameEvent(
        "Jackpopt:Time: " + MyUtils::GetCurrentTimeStampString() + " GameID: " + std::to_string(GameId),
        nullptr, 0);
    GameClient->PushGameEvent("Jackpot:WIN Amount: " + MyUtils::currency2string(WonShareCents / 100.0) + " " +
                                  currency + ", " + winners + "player(s) won.",
                              nullptr, 0);
    GameClient->PushGameEvent("", nullptr, 0);
    ResetSoon();
}

void TJackpotClientObject::ResetSoon() {
    if (AutoReset)
        pApplication->RunOnceAfter(18000, this, &TJackpotClientObject::JackpotAutomaticReset,
                                   "TJackpotClient::JackpotAutomaticReset, 18000");
}

// The credits come and the note goes in one transaction, so the note tells whether an earlier try succeeded.
int TJackpotClientObject::BookPrize(int64_t credits) {
    TBookingNews news;
    const auto book = [&] {
        const std::optional<TOwedPrize> prize = ReadOwed();
        if (!prize) return RET_GENERAL_ERROR;
        if (prize->Cents <= 0) return RET_OK;
        if (const int stored = StoreOwed(0, 0)) return -std::abs(stored);
        if (credits <= 0) return RET_OK;
        if (auto* counters = pApplication->FindModule<TCounterSystem>("CounterSystem1")) {
            counters->IncrementCounter(COUNTER_JACKPOT_CREDITS, credits);
            counters->IncrementCounter(COUNTER_JACKPOTS, 1);
        }
        return -std::abs(GameClient->WinCreditsPayin("Jackpot Win", static_cast<unsigned>(credits)));
    };
    int result = GameDBSrv->InTransaction([&] { return news.Collect(book); });
    if (result != 0) GameClient->_getClientCredit();  // it may have read what is undone now
    // Nothing that somebody else has left open may take the prize back.
    if (result == 0 && GameDBSrv->IsTransactionStarted()) result = GameDBSrv->CommitTransaction(true);
    if (result == 0) news.Tell();
    return result;
}

// What is too little for a credit goes into the next pot.
void TJackpotClientObject::MoveRemainder(int64_t remainder) {
    if (remainder <= 0 || remainder >= WorthInCents(1) || !DoConnectionCheck()) return;
    std::string answer;
    if (JackpotDBSrv->jAddToPot(JACKPOT, -remainder, remainder, answer) != 0) return;
    pApplication->WriteLog(
        LS_JACKPOT | LT_CRITICAL_INFO, 0,
        "The Difference between WholePotValue and WonPotShare(%lld cents) has been added to "
        "next ReloadPot and removed from CurrentPot.",
        static_cast<long long>(remainder));
}

// --- The attendant's operations

// The procedures only answer stations that play.
void TJackpotClientObject::PlaceOneCreditBet() {
    JackpotDBSrv->jBet(JACKPOT, ClientId, WorthInCents(1), Message);
}

int TJackpotClientObject::JackpotReset() {
    if (!DoConnectionCheck()) return -1;
    PlaceOneCreditBet();
    const int result = JackpotDBSrv->jReset(JACKPOT, Message);
    Log(LT_CRITICAL_INFO, Message);
    if (result != 0) return -1;
    OnGetUpdateLuckyNumberTimer();
    return 0;
}

int TJackpotClientObject::jSetToValue(int64_t cents) {
    if (StatusText == WON_STATUS || !DoConnectionCheck()) return -1;
    PlaceOneCreditBet();
    if (JackpotDBSrv->jSetToValue(JACKPOT, cents, Message) != 0) return -1;
    Log(LT_CRITICAL_INFO, Message);
    OnGetUpdateLuckyNumberTimer();
    return 0;
}

int TJackpotClientObject::jOnOff(bool enabled) {
    return GameDBSrv->jOnOff(JACKPOT, enabled, Message) == 0 ? 0 : -1;
}

void TJackpotClientObject::JackpotAutomaticReset() {
    JackpotReset();
    const int delay = (AutoResetRetries == 0 ? 7000 : 0) + AutoResetRetries * 1000 + random() % 1000;
    pApplication->RunOnceAfter(static_cast<uint32_t>(delay), this,
                               &TJackpotClientObject::CheckIfAutoResetSuccessful,
                               "TJackpotClient::CheckIfAutoResetSuccessful, (AutoResetRetries*1000)");
}

void TJackpotClientObject::CheckIfAutoResetSuccessful() {
    const int tries = ++AutoResetRetries;
    if (StatusText == WON_STATUS && tries <= AUTO_RESET_RETRIES) {
        Log(LT_CONSOLE_MESSAGE, "Jackpot: Previous auto_reset was not successful, retrying " +
                                    std::to_string(tries) + " of " + std::to_string(AUTO_RESET_RETRIES));
        JackpotAutomaticReset();
        return;
    }
    if (StatusText == WON_STATUS)
        Log(LT_ERROR,
            "Jackpot: Can not reset JP after several retries. Giving up. Please try to reset manualy.");
    else
        Log(LT_CONSOLE_MESSAGE, "Jackpot: auto_reset(" + std::to_string(tries) + ") was successful.");
    AutoResetRetries = 0;
}

// --- Money

int64_t TJackpotClientObject::WorthInCents(int64_t credits) {
    return Cents(GameClient->CreditToMoney(credits));
}

int64_t TJackpotClientObject::WholeCredits(int64_t cents) {
    return WorthInCents(GameClient->MoneyToCredit(cents / 100.0));
}

void TJackpotClientObject::Log(unsigned level, const std::string& text) {
    pApplication->WriteLog(LS_JACKPOT | level, text);
}
