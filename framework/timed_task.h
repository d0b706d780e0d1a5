#pragma once

#include <cstdint>
#include <string>

namespace brix2 {

// Work that the main thread does every `Interval` ms; the first run comes one interval after creation.
class TTimedTaskHandler {
public:
    enum TTaskType {
        EXECUTE_ONCE = 0,   // freed after its run
        EXECUTE_COUNT = 1,  // freed after ExecutionsLimit runs
        ENDLESS = 2,
        EXECUTE_COUNT_NO_FREE = 3,  // stops at the limit and stays listed
    };

    TTimedTaskHandler(uint32_t interval, TTaskType type, intptr_t userData, std::string name);
    virtual ~TTimedTaskHandler() = default;

    virtual void execute(intptr_t userData) = 0;
    virtual void* GetRelatedObject() { return nullptr; }

    void Enable();  // the next run is one interval from now
    void Disable() { Enabled = false; }
    // Runs the task if it is due; true when it is now to be freed.
    bool ExecuteConditional();

    uint32_t ExecutionCounter = 0;
    std::string Name;
    uint32_t LastExecuted;
    uint32_t Interval;
    uint32_t ExecutionsLimit = 0;
    TTaskType TaskType;
    bool Enabled = true;
    intptr_t UserData;
};

// Calls a member without arguments.
template <class T, class Result = void>
class TtthMember : public TTimedTaskHandler {
public:
    TtthMember(T* object, Result (T::*member)(), uint32_t interval, TTaskType type, std::string name)
        : TTimedTaskHandler(interval, type, 0, std::move(name)), object(object), member(member) {}

    void execute(intptr_t) override {
        if (Enabled && object && member) (object->*member)();
    }
    void* GetRelatedObject() override { return object; }

private:
    T* object;
    Result (T::*member)();
};

// Calls a member with (the task, its user data).
template <class T, class Result = void>
class TtthMemberLarge : public TTimedTaskHandler {
public:
    using Member = Result (T::*)(TTimedTaskHandler*, intptr_t);

    TtthMemberLarge(T* object, Member member, uint32_t interval, TTaskType type, intptr_t userData,
                    std::string name)
        : TTimedTaskHandler(interval, type, userData, std::move(name)), object(object), member(member) {}

    void execute(intptr_t userData) override {
        if (Enabled && object && member) (object->*member)(this, userData);
    }
    void* GetRelatedObject() override { return object; }

private:
    T* object;
    Member member;
};

}  // namespace brix2
