#include "database/fault_text.h"

#include <ibase.h>

#include <algorithm>
#include <filesystem>

namespace database {
namespace {

const std::string REPORTS = "The database reports: ";

bool Contains(const std::string& text, const char* part) {
    return text.find(part) != std::string::npos;
}

std::string Unsound(const std::string& text, const std::string& path) {
    return path + " is no sound Firebird 3 database: check eSRV_DB_PATH, or restore a backup there. " +
           REPORTS + text;
}

// For errors of files the engine's text ends in the system's own words.
std::string FileFault(const std::string& text, const std::string& path) {
    if (Contains(text, "No space left") || Contains(text, "File too large") || Contains(text, "Disk quota"))
        return "The disk is full: make room for " + path + " and try again.";
    const std::string folder = std::filesystem::path(path).parent_path().string();
    if (Contains(text, "Permission denied") || Contains(text, "no permission for read-write access"))
        return "No right to use " + path + ": let the server's user, firebird, read and write in " + folder +
               ".";
    if (Contains(text, "No such file") && Contains(text, "O_CREAT"))
        return "There is no folder " + folder + ": create it for the user firebird, or check eSRV_DB_PATH.";
    if (Contains(text, "No such file"))
        return "There is no " + path +
               ": check eSRV_DB_PATH, or create the database with \"wheeldb create\".";
    if (Contains(text, "File size is less")) return Unsound(text, path);
    return "";
}

}  // namespace

std::string FaultText(const platform::DatabaseError& error, const platform::DatabaseAddress& address) {
    std::string text = error.what();
    std::replace(text.begin(), text.end(), '\n', ' ');
    // First the innermost reason: the engine may wrap it into "unsuccessful metadata update" and the like.
    const std::string fileFault = FileFault(text, address.Path);
    if (!fileFault.empty()) return fileFault;
    const std::string inUse = "The database is in use: stop wheelhost and the stations and try again.";
    if (Contains(text, "is in use")) return inUse;
    // The engine keeps pages of a table whose creation a power cut ended, and never makes another there.
    if (Contains(text, "cannot create index"))
        return "An earlier update was cut off while it made a table: back the database up, restore it and "
               "try again.";
    switch (error.EngineCode) {
        case isc_lock_conflict:
        case isc_lock_timeout:
        case isc_deadlock:
            return inUse;
        case isc_login:
            return "The database refuses user " + address.User + ": check eSRV_DB_UNAME and eSRV_DB_PASS.";
        case isc_network_error:
        case isc_net_connect_err:
        case isc_unavailable:
            return "No database server answers at " + address.Server +
                   ": start it, or check eSRV_DB_SERVER_IP (empty for a file on this machine).";
        case isc_bad_db_format:
        case isc_wrong_ods:
        case isc_badodsver:
        case isc_bad_checksum:
        case isc_db_corrupt:
        case isc_bug_check:
            return Unsound(text, address.Path);
        default:
            return REPORTS + text;
    }
}

}  // namespace database
