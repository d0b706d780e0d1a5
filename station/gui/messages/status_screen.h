#pragma once

#include <cstdint>
#include <optional>
#include <string>

// Three lines for the player. An id above 0 takes the language's text with the given one as its default, 0
// shows the given text as it is, below 0 the line stays empty.
struct TScreenText {
    std::string title;
    std::string text;
    std::string text2;
    int titleId = 0;
    int textId = 0;
    int text2Id = 0;
};

constexpr char TRANSACTION_IN_PROGRESS[] = "--- TRANSACTION IN PROGRESS ---";

// What can keep the player from playing.
struct TStationStatus {
    int clientLock = 0;  // EClientLock
    bool isGameError = false;
    int gamePhase = 0;
    int wheelDoors = 0;    // the phase's sub id, when doors are what it is about
    int stationDoors = 0;  // those that lock the station
    bool isTestMode = false;
    bool hasTwin = false;         // another station has its number
    std::string payoutInDoubt{};  // its amount
    bool needsAttendant = false;  // for that
    bool isHostsLock = false;     // LOCK_HANDPAY_REQUESTED that only the accounting host has asked for
    std::string owedTicket{};     // its amount, while it doesn't come out
    bool isBillInDoubt = false;   // and no payout
    bool needsRestart = false;    // to follow the value of a credit
    int endingPhase = 0;          // the master's order that the station follows
};

// The most important of them; nothing while the player can play.
std::optional<TScreenText> StatusScreen(const TStationStatus& status);
