#pragma once

#include <string>

namespace platform {

// Makes the system notice within seconds when the machine behind our connections to this server ("host" or
// "host/port") has lost its power. The client library would wait two hours for the answer, and a screen with
// it.
void WatchServer(const std::string& server);

}  // namespace platform
