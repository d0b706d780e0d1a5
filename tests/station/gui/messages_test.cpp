#include <gtest/gtest.h>

#include <algorithm>

#include "link/game_phases.h"
#include "station/gui/messages/action_messages.h"
#include "tests/framework/test_application.h"
#include "tests/station/game/idle_modules.h"

namespace {

std::string Lines(const std::optional<TScreenText>& text) {
    if (!text) return "nothing";
    const auto line = [](const std::string& given, int id) {
        return id == 0 ? given : "#" + std::to_string(id);
    };
    return line(text->title, text->titleId) + "|" + line(text->text, text->textId) + "|" +
           line(text->text2, text->text2Id);
}

}  // namespace

// "#" stands for the text of that number.
TEST(StatusScreen, ShowsTheReasonThatMattersMost) {
    const struct {
        TStationStatus status;
        const char* lines;
    } cases[] = {
        {{}, "nothing"},
        {{LOCK_HANDPAY_REQUESTED}, "|#207|#788"},
        {{LOCK_HANDPAY_REQUESTED, false, 0, 0, 0, false, false, "", false, true},
         "|#207|The accounting system will open it again."},
        {{LOCK_HOPPER}, "nothing"},
        {{LOCK_HOPPER, false, 0, 0, 0, false, false, "6,00 EUR"},
         "--- PAYOUT IS BEING CHECKED ---|6,00 EUR|#787"},
        {{LOCK_HOPPER, false, 0, 0, 0, false, false, "6,00 EUR", true},
         "--- PAYOUT IS BEING CHECKED ---|6,00 EUR|#788"},
        {{LOCK_BILL_ACCEPTOR_ERROR, false, 0, 0, 0, false, false, "6,00 EUR", true},
         "--- PAYOUT IS BEING CHECKED ---|6,00 EUR|#788"},
        {{LOCK_OUT_OF_ORDER, false, 0, 0, 0, false, false, "6,00 EUR", true},
         "--- PLAYSTATION IS OUT OF ORDER ---|| We are sorry for the inconvenience."},
        {{LOCK_NONE, false, 0, 0, 0, false, false, "", false, false, "20,00 EUR"},
         "--- TICKET HAS NOT COME OUT YET ---|20,00 EUR|#788"},
        {{LOCK_HANDPAY_PENDING, false, 0, 0, 0, false, false, "", false, false, "20,00 EUR"},
         "--- HANDPAY IS PENDING ---||#788"},
        {{LOCK_TRANSACTION}, "--- TRANSACTION IN PROGRESS ---||#787"},
        {{LOCK_HANDPAY_REQUESTED, true, 61}, "#780|#61|#788"},
        {{LOCK_NONE, true, GAME_PAUSED_STATE}, "#780||#788"},
        {{LOCK_NONE, true, BETS_OPEN_STATE}, "#780|#1532|#788"},  // the accounting system is silent
        {{LOCK_HANDPAY_PENDING, true, BETS_OPEN_STATE}, "--- HANDPAY IS PENDING ---||#788"},
        {{LOCK_HANDPAY_PENDING, true, DOOR_OPEN_STATE, 1}, "--- HANDPAY IS PENDING ---||#788"},
        {{LOCK_HANDPAY_REQUESTED, true, 61, 0, 0, true},
         "|--- PERIPHERIAL TEST MODE IN PROGRESS ---|Please wait."},
        {{LOCK_OUT_OF_ORDER, false, 22, 0, 0, false, true},
         "--- PLAYSTATION IS OUT OF ORDER ---|Another station is running with its number.|"
         " We are sorry for the inconvenience."},
        {{LOCK_HOPPER, false, 0, 0, 0, false, false, "50,00 EUR", true, false, "", true},
         "--- A BILL IS BEING CHECKED ---|50,00 EUR|#788"},
        {{LOCK_OUT_OF_ORDER, false, 22, 0, 0, false, false, "", false, false, "", false, true},
         "--- PLAYSTATION IS OUT OF ORDER ---|A credit has a new value. Restart needed.|"
         " We are sorry for the inconvenience."},
        {{LOCK_NONE, true, CB_COMMUNICATION_ERROR_STATE, 0, 0, false, false, "", false, false, "", false,
          false, POWER_RESTART},
         "#-1|#100|#787"},
        {{LOCK_DOOR_OPEN},
         "--- DOOR OPENED LOCK ---|A door was opened recently, but now, all doors are closed.|"
         "Press 'Unlock' from Attendant menu."},
        {{LOCK_NONE, true, DOOR_OPEN_STATE},
         "--- DOOR OPENED LOCK ---|A door was opened or a cable was loose, but now all doors are closed.|"
         "Press 'Continue' from Attendant menu."},
        {{LOCK_HANDPAY_REQUESTED, true, DOOR_OPEN_STATE, 3, 2},
         "--- DOOR OPENED LOCK ---|Open doors:  'main-Coupola Door'  'main-Big Door'  'Deposit Box Door'  |"
         "Press 'Continue' from Attendant menu when closed."},
    };
    for (const auto& one : cases) EXPECT_EQ(Lines(StatusScreen(one.status)), one.lines);
}

TEST(ActionMessages, TellTheAmountInMoney) {
    struct TClient : IdleGameClient {
        int GetLastMonConvID() override { return conversion; }
        double CreditToMoney(long long credits) override { return static_cast<double>(credits) / 100; }
        bool AreBetsOpen() override { return areBetsOpen; }
        int conversion = 0;
        bool areBetsOpen = false;
    } client;
    TestApplication application;
    application.SetParam("BILL_CURRENCY", std::string("EUR"));
    const struct {
        const char* action;
        int64_t credits;
        int conversion;
        const char* lines;
        bool areBetsOpen = false;
    } cases[] = {
        {"OnPayIN", 500, 1002, "#763|5.00 EUR|"},
        {"OnPayOUT", 900000000000, 1002, "#764|9000000000.00 EUR|"},
        {"OnPayIN", 100, 3004, "nothing"},
        {"OnErrorPayOUT", 250, 0, "#1539|#1540|2.50"},
        {"OnErrorPayOUT", 0, 0, "#1539|#1540|Unknown Amount"},
        {"OnErrorPayIN", -1, 0, "#1539|#1540|Unknown Amount"},
        {"ClientBetsLimited", 0, 0, "#-1|#213|#-1"},
        {"TicketReturned", 0, 0, "#-1|#228|#-1"},
        {"ClientBetsTableMINLimited", 1000, 0, "#224|Below table minimum: 10.00 EUR|#225"},
        {"ClientBetsDeniedNoneGiven", 0, 0, "#-1|#221|#-1"},
        {"ClientBetsDeniedNoneGiven", 0, 0, "nothing", true},  // the station is locked
    };
    for (const auto& one : cases) {
        client.conversion = one.conversion;
        client.areBetsOpen = one.areBetsOpen;
        const auto message = std::find_if(
            ACTION_MESSAGES.begin(), ACTION_MESSAGES.end(),
            [&](const TActionMessage& listed) { return std::string(listed.action) == one.action; });
        EXPECT_EQ(Lines(TextOf(*message, one.credits, &client)), one.lines) << one.action;
    }
}
