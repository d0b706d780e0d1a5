#include "framework/action_man.h"

#include <algorithm>
#include <exception>

#include "framework/log_manager.h"
#include "platform/main_loop_rest.h"

namespace brix2 {
namespace {

constexpr size_t MAX_REMEMBERED_NAMES = 1000;

void ReportException(const std::string& action, const char* reason) {
    logman::WriteLog(LT_ERROR, "ActionMan: ProcessActions unhandled exception");
    logman::WriteLog(LT_DEBUG_ERROR, 0, "%s: %s", action.c_str(), reason);
}

void Run(TActionHandler& handler, const std::string& name, intptr_t data) {
    try {
        handler.execute(name, data);
    } catch (const std::exception& error) {
        ReportException(name, error.what());
    } catch (...) {
        ReportException(name, "unknown exception");
    }
}

}  // namespace

void TActionMan::GenerateAction(const std::string& name, intptr_t data) {
    std::lock_guard<std::mutex> lock(queueMutex);
    queue.push_back({name, data});
    platform::WakeMainLoop();
}

void TActionMan::AddActionListener(const std::string& name, TActionHandler* handler) {
    if (!handler) return;
    TAction* action = GetAction(name);
    if (!action) {
        actions.push_back(std::make_unique<TAction>());
        action = actions.back().get();
        action->Name = name;
        listenersOf.clear();
    }
    action->Handlers.emplace_back(handler);
}

TAction* TActionMan::GetAction(const std::string& name) {
    for (auto& action : actions) {
        if (action->Name == name) return action.get();
    }
    return nullptr;
}

void TActionMan::RemoveActionListeners(void* relatedObject) {
    if (!relatedObject) return;
    for (auto& action : actions) {
        for (auto& handler : action->Handlers) {
            if (handler && handler->GetRelatedObject() == relatedObject)
                removed.push_back(std::move(handler));
        }
    }
    if (passes == 0) Sweep();
}

// Removed handlers leave holes while actions run: one of them may be the handler that removes itself.
void TActionMan::Sweep() {
    if (removed.empty()) return;
    for (auto& action : actions) {
        auto& handlers = action->Handlers;
        handlers.erase(std::remove(handlers.begin(), handlers.end(), nullptr), handlers.end());
    }
    removed.clear();
}

const std::vector<TAction*>& TActionMan::ListenersOf(const std::string& generatedName) {
    auto known = listenersOf.find(generatedName);
    if (known != listenersOf.end()) return known->second;

    if (listenersOf.size() >= MAX_REMEMBERED_NAMES) listenersOf.clear();
    std::vector<TAction*>& listeners = listenersOf[generatedName];
    for (auto& action : actions) {
        if (generatedName.compare(0, action->Name.size(), action->Name) == 0)
            listeners.push_back(action.get());
    }
    return listeners;
}

void TActionMan::RunHandlers(TAction& action, intptr_t data) {
    const size_t count = action.Handlers.size();
    for (size_t i = 0; i < count && action.Enabled; ++i) {
        TActionHandler* handler = action.Handlers[i].get();
        if (!handler || !handler->Enabled) continue;
        // Out of the list before it runs, so that it can't run a second time from within itself.
        if (handler->HType == TActionHandler::ahtExecuteOnce)
            removed.push_back(std::move(action.Handlers[i]));
        Run(*handler, action.Name, data);
    }
}

void TActionMan::ProcessActions() {
    // What handlers generate waits for the next pass. A handler that runs the main loop itself goes on with
    // the rest of this one, so the order stays.
    if (current.empty()) {
        std::lock_guard<std::mutex> lock(queueMutex);
        current.swap(queue);
    }
    ++passes;
    while (!current.empty()) {
        const TQueuedAction generated = std::move(current.front());
        current.pop_front();
        const std::vector<TAction*> listeners = ListenersOf(generated.Name);
        for (TAction* action : listeners) RunHandlers(*action, generated.Data);
    }
    if (--passes == 0) Sweep();
}

}  // namespace brix2
