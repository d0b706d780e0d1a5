#pragma once

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "framework/application.h"
#include "platform/clock.h"

// An application without a program around it.
class TestApplication : public brix2::TApplication {
public:
    TestApplication() { OutputToConsole = false; }
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }
};

// A clock that only the test moves.
class StoppedClock {
public:
    StoppedClock() { platform::TakeOverClock(); }
    ~StoppedClock() { platform::ReleaseClock(); }
};

class TemporaryFolder {
public:
    TemporaryFolder() {
        char name[] = "/tmp/framework-XXXXXX";
        path = mkdtemp(name);
    }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }

    std::string Path(const std::string& file) const { return path + "/" + file; }

    static std::string Content(const std::string& file) {
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), std::istreambuf_iterator<char>()};
    }

private:
    std::string path;
};
