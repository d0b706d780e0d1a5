#include "station/menus/remote_commands.h"

#include <algorithm>

#include "framework/application.h"
#include "platform/clock.h"
#include "station/data/commands/command_file.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr uint32_t LOOK_EVERY_MS = 500;
constexpr uint32_t PATIENCE_MS = 12000;  // a station looks for commands every five seconds

}  // namespace

TRemoteCommands::~TRemoteCommands() {
    pApp->RemoveTimedTasks(this);
}

bool TRemoteCommands::Send(int station, const std::string& folder, const std::string& word) {
    const std::string file = SendWatchedCommandFile(folder, word), number = std::to_string(station);
    if (file.empty()) return false;
    pApp->WriteLog(OPERATOR_COMMAND, "Command " + word + " sent to Station" + number);
    open.push_back({word, "STATION_" + number, file, platform::Ticks()});
    if (!looking)
        looking = pApp->RunEvery(LOOK_EVERY_MS, this, &TRemoteCommands::Look, "TRemoteCommands::Look, 500");
    return true;
}

void TRemoteCommands::Look() {
    const auto hasEnded = [this](const TSent& command) { return HasEnded(command); };
    open.erase(std::remove_if(open.begin(), open.end(), hasEnded), open.end());
    if (!results.empty() && tell(results.front())) results.pop_front();
    if (!open.empty() || !results.empty()) return;
    pApp->RemoveTimedTasks(this);
    looking = nullptr;
}

bool TRemoteCommands::HasEnded(const TSent& command) {
    const TCommandFate fate = FateOfCommandFile(command.file);
    if (fate == TCommandFate::TAKEN) {
        results.push_back(
            {true, "Information:", "OK", "Command " + command.word + " taken by " + command.station});
    } else if (fate == TCommandFate::LOST) {
        Fail(command, "It has just started, or got another command.");
    } else if (platform::Ticks() - command.sentAt > PATIENCE_MS && WithdrawCommandFile(command.file)) {
        Fail(command, "It did not answer. The command is withdrawn.");
    } else {
        return false;
    }
    return true;
}

void TRemoteCommands::Fail(const TSent& command, const std::string& why) {
    pApp->WriteLog(OPERATOR_WARNING, "Command " + command.word + " was not taken by " + command.station);
    results.push_back({false, command.station, "Command " + command.word + " NOT executed.", why});
}
