#pragma once

#include <SDL.h>

#include <atomic>
#include <deque>
#include <mutex>
#include <string>
#include <vector>

#include "framework/action_man.h"
#include "framework/app_module.h"
#include "framework/log_manager.h"
#include "framework/param_man.h"
#include "framework/sound_machine.h"
#include "framework/task_man.h"

namespace brix2 {

// The one application object of a program.
class TApplication : public TLogManager,
                     public TActionMan,
                     public TParamMan,
                     public TTaskMan,
                     public TSoundMachine {
public:
    TApplication();
    ~TApplication() override;

    virtual int Init() = 0;
    virtual int Destroy() = 0;
    virtual int Run() = 0;

    // Queued actions, due tasks, parameter store, log, in this order.
    virtual int Poll();
    virtual void PrintUsage() {}
    // Takes at most one event and offers it to the listeners; 1 when there was one.
    virtual int ProcessNextEvent();
    virtual void PostSDLUserEvent(int code, void* data1, void* data2);
    virtual void PostSDLKeyboardEvent(bool pressed, SDLKey key, SDLMod mod);
    void PostSDLMouseButtonEvent(bool pressed, int x, int y);  // the left one
    virtual void Quit();
    static bool EndsMainLoop(const SDL_Event& event);  // the quit event, or the escape key
    // True: the program has dealt with the signal itself. Runs in signal context: only what is safe there.
    virtual bool SignalHandler(int signal);

    // By full name, else the first whose name begins with it; null when there is none.
    TAppModule* GetModuleByName(const std::string& name);
    // The same as the wanted interface: auto* client = pApp->FindModule<TGameClient>("GameClient1").
    template <class Module>
    Module* FindModule(const std::string& name) {
        return dynamic_cast<Module*>(GetModuleByName(name));
    }
    int AddModule(TAppModule* module);
    // The module also stops listening, and its tasks end.
    void RemoveModule(TAppModule* module);
    const std::vector<TAppModule*>& Modules() const { return modules; }

    void AddEventListener(TAppModule* module, bool insertFirst = false);
    void RemoveEventListener(TAppModule* module);

    std::string ApplicationName;
    std::string VersionString;
    std::string NoticeString;
    SDL_Event LastEvent{};

    static std::atomic<bool> Terminate;  // the next event pass turns it into a quit event

private:
    void PostEvent(SDL_Event event);
    bool TakeEvent();

    std::mutex modulesMutex;
    std::vector<TAppModule*> modules;
    std::vector<TAppModule*> eventListeners;
    std::mutex waitingEventsMutex;
    std::deque<SDL_Event> waitingEvents;
};

extern TApplication* pApp;

}  // namespace brix2
