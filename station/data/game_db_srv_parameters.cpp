// Parameters: the station's own row, else the wheel's.

#include <cstdio>

#include "framework/return_codes.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv_object.h"

using platform::DatabaseNull;
using platform::DatabaseStatement;
using platform::DatabaseValue;

namespace {

constexpr size_t LONGEST_NAME = 40;
constexpr size_t SHORTEST_PATTERN = 3;

DatabaseValue TextOrNull(const char* text, bool emptyIsNull) {
    if (text == nullptr || (emptyIsNull && *text == '\0')) return DatabaseNull{};
    return std::string(text);
}

}  // namespace

int TGameDBSrvObject::_GetParamForIP(const std::string& clientIP, const std::string& name, int64_t* number,
                                     std::string* text, std::string* caption, std::string* description,
                                     int langId) {
    if (name.size() > LONGEST_NAME) return RET_PARAM_ERROR;
    const auto kept = keptParams.find(name);
    if (kept != keptParams.end() && clientIP == StationAddress(pApplication) && !caption && !description) {
        if (number) *number = kept->second.Number;
        if (text) *text = kept->second.Text;
        return RET_OK;
    }
    int result = RET_GENERAL_ERROR;
    const bool answered = Run(Weight::Incidental,
                              "select RESULT, RES_NUM_VALUE, RES_STR_VALUE, RES_PARAM_CAPTION, "
                              "RES_PARAM_DESCRIPTION from GET_PARAM(?, ?, ?)",
                              {clientIP, name, int64_t{langId}}, [&](DatabaseStatement& row) {
                                  if (!row.Fetch()) return;
                                  result = static_cast<int>(row.Integer(0));
                                  if (result < 0) return;
                                  if (number != nullptr) *number = row.Integer(1);
                                  if (text != nullptr) *text = row.Text(row.IsNull(2) ? 1 : 2);
                                  if (caption != nullptr) *caption = row.Text(3);
                                  if (description != nullptr) *description = row.Text(4);
                              });
    return answered ? result : RET_GENERAL_ERROR;
}

std::optional<std::map<std::string, TParamAnswer>> TGameDBSrvObject::ReadParams(const std::string& clientIP,
                                                                                const std::string& pattern) {
    std::map<std::string, TParamAnswer> params;
    const bool answered =
        Run(Weight::Incidental,
            "select n.ATTR_NAME, p.RES_NUM_VALUE, p.RES_STR_VALUE from (select distinct ATTR_NAME from "
            "CONFIGURATION where CLIENT_IP in (?, WHEEL_ADDRESS()) and ATTR_NAME like ?) n "
            "left join GET_PARAM(?, n.ATTR_NAME, 0) p on 1 = 1",
            {clientIP, pattern, clientIP}, [&](DatabaseStatement& row) {
                params.clear();
                while (row.Fetch())
                    params[row.Text(0)] = {true, true, row.Integer(1), row.Text(row.IsNull(2) ? 1 : 2)};
            });
    return answered ? std::optional(params) : std::nullopt;
}

void TGameDBSrvObject::KeepParams() {
    if (auto params = ReadParams(StationAddress(pApplication), "%")) keptParams = std::move(*params);
}

int TGameDBSrvObject::SetParam(Weight weight, const std::string& clientIP, const std::string& user,
                               const std::string& name, std::optional<int64_t> number, const char* text,
                               const char* caption, const char* description, int langId) {
    if (name.size() > LONGEST_NAME) return RET_PARAM_ERROR;
    keptParams.erase(name);
    return Ask(
        weight, "select RESULT from SET_PARAM(?, ?, ?, ?, ?, ?, ?, ?)",
        {clientIP, user, name, TextOrNull(caption, true), TextOrNull(description, true), int64_t{langId},
         number ? DatabaseValue(*number) : DatabaseValue(DatabaseNull{}), TextOrNull(text, false)});
}

int TGameDBSrvObject::_SetParam(const std::string& clientIP, const std::string& user, const std::string& name,
                                std::optional<int64_t> number, const char* text, const char* caption,
                                const char* description, int langId, bool logChange) {
    return SetParam(Weight::Shared, clientIP, logChange ? user : "NOCHANGELOG", name, number, text, caption,
                    description, langId);
}

int TGameDBSrvObject::ReadOrAddParamPS(const std::string& clientIP, const std::string& name, int64_t* number,
                                       std::string* text, int64_t defaultNumber, const char* defaultText,
                                       const char* caption, const char* description, int langId) {
    const int found = _GetParamForIP(clientIP, name, number, text, nullptr, nullptr, 0);
    if (found >= 0) return 0;
    // Only a database that said "missing" gets the default. A failed read would wipe the whole wheel's
    // setting.
    if (found != RET_GENERAL_ERROR) {
        const std::string wheel = WheelAddress(pApplication);
        SetParam(Weight::Incidental, wheel, "DEFAULT", name, defaultNumber, defaultText, caption, description,
                 langId);
        std::printf("Adding '%s=%d,%s' in database for client ip %s.\n", name.c_str(),
                    static_cast<int>(defaultNumber), defaultText != nullptr ? defaultText : "",
                    wheel.c_str());
    }
    if (number != nullptr) *number = defaultNumber;
    if (text != nullptr && defaultText != nullptr) *text = defaultText;
    return found == RET_GENERAL_ERROR ? RET_GENERAL_ERROR : 1;
}

int TGameDBSrvObject::DeleteKey(const std::string& pattern) {
    if (pattern.size() < SHORTEST_PATTERN) return RET_PARAM_ERROR;
    ForgetParams();
    return Change(Weight::Essential,
                  "delete from CONFIGURATION where ATTR_NAME like cast(? as varchar(250)) escape '\\'",
                  {pattern});
}
