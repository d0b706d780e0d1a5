#include "station/sas/module/sas_parameters.h"

#include <algorithm>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "platform/main_loop_rest.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/module/sas_parameter_table.h"

using brix2::pApp;

namespace {

constexpr uint32_t RETRY_MS = 1000;
constexpr int REGISTER_TRIES = 5;  // stations that first start together add the same rows
constexpr char MOVEMENT_NUMBER[] = "SAS_MOVEMENT_NUMBER";

}  // namespace

std::string TSASParameters::Get(const std::string& name) const {
    return pApp->GetParam(name)->AsString();
}

uint64_t TSASParameters::Number(const std::string& name) const {
    return ToNumber(MyUtils::trim(Get(name))).value_or(0);  // an operator may have typed it
}

uint64_t TSASParameters::Limit(const std::string& name) const {
    constexpr int64_t LARGEST = 1'000'000'000'000;
    const int64_t limit = pApp->GetParam(name)->AsInteger();
    return static_cast<uint64_t>(limit < 0 ? INT32_MAX : std::min(limit, LARGEST));
}

void TSASParameters::Set(const std::string& name, const std::string& value, bool quiet) {
    std::lock_guard<std::recursive_mutex> lock(stateMutex);
    if (Get(name) == value) return;
    pApp->SetParam(name, value);
    changed[name] = quiet;
    platform::WakeMainLoop();
}

void TSASParameters::Set(const TParameterValues& values) {
    std::lock_guard<std::recursive_mutex> lock(stateMutex);
    for (const auto& [name, value] : values) Set(name, value);
}

bool TSASParameters::Register(TGameDBSrv& database) {
    pGameDBSrv = &database;
    station = Get("ClientIP");
    const std::string wheel = Get("RouletteIP");
    TParameterValues values;
    const auto readAll = [&] {
        for (const TSASParameterForm& form : SASParameterTable()) {
            const TParamAnswer stored = database.ReadParam(station, form.Name);
            if (!stored.Answered) return -1;
            values[form.Name] = stored.Found ? stored.Text : form.Default;
            if (!stored.Found && database._SetParam(form.IsOfWheel ? wheel : station, "", form.Name,
                                                    std::nullopt, form.Default.c_str(), form.Caption.c_str(),
                                                    form.Description.c_str(), DEFAULT_LANGUAGE, false) < 0)
                return -1;
        }
        return 0;
    };
    for (int tries = 1; database.InTransaction(readAll) < 0; ++tries) {
        if (tries == REGISTER_TRIES) return false;
    }
    for (const auto& [name, value] : values) pApp->SetParam(name, value);
    movementNumber = Number(MOVEMENT_NUMBER);
    return true;
}

bool TSASParameters::Write(const std::string& name, const std::string& value, bool quiet) {
    return pGameDBSrv->_SetParam(station, "SAS", name, std::nullopt, value.c_str(), nullptr, nullptr,
                                 DEFAULT_LANGUAGE, !quiet) >= 0;
}

bool TSASParameters::Transaction(const TParameterValues& values, const std::function<bool()>& steps) {
    TParameterValues all = values;
    {
        std::lock_guard<std::recursive_mutex> lock(stateMutex);
        beingStored.swap(changed);
        for (const auto& change : beingStored) all.emplace(change.first, Get(change.first));
    }
    if (all.empty()) return true;
    const int result = pGameDBSrv->InTransaction([&] {
        for (const auto& [name, value] : all) {
            if (!Write(name, value, !beingStored.count(name) || beingStored[name])) return -1;
        }
        return steps() ? 0 : -1;
    });
    std::lock_guard<std::recursive_mutex> lock(stateMutex);
    if (result < 0) changed.insert(beingStored.begin(), beingStored.end());
    beingStored.clear();
    return result >= 0;
}

void TSASParameters::StoreChanges(bool now) {
    if (isInDoubt || (!now && retryTimer.IsSet() && !retryTimer.IsTimeout())) return;
    if (!Transaction({}, [] { return true; })) retryTimer.Start(RETRY_MS);
}

TSASParameters::Stored TSASParameters::StoreWith(const TParameterValues& values,
                                                 const std::function<bool()>& steps) {
    if (isInDoubt) return Stored::No;
    TParameterValues numbered = values;
    numbered[MOVEMENT_NUMBER] = std::to_string(++movementNumber);
    bool reachedCommit = false;
    if (Transaction(numbered, [&] { return reachedCommit = steps(); })) return Stored::Yes;
    if (!reachedCommit) return Stored::No;
    isInDoubt = true;
    retryTimer.Stop();
    return AskAgain();
}

TSASParameters::Stored TSASParameters::AskAgain() {
    if (retryTimer.IsSet() && !retryTimer.IsTimeout()) return Stored::Unknown;
    const TParamAnswer stored = pGameDBSrv->ReadParam(station, MOVEMENT_NUMBER);
    if (!stored.Answered) {
        retryTimer.Start(RETRY_MS);
        return Stored::Unknown;
    }
    isInDoubt = false;
    return ToNumber(stored.Text) == movementNumber ? Stored::Yes : Stored::No;
}

bool TSASParameters::IsStored(const std::string& name) {
    std::lock_guard<std::recursive_mutex> lock(stateMutex);
    return !isInDoubt && !changed.count(name) && !beingStored.count(name);
}

TParameterValues RestrictedTerms(const std::string& expiration, uint32_t poolId) {
    return {{"PREV_RESTRICTED_EXPIRATION", ToNumber(expiration).value_or(0) == 0 ? "" : expiration},
            {"PREV_POOL_ID", std::to_string(poolId)}};
}
