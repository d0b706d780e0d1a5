#pragma once

#include <string>

#include "station/game/bets/bet_stake.h"

class TGameDBSrv;

// A stake with its cells, limits and chips as the station's parameters have them. Slots 0 to 7 have
// parameters of their own; -1 reads the ones without a slot. Missing ones are added with their defaults.
TBetStake LoadStake(TGameDBSrv& database, const std::string& clientIP, int slot, bool doubleZero);

// What the player chooses: nothing, what a credit is worth, or the limits that he plays with.
enum EDenominationMode { MODE_SINGLE = 0, MODE_DENOMINATIONS = 1, MODE_STAKES = 2 };
int DenominationMode(TGameDBSrv& database, const std::string& clientIP);

std::string StakePrefix(int slot);          // what the names of its parameters begin with
int StakeDefault(const std::string& name);  // by the name without that prefix
