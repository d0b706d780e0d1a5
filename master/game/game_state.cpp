#include "master/game/game_state.h"

#include "framework/application.h"
#include "framework/formatted.h"
#include "master/dbcon.h"
#include "master/game/rgsa_object.h"
#include "platform/clock.h"

TSAStateMyBase::TSAStateMyBase(TRGSAObject* game) : TSAState(game) {}

TRGSAObject& TSAStateMyBase::Game() const {
    return *static_cast<TRGSAObject*>(GetSA());
}
TVCBDriver& TSAStateMyBase::Board() const {
    return *Game().pCBDriver;
}
const TConfigData& TSAStateMyBase::Config() const {
    return Game().ConfigData;
}

int TSAStateMyBase::GoTo(TGamePhase next) {
    return Game().GoTo(next);
}

int TSAStateMyBase::DropReadings() {
    constexpr int AT_MOST = 1001;
    int dropped = 0;
    while (dropped < AT_MOST && Board().IsNewWinNumberReady()) ++dropped;
    return dropped;
}

int TSAStateMyBase::Raise(const char* action) {
    brix2::pApp->GenerateAction(action, Game().GameID);
    return 0;
}

uint32_t TSAStateMyBase::TimeInState() const {
    return platform::Ticks() - OnEnterTimestamp;
}

void TSAStateMyBase::Log(unsigned type, const char* format, ...) const {
    FORMAT_ARGUMENTS(text, format);
    brix2::pApp->WriteLog(type, Game().GameID, text);
}

bool TSPhase::Begin(TGamePhase phase, const char* description, std::optional<int32_t> closeInMs) {
    SetStateID(phase, "%s", description);
    Game().GamePhaseSubId = 0;
    const int result = dbcon::SaveGameState(Game().GameID, phase, NO_NUMBER, "", closeInMs);
    if (result == dbcon::UNKNOWN_GAME || result == dbcon::ANOTHER_NUMBER_IS_STORED) {
        // The database can't play this game any more; its stations get their bets back.
        Log(brix2::LT_ERROR, "Game %d can not go on in phase %d (%d).", Game().GameID, phase, result);
        GoTo(STARTING_GAME_STATE);
        return false;
    }
    // A closed game isn't stored any more, and needn't be.
    if (result < 0 && result != dbcon::GAME_IS_CLOSED) {
        Log(brix2::LT_ERROR, "Phase %d can not be stored in the database (%d).", phase, result);
        GoTo(ERROR_UNKNOWN_DB_ERROR_STATE);
        return false;
    }
    Log(brix2::LT_INFO, "Phase %d: %s", phase, description);
    Game().RunScript("OnState" + std::to_string(phase) + "Start.sh", {Game().GameID, Game().WinNumber});
    return true;
}
