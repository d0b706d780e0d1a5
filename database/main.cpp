// wheeldb: creates the wheel's database, brings it up to date and checks its accounts.
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "database/schema_check.h"
#include "database/wheel_database.h"

namespace {

constexpr int EXIT_USAGE = 2;

const char* const USAGE =
    "Usage: wheeldb create|update|check [PATH [SERVER]]\n"
    "  create, update  create the wheel's database where there is none, else bring it up to date\n"
    "  check           test that every credit is accounted for, and that the database is up to date\n"
    "PATH and SERVER are taken from eSRV_DB_PATH and eSRV_DB_SERVER_IP when they aren't given. An empty "
    "server\n"
    "is a file on this machine. User and password are those of eSRV_DB_UNAME and eSRV_DB_PASS.\n";

std::string Setting(const char* name, const char* whenUnset) {
    const char* value = std::getenv(name);
    return value != nullptr ? value : whenUnset;
}

int Report(const std::string& text) {
    std::fprintf(stderr, "wheeldb: %s\n", text.c_str());
    return EXIT_FAILURE;
}

int SetUp(const platform::DatabaseAddress& address) {
    switch (database::CreateOrUpdate(address)) {
        case database::Outcome::Created:
            std::printf("Created the database %s.\n", address.Path.c_str());
            break;
        case database::Outcome::Updated:
            std::printf("Brought the database %s up to date.\n", address.Path.c_str());
            break;
        case database::Outcome::UpToDate:
            std::printf("The database %s is up to date.\n", address.Path.c_str());
            break;
    }
    return EXIT_SUCCESS;
}

int Check(const platform::DatabaseAddress& address) {
    const auto faults = database::CheckCredits(address);
    for (const std::string& fault : faults) std::printf("%s\n", fault.c_str());
    if (!faults.empty())
        return Report("Credits are not accounted for: keep a copy of the database and call the service.");
    platform::DatabaseConnection connection(address);
    if (const std::string advice = database::SchemaAdvice(connection); !advice.empty()) return Report(advice);
    std::printf("Every credit is accounted for.\n");
    return EXIT_SUCCESS;
}

}  // namespace

int main(int count, char** arguments) {
    std::setlocale(LC_CTYPE, "");  // by which the database's client reads a path
    const std::string command = count > 1 ? arguments[1] : "";
    const bool isSetUp = command == "create" || command == "update";
    if (count > 4 || (!isSetUp && command != "check")) {
        std::fputs(USAGE, stderr);
        return EXIT_USAGE;
    }
    const bool hasServer = count > 3 || std::getenv("eSRV_DB_SERVER_IP") != nullptr;
    platform::DatabaseAddress address;
    address.Path = count > 2 ? arguments[2] : Setting("eSRV_DB_PATH", "");
    address.Server = count > 3 ? arguments[3] : Setting("eSRV_DB_SERVER_IP", "");
    address.User = Setting("eSRV_DB_UNAME", "SYSDBA");
    address.Password = Setting("eSRV_DB_PASS", "quietbridge");
    if (address.Path.empty() || (count < 3 && !hasServer)) {
        Report(std::string("Please set ") + (address.Path.empty() ? "eSRV_DB_PATH" : "eSRV_DB_SERVER_IP") +
               ", or name the database file: wheeldb " + command + " PATH.");
        return EXIT_USAGE;
    }
    try {
        return isSetUp ? SetUp(address) : Check(address);
    } catch (const std::exception& error) {
        return Report(error.what());
    }
}
