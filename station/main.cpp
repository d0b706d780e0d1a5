// One player station: kv7, or kv7-1024 when it is linked with that build.
#include <clocale>

#include "station/run_station.h"

int main() {
    std::setlocale(LC_CTYPE, "");  // by which the database's client reads a path
    return RunStation(ThisBuild());
}
