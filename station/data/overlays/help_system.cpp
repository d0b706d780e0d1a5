#include "station/data/overlays/help_system.h"

#include <algorithm>
#include <cstdio>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "platform/clock.h"
#include "station/data/lang_messages.h"
#include "station/data/player_input.h"
#include "station/gui/system_gui.h"

namespace {

constexpr uint32_t PAGE_MS = 10000;

const std::vector<THelpZone> ZONES_1280 = {
    {682, 904, 879, 993, THelpCommand::Next},
    {1072, 908, 1269, 997, THelpCommand::Close},
    {404, 905, 601, 994, THelpCommand::Previous},
};

// The two numbers that the cabinet's keyboards and its I/O board send for a key.
const struct {
    int data1, data2;
    THelpCommand command;
} KEYS[] = {
    {214, 214, THelpCommand::Next},     {226, 226, THelpCommand::Next},     {11, 7, THelpCommand::Next},
    {212, 212, THelpCommand::Previous}, {210, 210, THelpCommand::Previous}, {15, 7, THelpCommand::Previous},
    {218, 218, THelpCommand::Close},    {110, 110, THelpCommand::Close},
};

THelpCommand CommandOfKey(const SDL_UserEvent& event) {
    const auto data1 = reinterpret_cast<intptr_t>(event.data1);
    const auto data2 = reinterpret_cast<intptr_t>(event.data2);
    for (const auto& key : KEYS) {
        if (key.data1 == data1 && key.data2 == data2) return key.command;
    }
    return THelpCommand::None;
}

}  // namespace

THelpSystem::THelpSystem() : THelpSystem(ZONES_1280) {}

int THelpSystem::Load(void*) {
    width = static_cast<int>(pApplication->GetParam("ScreenW")->AsInteger());
    height = static_cast<int>(pApplication->GetParam("ScreenH")->AsInteger());
    pMySurface = CreateSlideLayer(width, height);
    if (!pMySurface) return -1;
    pApplication->AddActionListener(Action::ShowHelp, this, &THelpSystem::Show);
    // It would cover why the station can't play, or what became of the bets; and after the screen saver
    // somebody else looks for the game.
    for (const char* end : {Action::OnAdminKeyIn, Action::OnClientLock, Action::SAEnterError,
                            Action::OnScreenSaverShow, Action::ClientBetsTableMINLimited,
                            Action::ClientBetsTooLate, Action::ClientBetsUnknown, Action::JackpotWon})
        pApplication->AddActionListener(end, this, &THelpSystem::Hide);
    return 0;
}

int THelpSystem::Unload() {
    pages = nullptr;
    languages.clear();
    return 0;
}

void THelpSystem::OnShow() {
    turnsByItself = true;
    auto* texts = pApplication->FindModule<TLangMessages>("LangMessages1");
    const int language = texts ? texts->CurrentLangID : DEFAULT_LANGUAGE;
    if (MyShow(language) != 0 && LoadLangScreen(language) == 0) MyShow(language);
}

void THelpSystem::OnHide() {
    pApplication->PlaySound("menu_back.wav");
    currentPage = -1;
}

int THelpSystem::MyShow(int language) {
    const auto found = languages.find(language);
    if (found == languages.end()) return -1;
    pages = &found->second;
    lastPageChange = platform::Ticks();
    currentPage = -1;  // of another language
    ShowFrame(0);
    pApplication->WriteLog(brix2::LS_GUI | brix2::LT_INFO, 0, "Showing Help with LangID=%d", language);
    return 0;
}

// The wheel with a double zero has pages of its own, and a language without pages takes the default one's.
std::vector<std::string> THelpSystem::FilesFor(int language) const {
    const std::string id = std::to_string(language);
    std::vector<std::string> files;
    if (pApplication->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0)
        files = {"00_Help_" + id + ".png", "00_Help_" + id + ".jpg", "00_Help_" + id + ".bmp",
                 "00_Help_11.png",         "00_Help_11.jpg",         "00_Help11.jpg",
                 "00_Help11.bmp"};
    files.insert(files.end(), {"Help_" + id + ".png", "Help" + id + ".jpg", "Help" + id + ".bmp",
                               "Help_11.png", "Help_11.jpg", "Help11.jpg", "Help11.bmp"});
    return files;
}

int THelpSystem::LoadLangScreen(int language) {
    const std::string folder = pApplication->GetParam("ImageDir")->AsString();
    for (const std::string& file : FilesFor(language)) {
        if (auto slides = LoadSlides(folder + file, width, height); !slides.empty()) {
            languages[language] = std::move(slides);
            return 0;
        }
    }
    pApplication->WriteLog(brix2::LS_GUI | brix2::LT_ERROR, 0, "Can not open help file for lang_id=%d",
                           language);
    return -1;
}

void THelpSystem::ShowFrame(int page) {
    if (page == currentPage) return;
    currentPage = page;
    if (page < 0 || page >= static_cast<int>(pages->size())) return;
    ShowSlide((*pages)[page], pMySurface);
    Redrawn = true;
}

int THelpSystem::Poll() {
    if (!Visible) return 0;
    if (!pages) return Hide();
    if (turnsByItself && MyUtils::IsTime(lastPageChange, PAGE_MS, true))
        ShowFrame(currentPage + 1 < static_cast<int>(pages->size()) ? currentPage + 1 : 0);
    return 0;
}

int THelpSystem::TurnTo(int page) {
    if (!pages) return 0;
    turnsByItself = false;
    ShowFrame(std::max(0, std::min(page, static_cast<int>(pages->size()) - 1)));
    pApplication->PlaySound("menu_select.wav");
    return 0;
}

int THelpSystem::NextHelp() {
    return TurnTo(currentPage + 1);
}

int THelpSystem::PrevHelp() {
    return TurnTo(currentPage - 1);
}

int THelpSystem::FirstHelp() {
    return pages ? TurnTo(static_cast<int>(pages->size()) - 1) : 0;
}

void THelpSystem::Execute(THelpCommand command) {
    switch (command) {
        case THelpCommand::None:
            break;
        case THelpCommand::Next:
            NextHelp();
            break;
        case THelpCommand::Previous:
            PrevHelp();
            break;
        case THelpCommand::Last:
            FirstHelp();
            break;
        case THelpCommand::Close:
            Hide();
    }
}

int THelpSystem::Ioctl(unsigned code, intptr_t data) {
    if (!Visible) return 0;
    if (code != brix2::AIOCTL_HANDLE_SDL_EVENT || data == 0) {
        std::puts("not AIOCTL_HANDLE_SDL_EVENT");
        return 0;
    }
    const SDL_Event& event = *reinterpret_cast<const SDL_Event*>(data);
    if (!IsPlayersInput(event)) return 0;
    TellGUIOfTouch(event);
    if (event.type == SDL_MOUSEBUTTONUP) {
        const auto zone = std::find_if(zones.begin(), zones.end(), [&](const THelpZone& one) {
            return event.button.x >= one.left && event.button.x <= one.right && event.button.y >= one.top &&
                   event.button.y <= one.bottom;
        });
        if (zone != zones.end()) Execute(zone->command);
    } else if (IsKeyPress(event)) {
        Execute(CommandOfKey(event.user));
    }
    return 1;
}
