#include "station/setup/jackpot/jackpot_config_panel.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/db_param.h"
#include "station/data/game_db_srv.h"
#include "station/data/jackpot_client.h"
#include "station/devices/system_devices.h"
#include "station/game/bets/bets_object.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr char ENABLE[] = "JACKPOT_ENABLE";
constexpr char MODE[] = "JACKPOT_MODE";
constexpr char POT_SHARE[] = "J_GOLD_INCREMENT_PERCENT_CENTS";
constexpr char BACK_POT_SHARE[] = "J_GOLD_RELOAD_POT_PERCENT_CENTS";
constexpr char BACK_POT_START[] = "J_GOLD_POT_RELOAD_INIT_CENTS";
constexpr char FROM[] = "J_GOLD_EVERY_MIN";
constexpr char TO[] = "J_GOLD_EVERY_MAX";
constexpr char MIN_POT[] = "J_GOLD_MIN_POT";
constexpr char MAX_POT[] = "J_GOLD_MAX_POT";
constexpr char MIN_BET[] = "JACKPOT_MIN_BET_CENTS";
constexpr char AMOUNT[] = "JACKPOT_LAST_RESET_TO_VAL";
constexpr uint32_t SECOND_PRESS_MS = 4000;

// Those from ON to HAS_BACK_POT_START hold only while the jackpot is chosen to be on.
enum : TConditions {
    ON = 1,
    LUCKY = 2,
    RANDOM = 4,
    CONTROLLER = 8,
    HAS_BACK_POT_START = 16,
    DOOR_OPEN = 32,
    DOOR_CLOSED = 64,
    RESET_RIGHT = 128,
    HAS_AMOUNT = 256,
};

bool IsController() {
    return TPanelBase::pJackpotClient->JackpotDBSrv == TPanelBase::pJackpotClient->GameDBSrv;
}

// The database reckons a pot in millionths, and a station's balance has 31 bits.
bool CanBePaid(int64_t money) {
    constexpr int64_t LARGEST_POT = 10'000'000'000;
    return money <= LARGEST_POT &&
           TPanelBase::pClient->MoneyToCredit(static_cast<double>(money)) <= INT32_MAX;
}

// In cents, at the highest stake and with the largest credit that a player may choose.
int64_t MostOnANumber() {
    if (!TPanelBase::pBets) return INT64_MAX;
    int64_t coefficient = 1, credits = 0;
    for (const char* name : {"VIRTUAL_CREDIT_COEFF_1", "VIRTUAL_CREDIT_COEFF_2", "VIRTUAL_CREDIT_COEFF_3"})
        coefficient = std::max<int64_t>(coefficient, pApp->GetParam(name)->AsInteger());
    for (int slot = 0; slot < STAKE_SLOTS; ++slot) {
        const TBetStake* stake = TPanelBase::pBets->GetStake(slot);
        if (!stake) continue;
        if (stake->MaxBet[BET_PLAIN] == 0) return INT64_MAX;
        credits = std::max<int64_t>(credits, stake->MaxBet[BET_PLAIN]);
    }
    return std::llround(TPanelBase::pClient->CreditToMoney(credits * coefficient) * 100);
}

bool IsLogicDoorOpen() {
    TSystemDevices& cabinet = *TPanelBase::pSystemDevices;
    return cabinet.IOBoardType == 0 || (cabinet.GetDoorStatus(false) & DOOR_LOGIC) != 0;
}

TChoices Percents(const TNumbers& hundredths) {
    return Choices(hundredths, [](int64_t n) {
        return TChoice(std::to_string(n / 100) + (n % 100 < 10 ? ",0" : ",") + std::to_string(n % 100) + "%",
                       n);
    });
}

TChoices CentsOfCredits(const TNumbers& credits) {
    return Choices(credits, [](int64_t count) {
        const int64_t cents = std::llround(TPanelBase::pClient->CreditToMoney(count) * 100);
        return TChoice(MyUtils::currency2string(static_cast<double>(cents) / 100), cents);
    });
}

// The small ones only where they are whole credits.
TChoices PotLimits(const TNumbers& small, const TNumbers& large) {
    TGameClient& client = *TPanelBase::pClient;
    TNumbers offered;
    for (const int64_t amount : small) {
        const auto money = static_cast<double>(amount);
        if (std::abs(client.CreditToMoney(client.MoneyToCredit(money)) - money) < 1e-6)
            offered.push_back(amount);
    }
    return Numbered(offered + large, "", ",00");
}

TNumbers Frequencies() {
    TNumbers games = Steps(10, 90, 10) + Steps(100, 1000, 50);
    for (int64_t tens = 0; tens < 100000; tens += 10000)
        games = games + Steps(tens + 2000, tens + 10000, 1000);
    return games;
}

int Warning(double value, double yellowAbove, double redAbove) {
    return value > redAbove ? WARNING_RED : value > yellowAbove ? YELLOW : WHITE;
}

void Tell(TStyleLabel* label, const std::string& text, int color) {
    label->setCaption(text);
    label->setForegroundColor(color);
}

}  // namespace

TJackpotConfigPanel::TJackpotConfigPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, true),
      isDoubleZero(pApp->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0) {
    SetCaption(LanguageText(939, "Jackpot Configuration utility"));
    AddTexts();
    AddRows();
    pFocusWidget = &Selector(ENABLE);
    Governed(AddBigButton(*this, {"btnHelp", 0, "Reset Jackpot", "[ HELP ]", 110, 254}), RESET_RIGHT,
             DOOR_OPEN);
    AddFields({{AMOUNT, STATION, "", 261, 313, 135, AS_TEXT, CONTROLLER}});
    Governed(AddBigButton(*this, {"btnMax", 0, "Set To This Value", "[ MAX ]", 258, 254}), CONTROLLER,
             DOOR_OPEN | HAS_AMOUNT);
    ExtraSaveFlags = SAVED_FOR_MASTER;
}

void TJackpotConfigPanel::AddRows() {
    const auto row = [](const char* name, const std::string& caption, int x, int y, int width,
                        EStoredAs storedAs, TConditions shownIf, const TChoices& choices) {
        return TSelectorRow{name, WHEEL_WIDE, caption, x, y, width, storedAs, choices, shownIf, DOOR_OPEN};
    };
    const TNumbers fewGames = Steps(1, 20) + Steps(22, 38, 2);
    const TNumbers manyGames = Steps(40, 95, 5) + Steps(100, 250, 10);
    const TNumbers largePots = {10000, 20000, 50000, 100000, 150000, 200000, 500000, 1000000};
    // clang-format off
    AddSelectors({
        row(ENABLE, "Jackpot Enable", 0, 100, 250, AS_TEXT, ALWAYS, OffOn()),
        row(MODE, "Jackpot Mode", 0, 138, 250, AS_TEXT, ON, {{"Lucky Number", 1}, {"Frequency(Random)", 0}}),
        row("JACKPOT_AUTO_RESET", "Auto Reset", 0, 176, 250, AS_TEXT, ON, OffOn()),
        row(POT_SHARE, "Pot Increment", 390, 100, 250, AS_NUMBER, CONTROLLER,
            Percents(Steps(0, 100, 5) + Steps(110, isDoubleZero ? 390 : 190, 10))),
        row(BACK_POT_SHARE, "Back Pot Increment", 390, 138, 250, AS_NUMBER, CONTROLLER,
            Percents(Steps(0, 95, 5) + (isDoubleZero ? Steps(100, 190, 10) : TNumbers{}))),
        row(BACK_POT_START, "Back Pot Initial Value", 390, 176, 250, AS_NUMBER, CONTROLLER,
            TChoices{{"OFF", 0}} + CentsOfCredits(Steps(1, 10) + TNumbers{50, 100, 500, 1000, 5000, 10000, 50000, 100000})),
        row("J_GOLD_FREQUENCY", "Frequency 1:X", 390, 252, 250, AS_NUMBER, RANDOM | CONTROLLER, Numbered(Frequencies())),
        row("J_GOLD_LUCKY_WHILE_BETS_OPEN", "While Bets Open", 390, 252, 250, AS_NUMBER, LUCKY,
            {{"Hide Lucky Number", 0}, {"Show Lucky Number", 1}}),
        row(MIN_POT, "Minimum Pot", 390, 328, 250, AS_NUMBER, RANDOM | CONTROLLER,
            TChoices{{"0", 0}} + PotLimits({100, 200, 500, 1000, 2000, 5000}, largePots)),
        row(TO, "TO", 530, 290, 110, AS_NUMBER, LUCKY, Numbered(fewGames + TNumbers{30, 35} + manyGames)),
        row(FROM, "Play Jackpot   FROM", 390, 290, 110, AS_NUMBER, LUCKY, Numbered(fewGames + manyGames)),
        row(MAX_POT, "Maximum Pot", 390, 366, 250, AS_NUMBER, CONTROLLER,
            TChoices{{"NO LIMIT", 0}} + PotLimits(Steps(100, 1000, 100) + TNumbers{1500, 2000, 2500, 3500, 5000},
                                                  largePots + TNumbers{2000000} + Steps(5000000, 20000000, 2500000))),
        row("J_GOLD_MIN_PLAYERS", "Minimal players", 390, 404, 250, AS_NUMBER, RANDOM | CONTROLLER,
            Numbered(TNumbers{0} + Steps(2, 10) + Steps(12, 20, 2))),
        row(MIN_BET, "Jackpot Min Bet[" + Currency + "]", 390, 404, 250, AS_TEXT, LUCKY,
            CentsOfCredits(Steps(1, 30) + Steps(40, 150, 10) + Steps(200, 1000, 100) +
                           TNumbers{1200, 1500, 1700, 2000, 2200, 2500, 2700, 3000, 3200, 3500, 4000, 4500, 5000})),
    });
    // clang-format on
}

void TJackpotConfigPanel::AddTexts() {
    const auto right = [this](const char* text, int y, int width, TConditions shownIf) {
        return Governed(AddText(*this, text, {790 - width, y, width, 23}, gcn::Graphics::RIGHT), shownIf);
    };
    const auto centered = [this](const std::string& text, int y) {
        return AddText(*this, text, {5, y, 810, 23}, gcn::Graphics::CENTER, YELLOW);
    };
    Governed(AddText(*this, "Please open LogicDoor in order to make changes in Jackpot settings",
                     {70, 70, 540, 17}, gcn::Graphics::LEFT, YELLOW),
             DOOR_CLOSED);
    pTotalPercentLabel = right("", 70, 175, CONTROLLER);
    pCautionLabel1 =
        right("CAUTION when setting BackPot InitialValue!", 206, 550, CONTROLLER | HAS_BACK_POT_START);
    pCautionLabel2 = right("If not sure, select OFF.", 226, 550, CONTROLLER | HAS_BACK_POT_START);
    pExampleLabel1 = right("", 320, 250, LUCKY);
    pExampleLabel2 = right("", 340, 250, LUCKY);
    pPotValuesLabel = AddText(*this, "", {5, 530, 810, 23}, gcn::Graphics::CENTER);
    pJackpotStateLabel = centered("", 560);
    if (IsController()) return;
    centered("This roulette is not a Jackpot Controller. It uses " +
                 pApp->GetParam("JACKPOT_DB_SRV")->AsString() + " as Jackpot Controller roulette.",
             450);
    centered("Configuration of remote Jackpot Controller is not supported. Please go there to make changes.",
             480);
}

// The master knows more values than the list has, and runs the jackpot with all but 0.
bool TJackpotConfigPanel::IsEnabledChosen() const {
    return Selector(ENABLE).GetintValue() != 0;
}

int64_t TJackpotConfigPanel::TypedAmount() const {
    return std::strtoll(Field(AMOUNT).getText().c_str(), nullptr, 10);
}

TConditions TJackpotConfigPanel::Conditions() {
    const std::string mode = Selector(MODE).GetstrValue();
    const TConditions whenOn = ON | If(mode == "1", LUCKY) | If(mode == "0", RANDOM) |
                               If(IsController(), CONTROLLER) |
                               If(Selector(BACK_POT_START).GetintValue() != 0, HAS_BACK_POT_START);
    return If(IsEnabledChosen(), whenOn) | (IsLogicDoorOpen() ? DOOR_OPEN : DOOR_CLOSED) |
           If(KeyHolds(RIGHT_RESET_COUNTING_JACKPOT), RESET_RIGHT) | If(TypedAmount() != 0, HAS_AMOUNT);
}

void TJackpotConfigPanel::UpdateRows() {
    if (Field(AMOUNT).isFocused() && !IsEnabledChosen()) Selector(ENABLE).requestFocus();
    if (IsLogicDoorOpen()) KeepFromBelowTo();
    ShowState();
    ShowCautions();
}

// The one that was moved wins.
void TJackpotConfigPanel::KeepFromBelowTo() {
    TParamSlideValue& from = Selector(FROM);
    TParamSlideValue& to = Selector(TO);
    if (from.IsBlank() || to.IsBlank()) return;
    if (to.GetintValue() != lastTo) {
        from.StepUntil(-1, [&](int64_t games) { return games <= to.GetintValue(); });
    } else if (from.GetintValue() != lastFrom) {
        to.StepUntil(1, [&](int64_t games) { return games >= from.GetintValue(); });
    }
    lastFrom = from.GetintValue();
    lastTo = to.GetintValue();
}

void TJackpotConfigPanel::ShowState() {
    TJackpotClient& jackpot = *pJackpotClient;
    const std::string status = jackpot.getStatus();
    const bool isOff =
        status.find("disabled") != std::string::npos || status.find("DISABLED") != std::string::npos;
    if (!IsEnabledChosen()) {
        pPotValuesLabel->setCaption("");
        if (isOff)
            return Tell(pJackpotStateLabel,
                        "Jackpot is disabled, please restart roulette after you enable it!", WHITE);
        return Tell(pJackpotStateLabel,
                    "Jackpot has now been disabled, please restart roulette for changes to take effect!",
                    YELLOW);
    }
    const auto money = [](int64_t cents) { return MoneyText(static_cast<double>(cents) / 100); };
    pPotValuesLabel->setCaption("Pot Value: " + money(jackpot.getPotValueCents()) +
                                "         Back Pot Value: " + money(jackpot.getReloadPotValueCents()) +
                                "         Lucky Number: " + MyUtils::itos(std::max(jackpot.LuckyNumber, -1)));
    Tell(pJackpotStateLabel,
         "Jackpot state: " + status + (isOff ? ". Please restart roulette after you enable it." : ""),
         isOff ? YELLOW : WHITE);
}

void TJackpotConfigPanel::ShowCautions() {
    // As doubles, since rows may hold anything.
    const double hundredths = static_cast<double>(Selector(POT_SHARE).GetintValue()) +
                              static_cast<double>(Selector(BACK_POT_SHARE).GetintValue());
    Tell(pTotalPercentLabel,
         "Total Percent = " + MyUtils::double2string(MyUtils::round(hundredths / 100, 2)) + " %",
         isDoubleZero ? Warning(hundredths, 240, 350) : Warning(hundredths, 120, 180));

    const int backPotColor =
        Warning(static_cast<double>(Selector(BACK_POT_START).GetintValue()), 10000, 100000);
    pCautionLabel1->setForegroundColor(backPotColor);
    pCautionLabel2->setForegroundColor(backPotColor);

    const int64_t to = Selector(TO).GetintValue();
    const bool isSafe = to >= 30 || Selector(TO).IsBlank();
    const int color = isSafe ? WHITE : to > 15 ? YELLOW : WARNING_RED;
    Tell(pExampleLabel1, isSafe ? "example:  3  TO  5 => one jackpot" : "CAUTION: NOT SAFE to select", color);
    Tell(pExampleLabel2, isSafe ? "game every 3 or 4 or 5 games." : "'TO' value below 30!", color);
}

// Nobody could win, or players would read of a bet that no table takes.
std::string TJackpotConfigPanel::BeforeSaveData(const std::string&) {
    const TConditions holding = Conditions();
    const auto isChosen = [this](const char* name) { return Selector(name).Param().Modified(); };
    const bool isSwitched = isChosen(ENABLE) || isChosen(MODE);
    if ((holding & RANDOM) != 0 && (holding & CONTROLLER) != 0) {
        const int64_t largest = Selector(MAX_POT).GetintValue();
        if ((isSwitched || isChosen(MIN_POT) || isChosen(MAX_POT)) && largest > 0 &&
            Selector(MIN_POT).GetintValue() > largest)
            return "Minimum Pot: the pot takes up to " + MoneyText(static_cast<double>(largest)) + ".";
    }
    if ((holding & LUCKY) == 0 || !(isSwitched || isChosen(MIN_BET))) return "";
    const int64_t most = MostOnANumber();
    if (Selector(MIN_BET).GetintValue() <= most) return "";
    return "Jackpot Min Bet: a number takes up to " + MoneyText(static_cast<double>(most) / 100) + ".";
}

// By what is stored: another station may have switched it since this panel was opened.
std::string TJackpotConfigPanel::AfterCommitData() {
    if (!IsController()) return "";
    TDBParam stored(ENABLE, DBPilot);
    stored.Read(WheelAddress(), Selector(ENABLE).Param().LangID);
    const bool isOn = std::strtoll(stored.NumValue.c_str(), nullptr, 10) != 0;
    if (!stored.HasReadFailed() && pJackpotClient->jOnOff(isOn) == 0) return "";
    return std::string("The jackpot was not switched ") + (isOn ? "on." : "off.");
}

void TJackpotConfigPanel::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId == "btnHelp") return Reset();
    if (eventId == "btnMax") return SetToValue();
    TSetupBase::action(eventId, widget);
}

void TJackpotConfigPanel::Reset() {
    if (!secondPress.Confirms("reset", SECOND_PRESS_MS))
        return ShowMessage("", "Press AGAIN to reset...", "", SECOND_PRESS_MS);
    if (Save() < 0) return;
    const int result = pJackpotClient->JackpotReset();
    if (result < 0)
        return ShowMessage("ERROR: Can not reset Jackpot.", "", "Please wait 1 minute and try again.", 3000);
    if (result == TGameDBSrv::JACKPOT_RUNS)
        return ShowMessage("The jackpot runs: nobody has won it.", "", "Its pot stays as it is.", 3000);
    ShowMessage("", "Jackpot was reset.", "", 1500);
}

void TJackpotConfigPanel::SetToValue() {
    const int64_t amount = TypedAmount();
    if (amount <= 0 || !CanBePaid(amount)) {
        secondPress.Disarm();
        return ShowMessage("Invalid value", "", Field(AMOUNT).getText(), 4000);
    }
    const std::string money = MoneyText(static_cast<double>(amount));
    if (!secondPress.Confirms("set", SECOND_PRESS_MS, std::to_string(amount)))
        return ShowMessage("Press AGAIN to Set Jackpot Value to", "", money, SECOND_PRESS_MS);
    if (pJackpotClient->jSetToValue(amount * 100) != 0)
        return ShowMessage("ERROR: Can not set Jackpot value.", "", pJackpotClient->Message, 3000);
    ShowMessage("OK!", "Jackpot was set to", money, 1500);
}
