#include <clocale>

#include "master/wheelhost_object.h"

int main() {
    std::setlocale(LC_CTYPE, "");  // by which the database's client reads a path
    return RunWheelhost(std::make_unique<TWheelhostObject>());
}
