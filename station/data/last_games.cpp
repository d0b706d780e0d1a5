#include "station/data/last_games.h"

#include <algorithm>
#include <cstdio>
#include <deque>
#include <filesystem>
#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "framework/return_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/gui/system_gui.h"

using namespace brix2;
namespace fs = std::filesystem;

namespace {

constexpr int LINE_HEIGHT = 13;
constexpr int MOST_PICTURES_OF_A_GAME = 10;
constexpr uint32_t NEXT_TRY_MS = 1000;
constexpr SDL_Color BLACK = {0, 0, 0, 0};
const std::string INDEX = "LAST_G_SAVE_IX";
const std::string UNKNOWN = "N/A";

void Paint(SDL_Surface* picture, SDL_Rect area) {
    SDL_FillRect(picture, &area, SDL_MapRGB(picture->format, 255, 0, 0));
}

void Link(const std::string& target, const std::string& path) {
    std::error_code ignored;
    fs::remove(path, ignored);
    fs::create_symlink(target, path, ignored);
}

// As many whole words as fit; the next line begins with the blank before its word.
std::string TakeLine(std::string& text, TTF_Font* font, int width) {
    size_t end = text.size();
    int needed = 0;
    while (TTF_SizeUTF8(font, text.substr(0, end).c_str(), &needed, nullptr) == 0 && needed > width) {
        const size_t blank = text.rfind(' ', end - 1);
        if (blank == 0 || blank == std::string::npos) break;
        end = blank;
    }
    std::string line = text.substr(0, end);
    text.erase(0, end);
    return line;
}

bool IsOfPayin(const std::string& event) {
    return event.rfind("Payin:", 0) == 0;
}

}  // namespace

int TLastGames::Load(void*) {
    pGameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    pGUI = pApplication->FindModule<TSystemGUI>("GUI1");
    pCounterSystem = pApplication->FindModule<TCounterSystem>("CounterSystem1");
    if (!pGameDBSrv || !pGameClient || !pGUI || !pCounterSystem) return -1;

    ReadParameters();
    const std::string images = pApplication->GetParam("ImageDir")->AsString();
    captionFont.reset(TTF_OpenFont((images + "/AppFont.ttf").c_str(), 20));
    eventFont.reset(TTF_OpenFont((images + "/AppFontSlim.ttf").c_str(), 12));
    if (!captionFont || !eventFont) {
        std::printf("***********TTF Open Error:%s\n", SDL_GetError());
        return -1;
    }
    std::error_code ignored;
    fs::create_directories(directory + "/byGID", ignored);
    paidInBefore = pCounterSystem->GetCounter(LIFETIME_COUNTER_IN, nullptr, false);
    paidOutBefore = pCounterSystem->GetCounter(LIFETIME_COUNTER_OUT, nullptr, false);
    jackpotsBefore = pCounterSystem->GetCounter(COUNTER_JACKPOT_CREDITS, nullptr, false);

    pApplication->AddActionListener(Action::ForceHistoryImageInCurrentGame, this,
                                    &TLastGames::OnHistoryImageForce);
    pApplication->AddActionListener(Action::SAGameInitEnter, this, &TLastGames::OnNewGame);
    pApplication->AddActionListener(Action::ClientAfterBet, this, &TLastGames::OnBetsClose);
    pApplication->AddActionListener(Action::SACalculateWinsExecute2, this, &TLastGames::AfterCalculateWins);
    return 0;
}

int TLastGames::Unload() {
    StorePicture();
    if (saving.valid()) saving.wait();
    return 0;
}

void TLastGames::OnShow() {
    pApplication->GenerateAction(Action::GameHistoryShow);
}

void TLastGames::OnHide() {
    pApplication->GenerateAction("GameHistoryHide");
}

void TLastGames::ReadParameters() {
    directory = pApplication->GetParam("OldGamesDir")->AsString();
    width = static_cast<int>(pApplication->GetParam("ScreenW")->AsInteger());
    height = static_cast<int>(pApplication->GetParam("ScreenH")->AsInteger());
    numberOfLastGames = ReadNumber("NUMBER_OF_LAST_GAMES", 4000);
    idleSavesLimit = ReadNumber("AFTER_PLAYER_IDLE_HISTORY_SAVE", 2);
    idleSaves = idleSavesLimit + 1;
}

// Values below 1 make no sense and are replaced for the whole wheel.
int64_t TLastGames::ReadNumber(const char* name, int64_t defaultValue) {
    const auto parameter = [this](const char* one) { return pApplication->GetParam(one)->AsString(); };
    int64_t value = 0;
    const int found = pGameDBSrv->_GetParamForIP(parameter("ClientIP"), name, &value, nullptr, nullptr,
                                                 nullptr, DEFAULT_LANGUAGE);
    if (found >= 0 && value >= 1) return value;
    if (found != RET_GENERAL_ERROR)
        pGameDBSrv->_SetParam(parameter("RouletteIP"), parameter("PlaystationName"), name, defaultValue,
                              std::to_string(defaultValue).c_str(), nullptr, nullptr, DEFAULT_LANGUAGE, true);
    return defaultValue;
}

// --- Taking the picture

void TLastGames::OnBetsClose() {
    TakePicture("After bets close", false);
    pApplication->RunOnceAfter(static_cast<uint32_t>(random() % 4000), this, &TLastGames::StorePicture,
                               "TLastGames::DelayedSaveScreen, random()%4000");
}

void TLastGames::AfterCalculateWins() {
    TakePicture("After game finish", true);
    pApplication->RunOnceAfter(static_cast<uint32_t>(random() % 4000), this, &TLastGames::StorePicture,
                               "TLastGames::DelayedSaveScreenIncremented, random()%4000");
}

void TLastGames::TakePicture(const std::string& stage, bool isFinal) {
    const int game = pGameClient->RegGameId;
    saveCount = game == currentGame ? saveCount + 1 : 0;
    currentGame = game;
    if (!TTF_WasInit()) {
        pApplication->WriteLog(LT_ERROR, "LastGames: TTF was not init.");
        return;
    }
    if (pending && pending->IsFinal) StorePicture();
    pending.reset();
    if (!IsWanted()) {
        PopGameEvents();
        return;
    }
    TSurface picture = CopyScreen();
    if (!picture) return;
    DrawCaption(picture.get(), stage);
    DrawEvents(picture.get());
    if (isFinal) PopGameEvents();
    pending = TPicture{std::move(picture), GameTexts(isFinal), game, saveCount, isFinal};
}

// Nobody needs a thousand pictures of an empty table.
bool TLastGames::IsWanted() {
    idleSaves = pGameClient->IsPlayerPresent() ? 0 : idleSaves + 1;
    if (isForced || idleSaves <= idleSavesLimit) return true;
    idleSaves = idleSavesLimit + 1;
    return false;
}

TSurface TLastGames::CopyScreen() {
    SDL_Surface* screen = pGUI->GetSurface();
    if (!screen) return nullptr;
    pGUI->DrawPlayerScreen();
    TSurface copy(CreateLayer(screen, width, height, false, 0, 0, 0, 16));
    if (copy) SDL_BlitSurface(screen, nullptr, copy.get(), nullptr);
    return copy;
}

void TLastGames::DrawText(SDL_Surface* picture, const TFont& font, const std::string& text, int x, int y) {
    const TSurface drawn(text.empty() ? nullptr : TTF_RenderUTF8_Blended(font.get(), text.c_str(), BLACK));
    if (drawn) SDL_BlitSurface(drawn.get(), nullptr, picture, CreateRect(x, y, drawn->w, drawn->h));
}

void TLastGames::DrawCaption(SDL_Surface* picture, const std::string& stage) {
    const std::string text =
        stage + ", Game=" + std::to_string(currentGame) + " Time=" + MyUtils::GetCurrentTimeStampString();
    const SDL_Rect& area = layout.caption;
    int textWidth = 0;
    int textHeight = 0;
    TTF_SizeUTF8(captionFont.get(), text.c_str(), &textWidth, &textHeight);
    Paint(picture, area);
    DrawText(picture, captionFont, text, area.x + area.w / 2 - textWidth / 2,
             area.y + area.h / 2 - textHeight / 2);
}

// A full box loses the oldest lines, and first those of money put in, which may also come after the stake.
void TLastGames::DrawEvents(SDL_Surface* picture) {
    const SDL_Rect& area = layout.events;
    Paint(picture, area);
    std::deque<std::string> lines;
    std::string text;
    for (int i = 0; pGameClient->GetGameEvent(i, &text, nullptr, nullptr) != 0; ++i) {
        do lines.push_back(TakeLine(text, eventFont.get(), area.w - 10));
        while (!text.empty());
    }
    const size_t mostLines = (area.h - 3) / LINE_HEIGHT;
    if (lines.size() > mostLines) lines.erase(std::remove(lines.begin(), lines.end(), ""), lines.end());
    while (lines.size() > mostLines) {
        const auto payin = std::find_if(lines.begin(), lines.end(), IsOfPayin);
        lines.erase(payin == lines.end() ? lines.begin() : payin);
    }
    int y = area.y + 3;
    for (const std::string& line : lines) {
        DrawText(picture, eventFont, line, area.x + 5, y);
        y += LINE_HEIGHT;
    }
}

void TLastGames::PopGameEvents() {
    while (pGameClient->PopGameEvent() != 0) {
    }
}

std::string TLastGames::MoneyText(int64_t credits) {
    return MyUtils::currency2string(pGameClient->CreditToMoney(credits)) +
           pApplication->GetParam("BILL_CURRENCY")->AsString();
}

// The game's own money, read now: the next game may begin before the picture is stored.
brix2::TAppGuiModule::TPNGTexts TLastGames::GameTexts(bool isFinal) {
    const auto since = [&](int counter, int64_t& before) {
        const int64_t now = pCounterSystem->GetCounter(counter, nullptr, false);
        const std::string text = now < 0 || before < 0 ? UNKNOWN : MoneyText(now - before);
        if (isFinal) before = now;
        return text;
    };
    const auto balance = [this](int credits) { return credits < 0 ? UNKNOWN : MoneyText(credits); };
    TPNGTexts texts = {
        {"Game ID", std::to_string(currentGame)},
        {"Game Payin Total", since(LIFETIME_COUNTER_IN, paidInBefore)},
        {"Game Payout Total", since(LIFETIME_COUNTER_OUT, paidOutBefore)},
        {"Game Bets Open Balance", balance(pGameClient->BalanceAtBetsOpen)},
        {"Game Table Bet Value", MoneyText(pGameClient->TableBetValue)},
        {"Game Bets Close Balance", balance(pGameClient->BalanceAtBetsClose)},
        {"Game Table Win Value", MoneyText(pGameClient->TableWinValue)},
        {"Game Finished Balance", balance(pGameClient->BalanceAfterGame)},
        {std::string(49, '-'), ""},
    };
    // Without it the balance after a won jackpot would come from nowhere.
    const std::string jackpot = since(COUNTER_JACKPOT_CREDITS, jackpotsBefore);
    if (jackpot != MoneyText(0)) texts.insert(texts.end() - 2, {"Game Jackpot Value", jackpot});
    return texts;
}

// --- Storing it

// While the database is away the picture waits: without a place of its own the next game's would replace it.
void TLastGames::StorePicture() {
    if (!pending) return;
    const int index = NextIndex(pending->IsFinal);
    if (index < 0) {
        pApplication->RunOnceAfter(NEXT_TRY_MS, this, &TLastGames::StorePicture,
                                   "TLastGames::StorePicture, 1000");
        return;
    }
    TPicture picture = *std::exchange(pending, std::nullopt);
    if (picture.IsFinal) isForced = false;
    mayLackLastPicture = !picture.IsFinal;
    const std::string file = PictureAt(index);
    pApplication->WriteLog(LT_MESSAGE, "Saving image to file " + file);
    MakeLinks(picture, index);
    Save(std::move(picture.Surface), file, std::move(picture.Texts),
         "Error saving history image(%s)(result=%d)!");
}

// Both pictures of a game have the same place, which is only taken by the final one.
int TLastGames::NextIndex(bool isFinal) {
    const std::string station = pApplication->GetParam("ClientIP")->AsString();
    int64_t index = 0;
    const int result = pGameDBSrv->InTransaction([&] {
        int64_t last = 0;
        if (pGameDBSrv->_GetParamForIP(station, INDEX, &last, nullptr, nullptr, nullptr, DEFAULT_LANGUAGE) ==
            RET_GENERAL_ERROR)
            return RET_GENERAL_ERROR;
        index = std::max<int64_t>(0, (last + 1) % numberOfLastGames);
        if (!isFinal) return RET_OK;
        return pGameDBSrv->_SetParam(station, pApplication->GetParam("PlaystationName")->AsString(), INDEX,
                                     index, std::to_string(index).c_str(), nullptr, nullptr, DEFAULT_LANGUAGE,
                                     false);
    });
    return result < 0 ? -1 : static_cast<int>(index);
}

std::string TLastGames::PictureAt(int64_t index) const {
    return directory + "/" + std::to_string(index) + ".png";
}

// The game before is over. If the power or the wheel has failed before its last picture, the one with its
// bets is the last. Its number doesn't tell, as a new or restored database counts anew.
void TLastGames::OnNewGame() {
    if (pending) {
        pending->IsFinal = true;
        return;
    }
    if (!std::exchange(mayLackLastPicture, false)) return;
    const auto storedAt = [this](int64_t index) {
        std::error_code missing;  // is older than any
        return fs::last_write_time(PictureAt(index), missing);
    };
    const int64_t next = NextIndex(false);
    if (next >= 0 && storedAt(next) > storedAt((next + numberOfLastGames - 1) % numberOfLastGames))
        NextIndex(true);
}

void TLastGames::MakeLinks(const TPicture& picture, int index) {
    const std::string place = std::to_string(index);
    const auto byGame = [this](int64_t game, int number) {
        return directory + "/byGID/G" + std::to_string(game) + "_" + std::to_string(number) + ".png";
    };
    const std::string target = "./../" + place + ".png";
    const std::string cylinder = directory + "/cyl_shoot_" + place + ".png";
    // Games without a player take no place, so only the link to its wheel tells which game had this one.
    std::error_code ignored;
    int before = 0;
    std::sscanf(fs::read_symlink(cylinder, ignored).filename().c_str(), "game_%d_", &before);
    if (before != picture.Game) {
        // On a full disk it makes the room, and if that isn't enough nobody takes it for the new one.
        fs::remove(PictureAt(index), ignored);
        for (int number = 0; number < MOST_PICTURES_OF_A_GAME; ++number)
            if (fs::read_symlink(byGame(before, number), ignored) == target)
                fs::remove(byGame(before, number), ignored);
    }
    Link("./../cylinder_shoots/game_" + std::to_string(picture.Game) + "_1.png", cylinder);
    Link(target, byGame(picture.Game, picture.Number));
}

// Packing a picture takes longer than a frame, so another thread does it. Readers see it whole or not at all.
void TLastGames::Save(TSurface surface, const std::string& file, TPNGTexts texts, const char* complaint) {
    if (saving.valid()) saving.wait();
    saving = std::async(std::launch::async, [=, surface = std::shared_ptr<SDL_Surface>(std::move(surface))] {
        const std::string unfinished = file + ".tmp";
        int result = SavePNG(surface.get(), unfinished, texts);
        if (result == 0 && std::rename(unfinished.c_str(), file.c_str()) != 0) result = -2;
        if (result != 0) logman::WriteLog(LT_ERROR, 0, complaint, file.c_str(), result);
    });
}

int TLastGames::Ioctl(unsigned code, intptr_t data) {
    if (code != AIOCTL_HANDLE_SDL_EVENT || data == 0) return 0;
    const SDL_Event& event = *reinterpret_cast<const SDL_Event*>(data);
    if (event.type != SDL_KEYDOWN || event.key.keysym.sym != SDLK_F6) return 0;
    pGUI->Poll();
    SDL_Surface* const screen = pGUI->GetSurface();
    TSurface copy(screen ? CreateLayer(screen, width, height, false, 0, 0, 0, 16) : nullptr);
    if (!copy) return 1;
    SDL_BlitSurface(screen, nullptr, copy.get(), nullptr);
    const std::string file = directory + "/screenshoot" + std::to_string(screenshotCount++) + ".png";
    pApplication->WriteLog(LT_MESSAGE, "Saving screenshot to file " + file);
    Save(std::move(copy), file, {}, "Error saving history image(%s)!");
    return 1;
}
