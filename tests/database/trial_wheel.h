#pragma once

#include <unistd.h>

#include "database/wheel_database.h"
#include "tests/platform/trial_database.h"

// A wheel's database of its own, as it is before the first start, on the embedded engine.
class TrialWheel {
public:
    TrialWheel() {
        static int number = 0;
        address.Path = (TrialFolder::Path() / ("wheel" + std::to_string(++number) + ".fdb")).string();
        address.User = "SYSDBA";
        std::filesystem::copy_file(Template(), address.Path);
    }
    ~TrialWheel() {
        std::error_code ignored;
        std::filesystem::remove(address.Path, ignored);
    }
    TrialWheel(const TrialWheel&) = delete;
    TrialWheel& operator=(const TrialWheel&) = delete;

    const platform::DatabaseAddress& Address() const { return address; }

private:
    // Copying a file is much faster than building the schema for every test. All test programs of this build
    // share it; none ever opens it.
    static const std::string& Template() {
        static const std::string path = [] {
            const database::Schema& schema = database::BuiltInSchema();
            const std::string shared =
                BUILD_DIR "/trial-wheel-" + std::to_string(schema.Version()) + "-" + schema.Digest() + ".fdb";
            if (!std::filesystem::exists(shared)) {
                const std::string made = (TrialFolder::Path() / "wheel.fdb").string();
                database::CreateOrUpdate({"", made, "SYSDBA", ""});
                const std::string copy = shared + "-" + std::to_string(getpid());
                std::filesystem::copy_file(made, copy);
                std::filesystem::rename(copy, shared);
            }
            return shared;
        }();
        return path;
    }

    platform::DatabaseAddress address;
};
