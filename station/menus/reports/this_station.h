#pragma once

#include <string>

// What the reports' filters and titles need to know of the station that shows them.
namespace this_station {

std::string Number();
std::string FilterCaption();  // "Only PB 3"
bool HasKeyboard();

}  // namespace this_station
