#pragma once

#include <memory>
#include <string>

#include "framework/application.h"
#include "station/data/game_db_srv_object.h"
#include "tests/database/trial_wheel.h"

constexpr const char* WHEEL = "192.168.0.0";
constexpr int CASHABLE = 11;
constexpr int RESTRICTED = 10;
constexpr int CASHABLE_MONEY = 1002;  // its row turns 1.00 into 100 credits

// As much of a station as its data services need: the application with its parameters, and "GameDBSrv1".
class TrialStation : public brix2::TApplication {
public:
    TrialStation(const platform::DatabaseAddress& database, int number)
        : Address("192.168.0." + std::to_string(number)) {
        SetParam("ClientIP", Address);
        SetParam("RouletteIP", std::string(WHEEL));
        SetParam("PLAYSTATION_NUMBER", number);
        SetParam("BILL_CURRENCY", std::string("EUR"));
        SetParam("DBServer", database.Server);
        SetParam("DBPath", database.Path);
        SetParam("DBUser", database.User);
        SetParam("DBPass", database.Password);
        Db = new TGameDBSrvObject;
        LoadResult = Db->Init(this, "GameDBSrv1", brix2::LOAD_NOW);
    }
    ~TrialStation() override {
        while (!Modules().empty()) Modules().back()->Destroy();
    }

    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }

    int64_t Credits(int account = CASHABLE) {
        int64_t credits = 0;
        Db->GetCounter(Address, account, &credits, nullptr);
        return credits;
    }

    const std::string Address;
    TGameDBSrvObject* Db;
    int LoadResult;
};
