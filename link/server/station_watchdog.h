#pragma once

#include <cstdint>

// Switches the stations' power off and on again when too few of them have connected within a while after the
// server's start. It does so once at most. Times are ticks in ms.
class TStationWatchdog {
public:
    enum TAction { NOTHING, POWER_OFF, POWER_ON };

    TStationWatchdog(int minimumClients, uint32_t graceMs, uint32_t now)
        : minimumClients(minimumClients), graceMs(graceMs), since(now) {}

    void OnConnection() {
        if (clientsConnected++ >= minimumClients) armed = false;
    }

    TAction Step(uint32_t now) {
        if (powerIsOff) {
            if (now - since <= POWER_OFF_MS) return NOTHING;
            armed = powerIsOff = false;
            return POWER_ON;
        }
        if (!armed || now - since <= graceMs) return NOTHING;
        powerIsOff = true;
        since = now;
        return POWER_OFF;
    }

    bool IsPowerOff() const { return powerIsOff; }

    static constexpr uint32_t POWER_OFF_MS = 17000;

private:
    const int minimumClients;
    const uint32_t graceMs;
    uint32_t since;
    int clientsConnected = 0;
    bool armed = true;
    bool powerIsOff = false;
};
