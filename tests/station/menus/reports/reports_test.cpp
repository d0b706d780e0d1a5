#include <gmock/gmock.h>

#include <ctime>

#include "station/menus/reports/credit_log_panel.h"
#include "station/menus/reports/event_log_panel.h"
#include "station/menus/reports/games_log_panel.h"
#include "station/menus/reports/jackpot_history_log.h"
#include "station/menus/reports/money_log_panel.h"
#include "station/menus/reports/operator_log.h"
#include "station/menus/reports/param_log_panel.h"
#include "station/menus/reports/pb_total_log_panel.h"
#include "station/menus/reports/roulette_log_panel.h"
#include "station/menus/reports/sas_log.h"
#include "station/menus/reports/tickets_log.h"
#include "station/menus/reports/totals_all_log.h"
#include "tests/same_day.h"
#include "tests/station/menus/reports/report_reader.h"

namespace {

using Lines = std::vector<std::string>;
using testing::ElementsAre;
using testing::EndsWith;
using S = TReportingStation;

std::string Today(const char* format = "%F") {
    char text[32];
    const std::time_t now = std::time(nullptr);
    std::strftime(text, sizeof text, format, std::localtime(&now));
    return text;
}

class Reports : public testing::Test {
protected:
    void Sql(const std::string& statements) {
        ASSERT_EQ(
            station.Pilot->dbExecuteSQL("execute block as declare r bigint; begin " + statements + " end"), 0)
            << statements;
        ASSERT_EQ(station.Pilot->dbCommitTR(), 0);
    }
    void Count(const std::string& address, int counter, int credits) {
        ASSERT_GE(station.Db->IncCounter(address, counter, credits), 0);
    }

    TLogBase& Open(TLogBase* (*make)(gcn::Container*)) {
        delete report;
        report = make(station.Window.panel);
        report->Show();
        station.WaitForRows();
        return *report;
    }
    void Press(const std::string& key) {
        report->Receive(key, report);
        station.WaitForRows();
    }
    Lines Shown() { return GridLines(TReportReader::Page(*report)); }
    std::string Title() { return TReportReader::Title(*report); }
    std::string Labels() {
        std::string texts;
        for (gcn::Widget* child : report->Children())
            if (const auto* label = dynamic_cast<gcn::Label*>(child)) texts += label->getCaption() + " ";
        return texts;
    }
    void Photograph(const std::string& name) { station.Window.Save(BUILD_DIR "/report-" + name + ".png"); }

    TrialWheel wheel;
    TReportingStation station{wheel.Address()};
    TLogBase* report = nullptr;
};

TEST_F(Reports, EachLogAndEachFilterShowsItsOwnEntriesNewestFirst) {
    Sql("delete from LOG; delete from CONFIGURATION_LOG;");
    const struct {
        const char* writer;
        int type;
    } entries[] = {{"192.168.0.1", 1023},
                   {"192.168.0.1", 1024},
                   {"192.168.0.2", 1279},
                   {"192.168.0.1", 1280},
                   {"192.168.0.2", 1535},
                   {"192.168.0.1", 1536},
                   {"192.168.0.2", 1792},
                   {"192.168.0.1", 2560},
                   {"192.168.0.21", 2815},
                   {"192.168.0.254", 2816},
                   {"DB", 3},
                   {"192.168.0.253", 4},
                   {"192.168.0.1", 100601},
                   {"192.168.0.1", 100602}};
    for (const auto& [writer, type] : entries)
        Sql(std::string("execute procedure WRITE_LOG('") + writer + "', 1, " + std::to_string(type) + ", '" +
            std::to_string(type) + "');");
    for (const char* change : {"'192.168.0.1', 'Remote: A'", "'192.168.0.0', 'Playboard 1 set B'",
                               "'192.168.0.0', 'Playboard_1 set KEY'", "'192.168.0.12', 'Playboard 12 set C'",
                               "'192.168.0.254', 'Playboard 2 set D'"})
        Sql(std::string("execute procedure LOG_PARAMETER_CHANGE(") + change + ");");

    struct TChoice {
        const char* title;
        Lines lines;
    };
    const struct {
        const char* name;
        TLogBase* (*make)(gcn::Container*);
        std::vector<TChoice> choices;
    } logs[] = {
        {"events",
         S::New<TEventLogPanel>,
         {{"Event log [ Showing only events for PLAYBOARD 1 ]", {"T|PLAYBOARD 1|1536", "T|PLAYBOARD 1|1023"}},
          {"Event log [ Showing only events for GAME Master ]", {"T|GAME Master|2816"}},
          {"Event log [ Showing events for ALL PLAYBOARDS ]",
           {"T|REMOTE ADMIN|4", "T|PLAYBOARD 2|1792", "T|PLAYBOARD 1|1536", "T|PLAYBOARD 1|1023"}},
          {"Event log [ Showing ALL events - Filter is OFF ]",
           {"T|REMOTE ADMIN|4", "T|DATABASE|3", "T|GAME Master|2816", "T|PLAYBOARD 2|1792",
            "T|PLAYBOARD 1|1536", "T|PLAYBOARD 1|1023"}}}},
        {"operators",
         S::New<TOperatorLog>,
         {{"Operator activity log [ Showing only ACTIVITY on PLAYBOARD 1 ]", {"T|PLAYBOARD 1|2560"}},
          {"Operator activity log [ Showing ACTIVITY on ALL PLAYBOARDS - Filter is OFF ]",
           {"T|192.168.0.21|2815", "T|PLAYBOARD 1|2560"}}}},
        {"tickets",
         S::New<TTicketsLog>,
         {{"Ticket log [ Showing only TICKETS for PLAYBOARD 1 ]",
           {"T|PLAYBOARD 1|1536", "T|PLAYBOARD 1|1280"}},
          {"Ticket log [ Showing ALL TICKETS - Filter is OFF ]",
           {"T|PLAYBOARD 1|1536", "T|PLAYBOARD 2|1535", "T|PLAYBOARD 1|1280"}}}},
        {"sas",
         S::New<TSASLog>,
         {{"SAS log [ Showing only SAS events for PLAYBOARD 1 ]", {"T|PLAYBOARD 1|1024"}},
          {"SAS log [ Showing ALL SAS events - Filter is OFF ]",
           {"T|PLAYBOARD 2|1279", "T|PLAYBOARD 1|1024"}}}},
        {"parameters",
         S::New<TParamLogPanel>,
         {{"Parameter changes log [ Showing changes for PLAYBOARD 1 ]",
           {"T|DEFAULT|Playboard_1 set KEY", "T|DEFAULT|Playboard 1 set B", "T|PLAYBOARD 1|Remote: A"}},
          {"Parameter changes log [ Showing only changes for GAME parameters ]",
           {"T|GAME Master|Playboard 2 set D"}},
          {"Parameter changes log [ Showing changes for all PLAYBOARDS ]",
           {"T|PLAYBOARD 12|Playboard 12 set C", "T|DEFAULT|Playboard_1 set KEY",
            "T|DEFAULT|Playboard 1 set B", "T|PLAYBOARD 1|Remote: A"}}}},
    };
    for (const auto& log : logs) {
        Open(log.make);
        Photograph(log.name);
        for (const TChoice& choice : log.choices) {
            EXPECT_EQ(Title(), choice.title);
            EXPECT_EQ(Shown(), choice.lines) << choice.title;
            Press(&choice == &log.choices.front() ? "btnPay" : "btnHelp");
        }
    }
}

// Who may do what is told by the very last letters too.
TEST_F(Reports, TheSelectedRowCanBeReadToItsEnd) {
    std::string rights(55, 'y');
    const std::string change =
        "Playboard_1 KEY_3_RIGHTS: " + rights + " -> " + rights.replace(50, 5, "nynyn");
    Sql("execute procedure LOG_PARAMETER_CHANGE('192.168.0.0', '" + change +
        "');"
        "execute procedure LOG_PARAMETER_CHANGE('192.168.0.0', 'Playboard_1 newer');");
    Open(S::New<TParamLogPanel>);
    Press("btnBlack");
    Photograph("whole-row");
    EXPECT_THAT(Labels(), testing::HasSubstr(change));
}

// The first piece of an older line got lost.
TEST_F(Reports, ALineThatIsKeptInPiecesIsReadFromItsBeginning) {
    Sql("delete from LOG;");
    for (const char* piece : {"ˇlost", "only", "one^", "ˇtwo^", "ˇthree"})
        Sql("execute procedure WRITE_LOG('192.168.0.1', 1, 1, '" + std::string(piece) + "');");
    Open(S::New<TEventLogPanel>);
    Photograph("pieces");
    EXPECT_THAT(Labels(), testing::HasSubstr("onetwothree"));
    for (int step = 0; step < 3; ++step) Press("btnPay");
    EXPECT_THAT(Shown(), ElementsAre("T|PLAYBOARD 1|one^", "T|PLAYBOARD 1|ˇtwo^", "T|PLAYBOARD 1|ˇthree",
                                     "T|PLAYBOARD 1|only", "T|PLAYBOARD 1|ˇlost"));
}

TEST_F(Reports, MoneyAndCreditsOfAnEveningStandInTheirLogsAndTotals) {
    Sql("insert into MONETARY_CONVERSION values (2005, 5000, 'Bill', 50, 'EUR', 11);"
        "select RESULT from C_MONEY_IN('192.168.0.1', 7, 1002, 19.99, 1) into r;"
        "select RESULT from C_MONEY_IN('192.168.0.1', 7, 2005, 1, 0) into r;"
        "select RESULT from C_MONEY_IN('192.168.0.2', 7, 2005, 1, 1) into r;"
        "select RESULT from C_CRE_TRANS('Roulette', 8, '192.168.0.1', '192.168.0.0', 100, 11) into r;"
        "select RESULT from C_CRE_TRANS('Roulette', 8, '192.168.0.2', '192.168.0.0', 700, 11) into r;"
        "select RESULT from C_CRE_TRANS('Roulette', 8, '192.168.0.0', '192.168.0.1', 3600, 11) into r;"
        "select RES_MONEY_VALUE from C_MONEY_OUT_2('192.168.0.1', 9, 1002, 5499, 11) into r;"
        "select RESULT from C_MONEY_OUT_BACK('192.168.0.1', 9, 1002, 2400) into r;");

    Open(S::New<TMoneyLogPanel>);
    EXPECT_THAT(Shown(), ElementsAre("T|Playboard 1|30.99|EUR|3099|Handpay Cashable|OK",
                                     "T|Playboard 1|50.00|EUR|5000|PayIN Bill|Error",
                                     "T|Playboard 1|19.99|EUR|1999|PayIN AdminKey Cashable|OK"));
    Sql("delete from MONETARY_CONVERSION where MON_C_ID = 2005;");
    Press("btnHelp");
    EXPECT_EQ(Shown().at(1), "T|Playboard 2|||5000|PayIN Bill|OK") << "a kind of money that is gone";
    Photograph("money");

    Open(S::New<TCreditLogPanel>);
    EXPECT_THAT(Shown(), ElementsAre("Playboard 1|T|9|Payout Abort|Payout Abort|Cashable credit|2400",
                                     "Playboard 1|T|9|Money Transfer|Payout|Cashable credit|5499",
                                     "Playboard 1|T|8|Roulette|   WIN|Cashable credit|3600",
                                     "Playboard 1|T|8|Roulette|BET|Cashable credit|100",
                                     "Playboard 1|T|7|Money Transfer|Payin|Cashable credit|1999"));
    Press("btnHelp");
    EXPECT_EQ(Shown().size(), 7u);
    Photograph("credits");
}

TEST_F(Reports, DailyTotalsFollowTheStationsAndTheDays) {
    StayWithinOneDay();
    for (const auto& [counter, credits] :
         {std::pair{-1, 1999}, {-2, 5499}, {-3, 100}, {-4, 3600}, {322, 5000}, {603, 250}})
        Count("192.168.0.1", counter, credits);
    Count("192.168.0.12", -3, 700);

    Open(S::New<TPBTotalLogPanel>);
    Photograph("days");
    EXPECT_EQ(Title(), "Playboard_1 daily totals log [values are in EUR where applicable] - Page 1 of 3");
    EXPECT_EQ(Shown().size(), 5u);
    EXPECT_EQ(Shown().at(0), Today() + "|1.00|36.00|19.99|54.99|-35.00|3600.00|-3500.00");
    Press("btnOdd");
    EXPECT_EQ(Shown().at(0), Today() + "|50.00|0.00|0.00|0.00|0.00|0.00|0.00");
    Press("btnOdd");
    EXPECT_EQ(Shown().at(0), Today() + "|0.00|2.50");
    Press("btnOdd");
    Press("btnHelp");
    EXPECT_EQ(Title(), "Roulette daily totals log [values are in EUR where applicable] - Page 1 of 3");
    EXPECT_EQ(Shown().at(0), Today() + "|8.00|36.00|19.99|54.99|-28.00|450.00|-350.00");

    Press("btnPay");
    EXPECT_EQ(Shown().size(), 10u);
    for (int step = 0; step < 2; ++step) {
        station.Window.Click(231 + 350 + 140 - 25, 157 + 675);  // the days' ">"
        station.Window.Pass(600);
    }
    EXPECT_EQ(Shown().size(), 10u) << "not while the attendant is still stepping";
    station.Window.Pass(300);
    EXPECT_EQ(Shown().size(), 25u);
    EXPECT_GE(TReportReader::Page(*report).getList()->getPageLines(), 31) << "a month at a glance";

    Open(S::New<TRouletteLogPanel>);
    EXPECT_EQ(Shown().at(0), Today() + "|800|3600|-2800");
}

TEST_F(Reports, TotalsShowEveryPageForEverAndByYear) {
    StayWithinOneDay();
    const int year = std::stoi(Today("%Y"));
    const auto slot = [](int year) { return year % 5 * 1000 + 1000; };
    Count("192.168.0.1", 53, 80000);
    Count("192.168.0.1", 54, 60000);
    Count("192.168.0.2", 53, 20000);
    Count("192.168.0.1", slot(year) + 53, 300);
    Count("192.168.0.1", slot(year - 1) + 53, 4000);

    Open(S::New<TTotalsAllLog>);
    Photograph("totals");
    EXPECT_THAT(Shown(), ElementsAre("PB 1|0.00|0.00|800.00|600.00|200.00|75.00|25.00",
                                     "PB 2|0.00|0.00|200.00|0.00|200.00|0.00|100.00",
                                     "TOTAL|0.00|0.00|1000.00|600.00|400.00|60.00|40.00"));
    for (int page = 2; page <= 6; ++page) {
        Press("btnOdd");
        Photograph("totals" + std::to_string(page));
        EXPECT_THAT(Title(), EndsWith("Page " + std::to_string(page) + " of 6"));
        EXPECT_THAT(Shown().at(2), testing::MatchesRegex("TOTAL(\\|0(\\.00)?)+"));
        EXPECT_EQ(TReportReader::Page(*report).getList()->getSelected(), 2);
    }
    Press("btnOdd");
    Press("btnHelp");
    EXPECT_THAT(Shown().at(2), testing::HasSubstr("|3.00|"));
    Press("btnHelp");
    report->Hide();
    report->Show();
    station.WaitForRows();
    EXPECT_THAT(Title(), EndsWith("Page 1 of 6  Year " + std::to_string(year - 1)));
    EXPECT_THAT(Shown().at(2), testing::HasSubstr("|40.00|"));
}

TEST_F(Reports, GamesAreListedWithTheirTimesAndNumbers) {
    Sql("insert into GAME_PHASE_DATA(GAME_ID, GAME_P20_START, GAME_P30_START, GAME_P41_START, WIN_NUMBER,"
        " FINISH_STRING) values (1, '2026-01-02 03:04:05.6789', 'now', 'now', 37, 'Done.');"
        "insert into GAME_PHASE_DATA(GAME_ID, GAME_P20_START, WIN_NUMBER) values (2, 'now', 0);");
    Open(S::New<TGamesLogPanel>);
    Photograph("games");
    EXPECT_THAT(Shown(), ElementsAre("2|T|||0|", "1|T|T|T|00|Done."));
    TDBDataSet& games = TReportReader::Page(*report).getDataSet();
    games.Last();
    EXPECT_EQ(games.GetFieldByName("GAME_STARTED")->asString(), "2026-01-02 03:04:05");
    Press("btnBlack");
    EXPECT_THAT(Labels(), testing::HasSubstr("Done."));
}

TEST_F(Reports, AJackpotListsItsStationsWhateverItsName) {
    Sql("delete from JACKPOT_PHASE_DATA;"
        "insert into JACKPOT_PHASE_DATA(JACKPOT_ID, STATUS, POT_VALUE_MONEY, LAST_UPDATE) values ('GOLD', "
        "'RUN', 1234.5, 'now');"
        "insert into JACKPOT_PHASE_DATA(JACKPOT_ID, STATUS, LAST_UPDATE) values ('GOLD'' or ''%''=''% é', "
        "'WIN', 'yesterday');"
        "insert into JACKPOT_PHASE_DATA(JACKPOT_ID, STATUS, LAST_UPDATE) values ('SILVER', 'RUN', 'now');"
        "insert into JACKPOT_CLIENTS(JACKPOT_ID, CLIENT_IP, STATUS, LAST_UPDATE) values ('GOLD', 'first', "
        "'IN', 'now');"
        "insert into JACKPOT_CLIENTS(JACKPOT_ID, CLIENT_IP, STATUS, LAST_UPDATE) values ('GOLD'' or "
        "''%''=''% é', 'second', 'PAID', 'yesterday');"
        "insert into JACKPOT_CLIENTS(JACKPOT_ID, CLIENT_IP, STATUS, LAST_UPDATE) values ('GOLD'' or "
        "''%''=''% é', 'third', 'OUT', 'now');");
    Open(S::New<TJackpotHistoryLog>);
    Photograph("jackpots");
    auto& details = dynamic_cast<TDBGrid&>(*report->getWidgetAt(400, 500));
    EXPECT_THAT(Shown(), ElementsAre("T|GOLD|1234.50|RUN|", "T|GOLD' or '%'='% é|0.00|WIN|"));
    EXPECT_THAT(GridLines(details), ElementsAre("T|first|GOLD|IN"));
    station.Window.Click(400, 157 + 55 + 30 + 35);  // the second row
    EXPECT_THAT(GridLines(details),
                ElementsAre("T|second|GOLD' or '%'='% é|PAID", "T|third|GOLD' or '%'='% é|OUT"))
        << "the winner first";

    station.Pilot->dbDisconnect();
    Press("btnRepeat");
    EXPECT_TRUE(TReportReader::MessageBox(*report).isVisible()) << "the error";
    EXPECT_THAT(Shown(), testing::IsEmpty());
    EXPECT_THAT(GridLines(details), testing::IsEmpty());
}

}  // namespace
