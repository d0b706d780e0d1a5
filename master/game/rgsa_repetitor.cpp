#include "master/game/rgsa_repetitor.h"

#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/game_status.h"
#include "link/wheel_order.h"
#include "master/dbcon.h"
#include "master/random_draw.h"

using brix2::pApp;

namespace {

constexpr uint32_t POLL_MS = 250;
constexpr uint32_t TRIAL_MS = 200;  // the number is shown for a few seconds only
constexpr uint32_t REPAIR_EVERY_MS = 2000;
constexpr int LANGUAGE = 14;

constexpr char LAST_GAME[] = "REPETITOR_GAME";
constexpr char LAST_GAME_CAPTION[] = "Repetitor Game";
constexpr char LAST_GAME_DESCRIPTION[] = "The other master's number of the last game that was shown here";

template <class To, class From>
void Give(To* to, From from) {
    if (to) *to = static_cast<To>(from);
}

constexpr bool IsGameUnderWay(int phase) {
    return phase >= STARTING_GAME_STATE && phase <= CLOSING_GAME_STATE;
}

}  // namespace

int TRGSARepetitor::Load(void*) {
    std::string address;
    int32_t port = 0, foreignId = 0, doubleZero = 1;
    dbcon::ReadOrAddParam("REPETITOR_MASTER_IP", nullptr, &address, 0, "", "Repetitor Master IP",
                          "The master whose game is shown in repetitor mode", LANGUAGE);
    dbcon::ReadOrAddParam("REPETITOR_MASTER_PORT", &port, nullptr, 6666, "6666", "Repetitor Master Port",
                          "The port on which that master serves", LANGUAGE);
    dbcon::ReadOrAddParam(LAST_GAME, &foreignId, nullptr, 0, "0", LAST_GAME_CAPTION, LAST_GAME_DESCRIPTION,
                          LANGUAGE);
    dbcon::ReadOrAddParamForClient(pApp->GetParam("RouletteIP")->AsString(), "IS_DOUBLE_ZERO", &doubleZero,
                                   nullptr, 1, "1", "Is Double Zero", "1-wheel with 0 and 00, 0-single zero",
                                   LANGUAGE);
    isDoubleZero = doubleZero != 0;
    if (address.empty()) return -1;

    // The other master may still play it.
    dbcon::TLastGame last;
    const int found = dbcon::GetLastGame(last);
    if (found < 0 && found != dbcon::NO_GAME) return -1;
    game.With([&](TGame& now) {
        now.ForeignID = static_cast<uint32_t>(foreignId);
        now.ID = last.GameID;
        now.Phase = std::min<int>(last.Phase, CLOSING_GAME_STATE);
        now.ToldNumber = now.WinNumber = last.WinNumber;
    });

    master = whclientdrv::Init(address.c_str(), port, false);
    if (!master) return -1;
    whclientdrv::SetGamePollTime(master, POLL_MS);
    whclientdrv::SetTrialTime(master, TRIAL_MS);
    return 0;
}

int TRGSARepetitor::Unload() {
    if (master) whclientdrv::Destroy(master);
    master = nullptr;
    return 0;
}

int TRGSARepetitor::Refuse() {
    pApp->WriteLog(brix2::LT_WARNING, "This hall shows another wheel: order it there.");
    return REFUSED;
}

// Whoever asks takes note of the number: the main thread may wait for the database until the next game has
// begun.
TGameStatus TRGSARepetitor::Listen() {
    const TGameStatus told = whclientdrv::GameState(master);
    game.With([&](TGame& now) {
        if (told.WinNumber != NO_NUMBER && static_cast<uint32_t>(told.GameID) == now.ForeignID)
            now.ToldNumber = told.WinNumber;
    });
    return told;
}

int TRGSARepetitor::Poll() {
    if (isDatabaseAway &&
        (!MyUtils::IsTime(repairedAt, REPAIR_EVERY_MS, true) || dbcon::RepairConnection() != 0)) {
        return 0;
    }
    isDatabaseAway = !Follow(Listen());
    return 0;
}

bool TRGSARepetitor::Follow(const TGameStatus& told) {
    const TGame now = game.Get();
    // Before anything else: the stations' stakes are lost or won by it, even if the next game is on already.
    if (now.ToldNumber != now.WinNumber) return Store(now, CLOSING_GAME_STATE, now.ToldNumber, 0);

    const auto foreignId = static_cast<uint32_t>(told.GameID);
    if (foreignId == 0 || !IsGameUnderWay(told.GamePhase)) return true;
    if (foreignId != now.ForeignID) return OpenGame(foreignId);
    if (told.GamePhase == now.Phase || told.GamePhase == CLOSING_GAME_STATE) return true;
    if (told.GamePhase == BALL_OUT_STATE) {
        const int64_t leftMs = int64_t{told.FullBetTimeWas} * told.TimeLeftPercent / 100;
        return Store(now, BALL_OUT_STATE, NO_NUMBER, static_cast<int>(leftMs));
    }
    return Store(now, told.GamePhase, NO_NUMBER, 0);
}

bool TRGSARepetitor::OpenGame(uint32_t foreignId) {
    int32_t id = 0;
    if (dbcon::OpenGame(&id) != 0 ||
        dbcon::SetParamInt("NOCHANGELOG", LAST_GAME, static_cast<int32_t>(foreignId),
                           std::to_string(foreignId), "", "", LANGUAGE) < 0)
        return false;
    game.With([&](TGame& now) {
        now = {};
        now.ForeignID = foreignId;
        now.ID = id;
        now.Phase = STARTING_GAME_STATE;
        now.LuckyNumber = DrawBelow(NumbersOnWheel(isDoubleZero));
    });
    pApp->WriteLog(brix2::LT_INFO, id, "Game %u of the other master", foreignId);
    pApp->GenerateAction(Action::RGSAPhase21aCreate, id);
    return true;
}

bool TRGSARepetitor::Store(const TGame& now, int phase, int number, int closeInMs) {
    // Nobody here knows how long ago bets were closed: with the ball in its slot none are taken any more.
    const bool isCloseUnknown = phase == WAITING_WIN_NUMBER_STATE && now.Phase != BALL_OUT_STATE;
    const int result = dbcon::SaveGameState(now.ID, isCloseUnknown ? READING_WIN_NUMBER_STATE : phase, number,
                                            number == NO_NUMBER ? "" : "OK", closeInMs);
    if (result == dbcon::FAILED_TO_SAVE) return false;
    game.With([&](TGame& changed) {
        changed.Phase = phase;
        if (number != NO_NUMBER) changed.WinNumber = number;
        if (result >= 0) return;
        // The database can't play this game any more: a new one takes its place.
        changed.ForeignID = 0;
        changed.ToldNumber = changed.WinNumber = NO_NUMBER;
    });
    if (phase == PREPARING_BALL_STATE) pApp->GenerateAction(Action::RGSAPhase21bEnter, now.ID);
    return true;
}

int TRGSARepetitor::GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime,
                                int32_t* fullBetTime, int16_t* remainingTimePercent, int16_t* gamePhase,
                                int16_t* winNumber, int16_t* luckyNumber, int32_t* gamePhaseSubId) {
    const TGameStatus told = Listen();
    const TGame now = told.GameID == 0 ? TGame() : game.Get();
    int phase = told.GamePhase;
    if (IsGameUnderWay(phase)) phase = isDatabaseAway ? ERROR_UNKNOWN_DB_ERROR_STATE : now.Phase;
    // Our stations take our answer for fresh: open bets must not outlast the other master's word. They are
    // only saved when the database knows until when.
    if (AreBetsOpen(phase) && whclientdrv::MayBallHaveFallen(master))
        phase = phase == BALL_OUT_STATE ? WAITING_WIN_NUMBER_STATE : CB_COMMUNICATION_ERROR_STATE;
    Give(gameId, now.ID);
    Give(winNumber, now.WinNumber);
    Give(gamePhase, phase);
    Give(luckyNumber, now.LuckyNumber);
    Give(timeLeft, told.TimeLeft);
    Give(fullGameTime, told.FullGameTimeWas);
    Give(fullBetTime, told.FullBetTimeWas);
    Give(remainingTimePercent, told.TimeLeftPercent);
    Give(gamePhaseSubId, told.GamePhaseSubId);
    return 0;
}

int TRGSARepetitor::SetBetCreditStatus(bool betPlaced, bool creditOnTable) {
    if (betPlaced) whclientdrv::SetBetFlag(master);
    if (creditOnTable) whclientdrv::SetCreditOnTableFlag(master);
    return 0;
}
