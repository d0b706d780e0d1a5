#pragma once

#include "station/data/device_codes.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/station/sas/trial_host.h"
#include "tests/system/trial_casino.h"

// What stands around one station of the casino: the host's line, a validator and a printer.
class SasCabinet {
public:
    SasCabinet(TrialCasino& casino, size_t station)
        : Home(casino.folder / ("station" + std::to_string(station + 1))),
          Validator(Home.string() + "-validator"),
          Printer(Home.string() + "-printer"),
          casino(casino),
          station(station) {
        Set("ONLINE_SYSTEM_TYPE", 0x201000);
        Set("ONLINE_SYSTEM_PORT", Host.Port());
        Set("ONLINE_SYSTEM_TIMEOUT_MS", 200000);
        Set("ONLINE_SYSTEM_RESPONSE_TIMEOUT_MS", 1000);
        Host.PatienceWhileDownMs = host::TrialHost::PATIENCE_MS;
        Set("BILL_ACC_TYPE", DEVICE_ID003);
        Set("BILL_ACC_PORT", Validator.Port());
        Set("TICKET_TYPE", DEVICE_GEN2);
        Set("TICKET_PORT", Printer.Port());
        casino.stationSettings["TRIAL_MONEY"] = "0";
    }

    void Set(const std::string& name, int value) { casino.Set(casino.Ip(station), name, value); }
    void Set(const std::string& name, const std::string& text) {
        casino.Set(casino.Ip(station), name, 0, text);
    }
    int64_t Balance() { return casino.Counter(station, 10) + casino.Counter(station, 11); }

    // Until the host hears that the printer is ready and transfers are possible.
    bool ComesUp() {
        return Host.Connect() && Host.Until(
                                     [&] {
                                         return host::Part(Host.Ask("7B 00"), 6, 1)[0] % 2 == 1 &&
                                                Validator.IsTakingBills();
                                     },
                                     120);
    }
    void CashOut() {
        std::filesystem::create_directories(Home / "CMD");
        std::ofstream(Home / "order") << "PAYOUT\n";
        std::filesystem::rename(Home / "order", Home / "CMD" / "order");
    }
    bool Insert(const std::string& ticket) {
        return Host.Until([&] { return Validator.InsertTicket(ticket); });
    }
    void Linger(int seconds) {
        Host.Until([] { return false; }, seconds);
    }

    const std::filesystem::path Home;
    host::TrialHost Host;
    TPlugged<TSimulatedId003> Validator;
    TPlugged<TSimulatedGen2> Printer;

private:
    TrialCasino& casino;
    const size_t station;
};
