// One player station: kv7, or kv7-1024 when it is linked with that build.
#include "station/run_station.h"

int main() {
    return RunStation(ThisBuild());
}
