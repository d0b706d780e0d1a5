#pragma once

#include <SDL.h>
#include <SDL_ttf.h>

#include <cstdint>
#include <future>
#include <memory>
#include <optional>
#include <string>

#include "framework/app_gui_module.h"
#include "station/data/slides.h"

class TCounterSystem;
class TGameClient;
class TGameDBSrv;
class TSystemGUI;

// Where the picture of a game bears its caption and its list of events.
struct THistoryPictureLayout {
    SDL_Rect caption;
    SDL_Rect events;
};
constexpr THistoryPictureLayout HISTORY_PICTURE_1280 = {{0, 320, 1280, 37}, {414, 0, 440, 323}};

// Keeps a picture of every game that was played here, with its money, for the attendant and the player who
// disagree about it. Module "LastGames1".
class TLastGames : public brix2::TAppGuiModule {
public:
    explicit TLastGames(const THistoryPictureLayout& layout = HISTORY_PICTURE_1280) : layout(layout) {}

    int Load(void* data) override;
    int Unload() override;
    int Ioctl(unsigned code, intptr_t data) override;  // F6 takes a picture of the screen
    void OnShow() override;
    void OnHide() override;

    // Take a picture of the player's screen and store it a little later. The one of the finished game
    // replaces the one with its bets.
    void OnBetsClose();
    void AfterCalculateWins();

private:
    struct TPicture {
        TSurface Surface;
        TPNGTexts Texts;
        int Game = 0;
        int Number = 0;  // among the pictures of that game
        bool IsFinal = false;
    };
    struct CloseFont {
        void operator()(TTF_Font* font) const {
            if (TTF_WasInit()) TTF_CloseFont(font);
        }
    };
    using TFont = std::unique_ptr<TTF_Font, CloseFont>;

    void ReadParameters();
    int64_t ReadNumber(const char* name, int64_t defaultValue);
    void OnHistoryImageForce() { isForced = true; }
    void OnNewGame();

    void TakePicture(const std::string& stage, bool isFinal);
    bool IsWanted();
    TSurface CopyScreen();
    void DrawCaption(SDL_Surface* picture, const std::string& stage);
    void DrawEvents(SDL_Surface* picture);
    void DrawText(SDL_Surface* picture, const TFont& font, const std::string& text, int x, int y);
    void PopGameEvents();
    TPNGTexts GameTexts(bool isFinal);
    std::string MoneyText(int64_t credits);

    void StorePicture();
    int NextIndex(bool isFinal);  // -1: the database doesn't say
    std::string PictureAt(int64_t index) const;
    void MakeLinks(const TPicture& picture, int index);
    void Save(TSurface surface, const std::string& file, TPNGTexts texts, const char* complaint);

    const THistoryPictureLayout layout;
    TGameDBSrv* pGameDBSrv = nullptr;
    TGameClient* pGameClient = nullptr;
    TSystemGUI* pGUI = nullptr;
    TCounterSystem* pCounterSystem = nullptr;

    std::string directory;
    int width = 0;
    int height = 0;
    int64_t numberOfLastGames = 0;
    int64_t idleSavesLimit = 0;
    int64_t idleSaves = 0;  // pictures in a row without a player
    bool isForced = false;  // the next one is wanted also without
    TFont captionFont;
    TFont eventFont;

    std::optional<TPicture> pending;
    bool mayLackLastPicture = true;  // the game whose picture was stored last, perhaps before a restart
    std::future<void> saving;
    int currentGame = -1;
    int saveCount = 0;
    int screenshotCount = 0;
    // The lifetime counters after the game before; below 0 when they could not be read.
    int64_t paidInBefore = 0;
    int64_t paidOutBefore = 0;
    int64_t jackpotsBefore = 0;
};
