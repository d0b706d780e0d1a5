#pragma once

#include <optional>
#include <vector>

#include "station/gui/messages/status_screen.h"

class TGameClient;

// What the player is told when something happened. Its amount may stand in place of a line's text.
struct TActionMessage {
    static constexpr int NO_TEXT = -1;
    static constexpr int AMOUNT = -2;

    const char* action;
    int titleId;
    int textId;
    int text2Id;
    int showMs;
};

extern const std::vector<TActionMessage> ACTION_MESSAGES;

// Texts of the messages above that nobody else gives a default.
void StoreDefaultTexts();

// `credits` is what the action carried. Nothing for coins: each would cover the table with its message.
std::optional<TScreenText> TextOf(const TActionMessage& message, int64_t credits, TGameClient* client);
