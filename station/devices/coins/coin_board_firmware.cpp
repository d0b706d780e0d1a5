// New firmware for the coin board. Its boot loader listens for a moment after each start of the board.

#include <cerrno>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <numeric>

#include "framework/log_manager.h"
#include "framework/my_utils.h"
#include "station/devices/coins/coin_board.h"

using namespace brix2;

namespace coinsdrv {

namespace {

constexpr platform::SerialSettings BOOT_LOADER_LINE = {19200, 8, platform::Parity::None, 1,
                                                       platform::FlowControl::Software};
constexpr int REBOOT_MS = 800;
constexpr int GREETING_READS = 401;
constexpr int GREETING_PAUSE_MS = 100;
constexpr int SHORTEST_GREETING = 4;
constexpr int STEP_MS = 20;
constexpr int STALLED_MS = 30000;
constexpr int FLASHING_MS = 1200;
constexpr int FIRST_START_MS = 3000;
constexpr int REOPEN_PAUSE_MS = 200;

void Log(const std::string& text) {
    logman::WriteLog(LS_DRIVER | LT_INFO, "zelbo: ***Firmware " + text);
}

// A colon, then in hexadecimal digits: how many bytes of data, address, kind, data, and what makes the sum 0.
bool IsRecord(const std::string& text) {
    constexpr size_t WITHOUT_DATA = 5;
    const std::vector<uint8_t> bytes = MyUtils::ASCIIHexToBinHex(text.substr(1), text.size());
    return ":" + MyUtils::BinHexToASCIIHex(bytes) == MyUtils::ToUppercase(text) &&
           bytes.size() >= WITHOUT_DATA && bytes.size() == WITHOUT_DATA + bytes[0] &&
           std::accumulate(bytes.begin(), bytes.end(), 0) % 256 == 0;
}

bool IsWhole(const std::string& file) {
    std::ifstream records(file);
    bool hasData = false, hasEnded = false;
    for (std::string record; records >> record;) {
        if (hasEnded || !IsRecord(record)) return false;
        hasEnded = MyUtils::ToUppercase(record) == ":00000001FF";
        hasData |= record.compare(7, 2, "00") == 0;
    }
    return hasData && hasEnded;
}

// Under its new name it isn't loaded again.
void MarkAsLoaded(const std::string& file) {
    const time_t now = std::time(nullptr);
    tm parts{};
    char suffix[40];
    std::strftime(suffix, sizeof suffix, ".upgraded_%F_%H-%M", localtime_r(&now, &parts));
    if (std::rename(file.c_str(), (file + suffix).c_str()) != 0) std::perror(file.c_str());
}

}  // namespace

void TCoinBoard::stateUpdateFirmware() {
    state.Go(EState::CommunicationError);
    std::error_code missing;
    if (!std::filesystem::exists(firmwareFile, missing)) {
        logman::WriteLog(LS_DRIVER | LT_CONSOLE_MESSAGE, 0,
                         "zelbo: Can not find firmware file(%s). Skipping upgrade.", firmwareFile.c_str());
        return;
    }
    // The loader would wait for ever for what a broken copy lacks, and the board be gone.
    if (!IsWhole(firmwareFile)) return Log("upgrade failed (" + firmwareFile + " is not whole)!");
    LoseBoard();
    Log("upgrade requested.");
    const bool rebooted = SendReceive({CMD_REBOOT, {}}, NextSequence()).has_value();
    Port.Close();
    const bool loaded = UploadFirmware(rebooted);
    Reopen(REOPEN_PAUSE_MS);
    if (loaded) Wait(FIRST_START_MS);
}

bool TCoinBoard::UploadFirmware(bool rebooted) {
    platform::SerialPort port;
    if (!port.Open(PortName(), BOOT_LOADER_LINE)) {
        std::perror(PortName().c_str());
        Log("upgrade failed!");
        return false;
    }
    if (!(rebooted ? Wait(REBOOT_MS) : AwaitBootLoader(port))) {
        Log("upgrade failed (no ZUVB received)!");
        return false;
    }
    Log("upgrade started...");
    if (const int error = SendFirmwareFile(port)) {
        port.DropOutput();
        Log("upgrade failed (system result=" + std::to_string(error) + ")!");
        return false;
    }
    Wait(FLASHING_MS);
    MarkAsLoaded(firmwareFile);
    Log("upgraded successfuly.");
    return true;
}

// A board without working firmware can't be told to start anew: somebody has to switch it off and on.
bool TCoinBoard::AwaitBootLoader(platform::SerialPort& port) {
    uint8_t greeting[6] = {};
    int count = 0;
    for (int reads = 0; reads < GREETING_READS && count < SHORTEST_GREETING; ++reads) {
        if (!Wait(reads == 0 ? STEP_MS : GREETING_PAUSE_MS)) return false;
        count = port.Read(greeting, sizeof greeting, 0);
    }
    std::printf("%.5s\n", reinterpret_cast<const char*>(greeting));
    return count >= SHORTEST_GREETING && Wait(STEP_MS);
}

// 0, or the system's error number. The loader holds the line up while it writes its flash, so no piece is
// handed over before the last one is out: the station must be able to end meanwhile.
int TCoinBoard::SendFirmwareFile(platform::SerialPort& port) {
    std::ifstream file(firmwareFile, std::ios::binary);
    char piece[256];
    while (file.read(piece, sizeof piece) || file.gcount() > 0) {
        const TStopwatch waiting;
        bool written = false;
        while (!written || port.UnsentBytes() > 0) {
            if (!written && port.IsWritable()) {
                written =
                    port.Write(reinterpret_cast<const uint8_t*>(piece), static_cast<size_t>(file.gcount()));
                if (!written) return EIO;
            } else if (waiting.Ms() > STALLED_MS) {
                return ETIMEDOUT;
            } else if (!Wait(STEP_MS)) {
                return ECANCELED;
            }
        }
    }
    return file.eof() && !file.bad() ? 0 : EIO;
}

}  // namespace coinsdrv
