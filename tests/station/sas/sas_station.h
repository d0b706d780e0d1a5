#pragma once

#include <gtest/gtest.h>

#include <fstream>

#include "database/wheel_database.h"
#include "platform/clock.h"
#include "station/game/counters/counter_system_object.h"
#include "station/game/keys/admin_key_system_object.h"
#include "station/sas/module/kv7_sas.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/trial_game.h"
#include "tests/station/sas/trial_host.h"

using namespace host;

// A printer and a validator that do at once what they are told.
class PaperDevices : public IdleMoneyAcceptor {
public:
    bool IsTicketPrinterConnected() override { return HasPrinter; }
    bool IsTicketPrinterReady() override { return HasPaper && !IsBroken; }
    std::string getTicketPrinterStatus() override { return IsBroken ? "COM ERROR" : "Ready"; }
    bool IsTicketPrintingCompleted() override { return std::exchange(isCompleted, false) || !HasPrinter; }
    std::string GetLastSuccessfulyPrintedTicketCode() override { return lastPrinted; }
    bool IsTicketReadyToBeTaken() override { return framesInMouth > 0 && framesInMouth-- > 0; }
    int GetHoperStock(int hopper) override { return hopper == 1 ? 120 : 30; }
    bool IsHopperCommunicationOK(int) override { return HasHoppers; }
    int GetHoperCoinsValueInCents(int) override { return 100; }
    bool PrintTicket(const TTicketTexts& texts) override {
        if (refusals > 0 && refusals-- > 0) return false;
        pApplication->SetParam("TICKET_PRINT_TRY", texts.ValidationNumber);
        inside = texts;
        if (!IsJammed) ComeOut();
        return true;
    }
    void ComeOut() {
        Tickets.push_back(inside);
        lastPrinted = inside.ValidationNumber;
        framesInMouth = 8;
        isCompleted = true;
    }
    bool StackItem() override { return Leave(Stacked, "TicketStacked"); }
    bool ReturnItem() override { return Leave(Returned, "TicketReturned"); }

    void Insert(const std::string& number) {
        inEscrow = number;
        pApplication->GenerateAction("TicketAcceptedNotConfirmed",
                                     reinterpret_cast<intptr_t>(inEscrow.c_str()));
    }
    bool IsIdle() const { return framesInMouth == 0; }
    bool HoldsTicket() const { return !inEscrow.empty(); }
    void RefusePrints(int count) { refusals = count; }
    void OnCashout(const std::string&, intptr_t credits, intptr_t) { CoinsAskedFor = credits; }

    bool HasHoppers = false;
    bool HasPrinter = true;
    bool HasPaper = true;
    bool IsBroken = false;
    bool IsJammed = false;  // it takes a ticket and never tells what became of it
    std::vector<TTicketTexts> Tickets;
    int Stacked = 0, Returned = 0;
    intptr_t CoinsAskedFor = 0;  // in credits

private:
    bool Leave(int& count, const char* action) {
        ++count;
        inEscrow.clear();
        pApplication->GenerateAction(action);
        return true;
    }

    std::string inEscrow;
    TTicketTexts inside;
    std::string lastPrinted;
    bool isCompleted = false;
    int framesInMouth = 0;
    int refusals = 0;
};

// "SAS1" with the real database, game client, counters and attendant's module, and a host on its line. The
// station's frames run between the host's polls, and its clock moves only with them.
class SasTest : public testing::Test {
protected:
    using Settings = std::map<std::string, std::string>;

    SasTest() {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        Host.Idle = [this] { Frame(); };
        Host.PatienceWhileDownMs = TrialHost::PATIENCE_MS;  // a late answer would be taken for the next one
        platform::TakeOverClock();
    }
    ~SasTest() override { platform::ReleaseClock(); }
    void TearDown() override {
        station.reset();
        EXPECT_EQ(database::CheckCredits(database), std::vector<std::string>{});
    }

    // Also a restart. The settings are stored before.
    void Start(const Settings& settings = {}, int centsToACredit = 1) {
        ASSERT_EQ(Load(settings, centsToACredit), 0);
        Sas->Open();
        // The line has to settle before it hears a poll.
        for (int step = 0; step < 3; ++step) {
            Leap(300);
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
        ASSERT_TRUE(Host.Connect());
    }
    int Load(const Settings& settings, int centsToACredit = 1) {
        station.reset();
        station = std::make_unique<TrialStation>(database, 7);
        station->OutputToConsole = false;
        station->TLogManager::Init((folder / "log").string(), false);
        station->SetParam("OldGamesDir", folder.string());
        Settings all = settings;
        all.insert({{"BILL_CURRENCY_TO_CREDIT", std::to_string(centsToACredit)},
                    {"BILL_CREDIT_TO_CURRENCY", "100"},
                    {"BILL_CURRENCY", "EUR"}});
        for (const auto& [name, text] : all)
            station->Db->_SetParam(station->Address, "", name, std::atoll(text.c_str()), text.c_str(), "", "",
                                   11, false);
        station->Db->SQLExecute("update MONETARY_CONVERSION set MON_C_COEFFICIENT = ?",
                                {100.0 / centsToACredit});
        station->SetParam("ALLOW_PAYOUT_WHILE_ERROR", 1);
        station->SetParam("OUT_OF_ORDER", 0);
        for (const char* name : {"MAX_CREDITS", "BILL_CURRENCY"}) station->SetParam(name, all[name]);

        Add(new IdleSystemDevices, "SystemDevices1");
        Add(new IdleInputDevices, "HID1");
        Add(new TLangMessages, "LangMessages1");
        Devices = Add(new PaperDevices, "MoneyAcceptor1");
        Add(new TCounterSystemObject([](int, int) { return 0; }), "CounterSystem1")->Load(nullptr);
        Client = Add(new TGameClientObject(std::make_unique<TTrialMaster>(master)), "GameClient1");
        Add(new TBetsObject, "Bets1")->Load(nullptr);
        Keys = Add(new TAdminKeySystemObject, "AdminKeySystem1");
        Keys->Load(nullptr);
        Client->Load(nullptr);
        Sas = Add(new Tkv7SAS, "SAS1");
        return Sas->Load(&Link);
    }

    void Frame() {
        station->Poll();
        Sas->Poll();
        Leap(50);
    }
    void Leap(uint32_t milliseconds) {
        if (isClockRunning) platform::TakeOverClock();
        platform::AdvanceClock(milliseconds);
        if (isClockRunning) platform::ReleaseClock();
    }
    // For what the line does by itself while the host listens.
    void LetClockRun() {
        isClockRunning = true;
        platform::ReleaseClock();
    }
    // By the station's clock, with the host at work.
    void Pass(uint32_t milliseconds) {
        const uint32_t start = platform::Ticks();
        Host.Until([&] { return platform::Ticks() - start >= milliseconds; });
    }
    // With the host silent.
    bool Alone(const std::function<bool()>& condition) {
        for (int frames = 0; frames < 10000 && !condition(); ++frames) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return condition();
    }

    void Set(const std::string& name, const std::string& value) { Sas->Parameters.Set(name, value); }
    std::string Stored(const std::string& name) {
        Frame();
        return station->Db->ReadParam(station->Address, name).Text;
    }
    void Give(int cashable, int restricted = 0) {
        if (cashable) Client->PayIN(MCID_KEY_CASHABLE, Client->CreditToMoney(cashable), 1, nullptr, false);
        if (restricted)
            Client->PayIN(MCID_KEY_PLAYABLE, Client->CreditToMoney(restricted), 1, nullptr, false);
        Frame();
    }
    void Empty() {
        if (Credits(CASHABLE)) Client->PayOUT(MCID_KEY_CASHABLE, Credits(CASHABLE), 0);
        if (Credits(RESTRICTED)) Client->PayOUT(MCID_KEY_PLAYABLE, Credits(RESTRICTED), 0);
        Frame();
    }
    int64_t Credits(int account) { return station->Credits(account); }
    int64_t Balance() { return Credits(CASHABLE) + Credits(RESTRICTED); }
    int Lock() { return Client->GetClientLock(); }
    bool Unlocks() {
        return Host.Until([&] { return Lock() == LOCK_NONE && !Sas->IsAFTLock(); });
    }
    bool HandpayWaits() {
        return Host.Until([&] { return Keys->isHandpayInsteadOfPayout(); });
    }
    int Logged(const std::string& text) {
        station->Poll();
        std::ifstream file(folder / "log");
        int count = 0;
        for (std::string line; std::getline(file, line);) count += line.find(text) != line.npos;
        return count;
    }

    const std::filesystem::path folder = TrialFolder::Path() / "station";
    TrialWheel wheel;
    platform::DatabaseAddress database = wheel.Address();
    TrialHost Host;
    TSASInitData Link{Host.Port(), 19200, TrialHost::ADDRESS, 200000, 1000};
    TTrialMaster::TState master;
    std::unique_ptr<TrialStation> station;  // owns the modules
    PaperDevices* Devices = nullptr;
    TGameClientObject* Client = nullptr;
    TAdminKeySystemObject* Keys = nullptr;
    Tkv7SAS* Sas = nullptr;

private:
    template <class Module>
    Module* Add(Module* module, const char* name) {
        module->Init(station.get(), name, nullptr);
        return module;
    }

    bool isClockRunning = false;
};
