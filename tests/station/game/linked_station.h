#pragma once

#include "link/client/whclient_data.h"
#include "station/game/application/roulette_client.h"

// The station as the rest of it sees it, linked to a master on this machine.
struct TLinkedStation : TRouletteClient {
    explicit TLinkedStation(int port) {
        hWhClient = whclientdrv::Init("127.0.0.1", port, false);
        pRouletteClient = this;
    }
    ~TLinkedStation() override {
        pRouletteClient = nullptr;
        whclientdrv::Destroy(hWhClient);
    }
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }
    int getFPS() override { return 0; }
};
