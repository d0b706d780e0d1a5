#include "station/data/db_param.h"

#include <algorithm>
#include <cstdlib>
#include <set>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/data/db_pilot.h"

using platform::DatabaseNull;
using platform::DatabaseValue;

namespace {

DatabaseValue TextOrNull(const std::string& text) {
    if (text.empty()) return DatabaseNull{};
    return text;
}

template <class Value>
DatabaseValue ValueUnless(bool keep, const Value& value) {
    if (keep) return DatabaseNull{};
    return value;
}

int64_t Number(const std::string& text) {
    return std::strtoll(text.c_str(), nullptr, 10);
}

// The action is handled later, when the parameter may be gone.
const std::string* LastingName(const std::string& name) {
    static std::set<std::string> names;
    return &*names.insert(name).first;
}

}  // namespace

int TDBParam::Read(const std::string& address, int langId) {
    if (Pilot == nullptr) return -1;
    if (Name.empty()) {
        TakeOver();
        return 0;
    }
    if (Address.empty()) Address = address;
    LangID = langId;

    Caption.clear();
    Description.clear();
    NumValue.clear();
    StrValue.clear();
    TDBPilotScope scope(*Pilot);
    const auto row = Pilot->dbQueryRow(
        "select RESULT, RES_PARAM_CAPTION, RES_PARAM_DESCRIPTION, RES_NUM_VALUE, RES_STR_VALUE "
        "from GET_PARAM(?, ?, ?)",
        {Address, Name, int64_t{LangID}});
    readFailed = row.empty();
    if (!readFailed) {
        ReadResult = static_cast<int>(Number(row[0]));
        Caption = row[1];
        Description = row[2];
        NumValue = row[3];
        StrValue = row[4];
    }
    scope.Commit();
    NewNumValue = NumValue;
    NewStrValue = StrValue;
    RollActions(TRefreshKind::Refresh);
    return 0;
}

int TDBParam::Write() {
    if (Name.empty()) {
        TakeOver();
        return 0;
    }
    if (Pilot == nullptr || Address.empty()) return -1;
    if (Modified() == 0 || ReadOnly > 0) return 0;

    const std::string user = "Playboard " + brix2::pApp->GetParam("PLAYSTATION_NUMBER")->AsString();
    const std::string number = NewNumValue.empty() ? "0" : NewNumValue;
    int64_t numberToStore = Number(number);
    std::string textToStore = NewStrValue;
    if (ValueKind == NUMBER_ONLY) textToStore = number;
    if (ValueKind == TEXT_ONLY) numberToStore = std::max<int64_t>(0, Number(NewStrValue));
    // What could not be read and was not edited stays as it is stored.
    const bool keepNumber = ValueKind == NUMBER_AND_TEXT && readFailed && NewNumValue == NumValue;
    const bool keepText = ValueKind == NUMBER_AND_TEXT && readFailed && NewStrValue == StrValue;

    TDBPilotScope scope(*Pilot);
    const auto row =
        Pilot->dbQueryRow("select RESULT from SET_PARAM(?, ?, ?, ?, ?, ?, ?, ?)",
                          {Address, user, Name, TextOrNull(Caption), TextOrNull(Description), int64_t{LangID},
                           ValueUnless(keepNumber, numberToStore), ValueUnless(keepText, textToStore)});
    if (row.empty() || Number(row[0]) < 0 || scope.Commit() != 0) return -1;
    NewNumValue = number;
    TakeOver();
    forceModified = 0;
    brix2::pApp->GenerateAction(Action::DBParameterChanged, reinterpret_cast<intptr_t>(LastingName(Name)));
    return 0;
}

int TDBParam::Delete(const std::string& address) {
    if (Pilot == nullptr) return -1;
    if (Address.empty()) Address = address;
    if (Name.empty()) return 0;
    TDBPilotScope scope(*Pilot);
    if (Pilot->dbExecuteSQL("delete from CONFIGURATION where CLIENT_IP = ? and ATTR_NAME = ?",
                            {Address, Name}) != 0)
        return -1;
    forceModified = 0;
    return scope.Commit();
}

int TDBParam::Modified() const {
    const bool number = ValueKind != TEXT_ONLY && NewNumValue != NumValue;
    const bool text = ValueKind != NUMBER_ONLY && NewStrValue != StrValue;
    return forceModified != 0 || number || text ? 1 : 0;
}

void TDBParam::ShowAsStored(const std::string& text) {
    NewNumValue = std::to_string(Number(text));
    NewStrValue = text;
    TakeOver();
    RollActions(TRefreshKind::Refresh);
}

int TDBParam::setNumValue(const std::string& text) {
    NewNumValue = std::to_string(Number(text));
    return RollActions(TRefreshKind::Modified);
}

int TDBParam::setStringValue(const std::string& text) {
    NewStrValue = text;
    return RollActions(TRefreshKind::Modified);
}

int TDBParam::AddRefeshAction(Callback callback, void* data) {
    return AddAction(callback, data, TRefreshKind::Refresh);
}

int TDBParam::AddModifiedAction(Callback callback, void* data) {
    return AddAction(callback, data, TRefreshKind::Modified);
}

int TDBParam::AddAction(Callback callback, void* data, TRefreshKind kind) {
    if (callback == nullptr) return -1;
    actions.push_back({callback, data, kind});
    return 0;
}

int TDBParam::RollActions(TRefreshKind kind) {
    for (size_t i = 0; i < actions.size(); ++i)
        if (actions[i].kind == kind) actions[i].callback(actions[i].data, this);
    return 0;
}

int TDBParam::ClearActions() {
    actions.clear();
    return 0;
}

void TDBParam::RemoveActions(void* data) {
    actions.erase(std::remove_if(actions.begin(), actions.end(),
                                 [data](const TRefreshAction& action) { return action.data == data; }),
                  actions.end());
}

int TDBParam::SetReadOnly(int flag) {
    ReadOnly = flag;
    return 0;
}

void TDBParam::TakeOver() {
    NumValue = NewNumValue;
    StrValue = NewStrValue;
}
