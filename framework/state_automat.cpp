#include "framework/state_automat.h"

#include <algorithm>
#include <iostream>

#include "framework/my_utils.h"
#include "platform/clock.h"

namespace brix2 {
namespace {

constexpr int STATE_DELAY_ID = 1000;

// What a hook throws must not stop the game. A hook that threw counts as answered with 0.
template <class Hook>
int Guarded(const char* name, Hook hook) {
    try {
        return hook();
    } catch (const std::exception& error) {
        std::cout << "StateAutomat: " << name << " unhandled exception: " << error.what() << std::endl;
    } catch (...) {
        std::cout << "StateAutomat: " << name << " unhandled exception" << std::endl;
    }
    return 0;
}

}  // namespace

TStateAutomat::TStateAutomat() {
    history.push_front(std::make_unique<TSAState>(this));
    entered = history.front().get();
}

TStateAutomat::~TStateAutomat() = default;

int TStateAutomat::SetNext(TSAState* state) {
    std::unique_ptr<TSAState> next(state);
    if (!state) return -1;
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    if (forcePending) return 1;
    if (Guarded("BeforeSetNext", [&] { return BeforeSetNext(state); }) != 0) return 2;
    Append(std::move(next));
    return 0;
}

int TStateAutomat::ForceNext(TSAState* state) {
    if (!state) return -1;
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    forcePending = true;
    Append(std::unique_ptr<TSAState>(state));
    return 0;
}

void TStateAutomat::Append(std::unique_ptr<TSAState> state) {
    TSAState* next = state.get();
    FreeDiscarded();
    while (position > 0) {
        discarded.push_back(std::move(history.front()));
        history.pop_front();
        --position;
    }
    history.push_front(std::move(state));
    if (history.size() > static_cast<size_t>(STATE_HISTORY_COUNT)) {
        discarded.push_back(std::move(history.back()));
        history.pop_back();
    }
    Guarded("AfterSetNext", [&] { return AfterSetNext(next); });
}

// A discarded state may be the one whose hook runs, or the one that the next poll still has to leave.
void TStateAutomat::FreeDiscarded() {
    if (polling || discarded.empty()) return;
    std::vector<std::unique_ptr<TSAState>> freed;
    freed.swap(discarded);
    for (auto& state : freed) {
        if (state.get() == entered) {
            discarded.push_back(std::move(state));
        } else if (state->created) {
            Guarded("OnDestroy", [&] { return state->OnDestroy(); });
        }
    }
}

int TStateAutomat::Back() {
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    if (forcePending) return 1;
    if (position + 1 >= history.size()) return 2;
    if (Guarded("OnBack", [this] { return OnBack(); }) != 0) return 2;
    ++position;
    return 0;
}

int TStateAutomat::Forward() {
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    if (forcePending) return 1;
    if (position == 0) return 2;
    if (Guarded("OnForward", [this] { return OnForward(); }) != 0) return 2;
    --position;
    return 0;
}

int TStateAutomat::Poll() {
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    if (polling) return 0;
    FreeDiscarded();
    polling = true;
    if (history[position].get() == entered) {
        if (Guarded("BeforePoll", [this] { return BeforePoll(); }) == 0) {
            ++entered->OnExecuteCounter;
            Guarded("OnExecute", [this] { return entered->OnExecute(); });
            Guarded("AfterPoll", [this] { return AfterPoll(); });
        }
    } else if (Guarded("BeforeStateChange", [this] { return BeforeStateChange(); }) == 0) {
        ChangeState(history[position].get());
    }
    polling = false;
    return 0;
}

// The state last entered and those between it and the new one, in this order.
std::vector<TSAState*> TStateAutomat::StatesToLeave() const {
    std::vector<TSAState*> states{entered};
    const auto at = std::find_if(history.begin(), history.end(),
                                 [this](const auto& state) { return state.get() == entered; });
    if (at == history.end()) return states;  // it went back and set another state: nothing lies between
    const size_t from = static_cast<size_t>(at - history.begin());
    for (size_t i = from + 1; i < position; ++i) states.push_back(history[i].get());
    for (size_t i = from; i > position + 1; --i) states.push_back(history[i - 1].get());
    return states;
}

void TStateAutomat::ChangeState(TSAState* next) {
    for (TSAState* state : StatesToLeave()) Guarded("OnExit", [state] { return state->OnExit(); });
    entered = next;
    // A forced state may set its own successor; one that was forced meanwhile still waits for its switch.
    if (history[position].get() == next) forcePending = false;
    if (!next->created) {
        next->created = true;
        Guarded("OnCreate", [next] { return next->OnCreate(); });
    }
    ++next->OnEnterCounter;
    Guarded("OnEnter", [next] { return next->OnEnter(); });
    next->OnEnterTimestamp = platform::Ticks();
    Guarded("AfterStateChange", [this] { return AfterStateChange(); });
}

bool TStateAutomat::IsSwitchPending() {
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    return history[position].get() != entered;
}

TSAState* TStateAutomat::GetCurrentState() {
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    return entered;
}

TSAState* TStateAutomat::GetPreviousState() {
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    return position + 1 < history.size() ? history[position + 1].get() : nullptr;
}

int TStateAutomat::CountStatesInHistory(int stateId, int count) {
    std::lock_guard<std::recursive_mutex> lock(saMutex);
    const auto end = history.begin() + std::clamp<std::ptrdiff_t>(count, 0, history.size());
    return static_cast<int>(std::count_if(
        history.begin(), end, [stateId](const auto& state) { return state->GetStateID() == stateId; }));
}

TStateDelay::TStateDelay(TStateAutomat* automat, uint32_t milliseconds)
    : TSAState(automat), milliseconds(milliseconds) {
    SetStateID(STATE_DELAY_ID, "Waiting %u ms", milliseconds);
}

int TStateDelay::OnExecute() {
    return MyUtils::IsTime(OnEnterTimestamp, milliseconds, false) ? GetSA()->Back() : 0;
}

}  // namespace brix2
