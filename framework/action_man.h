#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "framework/action_handler.h"

namespace brix2 {

// One registered name with its handlers.
struct TAction {
    std::string Name;
    bool Enabled = true;
    std::vector<std::unique_ptr<TActionHandler>> Handlers;
};

// Named actions: generated on any thread, handled on the main one.
class TActionMan {
public:
    virtual ~TActionMan() = default;

    // Queues the action. The main loop later runs every registered one whose name begins the generated name.
    void GenerateAction(const std::string& name, intptr_t data = 0);

    // The action manager owns the handler.
    void AddActionListener(const std::string& name, TActionHandler* handler);

    // The usual case in one line: pApp->AddActionListener(Action::OnPayIN, this, &TPanel::OnPayIn).
    template <class T, class Base, class Result>
    void AddActionListener(const std::string& name, T* object, Result (Base::*member)()) {
        AddActionListener(name,
                          new TahMember<Base, Result>(object, member, TActionHandler::ahtExecuteEndless));
    }
    template <class T, class Base, class Result>
    void AddActionListener(const std::string& name, T* object,
                           Result (Base::*member)(const std::string&, intptr_t, intptr_t),
                           intptr_t userData = 0) {
        AddActionListener(name, new TahMemberLarge<Base, Result>(object, member, userData,
                                                                 TActionHandler::ahtExecuteEndless));
    }

    TAction* GetAction(const std::string& name);
    const std::vector<std::unique_ptr<TAction>>& Actions() const { return actions; }
    // For an object that ends before the program does.
    void RemoveActionListeners(void* relatedObject);

    void ProcessActions();

private:
    struct TQueuedAction {
        std::string Name;
        intptr_t Data;
    };

    void Sweep();
    const std::vector<TAction*>& ListenersOf(const std::string& generatedName);
    void RunHandlers(TAction& action, intptr_t data);

    std::mutex queueMutex;
    std::deque<TQueuedAction> queue;

    // Main thread only.
    std::deque<TQueuedAction> current;              // what this pass still has to do
    std::vector<std::unique_ptr<TAction>> actions;  // in the order of their registration, never removed
    std::unordered_map<std::string, std::vector<TAction*>> listenersOf;  // by generated name
    std::vector<std::unique_ptr<TActionHandler>> removed;
    int passes = 0;
};

}  // namespace brix2
