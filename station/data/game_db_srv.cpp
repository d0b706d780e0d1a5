#include "station/data/game_db_srv.h"

#include "framework/return_codes.h"

TParamAnswer TGameDBSrv::ReadParam(const std::string& clientIP, const std::string& name) {
    TParamAnswer answer;
    const int result = _GetParamForIP(clientIP, name, &answer.Number, &answer.Text, nullptr, nullptr, 0);
    if (result == RET_GENERAL_ERROR) return {};
    answer.Answered = true;
    answer.Found = result >= 0;
    return answer;
}

int64_t TGameDBSrv::ReadOrAddNumber(const std::string& clientIP, const std::string& name,
                                    int64_t defaultNumber, const char* caption, const char* description,
                                    int langId) {
    int64_t number = defaultNumber;
    ReadOrAddParamPS(clientIP, name, &number, nullptr, defaultNumber, std::to_string(defaultNumber).c_str(),
                     caption, description, langId);
    return number;
}

int64_t TGameDBSrv::GetParamIntForIP(const std::string& clientIP, const std::string& name) {
    return ReadParam(clientIP, name).Number;
}

std::string TGameDBSrv::GetParamStrForIP(const std::string& clientIP, const std::string& name) {
    return ReadParam(clientIP, name).Text;
}
