#pragma once

#include <cstdint>
#include <optional>
#include <string>

// One line for a station, with its arguments taken off.
struct TOperatorCommand {
    std::string Keyword;  // small letters count like capitals, but for the two commands with arguments
    std::string Message;  // of SHOW_MESSAGEBOX
    std::string Pin;      // of OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN
    std::string Rights;
    int64_t PayoutOrder = 0;  // of PAYOUT; 0: nobody waits for the answer
};

std::string PayoutCommand(int64_t order);

constexpr int ATTENDANT_RIGHTS = 55;

TOperatorCommand ParseOperatorCommand(const std::string& line);

// A stick can neither pay out nor open the attendant's menu: nothing for these.
std::optional<TOperatorCommand> ParseStickCommand(const std::string& line);

// As it may stand in a log: without the PIN.
std::string LoggedCommand(const std::string& keyword);
