#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "framework/app_gui_module.h"
#include "station/data/slides.h"

enum class THelpCommand { None, Next, Previous, Last, Close };

// Where a touch does something, both limits included; the first match counts.
struct THelpZone {
    int left, top, right, bottom;
    THelpCommand command;
};

// The game explained to the player, page by page and over everything else. Module "Help1".
class THelpSystem : public brix2::TAppGuiModule {
public:
    THelpSystem();  // for the screen of 1280x1024
    explicit THelpSystem(std::vector<THelpZone> zones) : zones(std::move(zones)) {}

    int Load(void* data) override;
    int Unload() override;
    int Poll() override;
    int Ioctl(unsigned code, intptr_t data) override;
    void OnShow() override;
    void OnHide() override;

    int LoadLangScreen(int language);  // -1: it has no pages
    int MyShow(int language);          // its first page; -1: it isn't loaded
    int NextHelp();
    int PrevHelp();
    int FirstHelp();  // the page with the highest index

    int CurrentPage() const { return currentPage; }

private:
    std::vector<std::string> FilesFor(int language) const;
    void Execute(THelpCommand command);
    int TurnTo(int page);
    void ShowFrame(int page);

    const std::vector<THelpZone> zones;
    int width = 0;
    int height = 0;
    std::map<int, std::vector<TSurface>> languages;  // those shown so far
    const std::vector<TSurface>* pages = nullptr;    // of the language being shown
    int currentPage = -1;
    uint32_t lastPageChange = 0;
    bool turnsByItself = true;  // until the player does it
};
