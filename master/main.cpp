#include "master/wheelhost_object.h"

int main() {
    return RunWheelhost(std::make_unique<TWheelhostObject>());
}
