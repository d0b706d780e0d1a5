#include "station/setup/mini_game/mini_game_config.h"

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/game/counters/counter_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/setup/mini_game/presets_spain_panel.h"

namespace {

enum : TConditions {
    SOME_RIGHT = 1,
    FULL_RIGHT = 2,
    RANDOM_RESULTS = 4,
    FICHAS_TO_MONEY = 8,
    RAM_CLEARED = 16,
    NOT_RAM_CLEARED = 32,
};

std::vector<TSelectorRow> Rows(const std::string& currency) {
    const auto money = [&](const TNumbers& amounts) {
        return Choices(amounts, [&](int64_t amount) {
            return TChoice(std::to_string(amount) + " " + currency, amount * 100);
        });
    };
    const TChoices off = {{"OFF", 0}};
    const TChoices noLimit = {{"NO_LIMIT", 999999999}};
    const TChoices yesNo = {{"YES", 1}, {"NO", 0}};
    const TChoices meter =
        off + money(Steps(10, 6000, 10)) + TChoices{{"10.000 " + currency, 1000000}} + noLimit;
    const TChoices transfer =
        TChoices{{"Exact", 0}} + Numbered({5, 7, 10, 15, 20, 25, 30, 40, 50}, "Random +/-", "%");
    const TChoices attenuation =
        Choices(Steps(0, 17), [](int64_t n) { return TChoice(std::to_string(n), 400 + 100 * n); });
    const TChoices losses = Choices({1, 2, 5, 10, 20, 50, 100, 200, 500, 1000}, [](int64_t hundreds) {
        return TChoice("loose 1:" + Grouped({hundreds * 100}, "EUR").front().caption, hundreds);
    });
    const TChoices payDelays = Choices(Steps(2, 15), [](int64_t seconds) {
        return TChoice(std::to_string(seconds) + " sec", seconds == 9 ? 8700 : 1000 * seconds - 500);
    });
    const auto row = [](const char* name, const char* caption, int x, int y, const TChoices& choices,
                        TConditions shownIf = FULL_RIGHT, TConditions enabledIf = ALWAYS) {
        return TSelectorRow{name, WHEEL_WIDE, caption, x, y, 214, AS_TEXT, choices, shownIf, enabledIf};
    };
    // clang-format off
    return {
        row("PAYOUT_FORCE_HANDPAY_TRESHOLD_CENTS", "Handpay Force Limit", 0, 100,
            off + money(Steps(50, 1000, 50) + Steps(1250, 2000, 250) + Steps(2500, 5000, 500)), SOME_RIGHT),
        row("MINIGAME_MAX_CREDITOS_CENTS", "MAX Creditos Meter", 0, 138,
            money(TNumbers{5, 8} + Steps(10, 50, 5) + Steps(60, 100, 10) + Steps(200, 1000, 10) +
                  TNumbers{1500, 2500, 5000}) + noLimit),
        row("MINIGAME_MAX_RESERVA_CENTS", "MAX Reserva Meter", 0, 176, meter),
        row("MINIGAME_MAX_BANK_CENTS", "MAX Banco Meter", 0, 214, meter),
        row("MINIGAME_MAX_WIN_FACTOR", "MAX Win Factor", 0, 252,
            TChoices{{"UNLIMITED", 0}} + Numbered({500, 600, 1000, 2000, 3000}, "", "x")),

        row("MINIGAME_MODE", "MiniGame Mode", 440, 100, {{"Fichas Game", 0}, {"Arrow Game", 1}}),
        row("MINIGAME_CHARACTERISTICS_GAME_RESULTS", "Game Results Characteristics", 440, 138,
            {{"Flat", 1}, {"Random", 0}}),
        row("MINIGAME_NADA_PERCENT_CENTS", "Fichas Attenuation", 440, 176, attenuation, FULL_RIGHT | RANDOM_RESULTS),
        row("MINIGAME_TRANSFER_MODE_CREDITO_FICHAS", "CreditosToFichas Transfer Mode", 440, 217, transfer),
        row("MINIGAME_FICHAS_SPEED", "Fichas Game speed", 440, 252, Numbered(Steps(0, 10))),
        {"MINIGAME_MAX_GAMES_COUNT", WHEEL_WIDE, "Games per time", 440, 290, 100, AS_TEXT,
         Numbered({120, 150, 360, 600, 1200}), FULL_RIGHT},
        {"MINIGAME_MAX_GAMES_TIME_SEC", WHEEL_WIDE, "", 553, 290, 100, AS_TEXT,
         Numbered({10, 30, 60}, "", " min", 60), FULL_RIGHT},
        row("MINIGAME_CYCLE_GAMES", "Cycle Games", 440, 328,
            TChoices{{"Test 100", 100}} + Grouped({10000, 20000, 40000, 60000, 120000}) +
            TChoices{{"NO-CYCLES", 99000000}}, FULL_RIGHT, RAM_CLEARED),
        row("MINIGAME_CYCLE_PERCENT_CENTS", "Cycle Minimum IO Percentage", 440, 366,
            TChoices{{"Control OFF", 0}} + Numbered(TNumbers{60, 62, 65, 67} + Steps(70, 95), "", "", 100)),
        row("MINIGAME_FAST_FICHAS_VISIBLE", "Fast Fichas", 440, 404, yesNo),
        row("MINIGAME_CHARACTERISTICS_FICHAS_TO_MONEY", "Fichas-To-Money Characteristics", 440, 442,
            TChoices{{"DISABLE", 0}, {"FLAT", -1}} + losses),
        row("MINIGAME_TRANSFER_MODE_FICHAS_GAMBLE", "Fichas-To-Money Transfer Mode", 440, 480, transfer,
            FULL_RIGHT | FICHAS_TO_MONEY),
        row("MINIGAME_ALLOW_STAKE_CHANGE", "Allow Full Stake Change", 440, 518, yesNo),

        row("MINIGAME_ROULETTE_WIN_TRANSFER_TO", "Roulette Win Transfer To", 0, 328,
            {{"Ask Player", 0}, {"To Fichas", 1}, {"To Banco", 2}}),
        row("MINIGAME_BANK_TO_CREDITS", "Bank to Credits", 0, 366, yesNo),
        row("WAIT_BILL_ESCROW_CONFIRMATION_SEC", "Bill Escrow Confirmation ", 0, 404, {{"YES", 4}, {"NO", 0}}),
        row("MINIGAME_PLAY_FICHAS_WITH_NO_CREDITOS", "Play With No Credit", 0, 442, yesNo),
        row("LOCK_ON_EXTERNAL_STORAGE_ERROR", "External storage error lock", 0, 480, yesNo),
        row("MINIGAME_RETURN_CHANGE_MODE", "Return change", 0, 518,
            {{"YES, keep 1 game", 1}, {"1Game, from 1" + currency, 2}, {"1Game, from Bills", 3},
             {"1Game, from Coins", 4}, {"1Game, from 2" + currency + " Coin", 5}, {"YES, keep 1" + currency, 6},
             {"YES, keep 2" + currency, 7}, {"YES, keep 5" + currency, 8}, {"NO, change disabled", 0}}),
        row("MCNT_8_MODE", "Counter 8 Mode", 0, 556,
            TChoices{{"Counter OFF", 0}, {"Jackpots count", 101}} + Numbered(Steps(1, 100), "Bet "), SOME_RIGHT),
        row("MINIGAME_BANCO_RESERVA_PAYOUT_DELAY_MS", "Reserva/Banco Pay Timeout", 0, 594, payDelays),
    };
    // clang-format on
}

}  // namespace

TMiniGameConfig::TMiniGameConfig(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, false) {
    SetCaption(LanguageText(935, "MiniGame setup"));
    AddHeading("Limits ", 240, 62);
    AddHeading("Behavior ", 240, 290);
    Governed(AddHeading("Fichas Game ", 605, 62), FULL_RIGHT);
    AddSelectors(Rows(Currency));
    Governed(AddText(*this, "Not ram cleared! ->", {370, 328, 120, 30}, gcn::Graphics::RIGHT, YELLOW),
             FULL_RIGHT | NOT_RAM_CLEARED);
    Governed(AddBigButton(*this, {"btnHelp", 0, "Presets", "[ Help ]", 180, 648}), FULL_RIGHT);
    pPresetsPanel = new TPresetsSpainPanel(this, 0, 0, width, height);
}

TConditions TMiniGameConfig::Conditions() {
    const long long cycles = pCounterSys->GetCounter(COUNTER_ACCOUNTING_CYCLES, nullptr, false);
    const bool isCleared =
        cycles >= 0 && cycles == pCounterSys->GetCounter(COUNTER_CYCLES_AT_LAST_PURGE, nullptr, false);
    return If(KeyHolds(RIGHT_MINI_GAME), SOME_RIGHT) |
           If(KeyHolds(RIGHT_MINI_GAME_SETTINGS), SOME_RIGHT | FULL_RIGHT) |
           If(Selector("MINIGAME_CHARACTERISTICS_GAME_RESULTS").GetstrValue() == "0", RANDOM_RESULTS) |
           If(Selector("MINIGAME_CHARACTERISTICS_FICHAS_TO_MONEY").GetstrValue() != "0", FICHAS_TO_MONEY) |
           (isCleared ? RAM_CLEARED : NOT_RAM_CLEARED);
}

void TMiniGameConfig::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId == "btnHelp") return ShowSoon(pPresetsPanel, "pPresetsPanel, &TPanelBase::Show, 30");
    TSetupBase::action(eventId, widget);
}

std::string TMiniGameConfig::AfterCommitData() {
    brix2::pApp->GenerateAction(Action::Meter8ModeSaved);
    return "";
}
