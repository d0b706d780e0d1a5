#include "station/data/game_db_srv.h"

int64_t TGameDBSrv::GetParamIntForIP(const std::string& clientIP, const std::string& name) {
    int64_t number = 0;
    _GetParamForIP(clientIP, name, &number, nullptr, nullptr, nullptr, 0);
    return number;
}

std::string TGameDBSrv::GetParamStrForIP(const std::string& clientIP, const std::string& name) {
    std::string text;
    _GetParamForIP(clientIP, name, nullptr, &text, nullptr, nullptr, 0);
    return text;
}
