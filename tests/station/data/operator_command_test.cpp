#include "station/data/commands/operator_command.h"

#include <gtest/gtest.h>

namespace {

const std::string ALL(ATTENDANT_RIGHTS, 'y');

std::string Text(const TOperatorCommand& command) {
    return command.Keyword + "|" + command.Message + "|" + command.Pin + "|" + command.Rights;
}

}  // namespace

TEST(OperatorCommand, ComesWithItsArguments) {
    const std::string pin = "OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN";
    const struct {
        std::string line, directory, stick;
    } cases[] = {
        {"lock", "lock|||", "lock|||"},
        {"LOCK ", "LOCK |||", "LOCK |||"},
        {"SHOW_MESSAGEBOX Hello, you", "SHOW_MESSAGEBOX| Hello, you||", "SHOW_MESSAGEBOX| Hello, you||"},
        {"SHOW_MESSAGEBOXHello", "command_error|||", "SHOW_MESSAGEBOX|Hello||"},
        {"SHOW_MESSAGEBOX", "command_error|||", "command_error|||"},
        {"SHOW_MESSAGEBOX ", "command_error|||", "command_error|||"},
        {"Payout", "Payout|||", "refused"},
        {"open_admin_menu_root_grants", "open_admin_menu_root_grants|||", "refused"},
        {pin, "command_error|||", "refused"},
        {pin + " 1234 yynn", pin + "||1234|yynn", pin + " 1234 yynn|||"},
        {pin + " 1234 ", pin + "||1234|" + ALL, pin + " 1234 |||"},
        {pin + " 1234", "command_error|||", pin + " 1234|||"},
        {pin + "  yyyy ", "command_error|||", pin + "  yyyy |||"},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(Text(ParseOperatorCommand(one.line)), one.directory) << one.line;
        const auto fromStick = ParseStickCommand(one.line);
        EXPECT_EQ(fromStick ? Text(*fromStick) : "refused", one.stick) << one.line;
        EXPECT_EQ(LoggedCommand(one.line).find("1234"), std::string::npos);
    }
}
