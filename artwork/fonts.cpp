#include "artwork/fonts.h"

#include <filesystem>
#include <stdexcept>

void CopyFonts(const std::string& directory) {
    constexpr struct {
        const char* name;
        const char* file;
        const char* package;
    } fonts[] = {
        {"AppFont.ttf", "lato/Lato-Bold.ttf", "fonts-lato"},
        {"AppFontBold.ttf", "lato/Lato-Heavy.ttf", "fonts-lato"},
        {"AppFontSlim.ttf", "lato/Lato-Medium.ttf", "fonts-lato"},
        {"AppFontNoBld.ttf", "lato/Lato-Medium.ttf", "fonts-lato"},
        {"GameStatusFont.ttf", "lato/Lato-Bold.ttf", "fonts-lato"},
        {"NumbersHistoryFont.ttf", "open-sans/OpenSans-CondBold.ttf", "fonts-open-sans"},
        {"PlayChipFont.ttf", "open-sans/OpenSans-CondBold.ttf", "fonts-open-sans"},
        {"BoardChipsFont.ttf", "open-sans/OpenSans-CondBold.ttf", "fonts-open-sans"},
    };
    const std::filesystem::path installed = "/usr/share/fonts/truetype";
    std::filesystem::create_directories(directory);
    for (const auto& font : fonts) {
        if (!std::filesystem::exists(installed / font.file))
            throw std::runtime_error(std::string("install the package ") + font.package + ": " +
                                     (installed / font.file).string() + " is missing");
        std::filesystem::copy_file(installed / font.file, std::filesystem::path(directory) / font.name,
                                   std::filesystem::copy_options::overwrite_existing);
    }
}
