#pragma once

#include <fcntl.h>
#include <sys/file.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>

#include "platform/database_create.h"

// A folder for this test program, with the settings that let several processes share one database file
// through the embedded engine. Programs that a test starts inherit them. It goes when the program ends.
class TrialFolder {
public:
    static const std::filesystem::path& Path() {
        static TrialFolder folder;
        return folder.path;
    }

private:
    // Nothing of a test has to outlive the machine: waiting for the disk took most of its time.
    static std::filesystem::path Place() {
        constexpr uintmax_t ENOUGH = uintmax_t{2} << 30;
        const char* const memory = "/dev/shm";
        std::error_code none;
        const auto space = std::filesystem::space(memory, none);
        return !none && space.available >= ENOUGH ? memory : std::filesystem::temp_directory_path();
    }

    TrialFolder() {
        std::string name = (Place() / "trial.XXXXXX").string();
        if (mkdtemp(name.data()) == nullptr) throw std::runtime_error("No folder for the test: " + name);
        path = name;
        const auto settings = path / "firebird";
        std::filesystem::create_directory(settings);
        flock(open(settings.c_str(), O_RDONLY | O_CLOEXEC), LOCK_EX);  // or tests/run takes it for a left one
        for (const auto& file : std::filesystem::directory_iterator("/etc/firebird/3.0"))
            if (file.path().extension() == ".conf") std::filesystem::copy(file.path(), settings);
        std::ofstream(settings / "firebird.conf", std::ios::app) << "\nServerMode = Classic\n";
        setenv("FIREBIRD", settings.c_str(), 1);
        // The engine's own locks too: a hanging program elsewhere on the machine would stop this one.
        std::filesystem::create_directory(path / "lock");
        setenv("FIREBIRD_LOCK", (path / "lock").c_str(), 1);
    }
    ~TrialFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }

    std::filesystem::path path;
};

// An empty database of its own, on the embedded engine.
class TrialDatabase {
public:
    TrialDatabase() {
        static int number = 0;
        address.Path = (TrialFolder::Path() / ("trial" + std::to_string(++number) + ".fdb")).string();
        platform::CreateDatabase(address);
    }
    ~TrialDatabase() {
        std::error_code ignored;
        std::filesystem::remove(address.Path, ignored);
    }
    TrialDatabase(const TrialDatabase&) = delete;
    TrialDatabase& operator=(const TrialDatabase&) = delete;

    const platform::DatabaseAddress& Address() const { return address; }

private:
    platform::DatabaseAddress address;
};
