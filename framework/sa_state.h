#pragma once

#include <cstdint>
#include <mutex>
#include <string>

namespace brix2 {

class TStateAutomat;

// One state of an automaton. A state object may be entered again by Back().
class TSAState {
public:
    explicit TSAState(TStateAutomat* automat);
    virtual ~TSAState() = default;

    virtual int OnCreate() { return 0; }  // once per object, before its first OnEnter
    virtual int OnDestroy() { return 0; }
    virtual int OnEnter() { return 0; }
    virtual int OnExit() { return 0; }
    virtual int OnExecute() { return 0; }  // each poll while it is current
    virtual int OnDescriptionChange() { return 0; }

    // An empty text keeps the description. -1 for a format over 2000 characters.
    int SetStateID(int id, const char* format, ...) __attribute__((format(printf, 3, 4)));
    int GetStateID() const;
    std::string GetDescription() const;

    TStateAutomat* GetSA() const { return automat; }
    void* GetDerivedSA() const { return derived; }

    uint32_t OnEnterCounter = 0;
    uint32_t OnExecuteCounter = 0;  // never reset
    uint32_t OnEnterTimestamp = 0;  // ticks
    int32_t CustomCounter1 = 0;     // free for the derived state, like the others
    int32_t CustomCounter2 = 0;
    int32_t CustomCounter3 = 0;
    int32_t CustomCounter4 = 0;
    int32_t CustomCounter5 = 0;

private:
    friend class TStateAutomat;
    TStateAutomat* automat;
    void* derived;
    bool created = false;
    mutable std::recursive_mutex mutex;
    int stateId = -1;
    std::string description;
};

}  // namespace brix2
