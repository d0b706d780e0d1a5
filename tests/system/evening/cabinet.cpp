#include "tests/system/evening/cabinet.h"

#include "station/data/device_codes.h"
#include "tests/station/devices/simulated/money_setup.h"
#include "tests/station/devices/simulated/simulated_ict.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/devices/simulated/simulated_key_reader.h"
#include "tests/station/devices/simulated/simulated_touch_screen.h"

namespace evening {
namespace {

using namespace money_setup;
using std::to_string;

}  // namespace

Cabinet::Cabinet(TrialCasino& casino, size_t index, const Screen& screen, Money money)
    : Index(index),
      Display(screen),
      casino(casino),
      home(casino.folder / ("station" + to_string(index + 1))),
      log(home / "kv7.log") {
    std::filesystem::create_directories(home / "CMD");
    FitTouchScreen();
    FitMoney(money);
    IOBoard = Fit<TSimulatedIOBoard>("IOBOARD", DEVICE_IO_BOARD);
    KeyReader = Fit<TSimulatedAcorn>("ADMIN_KEY", DEVICE_ACORN);
    casino.Set(casino.Ip(Index), "KEY_3_CODE", 0, "1-2-3-4-5-6-7");
    Set("KEY_3_PRIORITY", 1);
    Set("ALLOW_PAYIN_BY_ATTENDANT", 1);
}

void Cabinet::Set(const std::string& name, int value) {
    casino.Set(casino.Ip(Index), name, value);
}

template <class Device>
std::unique_ptr<Device> Cabinet::Fit(const std::string& kind, int type) {
    auto device = std::make_unique<TPlugged<Device>>((home / kind).string());
    Set(kind + "_TYPE", type);
    casino.Set(casino.Ip(Index), kind + "_PORT", 0, device->Port());
    return device;
}

void Cabinet::FitTouchScreen() {
    glass = Fit<TSimulatedMicroTouch>("TOUCH", DEVICE_MICROTOUCH);
    glass->Order("screen " + to_string(Display.Size.X) + " " + to_string(Display.Size.Y));
    for (const char* name : {"TOUCH_CALIB_1X", "TOUCH_CALIB_2Y"}) Set(name, 2048);
    for (const char* name : {"TOUCH_CALIB_1Y", "TOUCH_CALIB_2X"}) Set(name, 14335);
}

void Cabinet::FitMoney(Money money) {
    if (money == Money::CoinsAndOwnValidator) validator = Fit<TSimulatedIct>("BILL_ACC", DEVICE_ICT);
    if (money == Money::CoinsAndOwnValidator || money == Money::CoinBoardAlone) {
        CoinBoard = Fit<TSimulatedCoinBoard>("COIN_SYS", DEVICE_COIN_BOARD);
        return;
    }
    const bool ticketsFirst = money == Money::TicketsFirst;
    validator = Fit<TSimulatedId003>("BILL_ACC", DEVICE_ID003);
    if (ticketsFirst)
        Printer = Fit<TSimulatedGen2>("TICKET", DEVICE_GEN2);
    else
        Printer = Fit<TSimulatedIthaca>("TICKET", DEVICE_ITHACA950);
    Host = std::make_unique<AccountingHost>();
    Set("ONLINE_SYSTEM_TYPE", 0x201000);
    Set("ONLINE_SYSTEM_RESPONSE_TIMEOUT_MS", 1000);
    casino.Set(casino.Ip(Index), "ONLINE_SYSTEM_PORT", 0, Host->Port());
    casino.Set(casino.Ip(Index), "SAS_CASHOUT_PRIORITY", 0, ticketsFirst ? "TICKET" : "AFT");
}

void Cabinet::Press(Point place, bool placesManyChips) {
    {
        const std::lock_guard lock(notes);
        if (placesManyChips) touches.push_back({Now(), Touch::ANY});
        for (const int number : NumbersOf(Display.Table)) {
            const Point field = Display.PlaceOf(number);
            if (std::abs(field.X - place.X) <= Display.Field.X / 2 &&
                std::abs(field.Y - place.Y) <= Display.Field.Y / 2)
                touches.push_back({Now(), number});
        }
    }
    glass->Order("touch " + to_string(place.X) + " " + to_string(place.Y));
}

void Cabinet::InsertTicket(int cents) {
    if (validator->IsTakingBills()) validator->InsertTicket(Host->TicketToRedeem(cents));
}

void Cabinet::Order(const std::string& command) {
    std::ofstream(home / "order") << command << "\n";
    std::filesystem::rename(home / "order", home / "CMD" / "order");
}

void Cabinet::NoteStationsStart() {
    ++starts;
    if (validator) validator->NoteHostsEnd();
    if (CoinBoard) CoinBoard->NoteHostsEnd();
}

std::vector<TSimulatedDevice*> Cabinet::Devices() const {
    std::vector<TSimulatedDevice*> all{IOBoard.get(), CoinBoard.get(), validator.get(), Printer.get()};
    all.erase(std::remove(all.begin(), all.end(), nullptr), all.end());
    return all;
}

CabinetFacts Cabinet::Testify(bool withMeters) {
    CabinetFacts facts;
    for (const int type : Bills().StackedBills()) facts.In[BILLS] += BILL_CENTS[type];
    if (CoinBoard) {
        for (const int channel : CoinBoard->CutOffCoins()) facts.CutOffCoins += COIN_CENTS[channel];
        for (const int channel : CoinBoard->TakenCoins()) facts.In[COINS] += COIN_CENTS[channel];
        for (const int payer : {1, 2, 3})
            facts.Out[payer == 3 ? BILLS : COINS] += CoinBoard->Paid(payer) * PAYER_CENTS[payer];
    }
    if (Host) Host->Testify(facts, Printer->Tickets(), validator->StackedTickets(), withMeters);
    facts.In[ATTENDANT] = keyedIn;
    const Sight sight = Look();
    facts.PaidByHand = sight.PaidByHand;
    facts.HandPaysInDoubt = sight.HandPaysInDoubt;
    facts.Meters = IOBoard->Meters();
    facts.ForgottenSteps = IOBoard->ForgottenSteps();
    facts.HasRestarted = starts > 1;
    const std::lock_guard lock(notes);
    facts.Touches = touches;
    return facts;
}

}  // namespace evening
