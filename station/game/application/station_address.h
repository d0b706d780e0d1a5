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

// "host" or "host/port" with the port; an empty server is a database file on this machine and stays empty.
std::string DatabaseServerWithPort(const std::string& server);
// The machine where that server runs: the master.
std::string HostOfDatabase(const std::string& server);
