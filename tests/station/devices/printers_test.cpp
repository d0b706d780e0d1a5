#include "station/devices/printers/gen2_protocol.h"
#include "station/devices/printers/ithaca950_protocol.h"
#include "station/devices/printers/ticket_printer.h"
#include "tests/station/devices/driver_test.h"
#include "tests/station/devices/simulated/simulated_printer.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr char NUMBER[] = "00-1234-5678-9012-3456";

TTicketTexts Ticket(const std::string& kind = "CASHOUT TICKET", const std::string& number = NUMBER) {
    return {number,
            "Casino",
            "Street",
            "Town",
            kind,
            "12.50",
            "TWELVE",
            "date",
            "time",
            "#7",
            "30 days",
            "M1",
            "001234567890123456",
            "Void after",
            "VALIDATION"};
}

// "<nn>" is GS, "O" and that object.
std::string Objects(std::string text) {
    for (size_t at; (at = text.find('<')) != std::string::npos;)
        text.replace(at, 4, {0x1D, 'O', static_cast<char>(std::stoi(text.substr(at + 1, 2), nullptr, 16))});
    return text;
}

struct TModel {
    const char* Name;
    int Type;
    std::string TicketBytes, ReceiptBytes;
};

const TModel MODELS[] = {
    {"Gen2", DEVICE_GEN2,
     "^P|9|1|00-1234-5678-9012-3456|Casino|Street|Town|CASHOUT "
     "TICKET|VALIDATION|00-1234-5678-9012-3456|date|time|"
     "#7|TWELVE||12.50|Void after 30 days|M1|001234567890123456|^",
     "^P|A|1|2|Casino|Street|Town|HANDPAY RECEIPT|12.50|TWELVE||date|time|#7|VALIDATION|2|Void after 30 "
     "days|M1|"
     "001234567890123456|^"},
    {"Ithaca", DEVICE_ITHACA950,
     Objects("<01><02>00-1234-5678-9012-3456\r<03>Casino\r<04>Street\r<05>Town\r<26>CASHOUT TICKET\r"
             "<07><08>00-1234-5678-9012-3456\r<09>date\r<0A>time\r<0B>#7\r<0D>TWELVE\r<0E>12.50\r<0F><10>30 "
             "days\r"
             "<11>M1\r<12>001234567890123456\f"),
     Objects(
         "<01><02>2\r<03>Casino\r<04>Street\r<05>Town\r<26>HANDPAY RECEIPT\r<14>12.50\r<15>TWELVE\r<17>date\r"
         "<18>time\r<19>#7\r<1A><1B>2\r<0F><10>30 days\r<11>M1\r<1C>001234567890123456\f")},
};

void PrintTo(const TModel& model, std::ostream* out) {
    *out << model.Name;
}

class Printer : public DriverTest, public testing::WithParamInterface<TModel> {
protected:
    // No faster, so that the five seconds after which a printer counts as silent or faulty outlast a stall.
    Printer() : DriverTest(3) {
        if (GetParam().Type == DEVICE_GEN2)
            device = std::make_unique<TPlugged<TSimulatedGen2>>(Port());
        else
            device = std::make_unique<TPlugged<TSimulatedIthaca>>(Port());
    }
    void Start() {
        printer.reset();
        printer = StartTicketPrinter(GetParam().Type, {Port()});
    }
    bool Ready() {
        return Eventually([&] { return printer->IsPrinterReady(); });
    }
    bool Print(const TTicketTexts& texts) {
        return Eventually([&] { return printer->PrintTicket(texts) == 0; });
    }
    bool Completed() {
        return Eventually([&] { return printer->IsTicketPrintingCompleted(); });
    }
    bool BeginAndHold() {
        device->Order("hold");
        return Print(Ticket()) && Eventually([&] { return device->IsPrinting() && Stored("TRY") == NUMBER; });
    }
    std::string Stored(const std::string& what) {
        return application.GetParam("TICKET_PRINT_" + what)->AsString();
    }

    std::unique_ptr<TSimulatedPrinter> device;
    std::unique_ptr<TTicketPrinter> printer;
};

TEST_P(Printer, PrintsTicketsAndReceiptsByteForByte) {
    Start();
    EXPECT_EQ(printer->GetLastSuccessfulyPrintedTicketCode(), "NO_LAST_TICKET");
    ASSERT_TRUE(Eventually([&] { return printer->PrintLastTicket() == -3; }));
    TTicketTexts tooShort = Ticket();
    tooShort.BarCode.pop_back();
    EXPECT_EQ(printer->PrintTicket(tooShort), -1);

    ASSERT_TRUE(Print(Ticket()));
    EXPECT_EQ(printer->PrintTicket(Ticket()), -2);
    ASSERT_TRUE(Completed());
    EXPECT_FALSE(printer->IsTicketPrintingCompleted());
    EXPECT_EQ(Stored("DONE"), NUMBER);
    ASSERT_TRUE(Print(Ticket("HANDPAY RECEIPT", "2")) && Completed());
    ASSERT_TRUE(Eventually([&] { return printer->PrintLastTicket() == 0; }) && Completed());

    EXPECT_THAT(device->Tickets(),
                ElementsAre(GetParam().TicketBytes, GetParam().ReceiptBytes, GetParam().ReceiptBytes));
    EXPECT_TRUE(Heard(EVENT_PRINT_STARTED, 3));
    EXPECT_THAT(Log(), HasSubstr("Ticket ************3456 successfully printed."));
    EXPECT_THAT(Log(), Not(HasSubstr("9012")));

    TTicketTexts test = Ticket("VOID  DEMO  VOID", "3");
    test.IsTest = true;
    ASSERT_TRUE(Print(test) && Completed());
    EXPECT_EQ(Stored("TRY") + Stored("DONE") + printer->GetLastSuccessfulyPrintedTicketCode(), "222");
}

TEST_P(Printer, ConfirmsNoTicketThatStayedInside) {
    for (const auto& [mishap, mend] : {std::pair{"chassis 1", "chassis 0"}, {"off", "on"}}) {
        SCOPED_TRACE(mishap);
        Start();
        ASSERT_TRUE(BeginAndHold());
        device->Order(mishap);
        Linger(3000);
        device->Order(mend);
        ASSERT_TRUE(Ready());
        EXPECT_FALSE(printer->IsTicketPrintingCompleted());
        EXPECT_EQ(printer->PrintLastTicket(), -3);
        Start();
        ASSERT_TRUE(Ready());
        EXPECT_EQ(Stored("DONE"), "");
        EXPECT_TRUE(device->Tickets().empty());
    }
}

TEST_P(Printer, ConfirmsNoTicketByTheOneBeforeIt) {
    Start();
    device->Order("eager");
    ASSERT_TRUE(Print(Ticket()) && Completed());
    ASSERT_TRUE(Eventually([&] { return printer->PrintLastTicket() == 0; }));
    ASSERT_TRUE(Print(Ticket("CASHOUT TICKET", "2")) && Completed());
    EXPECT_EQ(device->Tickets().size(), 3u);
    EXPECT_EQ(Stored("DONE"), "2");
}

// One that was given up comes out late, and there is no paper for another.
TEST_P(Printer, ConfirmsNoTicketByOneThatWasGivenUp) {
    Start();
    device->Order("eager");
    device->Order("hold");
    ASSERT_TRUE(Print(Ticket("VOID  DEMO  VOID", "1")));
    Linger(26000);
    ASSERT_TRUE(Print(Ticket()) && Eventually([&] {
                    const auto commands = device->Commands();
                    return !commands.empty() && commands.back().find(NUMBER) != std::string::npos;
                }));
    device->Order("hold 0");
    ASSERT_TRUE(Eventually([&] { return !device->Tickets().empty(); }));
    device->Order("empty");
    Linger(3000);
    if (Stored("DONE") == NUMBER) {
        EXPECT_THAT(device->Tickets(), Contains(GetParam().TicketBytes));
    }
}

TEST_P(Printer, ConfirmsATicketThatCameOutWhileTheStationOrTheCableWasAway) {
    Start();
    ASSERT_TRUE(BeginAndHold());
    printer.reset();
    device->Order("hold 0");
    ASSERT_TRUE(Eventually([&] { return device->Tickets().size() == 1; }));
    Start();
    ASSERT_TRUE(Ready());
    EXPECT_EQ(printer->GetLastSuccessfulyPrintedTicketCode(), NUMBER);
    EXPECT_THAT(Log(), HasSubstr("Seems that ticket ************3456 was printed OK."));

    device->Order("hold");
    ASSERT_TRUE(Print(Ticket("CASHOUT TICKET", "2")) && Eventually([&] { return device->IsPrinting(); }));
    device->Unplug();
    device->Order("hold 0");
    const int losses = Count(EVENT_PRINTER_LOST);
    ASSERT_TRUE(Heard(EVENT_PRINTER_LOST, losses + 1));
    EXPECT_EQ(Stored("DONE"), NUMBER);
    device->Plug();
    ASSERT_TRUE(Ready());
    EXPECT_EQ(Stored("DONE"), "2");
    EXPECT_EQ(device->Tickets().size(), 2u);
}

// After a power cut the printer's flag and the two parameters are all that tells whether a ticket is out.
TEST_P(Printer, NeitherPrintsNorForgetsATicketBeforeTheDatabaseKnowsOfIt) {
    const auto mainLoopStands = [] { std::this_thread::sleep_for(TDeviceClock::Real(3000)); };
    Start();
    device->Order("hold");
    ASSERT_TRUE(Print(Ticket()));
    mainLoopStands();
    ASSERT_FALSE(device->IsPrinting());

    ASSERT_TRUE(Eventually([&] { return device->IsPrinting(); }));
    device->Order("hold 0");
    while (device->Tickets().empty()) mainLoopStands();
    mainLoopStands();
    Start();
    ASSERT_TRUE(Ready());
    EXPECT_THAT(Log(), HasSubstr("Seems that ticket ************3456 was printed OK."));
}

TEST_P(Printer, TellsWhatIsWrongWithIt) {
    Start();
    ASSERT_TRUE(Ready());
    const struct {
        std::string Fault;
        bool (TTicketPrinter::*Question)();
    } faults[] = {{"low", &TTicketPrinter::IsTicketLow},
                  {"chassis", &TTicketPrinter::IsChasisOpen},
                  {"head", &TTicketPrinter::IsHeadUp},
                  {"jam", &TTicketPrinter::IsPaperJam},
                  {"empty", &TTicketPrinter::IsTicketPaperLoaded}};
    for (const auto& [fault, question] : faults) {
        const bool before = (*printer.*question)();
        EXPECT_EQ(before, fault == "empty") << fault;
        device->Order(fault);
        EXPECT_TRUE(Eventually([&, ask = question] { return (*printer.*ask)() != before; })) << fault;
        EXPECT_EQ(printer->IsPrinterReady(), fault == "low") << fault;
        if (fault != "empty") device->Order(fault + " 0");
    }
    EXPECT_EQ(Count(EVENT_PAPER_LOW), 1);
    ASSERT_TRUE(Heard(EVENT_PRINTER_ERROR));
    EXPECT_EQ(printer->PrintTicket(Ticket()), -2);
    const int readies = Count(EVENT_PRINTER_READY);
    device->Order("empty 0");
    EXPECT_TRUE(Heard(EVENT_PRINTER_READY, readies + 1));
}

TEST_P(Printer, OffersNoTicketThatSticksInItsMouthOrWhileItIsUnplugged) {
    Start();
    for (const char* order : {"taker 0", "eager"}) device->Order(order);  // it is ready all the time
    const auto isOffered = [&] { return printer->IsTicketReadyToBeTaken(); };
    ASSERT_TRUE(Print(Ticket()) && Eventually(isOffered));
    device->Order("jam");
    EXPECT_TRUE(Heard(EVENT_PRINTER_ERROR));
    EXPECT_FALSE(isOffered());
    device->Order("jam 0");
    ASSERT_TRUE(Eventually(isOffered));
    device->Unplug();
    ASSERT_TRUE(Heard(EVENT_PRINTER_LOST));
    EXPECT_FALSE(isOffered());
}

INSTANTIATE_TEST_SUITE_P(Models, Printer, testing::ValuesIn(MODELS), testing::PrintToStringParamName());

using Printers = DriverTest;

TEST_F(Printers, Gen2GetsItsTemplatesAndSpeedAtAReset) {
    const struct {
        int Baud;
        bool Templates;
        size_t Commands;
        const char* Last;
    } cases[] = {
        {0, false, 2, "^A|8|N|8|X|^"}, {115200, false, 1, "^r|^"}, {38400, true, 64, "^A|10|N|8|X|^"}};
    for (const auto& [baud, templates, commands, last] : cases) {
        TPlugged<TSimulatedGen2> device(Port());
        const auto printer = StartTicketPrinter(DEVICE_GEN2, {Port(), baud, templates});
        ASSERT_TRUE(Eventually([&] { return printer->IsPrinterReady(); }));
        ASSERT_EQ(device.Commands().size(), commands) << baud;
        EXPECT_EQ(device.Commands().back(), last);
    }
}

TEST_F(Printers, Gen2TakesATicketThatComesOutLateForNoOther) {
    TPlugged<TSimulatedGen2> device(Port());
    const auto printer = StartTicketPrinter(DEVICE_GEN2, {Port()});
    const auto print = [&](const char* number) {
        return printer->PrintTicket(Ticket("CASHOUT TICKET", number)) == 0;
    };
    size_t out = 0;
    for (const auto& [late, next, more] : {std::tuple{"1", "2", 2u}, {"3", "3", 1u}}) {
        device.Order("hold");
        ASSERT_TRUE(Eventually([&, late = late] { return print(late); }));
        Linger(26000);
        const std::string givenUp = std::string("************") + late + " print ERROR.";
        ASSERT_TRUE(Eventually([&] { return Log().find(givenUp) != std::string::npos; }));
        ASSERT_TRUE(Eventually([&, next = next] {
            device.Order("silent");  // the next one is taken, and can't be sent yet
            if (print(next)) return true;
            device.Order("talk");
            return false;
        }));
        device.Order("hold 0");
        ASSERT_TRUE(Eventually([&] { return device.Tickets().size() > out; }));
        device.Order("talk");
        ASSERT_TRUE(Eventually([&] { return printer->IsTicketPrintingCompleted(); }));
        EXPECT_EQ(device.Tickets().size(), out += more);
        EXPECT_EQ(printer->GetLastSuccessfulyPrintedTicketCode(), next);
    }
}

TEST_F(Printers, Gen2TakesNoTicketOfAPrinterThatWasChangedForItsOwn) {
    TPlugged<TSimulatedGen2> device(Port());
    const auto printer = StartTicketPrinter(DEVICE_GEN2, {Port()});
    device.Order("hold");
    ASSERT_TRUE(Eventually([&] { return printer->PrintTicket(Ticket()) == 0; }));
    ASSERT_TRUE(Eventually([&] { return device.IsPrinting(); }));
    for (const char* order : {"off", "hold 0", "on"}) device.Order(order);
    std::ofstream(device.Port()) << "^P|A|1|of another station|^";
    ASSERT_TRUE(Eventually([&] { return !device.Tickets().empty(); }));
    Linger(3000);
    EXPECT_EQ(printer->GetLastSuccessfulyPrintedTicketCode(), "NO_LAST_TICKET");
    ASSERT_TRUE(Eventually([&] { return printer->PrintTicket(Ticket()) == 0; }));
    ASSERT_TRUE(Eventually([&] { return printer->GetLastSuccessfulyPrintedTicketCode() == NUMBER; }));
}

TEST_F(Printers, TakeNoCommandFromATicketsTexts) {
    TTicketTexts hostile = Ticket();
    hostile.Title =
        "a|b^c\x1D"
        "O\r\f%%\x0E";
    EXPECT_THAT(gen2drv::PrintCommand(hostile), HasSubstr("|a b c O  %% |Street|"));
    EXPECT_THAT(ithacha950drv::TicketStream(hostile), HasSubstr(Objects("<03>a|b^c O  %% \r<04>")));
    hostile.Title = std::string(5000, 'x');
    EXPECT_THAT(ithacha950drv::TicketStream(hostile), testing::EndsWith("001234567890123456\f"));
}

TEST_F(Printers, ReadNoStatusFromAPieceOfOne) {
    const std::string whole = "*S|0|SIM1|@|@|@|@|`|*";
    for (size_t length = 0; length <= whole.size(); ++length) {
        TReceived head(whole.begin(), whole.begin() + static_cast<long>(length));
        EXPECT_EQ(gen2drv::DecodeStatus(head).has_value(), length >= 20) << length;
        TReceived tail(whole.begin() + static_cast<long>(length), whole.end());
        EXPECT_EQ(gen2drv::DecodeStatus(tail).has_value(), length <= 2) << length;
    }
    TReceived threeBytes = {0x1D, 'y', 0xFF};
    EXPECT_FALSE(ithacha950drv::DecodeStatus(threeBytes));
    EXPECT_EQ(Torment(gen2drv::DecodeStatus, TBytes(whole.begin(), whole.end() - 2)), 0);
}

}  // namespace
