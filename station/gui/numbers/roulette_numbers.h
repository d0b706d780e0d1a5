#pragma once

#include <string>

#include "station/game/bets/bet_cells.h"

std::string NumberCaption(int number);  // "00" for 37, "" outside 0 to 37

int NumberOnWheel(bool doubleZero, int position);  // counter-clockwise from "00", else from 0; goes round
int NumberClockwiseFromZero(bool doubleZero, int pockets);
