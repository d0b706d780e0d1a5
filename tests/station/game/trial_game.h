#pragma once

#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/application.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/bets_object.h"
#include "station/game/client/game_client_object.h"
#include "station/game/counters/counter_system.h"
#include "tests/station/gui/idle_cabinet.h"

// A station without a database, a cabinet or a screen around the real game client and the real board.

constexpr char TRIAL_STATION[] = "192.168.0.7";
constexpr char TRIAL_WHEEL[] = "192.168.0.0";

// The wheel's database in memory: what a group changes is gone again when the group fails.
class TTrialDatabase : public TGameDBSrv {
public:
    struct TContents {
        std::map<std::pair<std::string, int>, int64_t> Counters;  // accounts are counters 10 and 11
        std::map<int64_t, std::map<std::pair<int, int>, int>> StoredBets;
        int64_t CreditsAtSave = 0;                               // beside the stored bets
        std::map<int64_t, std::pair<int, double>> WaitingMoney;  // id: conversion, value
        int64_t PlayedIn = 0;
        int MoneyRecords = 0;
    };
    TContents Now;
    std::map<std::string, int64_t> Parameters;
    std::map<int64_t, int> NumberOfGame;
    std::map<int, double> CreditsPerMoney;  // by conversion id; others 100

    // What goes wrong next
    enum TFault { NOTHING, CONFLICT, CHANGE_REFUSED, LOST_BEFORE_COMMIT, LOST_AFTER_COMMIT, LATE };
    TFault Fault = NOTHING;
    int StepsBeforeFault = 0;  // changes that still succeed, for CONFLICT and CHANGE_REFUSED
    bool Unreachable = false;
    bool UnreachableAfterFault = false;
    bool TooLate = false;

    int64_t Account(const std::string& address, int account) { return Now.Counters[{address, account}]; }
    int64_t Credits(const std::string& address) { return Account(address, 10) + Account(address, 11); }

    int InTransaction(const std::function<int()>& steps) override {
        if (depth > 0) return steps();
        for (;;) {
            if (Unreachable) return -4;
            const TContents before = Now;
            groupFailed = conflict = false;
            ++depth;
            const int result = steps();
            --depth;
            if (conflict) {
                Now = before;
                continue;
            }
            const int answer = Fault == LATE ? TOO_LATE : -2;
            const bool lost = !groupFailed && result >= 0 && Fault >= LOST_BEFORE_COMMIT && changed;
            if (result < 0 || groupFailed || (lost && Fault != LOST_AFTER_COMMIT)) Now = before;
            changed = false;
            if (lost) {
                Fault = NOTHING;
                Unreachable = UnreachableAfterFault;
            }
            return result < 0 ? result : groupFailed ? -4 : lost ? answer : result;
        }
    }

    int ClientCreditTransfer(const std::string&, int64_t, const std::string& from, const std::string& to,
                             int64_t credits, int account) override {
        if (credits <= 0) return -1;
        if (!Change()) return -4;
        if (from != TRIAL_WHEEL && Account(from, account) < credits) return -4;
        Now.Counters[{from, account}] -= credits;
        Now.Counters[{to, account}] += credits;
        return 0;
    }
    int ClientMoneyIN(const std::string& client, int64_t, int conversion, double money, int confirm,
                      int64_t* credits) override {
        if (!Change()) return -4;
        const int id = ++Now.MoneyRecords;
        *credits = Worth(conversion, money);
        if (confirm)
            Now.Counters[{client, conversion % 2 ? 10 : 11}] += *credits;
        else
            Now.WaitingMoney[id] = {conversion, money};
        return id;
    }
    int ConfirmMoneyIN(int64_t id, int64_t* credits) override {
        if (!Change()) return -4;
        if (!Now.WaitingMoney.count(id)) return id <= Now.MoneyRecords ? -2 : -1;
        const auto [conversion, money] = Now.WaitingMoney[id];
        *credits = Worth(conversion, money);
        Now.Counters[{TRIAL_STATION, conversion % 2 ? 10 : 11}] += *credits;
        Now.WaitingMoney.erase(id);
        return 0;
    }
    double ClientMoneyOut(const std::string& client, int64_t, int conversion, int64_t credits, int) override {
        if (!Change()) return 0;
        int64_t& account = Now.Counters[{client, conversion % 2 ? 10 : 11}];
        if (account < credits) return -1;
        account -= credits;
        return credits / Rate(conversion);
    }
    int ClientMoneyOutBack(const std::string& client, int64_t, int conversion, int64_t credits) override {
        if (!Change()) return -4;
        Now.Counters[{client, conversion % 2 ? 10 : 11}] += credits;
        return 0;
    }
    int GetCounter(const std::string& client, int id, int64_t* value, std::string*) override {
        if (Unreachable) return -4;
        *value = Now.Counters[{client, id}];
        return 0;
    }
    std::optional<std::map<int, int64_t>> GetTotals(const std::string&) override { return {}; }
    int IncCounter(const std::string& client, int id, int64_t value) override {
        if (!Change()) return -2;
        Now.Counters[{client, id}] += value;
        return 0;
    }
    int DecCounter(const std::string& client, int id, int64_t value, bool) override {
        return IncCounter(client, id, -value);
    }

    int IsClientInGame(const std::string&) override { return static_cast<int>(Now.PlayedIn); }
    int RegisterClient(const std::string&, int64_t game, int64_t, int) override {
        if (Now.PlayedIn != 0 && Now.PlayedIn != game) return -1;
        Now.PlayedIn = game;
        return 0;
    }
    int UnregisterClient(const std::string&, int64_t) override {
        Now.PlayedIn = 0;
        return 0;
    }
    int SaveClientBets(const std::string& client, int64_t game, TClosingBets& stake) override {
        if (TooLate && stake.TooLateSeconds != 0) return TOO_LATE;
        if (stake.WasCutOff && Now.StoredBets.count(game)) return OTHERS_ARE_STORED;
        for (const auto& [account, credits] : {std::pair(11, stake.Cashable), {10, stake.Playable}}) {
            if (credits == 0) continue;
            const int64_t left = Account(client, account);
            const int result = ClientCreditTransfer("Roulette", game, client, TRIAL_WHEEL, credits, account);
            if (result != 0 && left < credits) stake.RefusedAccount = account;
            if (result != 0) return result;
        }
        if (!Change()) return -4;
        auto* bets = brix2::pApp->FindModule<TBets>("Bets1");
        for (int x = 0; x < BET_COLUMNS; ++x)
            for (int y = 0; y < BET_ROWS; ++y)
                if (bets->getBet(x, y)) Now.StoredBets[game][{x, y}] = bets->getBet(x, y);
        Now.CreditsAtSave = Credits(client);
        return 0;
    }
    int RestoreClientBets(const std::string&, int64_t game, int64_t* creditsOnTable, int64_t* sum) override {
        if (Unreachable) return -4;
        if (!Now.StoredBets.count(game)) return 1;
        int64_t total = 0;
        auto* client = brix2::pApp->FindModule<TGameClient>("GameClient1");
        for (const auto& [cell, credits] : Now.StoredBets[game]) {
            client->AddBet(cell.first, cell.second, credits);
            total += credits;
        }
        if (creditsOnTable) *creditsOnTable = Now.CreditsAtSave;
        if (sum) *sum = total;
        return 0;
    }
    int HasClientBets(const std::string&, int64_t game) override {
        return Unreachable ? -4 : Now.StoredBets.count(game);
    }
    int SettleClientBets(const std::string&, int64_t game) override {
        if (!Change()) return -2;
        Now.StoredBets.erase(game);
        return 0;
    }
    int EraseClientBets(const std::string&, int64_t game, int tooLateSeconds) override {
        if (TooLate && tooLateSeconds != 0) return -5;
        if (!Change()) return -2;
        Now.StoredBets.erase(game);
        return 0;
    }
    int LoadHotCold(int) override { return Unreachable ? -4 : 0; }  // the test fills WinNumbers
    int GetWinNumberForGame(int64_t game) override {
        return NumberOfGame.count(game) ? NumberOfGame[game] : -1;
    }

    std::optional<std::map<std::string, TParamAnswer>> ReadParams(const std::string&,
                                                                  const std::string&) override {
        std::map<std::string, TParamAnswer> params;
        for (const auto& [name, number] : Parameters) params[name] = {true, true, number, ""};
        return params;
    }
    int ReadOrAddParamPS(const std::string&, const std::string& name, int64_t* number, std::string*,
                         int64_t defaultNumber, const char*, const char*, const char*, int) override {
        const auto known = Parameters.find(name);
        if (number) *number = known == Parameters.end() ? defaultNumber : known->second;
        return known == Parameters.end();
    }
    int _GetParamForIP(const std::string&, const std::string& name, int64_t* number, std::string*,
                       std::string*, std::string*, int) override {
        if (Unreachable) return -4;
        if (!Parameters.count(name)) return -1;
        if (number) *number = Parameters[name];
        return 0;
    }

    // Not asked by what is tested here.
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int DBConnect(const std::string&, const std::string&, const std::string&, const std::string&) override {
        return 0;
    }
    int DBDisconnect() override { return 0; }
    bool isConnected() override { return !Unreachable; }
    void StartTransaction() override { ++depth; }
    int CommitTransaction(bool) override { return --depth, 0; }
    void RollbackTransaction(bool) override { --depth; }
    bool IsTransactionStarted() override { return depth > 0; }
    bool SQLExecute(const std::string&, const Values&) override { return false; }
    int GetWinCreditForGame(const std::string&, int64_t) override { return 0; }
    int LoadWinNums(int) override { return 0; }
    int ResetCounter(const std::string&, int) override { return 0; }
    int VoidMoneyIN(int64_t) override { return 0; }
    int GetNewestMoneyId() override { return 0; }
    int FindUnconfirmedMoneyIN(const std::string&, int, int64_t) override { return 0; }
    std::optional<EMoneyRecord> GetMoneyRecord(int64_t, int, const std::string&,
                                               const std::string&) override {
        return {};
    }
    int TakeOverMoneyIN(int64_t, const std::string&) override { return 0; }
    std::optional<std::map<int, double>> GetMoneyWorth(int, int) override { return {}; }
    int64_t OrderPayout(const std::string&, const std::string&) override { return 0; }
    int TakePayoutOrder(const std::string&, int64_t) override { return 0; }
    int BookPayoutOrder(const std::string&, int64_t, int64_t) override { return 0; }
    int EndPayoutOrder(const std::string&, int64_t, TPayoutOrder::TState) override { return 0; }
    std::optional<TPayoutOrder> GetPayoutOrder(const std::string&) override { return TPayoutOrder{}; }
    int TellPayoutOrder(int64_t, const std::string&) override { return 0; }
    int GetGlobalCreditStatus() override { return 0; }
    bool IsMachineRamCleared() override { return false; }
    int _SetParam(const std::string&, const std::string&, const std::string&, std::optional<int64_t>,
                  const char*, const char*, const char*, int, bool) override {
        return 0;
    }
    int DeleteKey(const std::string&) override { return 0; }
    int WriteLog(const std::string&, int64_t, uint32_t, const std::string&) override { return 0; }
    int LoadLangDesc(TLangMessages*) override { return 0; }
    int LoadLangMsgs(int, TLangMessages*) override { return 0; }
    int tmpInsertLangMessage(int, const std::string&) override { return 0; }
    int MiniGameHistoryInsert(const std::string&, int64_t, int64_t, int64_t, const std::string&) override {
        return 0;
    }
    int jReset(const std::string&, std::string&) override { return 0; }
    int jSetToValue(const std::string&, int64_t, std::string&) override { return 0; }
    int jOnOff(const std::string&, int, std::string&) override { return 0; }
    int jGamble(const std::string&, const std::string&, int, int, TOwedPrize&, std::string&) override {
        return 0;
    }
    int jBet(const std::string&, const std::string&, const TJackpotBet&, std::string&) override { return 0; }
    int jTakeBack(const std::string&, const std::string&, int) override { return 0; }
    std::optional<TJackpotEntry> jGetEntry(const std::string&, const std::string&) override { return {}; }
    std::optional<TJackpotGame> jGetGame(const std::string&, int) override { return {}; }
    int jGetStatus(const std::string&, int64_t&, std::string&, int64_t&, int64_t&, int64_t&, int64_t&,
                   std::string&) override {
        return 0;
    }
    int jAddToPot(const std::string&, int64_t, int64_t, std::string&) override { return 0; }
    std::optional<TOwedPrize> jGetOwed(const std::string&) override { return TOwedPrize{}; }
    int jSetOwed(const std::string&, TOwedPrize, bool) override { return 0; }

private:
    double Rate(int conversion) {
        return CreditsPerMoney.count(conversion) ? CreditsPerMoney[conversion] : 100;
    }
    int64_t Worth(int conversion, double money) {
        return static_cast<int64_t>(std::floor(money * Rate(conversion) + 0.001));
    }
    // False when this change doesn't happen.
    bool Change() {
        if (Unreachable || groupFailed || conflict) return false;
        changed = true;
        if ((Fault != CONFLICT && Fault != CHANGE_REFUSED) || StepsBeforeFault-- > 0) return true;
        (Fault == CONFLICT ? conflict : groupFailed) = true;
        Fault = NOTHING;
        return false;
    }

    int depth = 0;
    bool groupFailed = false;
    bool conflict = false;
    bool changed = false;
};

class TTrialCounters : public TCounterSystem {
public:
    explicit TTrialCounters(TGameDBSrv& database, std::string address = TRIAL_STATION)
        : database(database), address(std::move(address)) {}

    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    long long GetCounter(int id, std::string*, bool) override {
        int64_t value = -1;
        database.GetCounter(address, id, &value, nullptr);
        return value;
    }
    int GetCounter(int id, long long* value, std::string*, bool force) override {
        *value = GetCounter(id, nullptr, force);
        return 0;
    }
    void ReadTotals() override {}
    int IncrementCounter(int id, long long amount) override {
        return amount == 0 ? 0 : database.IncCounter(address, id, amount);
    }
    int DecrementCounter(int id, long long amount) override {
        return amount == 0 ? 0 : database.DecCounter(address, id, amount, true);
    }
    int ResetCounter(int) override { return 0; }
    int CountBill(int) override { return 0; }
    int IncrementPayINCounters(unsigned long credits) override {
        return IncrementCounter(LIFETIME_COUNTER_IN, credits);
    }
    int IncrementPayOUTCounters(unsigned long credits) override {
        return IncrementCounter(LIFETIME_COUNTER_OUT, credits);
    }
    int IncrementBetsCounters(unsigned long credits) override {
        return IncrementCounter(LIFETIME_COUNTER_BET, credits);
    }
    int IncrementWinsCounters(unsigned long credits) override {
        return IncrementCounter(LIFETIME_COUNTER_WIN, credits);
    }
    int DecrementPayINCounters(unsigned long credits) override {
        return DecrementCounter(LIFETIME_COUNTER_IN, credits);
    }
    int DecrementPayOUTCounters(unsigned long credits) override {
        return DecrementCounter(LIFETIME_COUNTER_OUT, credits);
    }
    int DecrementBetsCounters(unsigned long credits) override {
        return DecrementCounter(LIFETIME_COUNTER_BET, credits);
    }
    int DecrementWinsCounters(unsigned long credits) override {
        return DecrementCounter(LIFETIME_COUNTER_WIN, credits);
    }
    int MechanicalCountersPoll(int, long long, bool) override { return 0; }
    void OnDbTransactionCommit() override {}
    void OnDbTransactionRollback() override {}

private:
    TGameDBSrv& database;
    const std::string address;
};

class TTrialMoneyAcceptor : public IdleMoneyAcceptor {
public:
    bool HopperPays = false;
    bool IsHopperCommunicationOK(int hopper) override { return HopperPays && hopper == 1; }
    int CoinCents = 100;
    int GetHoperCoinsValueInCents(int device) override { return device == 1 ? CoinCents : 0; }
    TPayoutInDoubt Doubt;
    TPayoutInDoubt PayoutInDoubt() override { return Doubt; }
    bool IsPayoutUnsettled() override { return Doubt.Cents != 0 || Doubt.IsOrdered; }
};

class TTrialCabinet : public IdleSystemDevices {
public:
    int OpenDoors = 0;
    bool CountersReady = true;
    int GetDoorStatus(bool) override { return OpenDoors; }
    bool isMechanicalCountersStatusReady() override { return CountersReady; }
};

class TTrialMaster : public TMasterLink {
public:
    struct TState {
        int Phase = 22;
        bool IsCreditTold = false;
        std::vector<std::string> Messages;
        std::vector<std::string> Scripts;
    };
    explicit TTrialMaster(TState& state) : state(state) {}
    int GamePhase() override { return state.Phase; }
    void SetBetFlag() override {}
    void SetCreditOnTableFlag() override { state.IsCreditTold = true; }
    void SetStakeWaits(bool) override {}
    void SendSMSInfo(const std::string& text) override { state.Messages.push_back(text); }
    void RunScriptDetached(const std::string& script) override { state.Scripts.push_back(script); }

private:
    TState& state;
};

class TTrialApplication : public brix2::TApplication {
public:
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }

protected:
    int OnRequestValue(const std::string&, const std::string&, std::string&, std::string&,
                       std::string&) override {
        return 0;
    }
};

class TrialGame {
public:
    explicit TrialGame(std::map<std::string, int64_t> parameters = {}, bool doubleZero = false) {
        application.Muted = true;
        application.SetParam("ClientIP", TRIAL_STATION);
        application.SetParam("RouletteIP", TRIAL_WHEEL);
        application.SetParam("PlaystationName", "Playboard_7");
        application.SetParam("BILL_CURRENCY", "EUR");
        application.SetParam("IS_DOUBLE_ZERO", doubleZero ? 1 : 0);
        application.SetParam("ALLOW_PAYOUT_WHILE_ERROR", 1);
        Database.Parameters = {{"BILL_CREDIT_TO_CURRENCY", 100}};
        for (const auto& [name, value] : parameters) {
            Database.Parameters[name] = value;
            application.SetParam(name, value);
        }
        Database.Init(&application, "GameDBSrv1", nullptr);
        Counters.Init(&application, "CounterSystem1", nullptr);
        Money.Init(&application, "MoneyAcceptor1", nullptr);
        Cabinet.Init(&application, "SystemDevices1", nullptr);
        texts.Init(&application, "LangMessages1", nullptr);
        Client.Init(&application, "GameClient1", nullptr);
        Bets.Init(&application, "Bets1", brix2::LOAD_NOW);
        Client.Load(nullptr);
        RunActions();
    }

    // Watched actions are counted by name, with the data of the last one.
    void Watch(const std::string& action) {
        application.AddActionListener(action, this, &TrialGame::OnAction);
    }
    void RunActions() { application.ProcessActions(); }
    int Raised(const std::string& action) {
        RunActions();
        return raised[action];
    }
    intptr_t DataOf(const std::string& action) {
        RunActions();
        return data[action];
    }

    void GiveCredits(int playable, int cashable) {
        Database.Now.Counters[{TRIAL_STATION, 10}] = playable;
        Database.Now.Counters[{TRIAL_STATION, 11}] = cashable;
        Client._getClientCredit();
    }
    void OpenBets(int game) {
        Client.PrepareForBets();
        Client.RegisterClient(game);
        Client.AllowBets();
    }
    // The station as it comes up after a power cut: only the database remembers.
    static std::unique_ptr<TrialGame> AfterPowerCut(const TTrialDatabase::TContents& contents,
                                                    bool doubleZero = false) {
        auto station = std::make_unique<TrialGame>(std::map<std::string, int64_t>{}, doubleZero);
        station->Database.Now = contents;
        station->Client.Unload();
        station->Client.Load(nullptr);
        station->Client._getClientCredit();
        return station;
    }

private:
    void OnAction(const std::string& name, intptr_t value, intptr_t) {
        ++raised[name];
        data[name] = value;
    }

    TTrialApplication application;
    std::map<std::string, int> raised;
    std::map<std::string, intptr_t> data;

public:
    TTrialMaster::TState Master;
    TTrialDatabase Database;
    TTrialCounters Counters{Database};
    TTrialMoneyAcceptor Money;
    TTrialCabinet Cabinet;
    TBetsObject Bets;
    TGameClientObject Client{std::make_unique<TTrialMaster>(Master)};

private:
    TLangMessages texts;
};
