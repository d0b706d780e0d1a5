#pragma once

#include <cstdint>
#include <string>

// The master's network as its own tools show and restart it.

struct TToolMessage {
    std::string title, text, text2;
    int showMs;
};

// A script that only looks, and what its output means to the operator.
struct TNetworkQuestion {
    const char* script;
    uint32_t waitMs;
    TToolMessage (*explain)(const std::string& output);
};
extern const TNetworkQuestion GPRS_INFO, NET_INFO, PING;

std::string RestartEverythingCommand();  // with the tunnel and the firewall
std::string ApplyNewAddressCommand();
