#pragma once

#include <string>

// What a station is called, all made from its real network address.
struct TStationAddress {
    explicit TStationAddress(const std::string& realAddress);

    std::string Number;         // the last part
    std::string NetworkPrefix;  // the rest, with its last point
    std::string Name;
    std::string InDatabase;  // the same on whatever network the station sits
};

// The machine where the database server ("host" or "host/port") runs: the master.
std::string HostOfDatabase(const std::string& server);
