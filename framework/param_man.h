#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <sstream>
#include <string>
#include <type_traits>
#include <vector>

#include "framework/app_param.h"

namespace brix2 {

// The program's parameters: cached by name alone, asked of and stored to the database through two hooks.
class TParamMan {
public:
    TParamMan();
    virtual ~TParamMan();

    // Never null: a name that exists nowhere gives a parameter that reads as "" and 0.
    TAppParam* GetParam(const std::string& name, bool disableCache = false);
    TAppParam* GetParam(const std::string& userAddress, const std::string& name, bool disableCache);
    TAppParam* CachedParam(const std::string& name);  // asks nobody: null when it isn't in the cache

    // Empty captions and descriptions keep the stored ones. A persistent value goes to OnStoreValue.
    TAppParam* SetParam(const std::string& userAddress, const std::string& name, const std::string& value,
                        bool persistent, const std::string& caption, const std::string& description,
                        bool quiet);

    template <class Value>
    TAppParam* SetParam(const std::string& name, const Value& value, bool persistent = false,
                        const std::string& caption = "", const std::string& description = "",
                        bool quiet = false) {
        return SetParam(std::string(), name, ToText(value), persistent, caption, description, quiet);
    }

    // Looked up under the empty address; a default is stored under the given one.
    TAppParam* GetOrSetParam(const std::string& userAddress, const std::string& name,
                             const std::string& defaultValue, bool persistent, const std::string& caption,
                             const std::string& description, bool quiet);

    template <class Value>
    TAppParam* GetOrSetParam(const std::string& name, const Value& defaultValue, bool persistent = false,
                             const std::string& caption = "", const std::string& description = "",
                             bool quiet = false) {
        return GetOrSetParam(std::string(), name, ToText(defaultValue), persistent, caption, description,
                             quiet);
    }

    // 0, or -1 with a line on standard output when the variable is not set.
    int LoadParamFromEnvironment(const std::string& variable, const std::string& name);

    // Main thread: stores what waits, and lets requests of other threads in for a moment. Such a thread must
    // not hold a lock that the main thread takes.
    void Poll();

protected:
    // While the main loop doesn't run, requests of other threads are not answered instead of waiting for it.
    void SetLoopRunning(bool running);

    // 1 found, 0 there is none, negative: could not be read, and a default then replaces no stored value.
    // Called on the main thread, or on another one while the main thread waits in Poll.
    virtual int OnRequestValue(const std::string& userAddress, const std::string& name, std::string& value,
                               std::string& caption, std::string& description);
    // RET_CONNECTION_ERROR: the database is away, and the value is offered again. Otherwise below 0: refused.
    virtual int OnStoreValue(const std::string& userAddress, const std::string& name,
                             const std::string& value, const std::string& caption,
                             const std::string& description, bool quiet);

private:
    template <class Value>
    static std::string ToText(const Value& value) {
        if constexpr (std::is_convertible_v<Value, std::string>) {
            return value;
        } else {
            std::ostringstream text;
            text << value;
            return text.str();
        }
    }

    TAppParam* Ask(const std::string& userAddress, const std::string& name);
    void StoreWaiting();

    struct Store;
    std::unique_ptr<Store> store;
};

}  // namespace brix2
