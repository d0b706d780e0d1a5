#include "station/menus/remote_commands.h"

#include "framework/application.h"
#include "platform/clock.h"
#include "platform/run_aside.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr uint32_t LOOK_EVERY_MS = 500;
constexpr uint32_t PATIENCE_MS = 12000;  // a station looks for commands every five seconds
constexpr uint32_t ANSWER_MS = 10;  // what the screen can wait; else the answer is taken at the next look

TCommandFate FateOf(const std::string& file, bool isLate) {
    const TCommandFate fate = FateOfCommandFile(file);
    const bool isWithdrawn = fate == TCommandFate::WAITING && isLate && WithdrawCommandFile(file);
    return isWithdrawn ? TCommandFate::WITHDRAWN : fate;
}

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
    for (auto command = open.begin(); command != open.end();)
        command = HasEnded(*command) ? open.erase(command) : std::next(command);
    if (!results.empty() && tell(results.front())) results.pop_front();
    if (!open.empty() || !results.empty()) return;
    pApp->RemoveTimedTasks(this);
    looking = nullptr;
}

bool TRemoteCommands::HasEnded(TSent& command) {
    const bool isLate = platform::Ticks() - command.sentAt > PATIENCE_MS;
    if (!command.fate.valid())
        command.fate = platform::RunAside([file = command.file, isLate] { return FateOf(file, isLate); });
    if (!platform::HasAnswered(command.fate, ANSWER_MS)) return false;
    const TCommandFate fate = command.fate.get();
    if (fate == TCommandFate::TAKEN) {
        results.push_back(
            {true, "Information:", "OK", "Command " + command.word + " taken by " + command.station});
    } else if (fate == TCommandFate::LOST) {
        Fail(command, "It has just started, or got another command.");
    } else if (fate == TCommandFate::WITHDRAWN) {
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
