#include "station/game/application/station_address.h"

#include "framework/my_utils.h"

namespace {

constexpr size_t LONGEST_NUMBER = 5;
constexpr char DATABASE_NETWORK[] = "192.168.0.";

}  // namespace

TStationAddress::TStationAddress(const std::string& realAddress) {
    const size_t numberAt = realAddress.rfind('.') + 1;  // 0 without any point
    Number = MyUtils::trim(realAddress.substr(numberAt, LONGEST_NUMBER));
    NetworkPrefix = MyUtils::trim(realAddress.substr(0, numberAt));
    Name = "Playboard_" + Number;
    InDatabase = DATABASE_NETWORK + Number;
}

std::string HostOfDatabase(const std::string& server) {
    const std::string host = server.substr(0, server.find('/'));
    return host.empty() ? "127.0.0.1" : host;
}
