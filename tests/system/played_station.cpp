// The station program with a player in it, who bets on half of the numbers in every game, and with a plug
// that is pulled at a chosen moment.
//
// FIRST_NUMBER  of the half that the player bets on
// PLAYER_LEAVES the player bets until this file appears
// SEEN_NUMBER   he is a cheat instead: he bets on the number in this file whenever it is there
// LINE_HELD     a commit that moves credits stays on the line while this file is there
// KEY_AT        the name of an action: then the attendant's key comes in, and out again two seconds later
// PLUG          pulls the plug: "before N" or "after N" for the N-th commit of this run that moves credits (a
//               new station's first one pays money in), else the name of an action and the milliseconds after
//               it
// PLUG_ARMED    only commits count that come while this file exists, and also those that store a parameter
#include <dlfcn.h>
#include <ibase.h>
#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <set>
#include <sstream>
#include <string>
#include <thread>

#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"
#include "station/run_station.h"

namespace {

std::string Setting(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

constexpr int KEY_PRESS = 0x20001;

void PullPlug() {
    kill(getpid(), SIGKILL);
}

struct TPlug {
    TPlug() { std::istringstream(Setting("PLUG")) >> Moment >> Number; }
    std::string Moment;
    int Number = 0;
};

const TPlug& Plug() {
    static const TPlug plug;
    return plug;
}

class TPlayer : public brix2::TAppModule {
public:
    int Load(void*) override {
        pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
        pBets = pApplication->FindModule<TBets>("Bets1");
        if (Setting("SEEN_NUMBER").empty())
            pApplication->AddActionListener("SAOpenBetsEnter", this, &TPlayer::Arrive);
        else
            pApplication->RunEvery(50, this, &TPlayer::BetOnWhatHeSees, "TPlayer::BetOnWhatHeSees");
        for (const char* step :
             {"SAPrepareClientEnter", "SAGameInitEnter", "SAOpenBetsEnter", "SACloseBetsEnter",
              "ClientAfterBet", "ClientBetsTooLate", "SACalculateWinsCreate", "SACalculateWinsExecute2",
              "SAUnregister", "SAEnterError"})
            pApplication->AddActionListener(step, this, &TPlayer::Tell);
        if (!Setting("KEY_AT").empty())
            pApplication->AddActionListener(Setting("KEY_AT"), this, &TPlayer::PutKeyIn);
        if (Plug().Moment != "before" && Plug().Moment != "after" && !Plug().Moment.empty())
            pApplication->AddActionListener(Plug().Moment, this, &TPlayer::PullPlugSoon);
        return 0;
    }
    int Unload() override { return 0; }

private:
    void Arrive() { pApplication->RunOnceAfter(1000, this, &TPlayer::Bet, "TPlayer::Bet"); }
    // By the board's keys, as a cabinet with a keyboard does it.
    void Bet() {
        if (pBets->Count() != 0 || access(Setting("PLAYER_LEAVES").c_str(), F_OK) == 0) return;
        pGameClient->SetBettingChipValue(1);
        const int first = std::atoi(Setting("FIRST_NUMBER").c_str());
        for (int number = first; number < first + 19; ++number) {
            int x = 0, y = 0;
            pBets->GetNumberXY(number, &x, &y);
            pApplication->PostSDLUserEvent(KEY_PRESS, reinterpret_cast<void*>(static_cast<intptr_t>(x)),
                                           reinterpret_cast<void*>(static_cast<intptr_t>(y)));
        }
        std::puts("@bet");
    }
    void BetOnWhatHeSees() {
        int number = 0, x = 0, y = 0;
        if (!(std::ifstream(Setting("SEEN_NUMBER")) >> number)) return;
        pBets->GetNumberXY(number, &x, &y);
        if (pBets->getBet(x, y) == 0 && pGameClient->AreBetsAllowed()) pGameClient->AddBet(x, y, 1);
    }
    void Tell(const std::string& step, intptr_t, intptr_t) {
        std::printf("@%s %d\n", step.c_str(), pGameClient->GetPlayerBalance());
    }
    void PutKeyIn() {
        pApplication->PostSDLKeyboardEvent(true, SDLK_F1, KMOD_NONE);
        pApplication->RunOnceAfter(2000, this, &TPlayer::TakeKeyOut, "TPlayer::TakeKeyOut");
    }
    void TakeKeyOut() { pApplication->PostSDLKeyboardEvent(true, SDLK_F2, KMOD_NONE); }
    void PullPlugSoon() {
        std::thread([] {
            std::this_thread::sleep_for(std::chrono::milliseconds(Plug().Number));
            PullPlug();
        }).detach();
    }

    TGameClient* pGameClient = nullptr;
    TBets* pBets = nullptr;
};

// --- The database client's calls pass through here, so that the plug is pulled on either side of a commit.

template <class Function>
Function* Original(const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

std::set<isc_stmt_handle> transfers;    // statements that move credits
std::set<isc_tr_handle> moneyInFlight;  // transactions that have run one

}  // namespace

extern "C" ISC_STATUS isc_dsql_prepare(ISC_STATUS* status, isc_tr_handle* transaction,
                                       isc_stmt_handle* statement, unsigned short length,
                                       const ISC_SCHAR* sql, unsigned short dialect, XSQLDA* output) {
    static auto* const original = Original<decltype(isc_dsql_prepare)>("isc_dsql_prepare");
    const std::string text = length ? std::string(sql, length) : std::string(sql);
    const auto calls = [&](const char* procedure) { return text.find(procedure) != std::string::npos; };
    if (calls("C_CRE_TRANS") || calls("C_CLOSE_BETS") || calls("C_MONEY_IN") || calls("C_MONEY_OUT_2") ||
        (calls("SET_PARAM") && !Setting("PLUG_ARMED").empty()))
        transfers.insert(*statement);
    else
        transfers.erase(*statement);
    return original(status, transaction, statement, length, sql, dialect, output);
}

extern "C" ISC_STATUS isc_dsql_execute2(ISC_STATUS* status, isc_tr_handle* transaction,
                                        isc_stmt_handle* statement, unsigned short dialect,
                                        const XSQLDA* input, const XSQLDA* output) {
    static auto* const original = Original<decltype(isc_dsql_execute2)>("isc_dsql_execute2");
    if (transfers.count(*statement)) moneyInFlight.insert(*transaction);
    return original(status, transaction, statement, dialect, input, output);
}

extern "C" ISC_STATUS isc_commit_transaction(ISC_STATUS* status, isc_tr_handle* transaction) {
    static auto* const original = Original<decltype(isc_commit_transaction)>("isc_commit_transaction");
    static int commits = 0;
    const bool isArmed = Setting("PLUG_ARMED").empty() || access(Setting("PLUG_ARMED").c_str(), F_OK) == 0;
    const bool movesCredits = moneyInFlight.erase(*transaction) != 0;
    while (movesCredits && access(Setting("LINE_HELD").c_str(), F_OK) == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    const bool isMoment = movesCredits && isArmed && ++commits == Plug().Number;
    if (isMoment && Plug().Moment == "before") PullPlug();
    const ISC_STATUS result = original(status, transaction);
    if (isMoment && Plug().Moment == "after") PullPlug();
    return result;
}

int main() {
    return RunStation(ThisBuild(), {{"Player1", Maker<TPlayer>(), TStationModule::NOW}});
}
