#pragma once

#include <string>

namespace platform {

constexpr int USUAL_DATABASE_PORT = 3050;

// "host" or "host/port" with the port. The embedded engine's "" has none and stays empty.
inline std::string DatabaseServerWithPort(const std::string& server) {
    if (server.empty() || server.find('/') != std::string::npos) return server;
    return server + "/" + std::to_string(USUAL_DATABASE_PORT);
}

}  // namespace platform
