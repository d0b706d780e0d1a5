#include <gmock/gmock.h>

#include <regex>

#include "tests/same_day.h"
#include "tests/station/devices/simulated/simulated_keyboard.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/station/devices/simulated/simulated_touch_screen.h"
#include "tests/station/gui/trial_display.h"
#include "tests/system/cabinet/fitted_station.h"
#include "tests/system/trial_pointer.h"

namespace {

using namespace testing;
using Lines = std::vector<std::string>;

constexpr char WHEEL[] = "192.168.0.0";
constexpr int PATIENCE_S = 90;
constexpr pointer::TPoint RED{530, 879}, BLACK{713, 879};

std::string Money(int64_t credits) {
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", static_cast<double>(credits) / 100);
    return text;
}

std::string Joined(const Lines& cells) {
    std::string line;
    for (const std::string& cell : cells) line += "|" + cell;
    return line.substr(1);
}

// An attendant who reads what a real station shows. It has a keyboard, which makes the titles longer.
class ReadingAttendant : public Test {
protected:
    ReadingAttendant() {
        UseTrialDisplay();
        for (const char* off : {"SCREEN_ROTATE", "ADMIN_AUTO_CLOSE_MENU_DELAY"}) casino.Set(WHEEL, off, 0);
        casino.Set(WHEEL, "ALLOW_PAYIN_BY_ATTENDANT", 1);
    }

    std::string File(const char* name) const { return (casino.folder / name).string(); }
    void Start() {
        station.Start({{"SDL_VIDEODRIVER", "x11"},
                       {"TRIAL_MONEY", "0"},
                       {"QUESTION", File("question")},
                       {"ANSWER", File("answer")}});
    }
    static void Await(const std::string& what, const std::function<bool()>& condition) {
        if (!TrialCasino::WaitFor(condition, PATIENCE_S))
            throw std::runtime_error("Waited in vain for " + what + ": see " +
                                     pointer::Photograph("attendant-stuck"));
    }

    // What the front panel shows under that name; `place` gets where the last of it stands.
    Lines Seen(const std::string& wanted, pointer::TPoint* place = nullptr) {
        std::ofstream(File("question")).close();
        Await("the station", [&] { return !std::filesystem::exists(File("question")); });
        std::ifstream answer(File("answer"));
        Lines values;
        std::string name, value;
        for (pointer::TPoint at{}; answer >> name >> at.x >> at.y && std::getline(answer, value);) {
            if (name != wanted) continue;
            static const std::regex decimalComma("(\\d),(\\d\\d)\\b");
            values.push_back(std::regex_replace(value.substr(2), decimalComma, "$1.$2"));
            if (place) *place = at;
        }
        return values;
    }
    void Touch(const std::string& button) {
        pointer::TPoint place{};
        Await(button, [&] { return !Seen(button, &place).empty(); });
        pointer::Touch(place);
    }
    void Expect(const std::string& name, const Matcher<Lines>& matcher) {
        TrialCasino::WaitFor([&] { return matcher.Matches(Seen(name)); }, 30);
        EXPECT_THAT(Seen(name), matcher) << PrintToString(Seen("title"));
    }
    void Open(const std::string& button, const std::string& title) {
        Touch(button);
        Await(title, [&] { return Value(Seen("title"), Contains(HasSubstr(title))); });
    }
    void ExpectRows(const std::string& picture, const Matcher<Lines>& rows) {
        Expect("row", rows);
        Expect("message", IsEmpty());
        pointer::Photograph("attendant-" + picture);
    }
    void InsertKey() {
        pointer::Shell("xdotool mousemove 640 20 key F1");
        Await("the menu", [&] { return !Seen("btn8").empty(); });
    }
    void AwaitClosing() {
        Await("the menu's end", [&] { return Seen("btnClear").empty() && Seen("btnRepeat").empty(); });
        pointer::PressKey("F2");
    }

    TrialCasino casino{BUILD_DIR "/watched-station", BUILD_DIR "/wheelhost", "", 10};
    FittedStation station{casino, 0};
    TSimulatedElbet& keyboard = station.Fit<TSimulatedElbet>("KEYBOARD", DEVICE_ELBET, "ttyS0");
};

TEST_F(ReadingAttendant, FindsTheGamesOfTwoStationsInEveryReport) {
    StayWithinOneDay(7);
    Start();
    casino.stations.emplace_back(BUILD_DIR "/played-station", casino.folder / "station2.out");
    casino.StartStation(1);
    ASSERT_TRUE(station.Logs("Bets are allowed."));
    InsertKey();
    Open("btnChip", "PayIN manager");
    for (const char* button : {"btn6", "btnRepeat"}) Touch(button);
    AwaitClosing();
    for (int tries = 0; tries < 6 && casino.Games(0).size() < 2; ++tries) {
        ASSERT_TRUE(station.LogsAfter([] {}, "Bets are allowed."));
        if (casino.Games(0).size() < 2)
            for (const pointer::TPoint chance : {RED, BLACK, BLACK}) pointer::Touch(chance);
    }
    ASSERT_TRUE(casino.Close());
    const auto games = casino.Games(0);
    ASSERT_EQ(games.size(), 2u);

    struct TTill {
        int64_t in = 0, out = 0, bets = 0, wins = 0;
        Lines Amounts() const { return {Money(in), Money(out), Money(bets), Money(wins)}; }
        std::string Totals() const { return Joined(Amounts()) + "|" + Money(bets - wins) + "|"; }
        std::string Day() const {
            return Joined({Money(bets), Money(wins), Money(in), Money(out), Money(bets - wins)});
        }
    } own{1000}, other{TrialCasino::PAID_IN};
    for (const auto& game : games) own.bets += game.Staked, own.wins += game.Won;
    const auto otherGames = casino.Games(1);
    for (const auto& game : otherGames) other.bets += game.Staked, other.wins += game.Won;
    ASSERT_GT(other.bets, 0);
    own.out = own.in - own.bets + own.wins;
    const TTill wheel{own.in + other.in, own.out, own.bets + other.bets, own.wins + other.wins};

    InsertKey();
    Open("btnNeighb", "PayOUT Manager");
    Open("btnRepeat", "Confirm PayOUT");
    Expect("btn0", IsEmpty());
    pointer::Photograph("attendant-hand-pay");
    Touch("btnRepeat");
    AwaitClosing();

    InsertKey();
    for (const auto& [button, title] :
         {std::pair{"btn2", "Custom Counters"}, {"btn5", "Lifetime Counters"}}) {
        if (button == std::string("btn5")) Touch("btnClear");
        Open(button, title);
        Lines amounts;
        for (const std::string& text : Seen("text"))
            if (Value(text, MatchesRegex("\\+?-?[0-9]+\\.[0-9]+")))
                amounts.push_back(text[0] == '+' ? text.substr(1) : text);
        EXPECT_EQ(Joined(amounts) + "|", own.Totals() + wheel.Totals()) << title;
    }
    Open("btnHelp", "Totals detail log");
    const auto totals = ElementsAre(StartsWith("PB 1|" + own.Totals()), StartsWith("PB 2|" + other.Totals()),
                                    StartsWith("TOTAL|" + wheel.Totals()));
    ExpectRows("totals", totals);
    Open("filter", "Year");
    Expect("row", totals);
    const auto won = std::count_if(games.begin(), games.end(), [](const auto& game) { return game.Won > 0; });
    const std::string zeros = "(\\|0(\\.00)?)+";
    const std::string pages[] = {"\\|10.00" + zeros,  // a key's pay-in counts as electronic too
                                 zeros, zeros,
                                 "\\|" + Money(own.out) + "\\|10.00\\|" + Money(own.out) + "\\|.*",
                                 "\\|2\\|" + std::to_string(won) + "\\|.*"};
    for (int page = 2; page <= 6; ++page) {
        Open("btnOdd", "Page " + std::to_string(page));
        ExpectRows("totals" + std::to_string(page), Contains(MatchesRegex("PB 1" + pages[page - 2])));
    }
    Touch("btnClear");

    Open("btn8", "setup menu");
    const auto leave = [&] { Open("btnClear", "setup menu"); };
    Open("btn8", "Playboard_1 daily totals");
    ExpectRows("days", Contains(HasSubstr("|" + own.Day() + "|")));
    Open("filter", "Roulette daily totals");
    Expect("row", Contains(HasSubstr("|" + wheel.Day() + "|")));
    Open("btnOdd", "Page 2");
    ExpectRows("days2", Contains(ContainsRegex("\\|[0-9.]+\\|" + Money(own.out) + "\\|0.00$")));
    Open("btnOdd", "Page 3");
    Expect("row", AllOf(SizeIs(5), Each(EndsWith("|0.00|0.00"))));
    leave();

    Open("btn5", "Money log");
    ExpectRows("money", ElementsAre("T|Playboard 1|" + Money(own.out) + "|EUR|" + std::to_string(own.out) +
                                        "|Handpay Cashable|OK",
                                    "T|Playboard 1|10.00|EUR|1000|PayIN AdminKey Cashable|OK"));
    Open("filter", "Filter is OFF");
    Expect("row", AllOf(SizeIs(3), Contains(StartsWith("T|Playboard 2|100.00|EUR|10000|"))));
    leave();

    const auto transfer = [](int number, const TrialCasino::Game& game, const char* kind, int64_t credits) {
        return Joined({"Playboard " + std::to_string(number), "T", std::to_string(game.Id), "Roulette", kind,
                       "Cashable credit", std::to_string(credits)});
    };
    std::vector<Matcher<std::string>> transfers{EndsWith("|Payin|Cashable credit|1000")};
    for (const auto& game : games) {
        transfers.insert(transfers.begin(), transfer(1, game, "BET", game.Staked));
        if (game.Won > 0) transfers.insert(transfers.begin(), transfer(1, game, "   WIN", game.Won));
    }
    transfers.insert(transfers.begin(), EndsWith("|Payout|Cashable credit|" + std::to_string(own.out)));
    Open("btn2", "credit log");
    Expect("row", ElementsAreArray(transfers));
    Open("filter", "Filter is OFF");
    ExpectRows("credits", AllOf(SizeIs(casino.Sql("select count(*) from CREDIT_TRANSFERS")[0][0]),
                                Contains(transfer(2, otherGames[0], "BET", otherGames[0].Staked))));
    leave();

    Open("btn9", "Old games log");
    for (const auto& game : games)
        ExpectRows(
            "games",
            Contains(StartsWith(Joined({std::to_string(game.Id), "T", "T", "T",
                                        game.Number == 37 ? "00" : std::to_string(game.Number), ""}))));
    leave();

    const auto has = [](const char* text) { return Contains(HasSubstr(text)); };
    const auto onlyOwn = Each(StartsWith("T|PLAYBOARD 1|"));
    const struct {
        const char *button, *title;
        std::vector<Matcher<Lines>> byFilter;
    } logs[] = {
        {"btn3",
         "Event log",
         {AllOf(onlyOwn, has("Payin OK."), has("Payout OK.")), Each(StartsWith("T|GAME Master|")),
          AllOf(has("|PLAYBOARD 2|"), Not(has("|GAME Master|"))),
          AllOf(has("|PLAYBOARD 1|"), has("|PLAYBOARD 2|"))}},
        {"btn15",
         "Operator activity log",
         {AllOf(onlyOwn, has("was assigned full permission")), has("was assigned full permission")}},
        {"btn6",
         "Parameter changes log",
         {AllOf(has("KEYBOARD_TYPE"), Not(has("GAME_TIME"))),
          AllOf(has("GAME_TIME"), Not(has("KEYBOARD_TYPE"))),
          AllOf(has("ALLOW_PAYIN_BY_ATTENDANT"), Not(has("GAME_TIME"))),
          AllOf(has("KEYBOARD_TYPE"), has("GAME_TIME"))}},
        {"btn12", "Ticket log", {Not(has("Payin OK.")), Not(has("Payin OK."))}},
        {"btn18", "SAS log", {IsEmpty(), IsEmpty()}},
    };
    for (const auto& log : logs) {
        Open(log.button, log.title);
        for (size_t filter = 0; filter < log.byFilter.size(); ++filter) {
            const Lines title = Seen("title");
            if (filter > 0) {
                Touch("filter");
                Expect("title", Ne(title));
            }
            ExpectRows(log.button + ("-" + std::to_string(filter)), log.byFilter[filter]);
        }
        leave();
    }
    Touch("btnClear");

    Expect("title", Not(Contains(HasSubstr("setup menu"))));
    Touch("btn6");
    Expect("text", has("Last Game Played"));
    Touch("btnRepeat");
    const auto saved = has("Saved bets to database");
    for (int back = 1; back < 6 && !TrialCasino::WaitFor([&] { return Value(Seen("row"), saved); }, 3);
         ++back)
        Touch("btnRed");
    ExpectRows("disputed-game", saved);
}

TEST_F(ReadingAttendant, ResetsAJackpotAndWorksTheCabinet) {
    constexpr char OPERATING[] = "TOUCH: Operation mode...";
    for (const char* on : {"JACKPOT_AVAILABLE", "JACKPOT_ENABLE"}) casino.Set(WHEEL, on, 1);
    auto& glass = station.Fit<TSimulatedGalax>("TOUCH", DEVICE_EGALAX, "ttyS1");
    station.Fit<TSimulatedGen2>("TICKET", DEVICE_GEN2, "ttyS2");
    const auto calibrate = [&](int times) {
        const std::string stored =
            "select count(*) from CONFIGURATION where ATTR_NAME starting 'TOUCH_CALIB_'";
        casino.Sql("delete from CONFIGURATION where ATTR_NAME starting 'TOUCH_CALIB_'");
        ASSERT_TRUE(station.Logs("Touch first point.", times));
        const int resumed = station.Count(OPERATING);
        ASSERT_TRUE(station.LogsAfter([&] { glass.Order("touch 160 896"); }, "Touch second point."));
        ASSERT_TRUE(station.LogsAfter([&] { glass.Order("touch 1120 128"); }, "Calibration successful."));
        ASSERT_TRUE(station.Logs(OPERATING, resumed + 1));
        glass.Order("touch 346 835");
        Await("the calibration", [&] { return casino.Sql(stored)[0][0] == 4; });
    };
    Start();
    calibrate(1);
    ASSERT_TRUE(station.Logs("Bets are allowed."));

    InsertKey();
    Touch("btnMax");
    Expect("message", ElementsAre("ERROR:No last ticket to print available"));
    Expect("message", IsEmpty());
    Open("btn8", "setup menu");
    for (const auto& [button, motor] : {std::pair{"btnSeries58", "OI"}, {"btnBigSeries", "OJ"}}) {
        const auto turns = [&, motor = motor] {
            const auto heard = keyboard.Heard();
            return std::string(heard.begin(), heard.end()).find(motor) != std::string::npos;
        };
        EXPECT_FALSE(turns());
        Touch(button);
        Await(button, turns);
    }
    Touch("btn16");
    calibrate(2);
    Expect("title", Contains(HasSubstr("setup menu")));
    Touch("btnClear");

    Expect("title", Not(Contains(HasSubstr("setup menu"))));
    EXPECT_THAT(Seen("btnHelp"), IsEmpty());
    casino.Sql(
        "update JACKPOT_PHASE_DATA set STATUS = 'WIN', POT_VALUE_MONEY = 123.45, WIN_COUNT = 1, "
        "SHARE_CENTS = 12345, WIN_TIME = dateadd(-2 minute to current_timestamp) where JACKPOT_ID = 'GOLD'");
    Touch("btnHelp");
    AwaitClosing();
    EXPECT_EQ(
        casino.Sql(
            "select count(*) from JACKPOT_PHASE_DATA where JACKPOT_ID = 'GOLD' and STATUS = 'WIN'")[0][0],
        0);
    InsertKey();
    Open("btn8", "setup menu");
    Open("btn11", "Jackpot History Log");
    ExpectRows("jackpots", Contains(HasSubstr("|123.45|WIN|1 player(s) won 123.45 each")));
}

}  // namespace
