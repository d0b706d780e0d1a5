#include "framework/sa_state.h"

#include <cstring>

#include "framework/formatted.h"
#include "framework/state_automat.h"

namespace brix2 {
namespace {

constexpr size_t MAX_FORMAT = 2000;
constexpr size_t MAX_DESCRIPTION = 2047;

}  // namespace

TSAState::TSAState(TStateAutomat* automat)
    : automat(automat), derived(automat ? automat->GetDerived_this() : nullptr) {}

int TSAState::SetStateID(int id, const char* format, ...) {
    if (!format || std::strlen(format) > MAX_FORMAT) return -1;
    FORMAT_ARGUMENTS(text, format);

    std::lock_guard<std::recursive_mutex> lock(mutex);
    stateId = id;
    const std::string shown = text.substr(0, MAX_DESCRIPTION);
    if (!shown.empty() && description != shown) {
        description = shown;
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
