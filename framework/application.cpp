#include "framework/application.h"

#include <algorithm>
#include <cstdio>

#include "framework/quit_signal_handler.h"
#include "platform/driver_report.h"
#include "platform/machine.h"
#include "platform/main_loop_rest.h"

namespace brix2 {
namespace {

// The program may end right after a notice, so it doesn't wait for the main loop.
void LogMachineNotice(const std::string& text) {
    if (logman::WriteLog(LT_CONSOLE_MESSAGE, text) == 0) {
        pApp->Flush();
    } else {
        std::printf("%s\n", text.c_str());
    }
}

void PostDriverEvent(int code, intptr_t data1, intptr_t data2) {
    if (pApp) pApp->PostSDLUserEvent(code, reinterpret_cast<void*>(data1), reinterpret_cast<void*>(data2));
}

void LogDriverNews(platform::DriverNews news, const std::string& text) {
    const unsigned level = news == platform::DriverNews::Error     ? LT_ERROR
                           : news == platform::DriverNews::Notable ? LT_CRITICAL_INFO
                                                                   : LT_CONSOLE_MESSAGE;
    if (pApp) pApp->WriteLog(LS_DRIVER | level, text);
}

}  // namespace

TApplication* pApp = nullptr;
std::atomic<bool> TApplication::Terminate{false};

TApplication::TApplication() {
    pApp = this;
    platform::MachineNotice = LogMachineNotice;
    platform::PostDriverEvent = PostDriverEvent;
    platform::WriteDriverLog = LogDriverNews;
    InstallQuitSignalHandler();
}

TApplication::~TApplication() {
    if (pApp == this) pApp = nullptr;
}

int TApplication::Poll() {
    ProcessActions();
    ProcessTasks();
    TParamMan::Poll();
    TLogManager::Poll();
    return 0;
}

void TApplication::Quit() {
    Terminate = true;
}

bool TApplication::EndsMainLoop(const SDL_Event& event) {
    return event.type == SDL_QUIT || (event.type == SDL_KEYDOWN && event.key.keysym.sym == SDLK_ESCAPE);
}

bool TApplication::SignalHandler(int) {
    return false;
}

int TApplication::ProcessNextEvent() {
    SetLoopRunning(true);
    if (Terminate.exchange(false)) {
        if (const int signal = TakeQuitSignal()) {
            WriteLog(LT_CRITICAL_ERROR, 0, "Signal %d received. Exiting...\n", signal);
        }
        SDL_Event quit{};
        quit.type = SDL_QUIT;
        PostEvent(quit);
        PostSDLKeyboardEvent(true, SDLK_ESCAPE, KMOD_NONE);
    }
    if (!TakeEvent()) return 0;
    if (EndsMainLoop(LastEvent)) SetLoopRunning(false);

    // A listener may add or remove others, or destroy a module.
    SDL_Event event = LastEvent;
    const std::vector<TAppModule*> listeners = eventListeners;
    for (TAppModule* listener : listeners) {
        if (std::find(eventListeners.begin(), eventListeners.end(), listener) == eventListeners.end())
            continue;
        if (listener->Ioctl(AIOCTL_HANDLE_SDL_EVENT, reinterpret_cast<intptr_t>(&event)) == 1) break;
    }
    return 1;
}

// SDL has no event queue without video, and its queue has an end: what doesn't fit waits here, in order.
void TApplication::PostEvent(SDL_Event event) {
    std::lock_guard<std::mutex> lock(waitingEventsMutex);
    if (!waitingEvents.empty() || SDL_PushEvent(&event) != 0) waitingEvents.push_back(event);
    platform::WakeMainLoop();
}

bool TApplication::TakeEvent() {
    if (SDL_WasInit(SDL_INIT_VIDEO) && SDL_PollEvent(&LastEvent)) return true;
    std::lock_guard<std::mutex> lock(waitingEventsMutex);
    if (waitingEvents.empty()) return false;
    LastEvent = waitingEvents.front();
    waitingEvents.pop_front();
    return true;
}

void TApplication::PostSDLUserEvent(int code, void* data1, void* data2) {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    event.user.code = code;
    event.user.data1 = data1;
    event.user.data2 = data2;
    PostEvent(event);
}

void TApplication::PostSDLKeyboardEvent(bool pressed, SDLKey key, SDLMod mod) {
    SDL_Event event{};
    event.type = pressed ? SDL_KEYDOWN : SDL_KEYUP;
    event.key.state = pressed ? SDL_PRESSED : SDL_RELEASED;
    event.key.keysym.sym = key;
    event.key.keysym.mod = mod;
    event.key.keysym.unicode = static_cast<Uint16>(key);
    PostEvent(event);
}

void TApplication::PostSDLMouseButtonEvent(bool pressed, int x, int y) {
    SDL_Event event{};
    event.type = pressed ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.state = pressed ? SDL_PRESSED : SDL_RELEASED;
    event.button.x = static_cast<Uint16>(x);
    event.button.y = static_cast<Uint16>(y);
    PostEvent(event);
}

TAppModule* TApplication::GetModuleByName(const std::string& name) {
    if (name.empty()) return nullptr;
    std::lock_guard<std::mutex> lock(modulesMutex);
    for (TAppModule* module : modules) {
        if (module->GetModuleName() == name) return module;
    }
    for (TAppModule* module : modules) {
        if (module->GetModuleName().compare(0, name.size(), name) == 0) return module;
    }
    return nullptr;
}

int TApplication::AddModule(TAppModule* module) {
    if (!module) return -1;
    const std::string& name = module->GetModuleName();
    std::lock_guard<std::mutex> lock(modulesMutex);
    for (const TAppModule* registered : modules) {
        if (registered->GetModuleName() != name) continue;
        std::printf("application::Module \"%s\" already exists in this application.\n", name.c_str());
        return -2;
    }
    modules.push_back(module);
    std::printf("application::Module %s added.\n", name.c_str());
    return 0;
}

void TApplication::RemoveModule(TAppModule* module) {
    if (!module) return;
    RemoveEventListener(module);
    RemoveActionListeners(dynamic_cast<void*>(module));
    RemoveTimedTasks(dynamic_cast<void*>(module));
    std::lock_guard<std::mutex> lock(modulesMutex);
    std::printf("application::Dropping Module: %s\n", module->GetModuleName().c_str());
    modules.erase(std::remove(modules.begin(), modules.end(), module), modules.end());
}

void TApplication::AddEventListener(TAppModule* module, bool insertFirst) {
    if (!module) return;
    RemoveEventListener(module);
    eventListeners.insert(insertFirst ? eventListeners.begin() : eventListeners.end(), module);
}

void TApplication::RemoveEventListener(TAppModule* module) {
    eventListeners.erase(std::remove(eventListeners.begin(), eventListeners.end(), module),
                         eventListeners.end());
}

}  // namespace brix2
