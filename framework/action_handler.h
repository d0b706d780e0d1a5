#pragma once

#include <cstdint>
#include <string>

namespace brix2 {

// What runs when a named action was generated. Action data is a pointer-sized value.
class TActionHandler {
public:
    enum TAHType { ahtExecuteOnce = 0, ahtExecuteEndless = 1 };

    explicit TActionHandler(TAHType type, intptr_t userData = 0) : UserData(userData), HType(type) {}
    virtual ~TActionHandler() = default;

    // `name` is the name under which the handler was registered, not the generated one.
    virtual void execute(const std::string& name, intptr_t data) = 0;
    virtual void* GetRelatedObject() { return nullptr; }

    bool Enabled = true;
    intptr_t UserData;
    TAHType HType;
};

// Calls a member without arguments.
template <class T, class Result = void>
class TahMember : public TActionHandler {
public:
    TahMember(T* object, Result (T::*member)(), TAHType type)
        : TActionHandler(type), object(object), member(member) {}

    void execute(const std::string&, intptr_t) override {
        if (Enabled && object) (object->*member)();
    }
    void* GetRelatedObject() override { return object; }

private:
    T* object;
    Result (T::*member)();
};

// Calls a member with (registered name, action data, user data).
template <class T, class Result = void>
class TahMemberLarge : public TActionHandler {
public:
    using Member = Result (T::*)(const std::string&, intptr_t, intptr_t);

    TahMemberLarge(T* object, Member member, intptr_t userData, TAHType type)
        : TActionHandler(type, userData), object(object), member(member) {}

    void execute(const std::string& name, intptr_t data) override {
        if (Enabled && object) (object->*member)(name, data, UserData);
    }
    void* GetRelatedObject() override { return object; }

private:
    T* object;
    Member member;
};

}  // namespace brix2
