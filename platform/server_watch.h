#pragma once

#include <string>

namespace platform {

// Makes the system notice within seconds when the machine behind our connections to this server ("host" or
// "host/port") has lost its power. The client library would wait two hours for the answer, and a screen with
// it.
void WatchServer(const std::string& server);

// False when nobody takes a call there within that time. The client library would ring for minutes at a
// machine without power, and a screen would stand still with it.
bool IsServerReachable(const std::string& server, int milliseconds);

}  // namespace platform
