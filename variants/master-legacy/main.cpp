#include "variants/master-legacy/legacy_wheelhost.h"

int main() {
    return RunWheelhost(std::make_unique<TLegacyWheelhost>());
}
