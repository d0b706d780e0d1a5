#include "station/devices/money_settings.h"

#include "framework/application.h"
#include "station/data/addresses.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/bills/validator_kinds.h"
#include "station/game/wheel_setting.h"

using brix2::pApp;

namespace {

constexpr int DEFAULT_WAYS[] = {255, 100, 0, 0, 0};
constexpr int DEFAULT_COINS[COIN_CHANNELS] = {0, 0, 20, 0, 100, 200, 0, 0};

constexpr struct {
    int DefaultWay;
    const char* WayDescription;
} HOPPERS[] = {
    {2, "Stevilka poti(1-5, 0-disable) iz selektorja ki vodi v hoper 1."},
    {100, "Stevilka poti(1-5) iz selektorja ki vodi v hoper 2. 100-izklop."},
};

// The text of a parameter as a number.
int Stored(const std::string& name, int standard, const std::string& caption,
           const std::string& description) {
    return WheelSetting(name, std::to_string(standard), caption, description);
}

// The number of a parameter.
int Number(TGameDBSrv& database, const std::string& name, int standard, const std::string& caption,
           const std::string& description, int language) {
    int64_t value = standard;
    database.ReadOrAddParamPS(StationAddress(), name, &value, nullptr, standard, "", caption.c_str(),
                              description.c_str(), language);
    return static_cast<int>(value);
}

void ReadBillValues(TGameDBSrv& database, TMoneySettings& settings, int channels, const char* advice) {
    for (int i = 0; i < channels; ++i) {
        const std::string n = std::to_string(i + 1);
        settings.BillValue[i] = Number(
            database, "BILL_" + n + "_VALUE", 0, "Bill" + n + "Value",
            "Money value for bill programmed in bill acceptor channel " + n + advice, DEFAULT_LANGUAGE);
    }
}

void ReadEightBillValues(TGameDBSrv& database, TMoneySettings& settings) {
    ReadBillValues(database, settings, 8, ". Apply value to both, string and integer!!");
}

ebadrv::TInitData ReadId003(TGameDBSrv& database) {
    ebadrv::TInitData id003;
    id003.BarcodeLength =
        static_cast<uint8_t>(Stored("BILL_TICKET_BARCODE_LENGTH", 18, "Ticket Barcode Length",
                                    "Kaksne barcode sprejemamo v billacceptorju."));
    id003.AcceptTickets = Stored("BILL_ACCEPT_TICKETS", 1, "Accept Tickets on BILL",
                                 "Ali naj bill acceptor sprejema ticket-e.") != 0 ||
                          Stored("TITO_ENABLE", 0, "Enable TITO",
                                 "Ali omogočimo TITO. Potrebujemo tudi ONLINE_SYSTEM_TYPE=SAS") != 0;
    id003.AcceptBanknotes = Stored("BILL_ACCEPT_BANKNOTES", 1, "Accept Banknotes on BILL",
                                   "Ali naj bill acceptor sprejema bankovce. Globalna nastavitev, za "
                                   "posamezne kanale glej BILL_1_VALUE") != 0;
    id003.BillMask = static_cast<uint8_t>(
        Number(database, "BILL_DENOMI_MASK", 255, "Maska za sprejem",
               "Katere bankovce sprejemamo. upošteva prvih 8 bitov. Vsak bit za posamezen bankovec.",
               PARAMETER_LANGUAGE));
    id003.SecurityMask = static_cast<uint8_t>(Number(
        database, "BILL_SECURITY_MASK", 240, "Maska za varnost",
        "Kateri bankovci imajo vklopljen HIGH Security. Privih 8 bitov, vsak bit za posamezen bankovec.",
        PARAMETER_LANGUAGE));
    id003.OldGamesDir = pApp->GetParam("OldGamesDir")->AsString();
    return id003;
}

void ReadBoardsBills(TGameDBSrv& database, TMoneySettings& settings) {
    coinsdrv::TCoinsConfig& board = settings.Board;
    ReadEightBillValues(database, settings);
    for (size_t i = 0; i < board.BillEnable.size(); ++i) board.BillEnable[i] = settings.BillValue[i] > 0;

    const int recycled = board.BillRecycleChannel = static_cast<uint16_t>(
        Stored("BILL_RECYCLE_CHANNEL", 0, "BillRecycleChannel",
               "Stevilka kanala(0-16) - izbor kateri bankovec gre v recycler. 0-noben, 1-16 izbira."));
    if (BillMCID(recycled) != NO_MCID)
        settings.Payers[PAYER_RECYCLER - 1] = {settings.BillValue[recycled - 1] * 100, BillMCID(recycled)};
    settings.RecycledCents =
        Number(database, RECYCLED_CENTS, settings.Payers[PAYER_RECYCLER - 1].ValueCents, "Recycled bills",
               "Cents of each bill in the recycler, 0 for different ones. Written by the station.",
               DEFAULT_LANGUAGE);
    // Each bill waits until the station has made its record, else a power cut could swallow it unnoticed.
    board.BillEscrow = true;
    board.MayStackUnasked =
        settings.EscrowConfirmSec == 0 &&
        Stored("BILL_CCTALK_ALLOW_FAST_ACCEPTANCE", 1, "Bill on ccTalk, allow fast acceptance",
               "Does a bill give credit that the ccTalk acceptor has stacked without holding it in escrow "
               "first? 1 true, 0 false. Use STR value.") != 0;
}

void ReadBoardsCoins(TMoneySettings& settings) {
    coinsdrv::TCoinsConfig& board = settings.Board;
    for (size_t i = 0; i < board.CoinWay.size(); ++i) {
        const std::string n = std::to_string(i + 1);
        board.CoinWay[i] = static_cast<uint8_t>(
            Stored("COIN_WAY_" + n, DEFAULT_WAYS[i], "Selector way " + n + " coin",
                   "Kateri kovanci gredo na pot " + n +
                       ". Vrednost 255 pomeni vsi ostali kovanci, vrednost 0 pot izkljucena."));
    }
    for (int i = 0; i < COIN_CHANNELS; ++i) {
        const std::string n = std::to_string(i + 1);
        settings.CoinValueCents[i] =
            Stored("COIN_" + n + "_VALUE", DEFAULT_COINS[i], "Coin " + n + " value",
                   "Vrednost kovanca na kanalu " + n +
                       ". To je samo konfiguracijski parameter, prava zadeva je v MONETARY_CONVERSION.");
        board.CoinEnable[i] = settings.CoinValueCents[i] != 0;
    }
}

// A hopper pays the coin that the sorter sends its way.
void ReadHopper(TMoneySettings& settings, size_t index) {
    coinsdrv::TCoinsConfig& board = settings.Board;
    const std::string n = std::to_string(index + 1);
    board.HoperCapacity[index] = static_cast<uint16_t>(
        Stored("HOPER_" + n + "_CAPACITY", 1000, "Hoper" + n + "Capacity",
               "Koliko je kapaciteta hoperja " + n +
                   ". Ko stevilo kovancev doseže to vrednost se tej kovanci sortirajo v stenjak."));
    const size_t way = board.HoperWay[index] =
        static_cast<uint8_t>(Stored("HOPER_" + n + "_WAY", HOPPERS[index].DefaultWay, "Hoper" + n + "Way",
                                    HOPPERS[index].WayDescription));

    const int sorted = way >= 1 && way <= board.CoinWay.size() ? board.CoinWay[way - 1] : 0;
    for (size_t i = 0; i < std::size(coinsdrv::SORTED_CENTS); ++i) {
        if (coinsdrv::SORTED_CENTS[i] == sorted)
            settings.Payers[index] = {settings.CoinValueCents[i], CoinMCID(static_cast<int>(i) + 1)};
    }
}

}  // namespace

TMoneySettings ReadMoneySettings(TGameDBSrv& database) {
    const auto type = [&](const char* name) {
        return static_cast<int>(database.GetParamIntForIP(StationAddress(), name));
    };
    const auto port = [&](const char* name) { return database.GetParamStrForIP(StationAddress(), name); };
    TMoneySettings settings;

    settings.TicketType = type("TICKET_TYPE");
    settings.Printer.Port = port("TICKET_PORT");
    settings.Printer.Baud =
        Stored("TICKET_BAUDRATE", 0, "Ticket Baudrate",
               "Serial port speed for ticket printer. If 0 will use ticket printer driver default value.");
    settings.Printer.UpdateTemplates =
        Stored("TICKET_UPDATE_TEMPLATES", 0, "Ticket update templates",
               "Let printer driver to update printer templates do default values. Use only if sure!") != 0;

    settings.BillAccType = type("BILL_ACC_TYPE");
    settings.BillAccPort = port("BILL_ACC_PORT");
    if (HasAllBits(settings.BillAccType, DEVICE_ID003)) {
        settings.Id003 = ReadId003(database);
        ReadBillValues(database, settings, BILL_CHANNELS, "");
    } else if (FindValidatorKind(settings.BillAccType)) {
        ReadEightBillValues(database, settings);
    }
    settings.EscrowConfirmSec =
        Stored("WAIT_BILL_ESCROW_CONFIRMATION_SEC", 0, "Bill Escrow Confirmation",
               "Ali naj pred vplacilom bankovca cakamo interakcijo igralca, vrednost v sekundah, 0-izklop");

    settings.CoinSysType = type("COIN_SYS_TYPE");
    settings.CoinSysPort = port("COIN_SYS_PORT");
    if (HasAllBits(settings.CoinSysType, DEVICE_COIN_BOARD)) {
        ReadBoardsBills(database, settings);
        ReadBoardsCoins(settings);
        for (const size_t hopper : {0, 1}) ReadHopper(settings, hopper);
    }
    settings.HoperEmptyDoHandpay =
        settings.CoinSysType != 0 && Stored("HOPER_EMPTY_DO_HANDPAY", 0, "HoperEmptyDoHandpay",
                                            "Pove ali naj aplikacija zahteva handpay ce je kateri izmed "
                                            "hoper-jev prazen oz. naj caka na refil. 0-refil,1-handpay") != 0;
    return settings;
}
