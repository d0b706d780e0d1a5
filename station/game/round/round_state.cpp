#include "station/game/round/round_state.h"

#include <cstdarg>
#include <cstdio>

#include "framework/application.h"
#include "station/game/client/game_client.h"

int TRoundState::Raise(const char* action, intptr_t data) const {
    round.Application().GenerateAction(action, data);
    return 0;
}

void TRoundState::Log(unsigned type, const char* format, ...) const {
    char text[512];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    round.Application().WriteLog(type, round.RegisteredGameID, "%s", text);
}

void TRoundState::Event(const std::string& text) const {
    Client().PushGameEvent(text, nullptr, 0);
}
