#include "station/menus/hoppers/hoper_control.h"

#include <cstdlib>
#include <utility>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/addresses.h"
#include "station/data/db_param.h"
#include "station/devices/money_acceptor.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr int HOPPERS = 2;
constexpr int COLUMN_WIDTH = 408;
constexpr int HEADING_SIZE = 18;
constexpr int KEYS_BETWEEN_HOPPERS =
    12;  // hopper 2 has the cabinet's keys that lie four columns further right

constexpr int MOST_COINS = 54800;
constexpr int UNTIL_EMPTY = 65535;

constexpr uint32_t RETRY_MS = 1000;
constexpr uint32_t LAST_COINS_MS = 1100;  // they are still on their way when the panel closes
constexpr int INVALID_MS = 4000;

const char* StatusOf(TMoneyAcceptor& money, int hopper) {
    if (money.IsHoperLow(hopper))
        return money.GetHoperStock(hopper) <= 0 ? "Stock EMPTY!" : "Stock LOW(<100)!";
    if (money.IsHoperErrorAndCoinsPending(hopper)) return "Payout pending";
    return money.IsHoperFull(hopper) ? "Stock FULL!" : "";
}

void LogService(int hopper, const char* order, int coins) {
    pApp->WriteLog(OPERATOR_NOTE, TPanelBase::pClient->RegGameId, "Hoper%d: %s of %d coins.", hopper, order,
                   coins);
}

std::string CoinsText(int count, int cents) {
    return MyUtils::int2str(count) + " coins (" + MoneyText(1.0 * count * cents / 100) + ")";
}

}  // namespace

THoperControl::THoperControl(gcn::Container* parent, int x, int y, int width, int height)
    : TSetupBase(parent, x, y, width, height, true) {
    SetCaption(LanguageText(936, "Hoper Control Panel"));
    lblWarning = AddLabel("WARNING: Refill mode enabled!!", 45, 22, 250, 23, WARNING_RED);
    for (int number = 1; number <= HOPPERS; ++number) AddHopper(number);
    pBtnSave->setVisible(false);
    pBtnTextMode->setVisible(false);
}

THoperControl::~THoperControl() {
    SetOpen(false);
}

void THoperControl::AddHopper(int number) {
    const int left = (number - 1) * COLUMN_WIDTH;
    const std::string name = "Hoper " + std::to_string(number);
    const auto heading = [&](const std::string& text, int x, int y, int width) {
        TStyleLabel* label = AddLabel(text, left + x, y, width, 24, WHITE);
        label->setFont(LoadFont("AppFont.ttf", HEADING_SIZE));
        return label;
    };
    const int cents = pMoneyAcceptor ? pMoneyAcceptor->GetHoperCoinsValueInCents(number) : 0;
    heading(name, 44, 75, 73);
    TStyleLabel* const coin =
        AddLabel(cents != 0 ? "" : "non-configured", left + 125, 78, cents != 0 ? 80 : 120, 20, WHITE);
    if (cents == 0) return;

    const auto row = [&](const char* caption, int y) {
        AddText(*this, caption, {left + 44, y, 140, 20}, gcn::Graphics::RIGHT);
        return AddLabel("", left + 227, y, 160, 20, WHITE);
    };
    const auto button = [&](int firstHoppersKey, const char* caption, int x, int y, int color = WHITE) {
        const std::string key = std::to_string(firstHoppersKey + (number - 1) * KEYS_BETWEEN_HOPPERS);
        return AddButton("btn" + key, caption, left + x, y, 140, 54, pPanelBigButtons, "[ " + key + " ]",
                         color);
    };
    const std::string parameter = "LAST_H" + std::to_string(number) + "_MANUAL_";

    THopper hopper{};
    hopper.number = number;
    hopper.coin = coin;
    hopper.status = heading("", 208, 75, 160);
    hopper.total = row("Total to pay:", 299);
    hopper.paid = row("Already paid:", 321);
    hopper.pending = row("Pending:", 342);
    // A chosen number of coins isn't offered; installations know the parameter.
    AddAmountField("Pay Amount", parameter + "PAY", left + 117, 119)->setVisible(false);
    heading(name + " Stock", 44, 385, 173);
    hopper.fillAmount = AddAmountField("Fill Amount", parameter + "FILL", left + 117, 421);
    hopper.stock = row("Coins in stock: ", 528);
    hopper.retry = button(13, "Retry payment", 227, 157, 0x10F010);
    hopper.abort = button(18, "Abort Payment", 227, 227, 0xF05050);
    hopper.payUntilEmpty = button(21, "Pay until empty", 44, 227);
    hopper.refill = button(14, "Refill Amount", 44, 459);
    hopper.resetStock = button(17, "Reset Stock to 0", 227, 459);
    hoppers.push_back(hopper);
}

TDBEdit* THoperControl::AddAmountField(const char* caption, const std::string& parameter, int x, int y) {
    TDBEdit* field = AddTextEdit(caption, parameter, WheelAddress(), x, y, 65, 25, false);
    auto* label = static_cast<TStyleLabel*>(field->captionLabel);
    label->setFont(LoadFont("AppFont.ttf", 12));
    label->setAlignment(gcn::Graphics::RIGHT);
    return field;
}

void THoperControl::SetOpen(bool open) {
    openPanels += open - isOpen;
    isOpen = open;
}

int THoperControl::OnShow() {
    SetOpen(true);
    for (THopper& hopper : hoppers) {
        hopper.isFillAmountOld = true;
        hopper.lastFill.clear();
    }
    if (!pApp->IsTimedTaskValid(nextAttempt))
        nextAttempt = pApp->RunOnceAfter(1, this, &THoperControl::EnableTestModeWithRetry,
                                         "THoperControl::EnableTestModeWithRetry, 1");
    return 0;
}

// The mode is refused while a player is still being paid, and others may switch it off.
bool THoperControl::EnableTestModeWithRetry() {
    nextAttempt = nullptr;
    if (!isOpen) return false;
    nextAttempt = pApp->RunOnceAfter(RETRY_MS, this, &THoperControl::EnableTestModeWithRetry,
                                     "THoperControl::EnableTestModeWithRetry, 1000");
    return pMoneyAcceptor && (pMoneyAcceptor->isTestMode() || pMoneyAcceptor->setTestMode(true));
}

// Every closing of the menus comes here, and ends the mode whoever began it.
int THoperControl::OnHide() {
    const bool wasOpen = isOpen;
    SetOpen(false);
    if (pMoneyAcceptor && pMoneyAcceptor->isTestMode()) {
        for (int number = 1; number <= HOPPERS; ++number) pMoneyAcceptor->ClearHoperCTG(number, 0);
        pApp->RunOnceAfter(LAST_COINS_MS, this, &THoperControl::EndTestMode,
                           "TMoneyAcceptor::DisableTestMode, 1100");
    }
    if (wasOpen) {
        KeepAmounts();
        SaveForAll();
        HideMessage();
    }
    return 0;
}

// The next refill is offered the amount of the last one, whose field is empty by now.
void THoperControl::KeepAmounts() {
    for (const THopper& hopper : hoppers) {
        TDBParam& amount = hopper.fillAmount->Param();
        if (hopper.fillAmount->getText().empty())
            amount.NewNumValue = hopper.lastFill.empty() ? amount.NumValue : hopper.lastFill;
    }
}

void THoperControl::EndTestMode() {
    if (openPanels == 0) pMoneyAcceptor->DisableTestMode();
}

void THoperControl::UpdateButtons() {
    const bool isTestMode = pMoneyAcceptor && pMoneyAcceptor->isTestMode();
    lblWarning->setVisible(isTestMode);
    for (const THopper& hopper : hoppers) {
        hopper.retry->setVisible(pMoneyAcceptor->IsHoperErrorAndCoinsPending(hopper.number));
        hopper.abort->setVisible(isTestMode);
        hopper.payUntilEmpty->setVisible(isTestMode);
        // The panel may stay open without a key, and these buttons pay coins.
        for (TStyleButton2* button : hopper.Buttons()) button->setEnabled(KeyHolds(RIGHT_HOPPERS));
        ShowState(hopper);
    }
}

void THoperControl::ShowState(const THopper& hopper) {
    const int cents = pMoneyAcceptor->GetHoperCoinsValueInCents(hopper.number);
    const int pending = pMoneyAcceptor->GetHoperCTG(hopper.number);
    const int paid = pMoneyAcceptor->GetHoperCP(hopper.number);
    hopper.coin->setCaption(MoneyText(cents / 100.0));
    hopper.status->setCaption(StatusOf(*pMoneyAcceptor, hopper.number));
    hopper.stock->setCaption(MyUtils::int2str(pMoneyAcceptor->GetHoperStock(hopper.number)));
    const bool isUntilEmpty = pending + paid > MOST_COINS;
    hopper.total->setCaption(isUntilEmpty ? "until empty" : CoinsText(pending + paid, cents));
    hopper.paid->setCaption(CoinsText(paid, cents));
    hopper.pending->setCaption(isUntilEmpty ? "until empty" : CoinsText(pending, cents));
}

void THoperControl::Type(const std::string& eventId) {
    for (THopper& hopper : hoppers)
        if (hopper.fillAmount->isFocused() && std::exchange(hopper.isFillAmountOld, false))
            hopper.fillAmount->setText("");
    TSetupBase::Type(eventId);
}

void THoperControl::action(const std::string& eventId, gcn::Widget* widget) {
    for (THopper& hopper : hoppers) {
        for (const TStyleButton2* button : hopper.Buttons()) {
            if (!button->Answers(eventId)) continue;
            if (Command(hopper, eventId) < 0) ShowError(button->getCaption() + " failed.");
            return;
        }
    }
    TSetupBase::action(eventId, widget);
}

int THoperControl::Command(THopper& hopper, const std::string& eventId) {
    if (hopper.retry->Answers(eventId)) return pMoneyAcceptor->ResumeHoper(hopper.number);
    if (hopper.abort->Answers(eventId)) return pMoneyAcceptor->ClearHoperCTG(hopper.number, 0);
    if (hopper.refill->Answers(eventId)) return Refill(hopper);
    const bool isReset = hopper.resetStock->Answers(eventId);
    const int stock = pMoneyAcceptor->GetHoperStock(hopper.number);
    const int result = isReset ? pMoneyAcceptor->SetHoperStock(0, hopper.number)
                               : pMoneyAcceptor->PayViaHopperTestMode(UNTIL_EMPTY, hopper.number);
    if (result >= 0) LogService(hopper.number, isReset ? "Reset of the stock" : "Emptying", stock);
    return result;
}

int THoperControl::Refill(THopper& hopper) {
    const std::string& text = hopper.fillAmount->getText();
    const long long coins = std::strtoll(text.c_str(), nullptr, 10);
    hopper.isFillAmountOld = true;
    if (coins < 1 || coins > MOST_COINS) {
        ShowMessage("Invalid value", "", text, INVALID_MS);
        return 0;
    }
    const int result = pMoneyAcceptor->FillHoper(static_cast<int>(coins), hopper.number);
    if (result < 0) return result;
    LogService(hopper.number, "Refill", static_cast<int>(coins));
    hopper.lastFill = text;
    hopper.fillAmount->setText("");  // a second press counts no coins twice
    return result;
}
