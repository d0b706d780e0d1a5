#pragma once

#include <string>

#include "framework/app_gui_module.h"
#include "framework/application.h"

// "GUI1": host of every widget on the station.
class TSystemGUI : public brix2::TAppGuiModule {
public:
    // What the player sees without the windows above it, for a stored picture.
    virtual void DrawPlayerScreen() = 0;
    virtual bool IsAttendantMenuOpen() = 0;  // also before anybody can know
    virtual bool IsAttendantPayingOut() = 0;
    // A text id above 0 takes the language's text with the given one as its default; 0 shows it as it is.
    virtual void ShowMessage(std::string title, std::string text, std::string text2, int showMs, int titleId,
                             int textId, int text2Id) = 0;
    virtual void HideMessage() = 0;
    virtual void AuthenticateWithPin(std::string pin, std::string rights) = 0;
    virtual void NoteTouchAbove(const SDL_Event& /*event*/) {}

    // Pictures of the whole player screen, from which panels cut their buttons; null until loaded.
    inline static SDL_Surface* psfcNormal = nullptr;
    inline static SDL_Surface* psfcHover = nullptr;
    inline static SDL_Surface* psfcDisabled = nullptr;
    inline static SDL_Surface* psfcTrackNormal = nullptr;
    inline static SDL_Surface* psfcTrackHover = nullptr;
    inline static SDL_Surface* psfcTrackDisabled = nullptr;
};

// Whatever takes the player's touches before "GUI1" gets them tells it, or the second half of a double tap
// would bet on the table.
inline void TellGUIOfTouch(const SDL_Event& event) {
    if (auto* gui = brix2::pApp->FindModule<TSystemGUI>("GUI1")) gui->NoteTouchAbove(event);
}
