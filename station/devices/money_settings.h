#pragma once

#include <array>
#include <string>

#include "station/data/money_channels.h"
#include "station/devices/bills/id003_validator.h"
#include "station/devices/coins/coin_protocol.h"
#include "station/devices/printers/ticket_printer.h"

class TGameDBSrv;

// The money devices of a station, as the database has them. Only what its devices need is read and created.
struct TMoneySettings {
    struct TPayerKind {
        int ValueCents = 0;  // 0: it pays nothing
        int MCID = 0;        // 0: what it pays can't be booked
    };

    int TicketType = 0;
    TPrinterSetup Printer;

    int BillAccType = 0;
    std::string BillAccPort;
    ebadrv::TInitData Id003;
    std::array<int, BILL_CHANNELS> BillValue{};  // in whole currency units
    int EscrowConfirmSec = 0;                    // how long a bill waits for the player's key; 0: not at all

    int CoinSysType = 0;
    std::string CoinSysPort;
    coinsdrv::TCoinsConfig Board;
    std::array<int, COIN_CHANNELS> CoinValueCents{};
    std::array<TPayerKind, 3> Payers;  // hopper 1, hopper 2, recycler
    int RecycledCents = 0;             // of each bill that lies in the recycler; 0: they may differ
    bool HoperEmptyDoHandpay = false;
};

constexpr char RECYCLED_CENTS[] = "BILLS_RECYCLED_CENTS";

TMoneySettings ReadMoneySettings(TGameDBSrv& database);
