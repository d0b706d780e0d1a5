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
#include "station/data/addresses.h"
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
const std::string OFF_STATUS = "OFF";

constexpr int NO_LUCKY_NUMBER = -1;
constexpr int NO_NUMBER = -1;
constexpr int HIGHEST_NUMBER = 37;

constexpr int NO_CONNECTION = -170;  // as the result of a bet

constexpr uint32_t TRY_AGAIN_MS = 2000;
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
    pApplication->RunEvery(TRY_AGAIN_MS, this, &TJackpotClientObject::SettleLater,
                           "TJackpotClient::SettleLater, 2000");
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
    // The master's, as J_GOLD_EVERY_MIN; the first station that starts brings their rows.
    number("JACKPOT_AUTO_RESET", "Jackpot AutoReset", "0",
           "After a Jackpot has occoured, can the machine start over with jackpot counting.");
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
    number("J_GOLD_EVERY_MIN", "Jackpot Gold Every", "10",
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
         {Action::SACloseBetsEnter, Action::SAEnterErrorGameError, Action::SAEnterErrorRPCError})
        pApplication->AddActionListener(action, this, &Self::OnBetsGone);
    pApplication->AddActionListener(Action::SAPrepareClientRecoverBets, this, &Self::OnRecovery);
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

bool TJackpotClientObject::DoConnectionCheck(uint32_t patienceMs) {
    if (!IsKeptElsewhere()) return Connected = true;
    const uint32_t start = platform::Ticks();
    if (!connecting.valid())
        connecting = std::async(std::launch::async, [database = JackpotDBSrv] { return Reach(*database); });
    const bool isDone =
        connecting.wait_for(std::chrono::milliseconds(patienceMs)) == std::future_status::ready;
    Connected = isDone && connecting.get();
    if (patienceMs != 0)
        std::printf("Jackpot connection: %s after %u ms\n", Connected ? "ok" : "none",
                    platform::Ticks() - start);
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
        LuckyNumber = news.luckyNumber;
        IsJackpotGame = news.isJackpotGame && CanBeWon();
    } catch (const std::exception&) {
        IsJackpotGame = false;
        StatusText = "ERROR";
        LuckyNumber = NO_LUCKY_NUMBER;
    }
}

// By this station: with the bets that it may still place, or with those that are entered.
bool TJackpotClientObject::CanBeWon() const {
    if (BetsOpen) return MayBet() && StatusText != WON_STATUS && StatusText != OFF_STATUS;
    if (EnteredGame == 0 || EnteredGame != GameClient->RegGameId) return false;
    if (StatusText == WON_STATUS && DrawnNumber == NO_NUMBER) return false;  // by another game
    // Whoever has too little on the lucky number would hope for it in vain.
    const int64_t cents = Mode == 0 ? 0 : BetCentsOn(LuckyNumber);
    return cents == 0 || IsEnough(cents);
}

int64_t TJackpotClientObject::BetCentsOn(int number) const {
    int x = 0, y = 0;
    return Bets->GetNumberXY(number, &x, &y) == 0 ? WorthInCents(Bets->getBet(x, y)) : 0;
}

// Another server knows the last bet alone, and doesn't know its game's number.
bool TJackpotClientObject::MayBet() const {
    return !IsKeptElsewhere() || (owed && owed->Cents == 0);
}

void TJackpotClientObject::OnNewGameStart() {
    LuckyNumber = NO_LUCKY_NUMBER;
    DrawnNumber = NO_NUMBER;
    IsJackpotGame = BetsOpen = false;
}

void TJackpotClientObject::OnRecovery() {
    BetsOpen = false;
    owed.reset();
}

// --- The bet

// Numbers on which the bet is large enough, between blanks.
std::optional<std::string> TJackpotClientObject::NumbersThatWin() const {
    if (Mode == 0) return std::nullopt;
    std::string numbers = " ";
    for (int number = 0; number <= HIGHEST_NUMBER; ++number)
        if (IsEnough(BetCentsOn(number))) numbers += std::to_string(number) + " ";
    return numbers;
}

void TJackpotClientObject::PlaceBet(int gameId, int credits) {
    BetResult = JackpotDBSrv->jBet(
        JACKPOT, ClientId, {gameId, WorthInCents(credits), NumbersThatWin(), WorthInCents(1)}, Message);
}

void TJackpotClientObject::EnterBet(int gameId, int credits) {
    if (Enabled && !IsKeptElsewhere()) PlaceBet(gameId, credits);
}

void TJackpotClientObject::TakeBetBack(int gameId) {
    if (!Enabled) return;
    EnteredGame = 0;
    owed.reset();  // another server is told when it is asked
    if (!IsKeptElsewhere()) JackpotDBSrv->jTakeBack(JACKPOT, ClientId, gameId);
}

void TJackpotClientObject::OnPlayerBet() {
    if (!IsKeptElsewhere()) return OnBetPlaced();
    // All stations close their bets at the same moment and shouldn't all ask at once.
    pApplication->RunOnceAfter(static_cast<uint32_t>(random() % 200 * 10), this,
                               &TJackpotClientObject::OnPlayerBetDelayed,
                               "TJackpotClient::OnPlayerBetDelayed, ((random()%200)*10)");
}

void TJackpotClientObject::OnPlayerBetDelayed() {
    if (owed && owed->Cents != 0) return;  // the last prize is still to be paid
    Message.clear();
    if (owed && DoConnectionCheck())
        PlaceBet(GameClient->RegGameId, GameClient->GetClientBetCredit());
    else
        BetResult = NO_CONNECTION;
    // The answer may have got lost, or may still come, and is then not the next bet's.
    if (BetResult == RET_GENERAL_ERROR || BetResult == NO_CONNECTION) owed.reset();
    OnBetPlaced();
}

void TJackpotClientObject::OnBetPlaced() {
    Log(LT_CONSOLE_MESSAGE, "Jackpot(jBet): Bet result: " + std::to_string(BetResult) + ", Msg: " + Message);
    EnteredGame = BetResult == 0 ? GameClient->RegGameId : 0;
    OnGetUpdateLuckyNumberTimer();
}

// --- The draw

void TJackpotClientObject::OnWinsCalculate(const std::string&, intptr_t winNumber, intptr_t) {
    // This wheel's jackpot may have a bet whose answer got lost.
    if (IsKeptElsewhere() && EnteredGame != GameClient->RegGameId && owed) return;
    DrawnNumber = static_cast<int>(winNumber);
    owed.reset();
    Settle(ConnectTimeoutMs);
    OnGetUpdateLuckyNumberTimer();  // the game's last picture shows what it has played for
}

void TJackpotClientObject::Settle(uint32_t patienceMs) {
    if (!owed) {
        const std::optional<TOwedPrize> noted = ReadOwed();
        if (!noted) return;
        // Another server may not have been sure yet of what was noted here.
        if (noted->Cents > 0 && !IsKeptElsewhere())
            owed = noted;
        else if (!DoConnectionCheck(patienceMs) || !Draw(*noted))
            return;
    }
    if (owed->Cents > 0 && PayPrize()) Settle(patienceMs);  // there may be a bet in play
}

bool TJackpotClientObject::Draw(const TOwedPrize& noted) {
    const std::optional<TJackpotEntry> entry = JackpotDBSrv->jGetEntry(JACKPOT, ClientId);
    if (!entry) return false;
    if (entry->IsWon) return Gamble(NO_LUCKY_NUMBER, noted);

    if (entry->GameId != 0) {
        const std::optional<TJackpotGame> game =
            GameDBSrv->jGetGame(StationAddress(pApplication), entry->GameId);
        if (!game) return false;
        const int number = game->Number.value_or(NO_NUMBER);
        const int lucky = game->LuckyNumber.value_or(NO_LUCKY_NUMBER);
        if (!game->HasStake) {
            if (JackpotDBSrv->jTakeBack(JACKPOT, ClientId, entry->GameId) != 0) return false;
        } else if (number == NO_NUMBER) {
            EnteredGame = entry->GameId;
        } else if (Mode == 0 || lucky != NO_LUCKY_NUMBER) {
            return Gamble(number == lucky ? lucky : NO_LUCKY_NUMBER, noted);
        }
    }
    // A draw that never reached the other server has won nothing: its pot may be somebody else's by now.
    const bool isPrize = noted.GameId == 0 || noted.GameId == entry->PaidGameId;
    if (!isPrize && StoreOwed({}) != RET_OK) return false;
    owed = isPrize ? noted : TOwedPrize{};
    return true;
}

// The draw is final only together with the note of what it owes the player. When another server keeps the
// jackpot, the note comes first.
bool TJackpotClientObject::Gamble(int luckyNumber, const TOwedPrize& noted) {
    int status = RET_GENERAL_ERROR;
    TOwedPrize next;
    std::optional<int64_t> notedCents = noted.Cents;
    const int done = JackpotDBSrv->InTransaction([&] {
        TOwedPrize prize;
        status = JackpotDBSrv->jGamble(JACKPOT, ClientId, Mode == 0 ? 0 : 2, luckyNumber, prize, Message);
        if (status == RET_GENERAL_ERROR) return status;
        next = status == WON ? prize : status == NO_BET ? noted : TOwedPrize{};
        if (next.Cents == notedCents) return RET_OK;
        notedCents.reset();  // should this be repeated, the note has to follow
        return StoreOwed(next);
    });
    if (done < 0) return false;
    owed = next;
    Log(LT_CONSOLE_MESSAGE,
        "Jackpot(jGamble): Gamble result: " + std::to_string(status) + ", Msg: " + Message);
    if (status == LOST) pApplication->GenerateAction("JackpotLost");
    return true;
}

// --- The prize

int TJackpotClientObject::StoreOwed(const TOwedPrize& prize) {
    return GameDBSrv->jSetOwed(StationAddress(pApplication), prize, IsKeptElsewhere());
}

std::optional<TOwedPrize> TJackpotClientObject::ReadOwed() {
    return GameDBSrv->jGetOwed(StationAddress(pApplication));
}

bool TJackpotClientObject::PayPrize() {
    const TOwedPrize prize = *owed;
    const int64_t credits = GameClient->MoneyToCredit(prize.Cents / 100.0);
    const std::string currency = pApplication->GetParam("BILL_CURRENCY")->AsString();
    const int before = std::exchange(PayinResult, BookPrize(credits));
    if (PayinResult != 0) {
        if (before != PayinResult)
            Log(LT_CRITICAL_ERROR, "Jackpot: the won credits could not be booked yet(" +
                                       std::to_string(PayinResult) + "), trying until they are.");
        return false;
    }
    owed.reset();
    WonShareCents = WorthInCents(credits);
    // Unknown when the prize waited for long, as for a restart.
    const std::string winners = Message.substr(0, Message.find_first_not_of("0123456789"));
    const int64_t potCents = prize.Cents * std::max(std::atoi(winners.c_str()), 1);
    pApplication->WriteLog(LS_JACKPOT | LT_CRITICAL_INFO, prize.GameId,
                           "Jackpot won by this terminal(%s); Whole Pot Value %.2f%s. Won Pot Share = "
                           "%.2f%s(%lld credits/fichas)",
                           ClientId.c_str(), potCents / 100.0, currency.c_str(), WonShareCents / 100.0,
                           currency.c_str(), static_cast<long long>(credits));
    pApplication->GenerateAction(Action::JackpotWon, reinterpret_cast<intptr_t>(&WonShareCents));

    GameClient->PushGameEvent(
        "Jackpopt:Time: " + MyUtils::GetCurrentTimeStampString() + " GameID: " + std::to_string(prize.GameId),
        nullptr, 0);
    GameClient->PushGameEvent("Jackpot:WIN Amount: " + MyUtils::currency2string(WonShareCents / 100.0) + " " +
                                  currency + (winners.empty() ? "" : ", " + winners + "player(s) won."),
                              nullptr, 0);
    GameClient->PushGameEvent("", nullptr, 0);
    return true;
}

// The credits come and the note goes in one transaction, so the note tells whether an earlier try succeeded.
int TJackpotClientObject::BookPrize(int64_t credits) {
    TBookingNews news;
    const auto book = [&] {
        const std::optional<TOwedPrize> prize = ReadOwed();
        if (!prize) return RET_GENERAL_ERROR;
        if (prize->Cents <= 0) return RET_OK;
        if (const int stored = StoreOwed({})) return -std::abs(stored);
        if (credits <= 0) return RET_OK;
        if (auto* counters = pApplication->FindModule<TCounterSystem>("CounterSystem1")) {
            counters->IncrementCounter(COUNTER_JACKPOT_CREDITS, credits);
            counters->IncrementCounter(COUNTER_JACKPOTS, 1);
        }
        return -std::abs(
            GameClient->WinCreditsPayin("Jackpot Win", static_cast<unsigned>(credits), prize->GameId));
    };
    int result = GameDBSrv->InTransaction([&] { return news.Collect(book); });
    if (result != 0) GameClient->_getClientCredit();  // it may have read what is undone now
    // Nothing that somebody else has left open may take the prize back.
    if (result == 0 && GameDBSrv->IsTransactionStarted()) result = GameDBSrv->CommitTransaction(true);
    if (result == 0) news.Tell();
    return result;
}

// --- The attendant's operations

int TJackpotClientObject::JackpotReset() {
    if (!DoConnectionCheck()) return -1;
    const int result = JackpotDBSrv->jReset(JACKPOT, Message);
    Log(LT_CRITICAL_INFO, Message);
    if (result < 0) return -1;
    OnGetUpdateLuckyNumberTimer();
    return result;
}

int TJackpotClientObject::jSetToValue(int64_t cents) {
    const int result =
        DoConnectionCheck() ? JackpotDBSrv->jSetToValue(JACKPOT, cents, Message) : RET_GENERAL_ERROR;
    if (result == RET_GENERAL_ERROR) Message = "The database has not confirmed the jackpot's new value.";
    Log(LT_CRITICAL_INFO, Message);
    if (result != 0) return -1;
    OnGetUpdateLuckyNumberTimer();
    return 0;
}

int TJackpotClientObject::jOnOff(bool enabled) {
    return GameDBSrv->jOnOff(JACKPOT, enabled, Message) == 0 ? 0 : -1;
}

// --- Money

int64_t TJackpotClientObject::WorthInCents(int64_t credits) const {
    return Cents(GameClient->CreditToMoney(credits));
}

int64_t TJackpotClientObject::WholeCredits(int64_t cents) {
    return WorthInCents(GameClient->MoneyToCredit(cents / 100.0));
}

void TJackpotClientObject::Log(unsigned level, const std::string& text) {
    pApplication->WriteLog(LS_JACKPOT | level, text);
}
