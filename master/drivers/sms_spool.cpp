#include "master/drivers/sms_spool.h"

#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <utility>

#include "framework/log_manager.h"

namespace fs = std::filesystem;

namespace {

constexpr size_t FILE_MAX = 16384;  // far more than the longest message
constexpr char LOCKED[] = ".LOCK";  // the gateway leaves such files alone

bool IsMessageFile(const fs::directory_entry& entry) {
    std::error_code error;
    return entry.is_regular_file(error) && entry.path().extension() != LOCKED;
}

std::string ReadFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::string text(FILE_MAX, '\0');
    file.read(text.data(), text.size());
    text.resize(file.gcount());
    return text;
}

void TellOnce(bool isAway, bool& wasAway, const char* what, const std::string& folder) {
    if (std::exchange(wasAway, isAway) || !isAway) return;
    brix2::logman::WriteLog(brix2::LT_ERROR, 0, "smssrv: Can not %s %s.", what, folder.c_str());
}

}  // namespace

std::string PhoneDigits(const std::string& number) {
    std::string digits;
    for (const char letter : number) {
        if (letter >= '0' && letter <= '9') digits += letter;
    }
    return digits.compare(0, 2, "00") == 0 ? digits.substr(2) : digits;
}

std::optional<TSms> ParseIncoming(const std::string& file) {
    std::istringstream lines(file);
    TSms message;
    std::string line;
    while (std::getline(lines, line)) {
        if (!line.empty() && line.back() == '\r') line.pop_back();
        if (line.empty()) break;
        if (line.compare(0, 5, "From:") == 0) message.Phone = PhoneDigits(line.substr(5));
    }
    if (message.Phone.empty()) return std::nullopt;
    std::getline(lines, message.Text, '\0');
    return message;
}

std::string ComposeOutgoing(const TSms& message) {
    return "To: " + PhoneDigits(message.Phone) + "\n\n" + message.Text + "\n";
}

TSmsSpool::TSmsSpool(std::string incomingFolder, std::string outgoingFolder)
    : incoming(std::move(incomingFolder)), outgoing(std::move(outgoingFolder)) {}

std::optional<TSms> TSmsSpool::Receive() {
    std::error_code error;
    for (fs::directory_iterator file(incoming, error), none; !error && file != none; file.increment(error)) {
        const std::string path = file->path();
        if (!IsMessageFile(*file) || stuck.count(path)) continue;
        const std::string text = ReadFile(path);
        // Taken out first: a command must never be carried out again and again.
        std::error_code failure;
        if (!fs::remove(path, failure)) {
            stuck.insert(path);
            brix2::logman::WriteLog(brix2::LT_WARNING, 0, "smssrv: Can not remove %s.", path.c_str());
            continue;
        }
        if (auto message = ParseIncoming(text)) return message;
    }
    TellOnce(!!error, isIncomingAway, "read", incoming);
    return std::nullopt;
}

bool TSmsSpool::Send(const TSms& message) {
    const std::string name = outgoing + "/wheelhost_" + std::to_string(std::time(nullptr)) + "_" +
                             std::to_string(getpid()) + "_" + std::to_string(++sent);
    const std::string unfinished = name + LOCKED;
    {
        std::ofstream file(unfinished, std::ios::binary);
        file << ComposeOutgoing(message);
        TellOnce(!file.flush(), isOutgoingAway, "write to", outgoing);
        if (!file) return false;
    }
    std::error_code error;
    fs::rename(unfinished, name, error);
    return !error;
}
