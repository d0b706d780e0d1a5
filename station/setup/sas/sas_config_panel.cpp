#include "station/setup/sas/sas_config_panel.h"

#include "framework/application.h"
#include "station/data/db_param.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/data/overlays/console.h"
#include "station/devices/money_acceptor.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/sas/sas_module.h"

using brix2::pApp;

namespace {

constexpr int SAS_SYSTEM = 0x201000;
constexpr char EXPIRATION[] = "TICKET_EXPIRATION";
constexpr char HOST_EXPIRATION[] = "EXPIRATION_7B";
constexpr const char* TICKET_HEAD[] = {"TICKET_LOCATION", "TICKET_ADDRESS_1", "TICKET_ADDRESS_2"};
constexpr char CHECK_PRINTER[] = "Is printer connected? Is paper loaded?";
constexpr char TICKET_TO_COME[] = "Another ticket has to come out first";
constexpr char HANDPAY_TO_COME[] = "A ticket has to be paid by hand first";

// Those before PRINTER hold only while SAS is on.
enum : TConditions {
    SAS = 1,
    AFT = 2,
    REDEMPTION = 4,
    VALIDATION = 8,
    VALIDATION_NOT_OFF = 16,
    ENHANCED = 32,
    PRINTER = 64,
    OWN_EXPIRATION = 128,
};

TSelectorRow Switch(const char* name, const std::string& caption, int x, int y, TConditions shownIf) {
    return {name, WHEEL_WIDE, caption, x, y, 200, AS_TEXT, NoYes(), shownIf};
}

// Null when the printer tells nothing new.
const char* PrinterState(TMoneyAcceptor& money) {
    if (money.IsTicketPrinterReady())
        return money.IsTicketLow() ? "Printer warning: Ticket LOW" : "Printer Ready";
    if (money.IsTicketHeadUp()) return "Printer error: Head is UP";
    if (money.IsTicketChasisOpen()) return "Printer error: Chasis is OPEN";
    if (money.IsTicketPaperLoaded()) return money.IsTicketPaperJam() ? "Printer error: Paper JAM!" : nullptr;
    return money.IsTicketLow() ? "Printer error: Paper OUT" : "Printer error: Paper not loaded";
}

void SwitchConsole(bool show, const char* command) {
    auto* console = pApp->FindModule<TConsole>("GUIConsole1");
    if (!console) return;
    show ? console->Show() : console->Hide();
    if (command) console->ExecuteCommand(command);
}

// Together, and for the running station only when it would also be so after a restart.
bool StoreNow(std::initializer_list<const char*> names, const char* value) {
    TGameDBSrv& database = *TPanelBase::pDBSrv;
    const std::string user = "Playboard " + pApp->GetParam("PLAYSTATION_NUMBER")->AsString();
    const auto storeAll = [&] {
        for (const char* name : names)
            if (database._SetParam(StationAddress(), user, name, std::nullopt, value, nullptr, nullptr,
                                   DEFAULT_LANGUAGE, true) < 0)
                return -1;
        return 0;
    };
    if (database.InTransaction(storeAll) < 0) return false;
    for (const char* name : names) pApp->SetParam(name, value);
    return true;
}

long CachedNumber(const char* name) {
    const brix2::TAppParam* param = pApp->CachedParam(name);
    return param ? param->AsInteger() : 0;
}

// What the panel shows by itself is no change, and what the operator has changed stays.
void Follow(TDBParam& param, const std::string& value) {
    if (!param.Modified() && param.NewStrValue != value) param.ShowAsStored(value);
}

}  // namespace

TSASConfigPanel::TSASConfigPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, true) {
    SetCaption(LanguageText(929, "SAS Configuration utility"));
    // clang-format off
    AddSelectors({
        {"ONLINE_SYSTEM_TYPE", WHEEL_WIDE, LanguageText(1503, "SAS Enabled"), 30, 100, 200, AS_NUMBER,
         {{"NO", 0}, {"YES", SAS_SYSTEM}}},
        {"ONLINE_SYSTEM_ADDRESS", STATION, "SAS Net Address", 30, 130, 200, AS_NUMBER, Numbered(Steps(1, 127)), SAS},
    });
    AddFields({
        {"AFT_ASSET_NUMBER", STATION, "Asset Number",                     183, 163, 194, AS_TEXT, SAS},
        {"SERIAL_NUMBER",    STATION, LanguageText(799, "Serial number"), 183, 193, 194, AS_TEXT, SAS},
    });
    AddSelectors({
        Switch("AFT_SUPPORTED",             LanguageText(1504, "AFT Enabled"),               30, 234, SAS),
        Switch("AFT_INHOUSE_ENABLED",       LanguageText(1505, "AFT InHouseEnabled"),        30, 264, AFT),
        Switch("AFT_BONUS_ENABLED",         LanguageText(1506, "AFT BonusEnabled"),          30, 294, AFT),
        Switch("AFT_RESTRICTED_ENABLED",    LanguageText(1507, "AFT Enable Restricted"),     30, 324, AFT),
        Switch("AFT_NONRESTRICTED_ENABLED", LanguageText(1538, "AFT Enable Non-Restricted"), 30, 354, AFT),
    });
    AddFields({
        {"AFT_IN_LIMIT",    WHEEL_WIDE, LanguageText(1510, "AFTPayin Limit[$]"),  183, 387, 194, AS_TEXT, AFT},
        {"AFT_MAX_PAY_OUT", WHEEL_WIDE, LanguageText(1511, "AFTPayout Limit[$]"), 183, 417, 194, AS_TEXT, AFT},
    });
    AddSelectors({
        {"LOCK_IF_ONLINE_COMMUNICATION_ERROR", WHEEL_WIDE, "Lock On Link Down", 30, 452, 200, AS_NUMBER, NoYes(), SAS},
        {"SAS_CASHOUT_PRIORITY", WHEEL_WIDE, "Cashout priority", 30, 490, 200, AS_TEXT,
         {{"AFT", "AFT", 0}, {"TICKET", "TICKET", 1}}, AFT | VALIDATION},

        Switch("TICKET_REDEMPTION", "Ticket Redemption", 440, 100, SAS),
        Switch("TICKET_VALIDATION", "Ticket Validation", 440, 130, SAS),
        {"TICKET_VALIDATION_TYPE", WHEEL_WIDE, "Ticket Validation Type", 440, 160, 200, AS_TEXT,
         {{"ENHANCED", "ENHANCED", 0}, {"SYSTEM", "SYSTEM", 1}}, VALIDATION},
        Switch("TICKET_PROMO_REDEMPTION", "Promo Redemption", 440, 190, REDEMPTION),
        Switch("TICKET_PROMO_PRINT", "Promo Validation", 440, 220, VALIDATION),
        {EXPIRATION, WHEEL_WIDE, "Ticket Expiration", 440, 250, 200, AS_TEXT,
         TChoices{{"1 day", 1}} + Numbered({5, 10, 15, 20, 30, 60, 120, 150, 180}, "", " days"),
         VALIDATION, OWN_EXPIRATION},
        Switch("TICKET_PRINT_HANDPAY_RECEIPT", "Print Handpay Receipt", 440, 280, VALIDATION | ENHANCED),
    });
    AddFields({
        {TICKET_HEAD[0],     WHEEL_WIDE, "Ticket Title",                593, 320, 194, AS_TEXT, VALIDATION_NOT_OFF},
        {TICKET_HEAD[1],     WHEEL_WIDE, "Ticket Address 1",            593, 350, 194, AS_TEXT, VALIDATION_NOT_OFF},
        {TICKET_HEAD[2],     WHEEL_WIDE, "Ticket Address 2",            593, 380, 194, AS_TEXT, VALIDATION_NOT_OFF},
        {"TICKET_IN_LIMIT",  WHEEL_WIDE, "Ticket Payin Limit[credits]", 593, 410, 194, AS_TEXT, VALIDATION_NOT_OFF},
        {"TICKET_OUT_LIMIT", WHEEL_WIDE, "Ticket Payout Limit[$]",      593, 440, 194, AS_TEXT, VALIDATION_NOT_OFF},
    });
    AddSelectors({Switch("TICKET_UPDATE_TEMPLATES", "Update printer templates", 440, 470, VALIDATION_NOT_OFF)});

    const struct { TMenuButton button; TConditions shownIf; } buttons[] = {
        {{"btn20", 0, "Show Con",   "[ 20 ]",  12, 540}, ALWAYS},
        {{"btn21", 0, "Hide Con",   "[ 21 ]",  92, 540}, ALWAYS},
        {{"btn22", 0, "rxtx ON",    "[ 22 ]", 252, 540}, ALWAYS},
        {{"btn23", 0, "rxtx OFF",   "[ 23 ]", 332, 540}, ALWAYS},
        {{"btn24", 0, "PrintTEST",  "[ 24 ]", 412, 540}, PRINTER},
        {{"btn25", 0, "Print Last", "[ 25 ]", 492, 540}, PRINTER},
        {{"btn26", 0, "ClearQueue", "[ 26 ]", 572, 540}, VALIDATION},
    };
    // clang-format on
    for (const auto& [button, shownIf] : buttons) Governed(AddSmallButton(*this, button), shownIf);
    Governed(AddBigButton(*this, {"btn27", 0, "Refresh TITO Enh.", "Validation [ 27 ]", 672, 540}),
             VALIDATION | ENHANCED);
    pPrinterStatusLabel = Governed(AddText(*this, "Printer ready.", {412, 520, 240, 20}), PRINTER);
    pSASStatusLabel = Governed(AddText(*this, "SAS Disabled", {180, 73, 200, 20}), SAS);
    pFocusWidget = &Selector("ONLINE_SYSTEM_TYPE");
}

// From here on the frames find these in the cache, and don't ask for those that have no row.
int TSASConfigPanel::OnShow() {
    for (const char* name : TICKET_HEAD) pApp->GetParam(name);
    for (const char* name : {EXPIRATION, HOST_EXPIRATION}) pApp->GetParam(name);
    return 0;
}

TConditions TSASConfigPanel::Conditions() {
    const auto is = [this](const char* name, const char* value) {
        return Selector(name).GetstrValue() == value;
    };
    const TConditions withSAS =
        SAS | If(is("AFT_SUPPORTED", "1"), AFT) | If(is("TICKET_REDEMPTION", "1"), REDEMPTION) |
        If(is("TICKET_VALIDATION", "1"), VALIDATION) | If(!is("TICKET_VALIDATION", "0"), VALIDATION_NOT_OFF) |
        If(is("TICKET_VALIDATION_TYPE", "ENHANCED"), ENHANCED);
    return If(!is("ONLINE_SYSTEM_TYPE", "0"), withSAS) |
           If(pMoneyAcceptor->IsTicketPrinterConnected(), PRINTER) |
           If(!hasHostSetExpiration, OWN_EXPIRATION);
}

void TSASConfigPanel::UpdateRows() {
    if (!pSAS) pSAS = pApp->FindModule<TSASModuleIF>("SAS1");
    const char* channel = nullptr;
    if (pSAS) pSAS->ChannelStateGet(&channel);
    if (channel) pSASStatusLabel->setCaption(channel);
    if (const char* printer = PrinterState(*pMoneyAcceptor)) pPrinterStatusLabel->setCaption(printer);
    FollowHost();
}

// The host sets the head of the tickets and their expiration in the parameter store.
void TSASConfigPanel::FollowHost() {
    for (const char* name : TICKET_HEAD)
        if (const brix2::TAppParam* line = pApp->CachedParam(name))
            Follow(Field(name).Param(), line->AsString());

    TParamSlideValue& expiration = Selector(EXPIRATION);
    if (expiration.Param().Modified()) return;
    const long hostDays = CachedNumber(HOST_EXPIRATION);
    hasHostSetExpiration = hasHostSetExpiration || hostDays > 0;
    if (hostDays <= 0 && !pApp->CachedParam(EXPIRATION)) return;
    const long days = hostDays > 0 ? hostDays : CachedNumber(EXPIRATION);
    const std::string value = std::to_string(days);
    if (!expiration.Offers(value)) expiration.AddValue(value + " days", value, days);
    expiration.Param().ShowAsStored(value);
}

std::string TSASConfigPanel::BeforeSaveData(const std::string&) {
    // Without SAS nobody would know of it after the next start.
    if (Selector("ONLINE_SYSTEM_TYPE").GetstrValue() == "0" && pSAS && pSAS->IsTicketToCome())
        return TICKET_TO_COME;
    changedNames.clear();
    for (const auto& param : Params)
        if (param->Modified()) changedNames.insert(param->Name);
    return "";
}

// What the host has set is stored as this station's own, and would hide the operator's value for good.
int TSASConfigPanel::AfterSaveData(const std::string&) {
    for (const auto& param : Params) {
        if (param->Address != WheelAddress() || changedNames.count(param->Name) == 0) continue;
        if (TDBParam(param->Name, DBPilot).Delete(StationAddress()) != 0) return -1;
    }
    return 0;
}

std::string TSASConfigPanel::AfterCommitData() {
    for (const std::string& name : changedNames) pApp->GetParam(name, true);
    return "";
}

void TSASConfigPanel::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId == "btn20") return SwitchConsole(true, nullptr);
    if (eventId == "btn21") return SwitchConsole(false, nullptr);
    if (eventId == "btn22") return SwitchConsole(true, "sas rxtx 1");
    if (eventId == "btn23") return SwitchConsole(false, "sas rxtx 0");
    if (eventId == "btn24") return PrintTestTicket();
    if (eventId == "btn25") return PrintLastTicket();
    if (eventId == "btn26") {
        // It would take the money that its player has for it.
        const bool hasPrinter = pMoneyAcceptor->IsTicketPrinterConnected();
        if (pSAS && (hasPrinter ? pSAS->IsTicketToCome() : pSAS->IsHandpayToCome()))
            return ShowMessage("Print QUEUE", "ERROR!!!", hasPrinter ? TICKET_TO_COME : HANDPAY_TO_COME,
                               5000);
        if (!StoreNow({"TICKET_REC_TO_PRINT", "TICKETS_TO_PRINT"}, "")) return ShowDatabaseError();
        return ShowMessage("", "Print QUEUE cleared.", "", 3000);
    }
    if (eventId == "btn27") {
        if (!StoreNow({"VALIDATION_CONF_SET"}, "0")) return ShowDatabaseError();
        return ShowMessage(" - CONFIRMATION - ", "TITO Enhanced validation parameters were cleared.",
                           "New parameters will be fetched automaticaly from host.", 5000);
    }
    TSetupBase::action(eventId, widget);
}

void TSASConfigPanel::PrintTestTicket() {
    // The printer would no longer know whether it has begun that one.
    if (pSAS && pSAS->IsTicketToCome())
        return ShowMessage("Printing TEST ticket", "ERROR!!!", TICKET_TO_COME, 7000);
    TTicketTexts ticket;
    ticket.ValidationNumber = ticket.BarCode = "010123456789098769";
    ticket.Title = "DEMO TICKET";
    ticket.Address1 = "Ticket Address 1";
    ticket.Address2 = "Ticket Address 2";
    ticket.Kind = "VOID  DEMO  VOID";
    ticket.Amount = "VOID 00000 EUR";
    ticket.Date = LocalTime("%F");
    ticket.Time = LocalTime("%R");
    ticket.TicketNumber = "Test ticket";
    ticket.Expiration = "15 days";
    ticket.Machine = "Gamble or die.";
    ticket.ExpirationLabel = "Ticket void after";
    ticket.ValidationLabel = "VALIDATION";
    ticket.IsTest = true;
    if (!pMoneyAcceptor->PrintTicket(ticket))
        return ShowMessage("Printing TEST ticket", "ERROR!!!", CHECK_PRINTER, 7000);
    ShowMessage("Printing TEST ticket", ticket.ValidationNumber, "TAKE TICKET", 8000);
}

void TSASConfigPanel::PrintLastTicket() {
    const int result = pMoneyAcceptor->PrintLastTicket();
    if (result == 0) return ShowMessage("Printing LAST ticket", "", "OK", 6000);
    const char* const reason = result == -1   ? "Is driver running?"
                               : result == -2 ? CHECK_PRINTER
                               : result == -3 ? "There is no last ticket to print"
                               : result == -4 ? TICKET_TO_COME
                                              : "";
    ShowMessage("Printing LAST ticket", "ERROR!!!", reason, 5000);
}
