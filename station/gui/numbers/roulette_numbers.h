#pragma once

#include <string>

constexpr int DOUBLE_ZERO_NUMBER = 37;

enum class TNumberColor { None, Green, Black, Red };

TNumberColor NumberColor(int number);   // None outside 0 to 37
std::string NumberCaption(int number);  // "00" for 37, "" outside 0 to 37

int NumberOnWheel(bool doubleZero, int position);  // counter-clockwise from "00", else from 0; goes round
int NumberClockwiseFromZero(bool doubleZero, int pockets);
