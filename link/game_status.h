#pragma once

#include <flxmlrpc/XmlRpcValue.h>

#include <cstdint>
#include <string>

#include "link/game_phases.h"

// What a station sees of the game: the answer to "GetGameState". The values here are those of a client that
// has no answer yet.
struct TGameStatus {
    int GamePhase = CB_COMMUNICATION_ERROR_STATE;
    int TimeLeft = 0;  // seconds until bets close
    int GameID = 0;    // the bits of an unsigned number
    int WinNumber = -1;
    int FullGameTimeWas = 0;  // ms
    int FullBetTimeWas = 0;   // ms
    int TimeLeftPercent = 100;
    int DoorStatusByte = 0;  // bit 0 cover, 1 big door, 2 small door, 3 logic door
    int BallLapsCount = 0;
    int BlowTimeWas = 0;  // ms
    int IsWheelInPositionForScreenshot = 0;
    int JackpotLuckyNumber = 0;
    int IsJackpotGame = -1;
    int IsBonusSpinGame = 0;
    int BonusSuggestedMultiplicatorPercent = 100;
    int FreeSpinInNextGame = 0;
    int StartButtonPressedByOtherClient = 0;
    int MaxWinInCurrentGameCredits = 0;
    int GamePhaseSubId = -1;
    // In cents; the second level is for the master's own screens.
    int64_t JackpotPotValue = 0;
    int64_t JackpotReloadPotValue = 0;
    std::string JackpotStatus = "NO_DATA";
    int64_t Jackpot1PotValue = 0;
    int64_t Jackpot1ReloadPotValue = 0;
    std::string Jackpot1Status;
};

constexpr int GAME_STATE_LENGTH = 32;

// `length` elements; an older master sends fewer than GAME_STATE_LENGTH.
XmlRpc::XmlRpcValue EncodeGameStatus(const TGameStatus& status, int length = GAME_STATE_LENGTH);

// Takes over what the answer carries. A short answer leaves the rest as it was; one that lacks the first
// seven elements or has a wrong type throws XmlRpcException after the elements before.
void DecodeGameStatus(const XmlRpc::XmlRpcValue& answer, TGameStatus& status);
