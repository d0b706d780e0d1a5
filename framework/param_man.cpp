#include "framework/param_man.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <optional>
#include <thread>
#include <unordered_map>

#include "framework/log_manager.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "platform/main_loop_rest.h"

namespace brix2 {
namespace {

// The main loop may be held up by a slow database, but a thread that it waits for must not wait for it for
// ever.
constexpr std::chrono::seconds PATIENCE{15};

constexpr uint32_t STORE_AGAIN_MS = 10000;

thread_local bool insideRequest = false;

}  // namespace

struct TParamMan::Store {
    struct Write {
        std::string userAddress, name, value, caption, description;
        bool quiet, isDefault;
    };

    std::mutex cacheMutex;
    std::unordered_map<std::string, std::unique_ptr<TAppParam>>
        cache;  // parameters live as long as the store
    std::unordered_map<std::string, std::unique_ptr<TAppParam>> standIns;
    std::deque<Write> writes;
    std::optional<uint32_t> failedAt;  // the last try to reach the database, if no other write has come since
    TAppParam notFound{"", true};
    TAppParam notAnswered{"", true, false};

    std::atomic<std::thread::id> mainThread{std::this_thread::get_id()};
    std::mutex turnMutex;
    std::condition_variable turn;
    unsigned round = 0;  // grows each time the main loop lets the waiting threads in
    int waiting = 0;
    int admitted = 0;
    bool loopEnded = false;
    std::recursive_mutex requestMutex;  // one request at a time

    bool Admit();
    void Leave();
    void AdmitWaiting();
    TAppParam* Find(const std::string& name);
    void Queue(Write write);
    bool WaitsToBeStored(const std::string& userAddress, const std::string& name);
};

// Waits for the main loop; false when it doesn't come.
bool TParamMan::Store::Admit() {
    std::unique_lock<std::mutex> lock(turnMutex);
    if (loopEnded) return false;
    const unsigned mine = round;
    ++waiting;
    platform::WakeMainLoop();
    turn.wait_for(lock, PATIENCE, [&] { return round != mine || loopEnded; });
    if (round != mine) return true;
    --waiting;
    return false;
}

void TParamMan::Store::Leave() {
    std::lock_guard<std::mutex> lock(turnMutex);
    if (--admitted == 0) turn.notify_all();
}

void TParamMan::Store::AdmitWaiting() {
    std::unique_lock<std::mutex> lock(turnMutex);
    if (waiting == 0) return;
    admitted += waiting;
    waiting = 0;
    ++round;
    turn.notify_all();
    turn.wait(lock, [this] { return admitted == 0; });
}

TAppParam* TParamMan::Store::Find(const std::string& name) {
    std::lock_guard<std::mutex> lock(cacheMutex);
    const auto found = cache.find(name);
    return found == cache.end() ? nullptr : found->second.get();
}

// Only the last value counts: while the database is away a loose device may tell its version a thousand
// times.
void TParamMan::Store::Queue(Write write) {
    const auto isOlder = [&](const Write& one) {
        return one.name == write.name && one.userAddress == write.userAddress;
    };
    writes.erase(std::remove_if(writes.begin(), writes.end(), isOlder), writes.end());
    writes.push_back(std::move(write));
    failedAt.reset();
    platform::WakeMainLoop();
}

bool TParamMan::Store::WaitsToBeStored(const std::string& userAddress, const std::string& name) {
    std::lock_guard<std::mutex> lock(cacheMutex);
    for (const Write& write : writes) {
        if (write.name == name && write.userAddress == userAddress) return true;
    }
    return false;
}

TParamMan::TParamMan() : store(std::make_unique<Store>()) {}
TParamMan::~TParamMan() = default;

TAppParam* TParamMan::CachedParam(const std::string& name) {
    return store->Find(name);
}

TAppParam* TParamMan::GetParam(const std::string& name, bool disableCache) {
    return GetParam(std::string(), name, disableCache);
}

TAppParam* TParamMan::GetParam(const std::string& userAddress, const std::string& name, bool disableCache) {
    if (name.empty()) return &store->notFound;
    // A value that still waits to be stored is newer than what the database would answer.
    if (!disableCache || store->WaitsToBeStored(userAddress, name)) {
        if (TAppParam* cached = store->Find(name)) return cached;
    }

    const bool mainThread = std::this_thread::get_id() == store->mainThread.load() || insideRequest;
    if (mainThread) return Ask(userAddress, name);

    if (!store->Admit()) {
        logman::WriteLog(LT_WARNING, 0, "Parameter %s: the main loop does not answer", name.c_str());
        return &store->notAnswered;
    }
    TAppParam* param = nullptr;
    {
        std::lock_guard<std::recursive_mutex> lock(store->requestMutex);
        // Another thread may have asked for the same name while this one waited.
        if (!disableCache) param = store->Find(name);
        insideRequest = true;
        if (!param) param = Ask(userAddress, name);
        insideRequest = false;
    }
    store->Leave();
    return param;
}

TAppParam* TParamMan::Ask(const std::string& userAddress, const std::string& name) {
    std::string value, caption, description;
    int result = -1;
    try {
        result = OnRequestValue(userAddress, name, value, caption, description);
    } catch (...) {
    }
    if (result < 0) return &store->notAnswered;
    if (result != 1) return &store->notFound;
    return SetParam(userAddress, name, value, false, caption, description, false);
}

TAppParam* TParamMan::SetParam(const std::string& userAddress, const std::string& name,
                               const std::string& value, bool persistent, const std::string& caption,
                               const std::string& description, bool quiet) {
    if (name.empty()) return &store->notFound;
    std::lock_guard<std::mutex> cacheLock(store->cacheMutex);
    std::unique_ptr<TAppParam>& param = store->cache[name];
    if (!param) param = std::make_unique<TAppParam>(name);

    std::lock_guard<std::mutex> paramLock(param->mutex);
    param->value = value;
    param->userAddress = userAddress;
    param->quiet = quiet;
    if (!caption.empty()) param->caption = caption;
    if (!description.empty()) param->description = description;
    // A copy: the same name may be stored for two addresses before the next poll.
    if (persistent)
        store->Queue({userAddress, name, value, param->caption, param->description, quiet, false});
    return param.get();
}

TAppParam* TParamMan::GetOrSetParam(const std::string& userAddress, const std::string& name,
                                    const std::string& defaultValue, bool persistent,
                                    const std::string& caption, const std::string& description, bool quiet) {
    TAppParam* param = GetParam(name);
    if (!param->IsNull()) return param;
    if (param->IsAnswered()) {
        param = SetParam(userAddress, name, defaultValue, false, caption, description, quiet);
        std::lock_guard<std::mutex> lock(store->cacheMutex);
        if (persistent) store->Queue({userAddress, name, defaultValue, caption, description, quiet, true});
        return param;
    }

    // Nobody knows whether there is a stored value: the default serves this once and must not replace it.
    std::lock_guard<std::mutex> lock(store->cacheMutex);
    std::unique_ptr<TAppParam>& standIn = store->standIns[name];
    if (!standIn) standIn = std::make_unique<TAppParam>(name, false, false);
    std::lock_guard<std::mutex> paramLock(standIn->mutex);
    standIn->value = defaultValue;
    return standIn.get();
}

int TParamMan::LoadParamFromEnvironment(const std::string& variable, const std::string& name) {
    const char* value = std::getenv(variable.c_str());
    if (!value) {
        std::printf("PARAMS ERROR: Please set '%s' environment variable\n", variable.c_str());
        return -1;
    }
    SetParam(name, MyUtils::trim(value));
    return 0;
}

void TParamMan::Poll() {
    store->mainThread = std::this_thread::get_id();
    StoreWaiting();
    store->AdmitWaiting();
}

// While the database is away, which may be for hours, everything waits. What it refuses is given up.
void TParamMan::StoreWaiting() {
    const bool isLastChance = store->loopEnded;
    for (;;) {
        Store::Write write;
        {
            std::lock_guard<std::mutex> lock(store->cacheMutex);
            const bool isTooEarly = store->failedAt && platform::Ticks() - *store->failedAt < STORE_AGAIN_MS;
            if (store->writes.empty() || (isTooEarly && !isLastChance)) return;
            write = std::move(store->writes.front());
            store->writes.pop_front();
        }
        int result = RET_GENERAL_ERROR;
        try {
            std::string value, caption, description;
            // Somebody may have set a value since the default was needed.
            const int found =
                write.isDefault ? OnRequestValue(std::string(), write.name, value, caption, description) : 0;
            if (found == 0)
                result = OnStoreValue(write.userAddress, write.name, write.value, write.caption,
                                      write.description, write.quiet);
            else
                result = found < 0 ? RET_CONNECTION_ERROR : RET_OK;
        } catch (...) {
        }
        if (result == RET_CONNECTION_ERROR && !isLastChance) {
            std::lock_guard<std::mutex> lock(store->cacheMutex);
            store->writes.push_front(std::move(write));
            store->failedAt = platform::Ticks();
            return;
        }
        if (result < 0)
            logman::WriteLog(LS_DATABASE | LT_ERROR, 0, "Parameter %s was not stored (%d).",
                             write.name.c_str(), result);
    }
}

void TParamMan::SetLoopRunning(bool running) {
    std::lock_guard<std::mutex> lock(store->turnMutex);
    if (store->loopEnded != running) return;
    store->loopEnded = !running;
    store->turn.notify_all();
}

int TParamMan::OnRequestValue(const std::string&, const std::string& name, std::string&, std::string&,
                              std::string&) {
    std::printf("Requested value for parameter %s\n", name.c_str());
    return 0;
}

int TParamMan::OnStoreValue(const std::string&, const std::string&, const std::string&, const std::string&,
                            const std::string&, bool) {
    return 0;
}

}  // namespace brix2
