#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <string>
#include <vector>

namespace {

using Names = std::set<std::string>;

// The modules' abstract classes that folders above theirs know. Such a header holds only the class and what
// it speaks of.
const Names MODULES = {
    "master/drivers/vcb_driver.h",
    "master/game/rgsa.h",
    "master/jackpot/jackpot_server.h",
    "station/devices/human_input_devices.h",
    "station/devices/money_acceptor.h",
    "station/devices/system_devices.h",
    "station/game/application/roulette_client.h",
    "station/game/bets/bets.h",
    "station/game/client/game_client.h",
    "station/game/counters/counter_system.h",
    "station/game/keys/admin_key_system.h",
    "station/gui/system_gui.h",
    "station/sas/sas_module.h",
    "station/screen/board_graphics.h",
};

// Ports, other programs and the power.
const Names MACHINE = {"<spawn.h>", "<sys/ioctl.h>", "<sys/reboot.h>", "<sys/wait.h>", "<termios.h>"};

bool LiesIn(const std::string& folder, const std::string& file) {
    return file.rfind(folder, 0) == 0;
}

// From top to bottom, as README.md's map has them: "station/gui/" and so on.
std::vector<std::string> ReadFolders() {
    std::vector<std::string> folders;
    std::ifstream readme(SOURCE_DIR "/README.md");
    std::string line;
    while (line != "## The folders" && std::getline(readme, line)) continue;
    while (std::getline(readme, line) && !LiesIn("## ", line))
        if (LiesIn("| `", line)) folders.push_back(line.substr(3, line.find('`', 3) - 3));
    return folders;
}
const std::vector<std::string> FOLDERS = ReadFolders();

// A file belongs to the innermost folder of the map. -1: to none.
int PlaceOf(const std::string& file) {
    int place = -1;
    for (int n = 0; n < static_cast<int>(FOLDERS.size()); ++n)
        if (LiesIn(FOLDERS[n], file) && (place < 0 || LiesIn(FOLDERS[place], FOLDERS[n]))) place = n;
    return place;
}

struct TInclude {
    std::string File;
    std::string Header;  // with its marks
};

std::vector<TInclude> ReadIncludes() {
    std::vector<TInclude> includes;
    const std::filesystem::path root = SOURCE_DIR;
    for (const std::string& folder : FOLDERS) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root / folder)) {
            const std::string file = entry.path().lexically_relative(root);
            const std::string kind = entry.path().extension();
            if ((kind != ".cpp" && kind != ".h") || FOLDERS[PlaceOf(file)] != folder) continue;
            std::ifstream source(entry.path());
            for (std::string line; std::getline(source, line);)
                if (LiesIn("#include ", line)) includes.push_back({file, line.substr(9)});
        }
    }
    return includes;
}

// What only one of the two programs has: 'm' the master, 's' a station.
char ProgramOf(const std::string& file) {
    for (const char* folder : {"master/", "link/server/", "variants/master-"})
        if (LiesIn(folder, file)) return 'm';
    for (const char* folder : {"station/", "variants/station-"})
        if (LiesIn(folder, file)) return 's';
    return 0;
}

}  // namespace

TEST(Folders, BuildOnThoseAboveThem) {
    Names unneeded = MODULES;
    for (const auto& [file, header] : ReadIncludes()) {
        if (header[0] != '"') continue;
        const std::string included = header.substr(1, header.size() - 2);
        const int from = PlaceOf(file);
        const int to = PlaceOf(included);
        EXPECT_GE(to, 0) << file << " includes " << header
                         << ", whose folder README.md's map doesn't name. Enter it below those it builds on.";
        if (to <= from) continue;
        unneeded.erase(included);
        EXPECT_TRUE(MODULES.count(included))
            << file << " includes " << header << ", but README.md's map has " << FOLDERS[to] << " below "
            << FOLDERS[from] << ". Move what it needs to " << FOLDERS[from]
            << " or above, or enter the header in MODULES if it is a module's abstract class.";
    }
    EXPECT_THAT(unneeded, testing::IsEmpty())
        << "No folder above knows these any more: take them out of MODULES.";
}

TEST(Folders, OfTheTwoProgramsShareOnlyPlatformFrameworkAndLink) {
    for (const auto& [file, header] : ReadIncludes()) {
        const char program = ProgramOf(file);
        const char other = ProgramOf(header.substr(1));
        EXPECT_FALSE(program && other && program != other)
            << file << " includes " << header
            << " of the other program. Move what both need to link/, framework/ or platform/.";
    }
}

TEST(Folders, OnlyPlatformTouchesTheMachine) {
    size_t found = 0;
    for (const auto& [file, header] : ReadIncludes()) {
        if (LiesIn("tests/", file) || MACHINE.count(header) == 0) continue;
        ++found;
        EXPECT_TRUE(LiesIn("platform/", file)) << file << " includes " << header << ". Let platform/ do it.";
    }
    EXPECT_GE(found, MACHINE.size());
}
