#pragma once

#include <memory>

#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/devices/simulated/simulated_io_board.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/system/evening/accounting_host.h"
#include "tests/system/evening/screens.h"
#include "tests/system/evening/station_log.h"
#include "tests/system/trial_casino.h"

namespace evening {

// Coins and bills in and out; or bills, tickets and transfers, with the way that a cash-out tries first.
enum class Money { CoinsAndOwnValidator, CoinBoardAlone, TransfersFirst, TicketsFirst };

// Everything around one station program.
class Cabinet {
public:
    Cabinet(TrialCasino& casino, size_t index, const Screen& screen, Money money);

    // --- For whoever has the seat

    std::mutex Seat;
    Sight Look() { return log.Look(); }
    void Press(Point place, bool placesManyChips = false);
    void InsertTicket(int cents);
    void NoteKeyedIn(int cents) { keyedIn += cents; }
    void Order(const std::string& command);  // by a command file

    // --- For the faults

    void NoteStationsStart();
    std::vector<TSimulatedDevice*> Devices() const;  // that money or its meters depend on
    TSimulatedBillAcceptor& Bills() const { return validator ? *validator : *CoinBoard; }

    CabinetFacts Testify(bool withMeters);

    const size_t Index;
    const Screen& Display;
    std::unique_ptr<TSimulatedDevice> KeyReader;
    std::unique_ptr<TSimulatedIOBoard> IOBoard;
    std::unique_ptr<TSimulatedCoinBoard> CoinBoard;  // each of these may be missing
    std::unique_ptr<TSimulatedPrinter> Printer;
    std::unique_ptr<AccountingHost> Host;

private:
    template <class Device>
    std::unique_ptr<Device> Fit(const std::string& kind, int type);
    void FitTouchScreen();
    void FitMoney(Money money);
    void Set(const std::string& name, int value);

    TrialCasino& casino;
    const std::filesystem::path home;
    StationLog log;
    std::unique_ptr<TSimulatedDevice> glass;
    std::unique_ptr<TSimulatedBillAcceptor> validator;

    std::mutex notes;
    std::vector<Touch> touches;
    std::atomic<int64_t> keyedIn{0};
    std::atomic<int> starts{0};
};

}  // namespace evening
