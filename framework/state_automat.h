#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "framework/app_module.h"
#include "framework/sa_state.h"

namespace brix2 {

constexpr int STATE_HISTORY_COUNT = 100;

// A state machine with a memory: a state is entered at the poll after it was set, and Back() returns to the
// state before with everything it knew.
class TStateAutomat : public TAppModule {
public:
    TStateAutomat();
    ~TStateAutomat() override;

    // The automaton owns the state, also when it refuses it. 0; -1 null; 1 a forced state waits; 2 vetoed.
    int SetNext(TSAState* state);
    int ForceNext(TSAState* state);
    int Back();
    int Forward();
    int Poll() override;

    bool IsSwitchPending();        // another state is set, and not entered yet
    TSAState* GetCurrentState();   // the one last entered
    TSAState* GetPreviousState();  // one older than the current position
    int CountStatesInHistory(int stateId, int count);

    virtual int SetNextByIndex(int) { return -1; }
    virtual void* GetDerived_this() { return this; }
    virtual void SetPollTime(int) {}

protected:
    // An answer other than 0 of a Before or On hook vetoes.
    virtual int BeforePoll() { return 0; }
    virtual int AfterPoll() { return 0; }
    virtual int BeforeStateChange() { return 0; }
    virtual int AfterStateChange() { return 0; }
    virtual int OnBack() { return 0; }
    virtual int OnForward() { return 0; }
    virtual int BeforeSetNext(TSAState*) { return 0; }
    virtual int AfterSetNext(TSAState*) { return 0; }

    std::recursive_mutex saMutex;

private:
    void Append(std::unique_ptr<TSAState> state);
    void FreeDiscarded();
    std::vector<TSAState*> StatesToLeave() const;
    void ChangeState(TSAState* next);

    std::deque<std::unique_ptr<TSAState>> history;     // newest first
    std::vector<std::unique_ptr<TSAState>> discarded;  // freed when none of their hooks can be running
    size_t position = 0;
    TSAState* entered = nullptr;
    bool polling = false;
    bool forcePending = false;
};

// Waits, then goes back to the state before.
class TStateDelay : public TSAState {
public:
    TStateDelay(TStateAutomat* automat, uint32_t milliseconds);
    int OnExecute() override;

private:
    const uint32_t milliseconds;
};

}  // namespace brix2
