#pragma once

constexpr char STATION_PROGRAM[] = "Roulette client program [K9P]";
constexpr char STATION_VERSION[] = "ver.: 4.8.2";
constexpr char STATION_BUILD_DATE[] = "Jul 31 2017";
