#include "station/setup/money/coins_config.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/devices/money_acceptor.h"
#include "station/devices/money_worth.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/hoppers/hoper_control.h"
#include "station/menus/menu_parts.h"
#include "station/setup/money/monetary_conversion.h"

namespace {

constexpr int WAYS = 5;
constexpr int ROW_STEP = 38;

enum : TConditions { COINS_RIGHT = 1, EMPTY_ACTION_RIGHT = 2, HOPPER_TEST = 4 };

std::vector<TSelectorRow> Rows(const std::string& currency) {
    TChoices coins = TChoices{{"REJECT", 0}} + Numbered({5, 10, 20, 50}, "", "c " + currency) +
                     Numbered({1, 2}, "", " " + currency, 100);
    if (currency != "EUR")
        coins = coins + Numbered({5, 10, 20, 50, 100, 200, 500, 1000}, "", " " + currency, 100);
    const TChoices sorted = TChoices{{"NONE", 0}, {"ALL COINS", 255}} +
                            Numbered({5, 10, 20, 50}, "", " cent") + Numbered({1, 2}, "", " EUR", 100);
    const TChoices capacities = Numbered(Steps(500, 3000, 250) + TNumbers{3500, 4000});
    const TChoices ways = TChoices{{"NONE", 100}} + Numbered(Steps(1, WAYS), "WAY ");

    std::vector<TSelectorRow> rows;
    const auto add = [&](const std::string& name, const std::string& caption, int x, int line,
                         const TChoices& choices, TConditions shownIf = COINS_RIGHT) {
        rows.push_back(
            {name, WHEEL_WIDE, caption, x, 100 + ROW_STEP * line, 214, AS_NUMBER, choices, shownIf});
    };
    for (int n = 1; n <= COIN_CHANNELS; ++n)
        add(CoinValueName(n), "Channel " + std::to_string(n), 0, n - 1, coins);
    for (int n = 1; n <= WAYS; ++n)
        add("COIN_WAY_" + std::to_string(n), "Way " + std::to_string(n), 0, COIN_CHANNELS + n - 1, sorted);
    add("HOPER_1_CAPACITY", "Capacity", 390, 0, capacities);
    add("HOPER_1_WAY", "Attached Way", 390, 1, ways);
    add("HOPER_2_CAPACITY", "Capacity", 390, 5, capacities);
    add("HOPER_2_WAY", "Attached Way", 390, 6, ways);
    add("HOPER_EMPTY_DO_HANDPAY", "Hoper Empty Action", 390, 12, {{"REFIL", 0}, {"HANPDAY", 1}},
        EMPTY_ACTION_RIGHT);
    return rows;
}

}  // namespace

TCoinsConfig::TCoinsConfig(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, false) {
    SetCaption(LanguageText(934, "Coins setup"));
    Governed(AddHeading("Acceptor/Selector", 145, 62), COINS_RIGHT);
    Governed(AddHeading("Hoper 1 ", 535, 62), COINS_RIGHT);
    Governed(AddHeading("Hoper 2 ", 535, 252), COINS_RIGHT);
    AddSelectors(Rows(Currency));
    Governed(AddBigButton(*this, {"btnPay", 0, "Hoper Test", "[ PAY ]", 180, 648}), HOPPER_TEST);
    pCoinStatusLabel = AddText(*this, "", {50, 600, 315, 20}, gcn::Graphics::RIGHT);
    pHoppersStatusLabel = AddText(*this, "", {50, 620, 315, 20}, gcn::Graphics::RIGHT);
    pHoperControl = new THoperControl(this, 0, 0, 820, 710);
    brix2::pApp->AddActionListener(Action::UpdateMCIDConfigurationAfterDenomiChange, this,
                                   &TCoinsConfig::OnUpdateMCIDConfigurationRequest);
}

TConditions TCoinsConfig::Conditions() {
    return If(KeyHolds(RIGHT_COINS_SETUP), COINS_RIGHT) |
           If(KeyHolds(RIGHT_HOPPER_EMPTY_ACTION), EMPTY_ACTION_RIGHT) |
           If(KeyHolds(RIGHT_HOPPERS) && pMoneyAcceptor->IsCoinConnected(), HOPPER_TEST);
}

void TCoinsConfig::UpdateRows() {
    pCoinStatusLabel->setCaption("Coin: " + pMoneyAcceptor->getCoinStatus());
    pHoppersStatusLabel->setCaption("Hopper: " + pMoneyAcceptor->getHoppersStatus());
}

void TCoinsConfig::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId != "btnPay") return TSetupBase::action(eventId, widget);
    pHoperControl->Show();
}

std::string TCoinsConfig::BeforeSaveData(const std::string&) {
    const auto conversion = ReadConversion(*DBPilot);
    if (!conversion) return LanguageText(52, "Database error");
    const auto [money, credits] = *conversion;
    const auto cents = [this](int channel) { return Selector(CoinValueName(channel)).GetintValue(); };
    const auto refusal = [](int channel, const std::string& divisor) {
        return "\"Coin Channel " + std::to_string(channel) + "\" must be dividable by " + divisor + " " +
               Currency;
    };
    for (int channel = 1; channel <= COIN_CHANNELS; ++channel)
        if (credits % money != 0 && cents(channel) % (money * 100) != 0)
            return refusal(channel, MyUtils::int2str(money));
    // The database would refuse such a coin after it was swallowed.
    for (int channel = 1; channel <= COIN_CHANNELS; ++channel)
        if (!conversion->GivesWholeCredits(cents(channel)))
            return refusal(
                channel, MyUtils::currency2string(static_cast<double>(money) / static_cast<double>(credits)));
    return "";
}

int TCoinsConfig::AfterSaveData(const std::string&) {
    return RewriteCoinRows(*DBPilot, Currency) ? 0 : -1;
}

std::string TCoinsConfig::AfterCommitData() {
    brix2::pApp->GenerateAction(Action::MonetaryConversionRewritten);
    return "";
}

void TCoinsConfig::OnUpdateMCIDConfigurationRequest() {
    RewriteUnattended(RewriteCoinRows, *DBPilot, Currency);
}
