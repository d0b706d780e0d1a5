#pragma once

#include <cstdint>
#include <string>

namespace brix2 {

class TApplication;

constexpr unsigned AIOCTL_HANDLE_SDL_EVENT = 1;  // data is the SDL_Event*; answer 1 to claim it

// Base of nearly every component: created with new, registered by Init, ended and freed by Destroy.
class TAppModule {
public:
    virtual ~TAppModule() = default;

    virtual int Load(void* data) = 0;
    virtual int Unload() = 0;
    virtual int Poll() { return -1; }
    virtual int Open() { return -1; }
    virtual int Close() { return -1; }
    virtual int Write(const unsigned char*, int) { return -1; }
    virtual int Read(unsigned char*, int) { return -1; }
    virtual int Ioctl(unsigned, intptr_t) { return -1; }
    virtual void Enable();
    virtual void OnEnable() {}
    virtual void Disable();
    virtual void OnDisable() {}
    virtual std::string GetVersion() { return ""; }

    // Registers the module and, when data isn't null, loads it at once and answers its result.
    int Init(TApplication* application, const std::string& name, void* data);
    // Unload, drop from the application, free: the pointer is dead afterwards.
    int Destroy();

    const std::string& GetModuleName() const { return ModuleName; }

    bool Enabled = false;

protected:
    TApplication* pApplication = nullptr;
    std::string ModuleName;
};

// For Init(application, name, LOAD_NOW) when Load needs no data.
inline char LoadNowMarker = 0;
inline void* const LOAD_NOW = &LoadNowMarker;

}  // namespace brix2
