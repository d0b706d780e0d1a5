#include <cstdio>
#include <memory>

#include "master/wheelhost_object.h"

int main() {
    // Whoever reads along gets each line when it is written.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    auto application = std::make_unique<TWheelhostObject>();
    if (application->Init() != 0) return -1;
    application->Run();
    application->Destroy();
    application->CarryOutPowerRequest();
    application.reset();
    std::puts("\nWheelhost terminated!");
    return 0;
}
