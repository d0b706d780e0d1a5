#include "platform/database_client.h"

namespace platform {

DatabaseError ErrorFrom(const StatusVector& status) {
    std::string text;
    char line[1024];
    const ISC_STATUS* rest = status;
    while (fb_interpret(line, sizeof line, &rest) > 0) {
        if (!text.empty() && text.back() == '.') text.pop_back();
        if (!text.empty()) text += "; ";
        text += line;
    }
    return DatabaseError(text, isc_sqlcode(status), static_cast<long>(status[1]));
}

KeepSignalHandlers::KeepSignalHandlers() {
    sigaction(SIGINT, nullptr, &interrupt);
    sigaction(SIGTERM, nullptr, &terminate);
}

KeepSignalHandlers::~KeepSignalHandlers() {
    sigaction(SIGINT, &interrupt, nullptr);
    sigaction(SIGTERM, &terminate, nullptr);
}

// The embedded engine keeps its plain path; a server's name may carry its port behind a slash.
std::string ClientPath(const DatabaseAddress& address) {
    return address.Server.empty() ? address.Path : address.Server + ":" + address.Path;
}

ParameterBlock::ParameterBlock(const DatabaseAddress& address) {
    bytes.push_back(isc_dpb_version1);
    Add(isc_dpb_user_name, address.User.empty() ? "SYSDBA" : address.User);
    if (!address.Password.empty()) Add(isc_dpb_password, address.Password);
    Add(isc_dpb_lc_ctype, "NONE");
    Add(isc_dpb_sql_dialect, 3);
    if (address.Server.empty())
        Add(isc_dpb_config, "Providers=Engine12");  // else a failure here asks a server on this machine
    else
        Add(isc_dpb_connect_timeout, 10);
}

void ParameterBlock::Add(char item, const std::string& text) {
    if (text.size() > 255)
        throw DatabaseError("User, password or setting over 255 characters", -901, isc_bad_dpb_content);
    bytes.push_back(item);
    bytes.push_back(static_cast<char>(text.size()));
    bytes.insert(bytes.end(), text.begin(), text.end());
}

void ParameterBlock::Add(char item, int number) {
    bytes.push_back(item);
    bytes.push_back(4);
    for (int shift = 0; shift < 32; shift += 8) bytes.push_back(static_cast<char>(number >> shift));
}

}  // namespace platform
