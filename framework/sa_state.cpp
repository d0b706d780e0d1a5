#include "framework/sa_state.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "framework/state_automat.h"

namespace brix2 {
namespace {

constexpr size_t MAX_FORMAT = 2000;
constexpr size_t MAX_DESCRIPTION = 2048;

}  // namespace

TSAState::TSAState(TStateAutomat* automat)
    : automat(automat), derived(automat ? automat->GetDerived_this() : nullptr) {}

int TSAState::SetStateID(int id, const char* format, ...) {
    if (!format || std::strlen(format) > MAX_FORMAT) return -1;
    char text[MAX_DESCRIPTION];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);

    std::lock_guard<std::recursive_mutex> lock(mutex);
    stateId = id;
    if (text[0] != 0 && description != text) {
        description = text;
        OnDescriptionChange();
    }
    return 0;
}

int TSAState::GetStateID() const {
    std::lock_guard<std::recursive_mutex> lock(mutex);
    return stateId;
}

std::string TSAState::GetDescription() const {
    std::lock_guard<std::recursive_mutex> lock(mutex);
    return description;
}

}  // namespace brix2
