#include "station/data/commands/operator_command.h"

#include <cstdlib>

#include "framework/my_utils.h"

namespace {

const std::string MESSAGE = "SHOW_MESSAGEBOX";
const std::string WITH_PIN = "OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN";
const std::string PAYOUT = "PAYOUT ";
const std::string REFUSED = "command_error";

bool BeginsWith(const std::string& line, const std::string& keyword) {
    return line.compare(0, keyword.size(), keyword) == 0;
}

TOperatorCommand ParsePinCommand(const std::string& line) {
    const size_t pin = WITH_PIN.size() + 1;
    const size_t end = line.find(' ', pin);
    // An empty PIN would let anybody in.
    if (line.find(' ') != WITH_PIN.size() || end == std::string::npos || end == pin)
        return {REFUSED, "", "", ""};
    TOperatorCommand command{WITH_PIN, "", line.substr(pin, end - pin), line.substr(end + 1)};
    if (command.Rights.empty()) command.Rights.assign(ATTENDANT_RIGHTS, 'y');
    return command;
}

// Without a text the last one would be shown again.
TOperatorCommand ParseMessage(const std::string& line) {
    const std::string text = line.substr(MESSAGE.size());
    if (text.find_first_not_of(' ') == std::string::npos) return {REFUSED, "", "", ""};
    return {MESSAGE, text, "", ""};
}

}  // namespace

std::string PayoutCommand(int64_t order) {
    return PAYOUT + std::to_string(order);
}

TOperatorCommand ParseOperatorCommand(const std::string& line) {
    if (BeginsWith(line, PAYOUT)) {
        const int64_t order = std::atoll(line.c_str() + PAYOUT.size());
        if (order > 0 && PayoutCommand(order) == line) return {"PAYOUT", "", "", "", order};
    }
    if (BeginsWith(line, WITH_PIN)) return ParsePinCommand(line);
    if (!BeginsWith(line, MESSAGE)) return {line, "", "", ""};
    if (line.find(' ') == std::string::npos) return {REFUSED, "", "", ""};
    return ParseMessage(line);
}

std::optional<TOperatorCommand> ParseStickCommand(const std::string& line) {
    const std::string keyword = MyUtils::ToUppercase(line);
    if (keyword == "PAYOUT" || keyword == "OPEN_ADMIN_MENU_ROOT_GRANTS" || keyword == WITH_PIN)
        return std::nullopt;
    if (BeginsWith(line, MESSAGE)) return ParseMessage(line);
    return TOperatorCommand{line, "", "", ""};
}

std::string LoggedCommand(const std::string& keyword) {
    return BeginsWith(MyUtils::ToUppercase(keyword), WITH_PIN) ? keyword.substr(0, WITH_PIN.size()) : keyword;
}
