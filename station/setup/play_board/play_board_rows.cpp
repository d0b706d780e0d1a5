#include "station/setup/play_board/play_board_rows.h"

#include "framework/my_utils.h"
#include "station/gui/drawing/language_caption.h"

namespace play_board {
namespace {

std::string CreditWord() {
    return LanguageText(709, "Credit");
}

TChoices Currencies() {
    TChoices currencies;
    int number = 0;
    for (const char* name :
         {"EUR", "USD", "CSD", "GBP", "CZK", "RUR", "RON", "BAM", "BGN", "MKD", "KZT", "PLN", "CHF", "BYR",
          "HRK", " $ ", "ALL", "NTD", " ¥ ", "TWD", "PHP", "NT$", " € ", "KM ", "RSD", " Q ", "GTQ"})
        currencies.emplace_back(name, name, ++number);
    return currencies + TChoices{{"   ", "", ++number}};
}

}  // namespace

// clang-format off
std::vector<TSelectorRow> DenominationRows() {
    const TChoices multiples = Numbered({2, 4, 5, 10, 15, 20, 25, 50, 100}, "", " X BASE");
    const TChoices further = TChoices{{"OFF", 1}} + multiples;
    return {
        {BASE_MONEY, WHEEL_WIDE, LanguageText(757, "Base denomination"), 0, 100, 250, AS_NUMBER,
         Grouped({1, 2, 4, 5, 10, 20, 25, 50, 100, 200, 250, 500, 1000, 2000, 5000, 10000, 20000, 50000, 100000,
                  200000, 500000, 1000000}), ALWAYS, RAM_CLEARED},
        {CURRENCY, WHEEL_WIDE, "", 258, 100, 100, AS_TEXT, Currencies()},
        {BASE_CREDITS, WHEEL_WIDE, "", 389, 100, 250, AS_NUMBER,
         Numbered({1, 2, 4, 5, 10, 20, 50, 100}, "", " " + MyUtils::ToLowercase(CreditWord())), ALWAYS, RAM_CLEARED},
        {MODE, WHEEL_WIDE, LanguageText(1516, "Denomination Mode"), 0, 138, 250, AS_TEXT,
         {{"SINGLE", 0}, {"MULTI", 1}, {"STAKES", 2}}},
        {DENOMINATIONS[0], WHEEL_WIDE, "First  denomination", 0, 176, 250, AS_NUMBER,
         TChoices{{"1 X BASE", 1}} + multiples, MULTI},
        {DENOMINATIONS[1], WHEEL_WIDE, "Second denomination", 0, 214, 250, AS_NUMBER, further, MULTI},
        {DENOMINATIONS[2], WHEEL_WIDE, "Third  denomination", 0, 252, 250, AS_NUMBER, further, MULTI},
        {SELECT_WHILE_PLAYING, WHEEL_WIDE, LanguageText(796, "Denomi, while playing"),
         485, 214, 155, AS_NUMBER, {{"DENY CHANGE", 0}, {"ALLOW CHANGE", 1}, {"WITH BUTTON PAY", 2}}, MULTI},
        {INDIVISIBLE, WHEEL_WIDE, LanguageText(1522, "Indivisible denomies"), 485, 252, 155, AS_NUMBER,
         {{"DENY SELECT", 0}, {"ALLOW SELECT", 1}}, MULTI, FIRST_IS_BASE},
    };
}

std::vector<TSelectorRow> StationRows() {
    const std::string credit = MyUtils::ToUppercase(CreditWord());
    const TChoices sizes = Numbered(Steps(11, 16) + TNumbers{18, 20} + Steps(22, 28) + TNumbers{30, 32}, "", " pix");
    const auto row = [](const char* name, const std::string& caption, int x, int y, EStoredAs storedAs,
                        const TChoices& choices) {
        return TSelectorRow{name, STATION, caption, x, y, 250, storedAs, choices};
    };
    return {
        row("SHOW_MAIN_BALANCE_IN_CREDIT", LanguageText(798, "Balance Unit"), 0, 328, AS_NUMBER,
            {{"Balance MONEY", 0}, {"Balance MONEY/" + credit, 2}, {"Balance " + credit + "/MONEY", 3},
             {"Full " + credit, 1}, {"Full MONEY", 4}, {"Full MONEY/" + credit, 6}, {"Full " + credit + "/MONEY", 7}}),
        row("LOCK_BUTTON_DISABLED", LanguageText(1519, "Lock button"), 0, 366, AS_NUMBER,
            {{"ENABLED", 0}, {"DISABLED", 1}}),
        row("PAYOUT_BUTTON_DISABLED", LanguageText(1520, "Payout button"), 0, 404, AS_NUMBER,
            {{"ENABLED", 0}, {"DISABLED", 1}, {"DIRECT PAYOUT", 2}}),
        row("IGNORE_MINIMAL_BET_IF_NO_BALANCE",
            LanguageText(1521, "If not enough " + MyUtils::ToLowercase(CreditWord()) + " for min bet"), 0, 442, AS_NUMBER,
            {{"DENY BET", 0}, {"ALLOW BET", 1}}),
        row("ALLOW_ALLWAYS_BOARD_TRACK_TOGGLE", "Board Track Change", 0, 480, AS_TEXT,
            {{"Only if Compatible", 0}, {"ALWAYS", 1}}),
        row("DISABLE_CLEAR_ALL_AFTER_BLOW", LanguageText(1523, "ClearALL button after ball out"), 0, 518, AS_NUMBER,
            {{"DENY", 1}, {"ALLOW", 0}}),
        row("SHOW_WIN_VALUES_AT_WIN", LanguageText(1535, "Show Win Values On Table"), 0, 556, AS_NUMBER,
            {{"Leve Bet Value", 0}, {"Win Chips Only", 1}, {"Win Number Only", 2}, {"Win Chips&Number", 3}}),

        row("IMAGE_DIR_SUFFIX",     "Color Theme",  390, 328, AS_TEXT,
            {{"OEM 1", "/OEM_SKIN1/", 7}, {"OEM 2", "/OEM_SKIN2/", 8}, {"OEM 3", "/OEM_SKIN3/", 9}}),
        row("FONT_SZ_GLOBAL",       "Global Font",  390, 366, AS_TEXT, sizes),
        row("FONT_SZ_CHIP",         "Chip Font",    390, 404, AS_TEXT, Numbered(Steps(11, 28), "", " pix")),
        row("FONT_SZ_BALANCE",      "Balance Font", 390, 442, AS_TEXT, sizes),
        row("FONT_SZ_MSG_BOX",      "Message Font", 390, 480, AS_TEXT, sizes),
        row("FONT_SZ_GAME_MESSAGE", "Status Font",  390, 518, AS_TEXT, sizes),
        row("SCREEN_SAVER",         "Screen saver", 390, 556, AS_TEXT,
            TChoices{{"OFF", 0}, {"30 sec", 30}} + Numbered({1, 2, 5, 10}, "", " min", 60)),
    };
}
// clang-format on

}  // namespace play_board
