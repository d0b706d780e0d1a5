#include "master/game/rgsa_repetitor.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "master/dbcon.h"
#include "master/game/game_state.h"

using brix2::pApp;

namespace {

constexpr uint32_t POLL_MS = 250;
constexpr int LANGUAGE = 14;

template <class To, class From>
void Give(To* to, From from) {
    if (to) *to = static_cast<To>(from);
}

}  // namespace

int TRGSARepetitor::Load(void*) {
    std::string address;
    int32_t port = 0;
    dbcon::ReadOrAddParam("REPETITOR_MASTER_IP", nullptr, &address, 0, "", "Repetitor Master IP",
                          "The master whose game is shown in repetitor mode", LANGUAGE);
    dbcon::ReadOrAddParam("REPETITOR_MASTER_PORT", &port, nullptr, 6666, "6666", "Repetitor Master Port",
                          "The port on which that master serves", LANGUAGE);
    if (address.empty()) return -1;
    master = whclientdrv::Init(address.c_str(), port, false);
    if (!master) return -1;
    whclientdrv::SetGamePollTime(master, POLL_MS);
    return 0;
}

int TRGSARepetitor::Unload() {
    if (master) whclientdrv::Destroy(master);
    master = nullptr;
    return 0;
}

int TRGSARepetitor::Poll() {
    const uint32_t gameId = whclientdrv::GameID(master);
    if (gameId == lastGameId || gameId == 0) return 0;
    lastGameId = gameId;
    pApp->WriteLog(brix2::LT_INFO, gameId, "Game %u of the other master", gameId);
    pApp->GenerateAction(Action::RGSAPhase21aCreate, gameId);
    return 0;
}

int TRGSARepetitor::GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime,
                                int32_t* fullBetTime, int16_t* remainingTimePercent, int16_t* gamePhase,
                                int16_t* winNumber, int16_t* luckyNumber, int32_t* gamePhaseSubId) {
    // Ids only grow, so a number between two looks at the same id is the number of that game: stations pay
    // it.
    uint32_t id = whclientdrv::GameID(master);
    int number = whclientdrv::GameWinNumber(master);
    for (uint32_t again; (again = whclientdrv::GameID(master)) != id; id = again) {
        number = whclientdrv::GameWinNumber(master);
    }
    Give(gameId, id);
    Give(winNumber, number);
    Give(timeLeft, whclientdrv::TimeLeft(master));
    Give(fullGameTime, whclientdrv::FullGameTimeWas(master));
    Give(fullBetTime, whclientdrv::FullBetTimeWas(master));
    Give(remainingTimePercent, whclientdrv::TimeLeftPercent(master));
    // Our stations take our answer for fresh: open bets must not outlast the other master's word.
    const int phase = whclientdrv::GamePhase(master);
    const bool isOverdue = AreBetsOpen(phase) && whclientdrv::MayBallHaveFallen(master);
    Give(gamePhase, isOverdue ? WAITING_WIN_NUMBER_STATE : phase);
    Give(luckyNumber, whclientdrv::JackpotLuckyNumber(master));
    Give(gamePhaseSubId, whclientdrv::GamePhaseSubId(master));
    return 0;
}

int TRGSARepetitor::SetBetCreditStatus(bool betPlaced, bool creditOnTable) {
    if (betPlaced) whclientdrv::SetBetFlag(master);
    if (creditOnTable) whclientdrv::SetCreditOnTableFlag(master);
    return 0;
}
