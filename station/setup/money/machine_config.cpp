#include "station/setup/money/machine_config.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/db_param.h"
#include "station/data/lang_messages.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/money_worth.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/menus/menu_parts.h"
#include "station/setup/money/coins_config.h"
#include "station/setup/money/monetary_conversion.h"

using brix2::pApp;

namespace {

constexpr int LANGUAGE_IDS = 50;
constexpr char INHIBITED[] = "Inhibit";
constexpr char STACKER_FULL[] = "STACKER FULL";
constexpr char RECYCLE_CHANNEL[] = "BILL_RECYCLE_CHANNEL";

enum : TConditions {
    PAYMENTS = 1,
    BILLS = 2,
    COINS = 4,
    BILL_DEVICE = 8,
    RECYCLER = 16,
    STORE_CAN_BE_EMPTIED = 32,
    REFILLING = 64,
};

TChoices Languages() {
    TChoices languages;
    for (int id = 0; id < LANGUAGE_IDS; ++id) {
        const TLangDescriptor* language = TPanelBase::pLangMessages->GetDescriptor(id);
        if (!language) continue;
        std::string shortName = language->Caption;
        while (CharacterCount(shortName) > 3)
            shortName = WholeCharacters(shortName.substr(0, shortName.size() - 1));
        languages.emplace_back(shortName, id);
    }
    return languages;
}

// clang-format off
std::vector<TSelectorRow> PaymentRows(const std::string& currency) {
    const std::string credits = " " + LanguageText(1011, "Credits");
    const TChoices noLimit = {{"NO_LIMIT", 0}};
    const TNumbers usual = TNumbers{100, 250} + Steps(500, 5000, 500) + TNumbers{7000, 10000} + Steps(25000, 100000, 25000);
    const TChoices alarms = TChoices{{"OFF", 0}} + Grouped(usual + TNumbers{500000}, credits);
    const TNumbers payins = Steps(100, 500, 50) + Steps(600, 1000, 100) + Steps(1250, 2000, 250) +
                            TNumbers{2500, 5000, 7000, 10000, 15000, 20000, 25000, 50000, 70000, 100000, 200000,
                                     500000, 700000, 1000000, 2000000, 5000000, 7000000, 10000000};
    const TNumbers balances = TNumbers{10, 50} + usual + Steps(250000, 1000000, 250000) + TNumbers{2500000, 5000000};
    const auto row = [](const char* name, int textId, const char* caption, int y, EStoredAs storedAs, const TChoices& choices) {
        return TSelectorRow{name, WHEEL_WIDE, LanguageText(textId, caption), 0, y, 250, storedAs, choices, PAYMENTS};
    };
    return {
        row("ALLOW_PAYIN_BY_ATTENDANT", 1517, "Attendant Pay in", 100, AS_NUMBER, NoYes()),
        row("ATTENDANT_MAX_PAYIN",       795, "Key Payin Max",    138, AS_NUMBER, noLimit + Grouped(payins, " " + currency)),
        row("ALLOW_PARTIAL_PAYOUT",     1518, "Partial Pay out",  176, AS_NUMBER, NoYes()),
        row("MAX_CREDITS",              1525, "Credits Limit",    214, AS_NUMBER, noLimit + Grouped(balances, credits)),
        row("PAY_IN_ALARM",              703, "Pay in alarm",     252, AS_TEXT,   alarms),
        row("PAY_OUT_ALARM",             704, "Pay out alarm",    290, AS_TEXT,   alarms),
    };
}

std::vector<TSelectorRow> LanguageRows() {
    return {
        {"DEF_LANGUAGE", WHEEL_WIDE, LanguageText(751, "Text lang"), 0, 404, 250, AS_NUMBER, Languages()},
        {"AUDIO_LANG", MASTER_COMPUTER, LanguageText(752, "Speech lang"), 0, 442, 250, AS_NUMBER, Languages()},
        {"PLAYBACK_VOICE_VERSION_INDEX", MASTER_COMPUTER, LanguageText(792, "Speech version"), 0, 480, 250, AS_NUMBER,
         {{"CIRC", -2}, {"RAND", -1}, {"1", 0}, {"2", 1}, {"3", 2}, {"4", 3}, {"5", 4}}},
        {"CLIENT_DEFINE_AUDIO", WHEEL_WIDE, LanguageText(753, "Lang by player"), 0, 518, 250, AS_NUMBER,
         {{LanguageText(754, "NO"), 0}, {LanguageText(755, "YES"), 1}}},
        {"PLAYBACK_VOLUME", MASTER_COMPUTER, LanguageText(756, "Audio volume"), 0, 556, 250, AS_NUMBER,
         TChoices{{"MUTE", 0}} + Numbered(Steps(10, 100, 10))},
    };
}
// clang-format on

std::vector<TSelectorRow> BillRows(const std::string& currency) {
    const TChoices bills = TChoices{{"REJECT", 0}} +
                           Grouped({1,     2,      5,      10,     20,      40,      50,      100,
                                    200,   400,    500,    1000,   2000,    5000,    10000,   20000,
                                    50000, 100000, 200000, 500000, 1000000, 2000000, 5000000, 10000000},
                                   " " + currency);
    std::vector<TSelectorRow> rows;
    for (int n = 1; n <= BILL_CHANNELS; ++n)
        rows.push_back({BillValueName(n), WHEEL_WIDE, "Bill Channel " + std::to_string(n), 390,
                        100 + 38 * (n - 1), 250, AS_NUMBER, bills, BILLS});
    rows.push_back({RECYCLE_CHANNEL, WHEEL_WIDE, "Recycle Channel", 390, 442, 250, AS_NUMBER,
                    TChoices{{"NONE", 0}} + Numbered(Steps(1, BILL_CHANNELS), "Channel ")});
    return rows;
}

}  // namespace

TMachineConfig::TMachineConfig(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, false) {
    SetCaption(LanguageText(921, "Roulette setup"));
    Governed(AddHeading("Payment ", 145, 62), PAYMENTS);
    AddSelectors(PaymentRows(Currency));
    AddHeading("Language & Audio ", 145, 366);
    AddSelectors(LanguageRows());
    pFocusWidget = &Selector("DEF_LANGUAGE");
    Governed(AddHeading("Bill Acceptor ", 535, 62), BILLS);
    AddSelectors(BillRows(Currency));
    AddRecycler();
    Governed(AddBigButton(*this, {"btnLock", 685, "Coins Setup", "[ LCK ]", 180, 648}), COINS);
    pCoinsConfig = new TCoinsConfig(this, 0, 0, width, height);
    pApp->AddActionListener(Action::UpdateMCIDConfigurationAfterDenomiChange, this,
                            &TMachineConfig::OnUpdateMCIDConfigurationRequest);
    if (pMoneyAcceptor->isTestMode()) pMoneyAcceptor->setTestMode(false);
}

void TMachineConfig::AddRecycler() {
    const auto line = [this](const char* text, int y, TConditions shownIf) {
        return Governed(AddText(*this, text, {492, y, 316, 20}), shownIf);
    };
    pLblStatus = line("", 473, BILL_DEVICE);
    pLblBillInStore = line("", 493, RECYCLER);
    pLblBillPaid = line("", 513, RECYCLER);
    line("Refill mode enabled!!", 602, REFILLING)->setForegroundColor(WARNING_RED);

    pBtnFillRecycler = Governed(AddRadioButton("btnBigSeries", "Fill Recycler", "grpFillRecyclerLonelyButton",
                                               492, 538, 140, 54, pPanelBigButtons, WHITE),
                                RECYCLER);
    pBtnFillRecycler->caption2 = "[B.Series]";
    pBtnFillRecycler->markOnPress = false;
    Governed(AddBigButton(*this, {"btnPay", 0, "Empty To Stacker", "[ PAY ]", 652, 538}),
             RECYCLER | STORE_CAN_BE_EMPTIED);
}

TConditions TMachineConfig::Conditions() {
    TMoneyAcceptor& money = *pMoneyAcceptor;
    const bool mayServe = KeyHolds(RIGHT_HOPPERS);
    const bool mayOpenCoins = mayServe || KeyHolds(RIGHT_COINS_SETUP) || KeyHolds(RIGHT_HOPPER_EMPTY_ACTION);
    const std::string status = money.getBillAcceptorStatus();
    return If(KeyHolds(RIGHT_PAYMENT_SETUP), PAYMENTS) | If(KeyHolds(RIGHT_BILLS_SETUP), BILLS) |
           If(mayOpenCoins && money.IsCoinConnected(), COINS) |
           If(mayServe && money.IsBillAcceptorConnected(), BILL_DEVICE) |
           If(mayServe && money.IsBillRecyclerCommunicationOK(), RECYCLER) |
           If(status != INHIBITED && status != STACKER_FULL &&
                  money.GetBillRecyclerBillsAvailableToPayout() >= 1,
              STORE_CAN_BE_EMPTIED) |
           If(money.isTestMode(), REFILLING);
}

void TMachineConfig::UpdateRows() {
    TMoneyAcceptor& money = *pMoneyAcceptor;
    const std::string status = money.getBillAcceptorStatus();
    pLblStatus->setCaption(
        (money.IsBillRecyclerCommunicationOK() ? "Bill Recycler status: " : "Bill Acceptor status: ") +
        status);
    pLblStatus->setForegroundColor(status == INHIBITED ? WARNING_RED : WHITE);
    pLblBillInStore->setCaption("Bills available to payout: " +
                                MyUtils::int2str(money.GetBillRecyclerBillsAvailableToPayout()));
    pLblBillPaid->setCaption("Bills paid out in last payment: " +
                             MyUtils::int2str(money.GetBillRecyclerBillsPaidOut()));
    pBtnFillRecycler->setMarked(money.isTestMode());
}

void TMachineConfig::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId == "btnLock") {
        pCoinsConfig->Show();
    } else if (eventId == "btnPay") {
        pMoneyAcceptor->BillRecyclerEmptyStoreToCashbox();
    } else if (eventId != "btnBigSeries") {
        TSetupBase::action(eventId, widget);
    } else if (pMoneyAcceptor->isTestMode()) {
        pApp->RunOnceAfter(500, pMoneyAcceptor, &TMoneyAcceptor::DisableTestMode,
                           "TMoneyAcceptor::DisableTestMode, 500");
    } else {
        secondPress.NoteAnswer();  // a double tap would undo it at once
        pMoneyAcceptor->setTestMode(true);
    }
}

// A bill that is still on its way in is the attendant's.
int TMachineConfig::OnHide() {
    if (pMoneyAcceptor->isTestMode())
        pApp->RunOnceAfter(2000, this, &TMachineConfig::EndRefillMode,
                           "TMoneyAcceptor::DisableTestMode, 2000");
    return 0;
}

// Whoever has opened the panel again goes on refilling.
void TMachineConfig::EndRefillMode() {
    if (!isVisible()) pMoneyAcceptor->DisableTestMode();
}

std::string TMachineConfig::BeforeSaveData(const std::string&) {
    // A recycler pays out nothing while it holds bills of another channel. A broken one can be switched off.
    TParamSlideValue& recycled = Selector(RECYCLE_CHANNEL);
    if (recycled.Param().Modified() && recycled.GetintValue() != 0 &&
        pMoneyAcceptor->IsBillRecyclerCommunicationOK() &&
        pMoneyAcceptor->GetBillRecyclerBillsAvailableToPayout() > 0)
        return "First empty all stations' recyclers to the stacker, with closed doors and no wheel error.";
    const auto conversion = ReadConversion(*DBPilot);
    if (!conversion) return LanguageText(52, "Database error");
    if (conversion->credits % conversion->money == 0) return "";
    for (int channel = 1; channel <= BILL_CHANNELS; ++channel)
        if (Selector(BillValueName(channel)).GetintValue() % conversion->money != 0)
            return "\"Bill Channel " + std::to_string(channel) + "\" must be dividable by " +
                   MyUtils::int2str(conversion->money) + " " + Currency;
    return "";
}

int TMachineConfig::AfterSaveData(const std::string&) {
    return RewriteBillRows(*DBPilot, Currency) ? 0 : -1;
}

std::string TMachineConfig::AfterCommitData() {
    pApp->GenerateAction(Action::MonetaryConversionRewritten);
    return "";
}

void TMachineConfig::OnUpdateMCIDConfigurationRequest() {
    RewriteUnattended(RewriteBillRows, *DBPilot, Currency);
}
