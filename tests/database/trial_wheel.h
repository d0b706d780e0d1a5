#pragma once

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
    // share it.
    static const std::string& Template() {
        static const std::string path = [] {
            TrialFolder::Path();  // the settings of the engine
            const std::string schema = database::BuiltInSchema().Digest();
            const platform::DatabaseAddress shared{"", BUILD_DIR "/trial-wheel-" + schema + ".fdb", "SYSDBA",
                                                   ""};
            if (!std::filesystem::exists(shared.Path)) database::CreateOrUpdate(shared);
            return shared.Path;
        }();
        return path;
    }

    platform::DatabaseAddress address;
};
