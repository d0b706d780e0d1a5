#include "station/game/round/round_state.h"

#include "framework/application.h"
#include "framework/formatted.h"
#include "station/game/client/game_client.h"

int TRoundState::Raise(const char* action, intptr_t data) const {
    round.Application().GenerateAction(action, data);
    return 0;
}

void TRoundState::Log(unsigned type, const char* format, ...) const {
    FORMAT_ARGUMENTS(text, format);
    round.Application().WriteLog(type, round.RegisteredGameID, text);
}

void TRoundState::Event(const std::string& text) const {
    Client().PushGameEvent(text, nullptr, 0);
}
