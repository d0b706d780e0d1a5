#pragma once

#include <SDL.h>

#include <string>

#include "framework/application.h"

namespace whclientdrv {
struct TMyData;
}

// The station's application object, as the rest of the station sees it.
class TRouletteClient : public brix2::TApplication {
public:
    virtual int getFPS() = 0;

    SDL_Surface* pScreen = nullptr;
    std::string PLAYSTATION_NUMBER;
    std::string ClientIP;    // the station's address in the database
    std::string MasterIP;    // owner of the master's parameters
    std::string RouletteIP;  // owner of what the whole wheel shares
    std::string PlaystationName;

    whclientdrv::TMyData* hWhClient = nullptr;  // the link to the master
};

inline TRouletteClient* pRouletteClient = nullptr;  // the same object as brix2::pApp

// Null while there is no application, as in tests.
inline whclientdrv::TMyData* MasterLink() {
    return pRouletteClient ? pRouletteClient->hWhClient : nullptr;
}
