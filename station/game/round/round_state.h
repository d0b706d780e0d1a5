#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "framework/log_manager.h"
#include "framework/sa_state.h"
#include "station/game/round/game_sa_object.h"

// What every state of a round does.
class TRoundState : public brix2::TSAState {
public:
    explicit TRoundState(TGameSAObject& round) : TSAState(&round), round(round) {}

protected:
    template <class State, class... Arguments>
    int GoTo(Arguments&&... arguments) {
        return round.SetNext(new State(round, std::forward<Arguments>(arguments)...));
    }
    int Raise(const char* action, intptr_t data = 0) const;
    // Under the game that the station works on.
    void Log(unsigned type, const char* format, ...) const __attribute__((format(printf, 3, 4)));
    // For the picture of the game.
    void Event(const std::string& text) const;
    void EndEvents() const { Event(""); }
    // Polls come every 300 ms: what is only to be said or asked now and then.
    bool IsNowAndThen() const { return OnExecuteCounter % 5 == 1; }

    TRoundMaster& Master() const { return round.Master(); }
    TGameClient& Client() const { return round.Client(); }
    TGameDBSrv& Database() const { return round.Database(); }

    TGameSAObject& round;
};
