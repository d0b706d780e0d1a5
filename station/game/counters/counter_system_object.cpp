#include "station/game/counters/counter_system_object.h"

#include <cstdio>
#include <cstdlib>
#include <sstream>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "link/client/whclientdrv.h"
#include "station/data/addresses.h"
#include "station/data/game_db_srv.h"
#include "station/devices/system_devices.h"
#include "station/game/application/roulette_client.h"
#include "station/game/client/game_client.h"

using namespace brix2;

namespace {

constexpr int NO_ACCOUNT = -5;
constexpr long long NOT_READ = -1;
constexpr long long LARGEST_VALUE = 9999999999999999;

constexpr int METER_8_JACKPOTS = 101;  // up to 100 it counts that percentage of the bets
constexpr char METER_8_SEEDED_MODE[] = "MCNT_8_SEEDED_MODE";  // each station's own
constexpr char DEBT_TO_WHEEL[] = "MCNT_CENTRAL_CTG";          // as "1:500 4:36"; each station's own

// A mechanical counter follows its source; the counter of its own number tells how far it was driven.
constexpr struct {
    int Source;
    int Counter;
    bool AlsoOnWheel;
} METERS[] = {
    {LIFETIME_COUNTER_IN, MECHANICAL_COUNTER_IN, true},
    {LIFETIME_COUNTER_OUT, MECHANICAL_COUNTER_OUT, true},
    {LIFETIME_COUNTER_BET, MECHANICAL_COUNTER_BET, true},
    {LIFETIME_COUNTER_WIN, MECHANICAL_COUNTER_WIN, true},
    {COUNTER_GAMES, MECHANICAL_COUNTER_GAMES, false},
    {COUNTER_DOOR_OPENINGS, MECHANICAL_COUNTER_DOOR_OPENINGS, false},
    {COUNTER_JACKPOT_CREDITS, MECHANICAL_COUNTER_JACKPOT_CREDITS, true},
};

bool IsOnWheel(int counter) {
    for (const auto& meter : METERS) {
        if (meter.Counter == counter) return meter.AlsoOnWheel;
    }
    return true;
}

// 0: it follows nothing.
int SourceOfMeter8(long mode) {
    if (mode == METER_8_JACKPOTS) return COUNTER_JACKPOTS;
    return mode >= 1 && mode <= 100 ? LIFETIME_COUNTER_BET : 0;
}

bool MovesMeter(int counter) {
    for (const auto& meter : METERS) {
        if (meter.Source == counter) return true;
    }
    return counter == COUNTER_JACKPOTS;
}

std::string DebtText(const std::map<int, long long>& debts) {
    std::string text;
    for (const auto& [counter, counts] : debts) {
        if (counts > 0)
            text += (text.empty() ? "" : " ") + std::to_string(counter) + ':' + std::to_string(counts);
    }
    return text;
}

void AddDebts(const std::string& text, std::map<int, long long>& debts) {
    std::istringstream stream(text);
    int counter;
    char colon;
    long long counts;
    while (stream >> counter >> colon >> counts) debts[counter] += std::max(counts, 0LL);
}

}  // namespace

const TCounterSystemObject::TCounterGroup TCounterSystemObject::PAY_IN{
    DAY_COUNTER_IN, LIFETIME_COUNTER_IN, PERSONAL_COUNTER2_IN, OWNER_COUNTER2_IN};
const TCounterSystemObject::TCounterGroup TCounterSystemObject::PAY_OUT{
    DAY_COUNTER_OUT, LIFETIME_COUNTER_OUT, PERSONAL_COUNTER2_OUT, OWNER_COUNTER2_OUT};
const TCounterSystemObject::TCounterGroup TCounterSystemObject::BETS{
    DAY_COUNTER_BET, LIFETIME_COUNTER_BET, PERSONAL_COUNTER2_BET, OWNER_COUNTER2_BET};
const TCounterSystemObject::TCounterGroup TCounterSystemObject::WINS{
    DAY_COUNTER_WIN, LIFETIME_COUNTER_WIN, PERSONAL_COUNTER2_WIN, OWNER_COUNTER2_WIN};

TCounterSystemObject::TCounterSystemObject(TCentralCounter central) : central(std::move(central)) {
    CounterCache.fill(NOT_READ);
}

int TCounterSystemObject::CountOnMaster(int counter, int counts) {
    return whclientdrv::IncrementGlobalMecanicalCounter(MasterLink(), counter, counts, false);
}

int TCounterSystemObject::Load(void*) {
    pGameDBSrv = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    pSystemDevices = pApplication->FindModule<TSystemDevices>("SystemDevices1");
    if (!pGameDBSrv || !pSystemDevices) {
        std::puts("\n\nCRITICAL: ERROR LOADING COUNTER SYSTEM");
        return -1;
    }
    pGameDBSrv->TransactionListeners.insert(this);
    CounterCache.fill(NOT_READ);
    ChangedCounters.clear();
    pGameClient = nullptr;

    const std::string wheel = pApplication->GetParam("RouletteIP")->AsString();
    Mcnt8Mode = pApplication
                    ->GetOrSetParam(
                        wheel, "MCNT_8_MODE", "1", true, "Mechanical counter 8 mode",
                        "What to count on mechanical counter 8. 0=Counter Disable, 1-100 = BetPercentage, "
                        "101 = Jackpots Count,... Use STR value!",
                        false)
                    ->AsInteger();
    modeAtLoad = Mcnt8Mode;
    isMeter8Seeded = false;
    SeedMeter8();
    pApplication->AddActionListener(Action::Meter8ModeSaved, this, &TCounterSystemObject::OnMeter8ModeSaved);
    CentralCountersEnabled =
        pApplication
            ->GetOrSetParam(
                wheel, "MCNT_CENTRAL_ENABLE", "1", true, "Enable Central Mechanical Counters",
                "If 1 program will increment also central mechanical counters attached to CB, if 0 it will "
                "increment only local Mec.Counters. Use STR value!",
                false)
            ->AsInteger() != 0;

    using Self = TCounterSystemObject;
    const struct {
        const char* Action;
        void (Self::*Handler)(const std::string&, intptr_t, intptr_t);
        int Counter;
    } handlers[] = {
        {Action::PowerUP, &Self::aaCounterZero, COUNTER_GAMES_SINCE_POWER_UP},
        {Action::doorClose, &Self::aaCounterZero, COUNTER_GAMES_SINCE_DOOR_CLOSED},
        {Action::doorOpen, &Self::aaCounterToggle, COUNTER_DOOR_OPENINGS},
        {Action::PowerUP, &Self::aaCounterToggle, COUNTER_POWER_UPS},
        {Action::BillStackerClosed, &Self::OnStackerBack, 0},
        {Action::BonuSpinWon, &Self::aaOnBonusSpinWin, COUNTER_BONUS_SPIN_CREDITS},
    };
    for (const auto& handler : handlers)
        pApplication->AddActionListener(handler.Action, this, handler.Handler, handler.Counter);

    pApplication->RunEvery(15000 + static_cast<uint32_t>(random() % 2000), this,
                           &Self::OnMechanicalCounterTimer,
                           "TCounterSystem::OnMechanicalCounterTimer, 15000+(random()%2000)");
    return 0;
}

int TCounterSystemObject::Unload() {
    if (pGameDBSrv) pGameDBSrv->TransactionListeners.erase(this);
    return 0;
}

// --- The cache. What the open transaction changed in it is forgotten when the transaction is rolled back.

void TCounterSystemObject::SetCache(int id, long long value) {
    if (!IsCached(id)) return;
    CounterCache[id] = value;
    ChangedCounters.push_back(id);
}

void TCounterSystemObject::ChangeCache(int id, long long amount, int sign) {
    if (!IsCached(id) || CounterCache[id] < 0) return;
    const long long value = CounterCache[id] + sign * amount;
    SetCache(id, value > LARGEST_VALUE ? value % LARGEST_VALUE : value);
}

void TCounterSystemObject::OnDbTransactionCommit() {
    ChangedCounters.clear();
    if (metersAreBehind) MechanicalCountersPoll(0, 0, false);
}

void TCounterSystemObject::OnDbTransactionRollback() {
    for (int id : ChangedCounters) CounterCache[id] = NOT_READ;
    ChangedCounters.clear();
}

// --- Reading and changing

long long TCounterSystemObject::GetCounter(int id, std::string* countingFrom, bool force) {
    if (id < 1) return 0;
    if (Known(id) != NOT_READ && !force) return Known(id);

    int64_t value = NOT_READ;
    const int result = pGameDBSrv->GetCounter(StationAddress(), id, &value, countingFrom);
    if (result == NO_ACCOUNT) {
        value = 0;
        if (id == ACCOUNT_CASHABLE) {
            pApplication->GenerateAction(Action::RAM_CLEAR_DETECTED);
            pGameDBSrv->IncCounter(StationAddress(), id, 0);
        }
    }
    Learn(id, value);
    return value;
}

void TCounterSystemObject::Learn(int id, long long value) {
    if (value == Known(id)) return;
    SetCache(id, value);
    pApplication->GenerateAction(Action::CounterUpdated, id);
}

int TCounterSystemObject::GetCounter(int id, long long* value, std::string* countingFrom, bool force) {
    if (id < 1) return 0;
    if (!value) return -1;
    *value = GetCounter(id, countingFrom, force);
    return 0;
}

// The credits are no totals, and always read by themselves.
void TCounterSystemObject::ReadTotals() {
    const auto totals = pGameDBSrv->GetTotals(StationAddress());
    for (int id = 1; totals && id < YEARLY_COPIES; ++id) {
        if (CounterCache[id] != NOT_READ || id == ACCOUNT_CASHABLE || id == ACCOUNT_PLAYABLE) continue;
        const auto total = totals->find(id);
        SetCache(id, total == totals->end() ? 0 : total->second);
    }
}

int TCounterSystemObject::Store(int id, long long amount, int sign) {
    const int result = sign > 0 ? pGameDBSrv->IncCounter(StationAddress(), id, amount)
                                : pGameDBSrv->DecCounter(StationAddress(), id, amount, true);
    if (result != 0) return result;
    ChangeCache(id, amount, sign);
    metersAreBehind = metersAreBehind || MovesMeter(id);
    return 0;
}

int TCounterSystemObject::Change(int id, long long amount, int sign) {
    if (id == 0 || amount == 0) return 0;
    const char* const verb = sign > 0 ? "incr" : "decr";
    const int result = pGameDBSrv->InTransaction([&] {
        if (const int failed = Store(id, amount, sign)) return -std::abs(failed);
        if (id < 1 || id >= YEARLY_COPIES) return 0;
        const int year = MyUtils::ThisYear();
        const int copied = Store(id + CopiesOfYear(year), amount, sign);
        if (copied != 0)
            pApplication->WriteLog(LS_SYSTEM | LT_WARNING, 0,
                                   "Can't %s_counter %d for %lld counts for year %d. Result=%d", verb, id,
                                   amount, year, copied);
        return -std::abs(copied);
    });
    if (result != 0) {
        pApplication->WriteLog(LS_SYSTEM | LT_ERROR, 0, "Can't %s_counter %d for %lld counts. Result=%d",
                               verb, id, amount, result);
        return result;
    }
    pApplication->GenerateAction(Action::CounterUpdated, id);
    return 0;
}

int TCounterSystemObject::ResetCounter(int id) {
    if (id < 1) return 0;
    if (pGameDBSrv->ResetCounter(StationAddress(), id) != 0) return -2;
    SetCache(id, 0);
    pApplication->GenerateAction(Action::CounterUpdated, id);
    return 0;
}

int TCounterSystemObject::ChangeGroup(const TCounterGroup& group, unsigned long credits, int sign) {
    if (credits == 0) return 0;
    return pGameDBSrv->InTransaction([&] {
        for (int id : group) {
            if (const int result = Change(id, static_cast<long long>(credits), sign)) return result;
        }
        return 0;
    });
}

// --- Mechanical counters

// What others have counted, with one question for all: on a slow line each answer holds up the game.
bool TCounterSystemObject::ReadSourcesAnew() {
    const auto totals = pGameDBSrv->GetTotals(StationAddress());
    for (int id = 1; totals && id < YEARLY_COPIES; ++id) {
        if (!MovesMeter(id)) continue;
        const auto total = totals->find(id);
        Learn(id, total == totals->end() ? 0 : total->second);
    }
    return totals.has_value();
}

long long TCounterSystemObject::CatchUp(int source, int counter) {
    const long long wanted = GetCounter(source, nullptr, false);
    const long long driven = GetCounter(counter, nullptr, false);
    if (wanted < 0 || driven < 0) return 0;
    // A commit whose answer was lost has moved the shadow and not the meter.
    const long long level = meterLevels.count(counter) ? std::min(meterLevels[counter], driven) : driven;
    if (wanted <= driven) return driven - level;
    meterLevels[counter] = level;
    return IncrementCounter(counter, wanted - driven) == 0 ? wanted - level : 0;
}

void TCounterSystemObject::DriveMeter(const TMeterStep& step) {
    pSystemDevices->IncrementMechanicalCounter(static_cast<short>(step.Counter), step.Steps);
    if (CentralCountersEnabled && IsOnWheel(step.Counter)) owedToWheel[step.Counter] += step.Steps;
}

// What the master doesn't take outlasts the station.
void TCounterSystemObject::CountOnWheel() {
    if (!CentralCountersEnabled) return;
    if (!storedDebtToWheel) {
        const TParamAnswer stored = pGameDBSrv->ReadParam(StationAddress(), DEBT_TO_WHEEL);
        if (!stored.Answered) return;
        storedDebtToWheel = stored.Text;
        AddDebts(stored.Text, owedToWheel);
    }
    for (auto& [counter, counts] : owedToWheel) {
        const int next = static_cast<int>(std::min<long long>(counts, INT32_MAX));
        if (next > 0 && central(counter, next) == 0) counts -= next;
    }
    const std::string debt = DebtText(owedToWheel);
    if (debt != storedDebtToWheel &&
        pGameDBSrv->_SetParam(StationAddress(), "Counters", DEBT_TO_WHEEL, std::nullopt, debt.c_str(),
                              "Counts that the wheel's meters still lack",
                              "Written by the station: don't change it.", 11, false) >= 0)
        storedDebtToWheel = debt;
}

void TCounterSystemObject::SeedMeter8() {
    if (isMeter8Seeded || pGameDBSrv->IsTransactionStarted()) return;
    isCatchingUp = true;
    const int result = pGameDBSrv->InTransaction([&] {
        const TParamAnswer seeded = pGameDBSrv->ReadParam(StationAddress(), METER_8_SEEDED_MODE);
        if (!seeded.Answered) return -1;
        if (seeded.Found && seeded.Number == Mcnt8Mode) return 0;
        if (seeded.Found || modeAtLoad != Mcnt8Mode) {
            const long long level = GetCounter(SourceOfMeter8(Mcnt8Mode), nullptr, true);
            if (level < 0 || ResetCounter(MECHANICAL_COUNTER_8) != 0 ||
                (level > 0 && Store(MECHANICAL_COUNTER_8, level, +1) != 0))
                return -1;
        }
        return pGameDBSrv->_SetParam(StationAddress(), "Counters", METER_8_SEEDED_MODE, Mcnt8Mode,
                                     std::to_string(Mcnt8Mode).c_str(), "Mode that counter 8 was set for",
                                     "Written by the station: don't change it.", 11, seeded.Found);
    });
    isCatchingUp = false;
    isMeter8Seeded = result >= 0;
    meterLevels.erase(MECHANICAL_COUNTER_8);
    Mcnt8Remainder = 0;
}

// While the new mode can't be read the old one goes on, and counter 8 still fits it.
void TCounterSystemObject::OnMeter8ModeSaved() {
    const TParamAnswer mode = pGameDBSrv->ReadParam(StationAddress(), "MCNT_8_MODE");
    if (!mode.Found || mode.Number == Mcnt8Mode) return;
    Mcnt8Mode = static_cast<long>(mode.Number);
    isMeter8Seeded = false;
    SeedMeter8();
}

int TCounterSystemObject::MechanicalCountersPoll(int, long long, bool force) {
    // A meter can't be turned back: it moves only when the counters it follows are safe in the database.
    if (isCatchingUp || pGameDBSrv->IsTransactionStarted()) return 0;
    SeedMeter8();
    const int source8 = isMeter8Seeded ? SourceOfMeter8(Mcnt8Mode) : 0;
    isCatchingUp = true;
    metersAreBehind = false;
    std::vector<TMeterStep> steps;
    long long remainder = Mcnt8Remainder;
    const int result = pGameDBSrv->InTransaction([&] {
        steps.clear();
        remainder = Mcnt8Remainder;
        if (force && !ReadSourcesAnew()) return -1;
        const auto add = [&](int counter, long long count) {
            if (count > 0) steps.push_back({counter, static_cast<uint32_t>(count)});
        };
        for (const auto& meter : METERS) add(meter.Counter, CatchUp(meter.Source, meter.Counter));
        if (source8 == LIFETIME_COUNTER_BET) {
            remainder += CatchUp(LIFETIME_COUNTER_BET, MECHANICAL_COUNTER_8) * Mcnt8Mode;
            add(MECHANICAL_COUNTER_8, remainder / 100);
            remainder %= 100;
        } else if (source8 == COUNTER_JACKPOTS) {
            add(MECHANICAL_COUNTER_8, CatchUp(COUNTER_JACKPOTS, MECHANICAL_COUNTER_8));
        }
        return 0;
    });
    isCatchingUp = false;
    if (result != 0) return result;
    meterLevels.clear();
    Mcnt8Remainder = remainder;
    for (const TMeterStep& step : steps) DriveMeter(step);
    CountOnWheel();
    return 0;
}

// --- What is counted by itself

long long TCounterSystemObject::MoneyToCredit(double money) {
    if (!pGameClient) pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    return pGameClient ? pGameClient->MoneyToCredit(money) : 0;
}

void TCounterSystemObject::aaCounterZero(const std::string&, intptr_t, intptr_t counter) {
    ResetCounter(static_cast<int>(counter));
}

void TCounterSystemObject::aaCounterToggle(const std::string&, intptr_t, intptr_t counter) {
    IncrementCounter(static_cast<int>(counter), 1);
}

// The only record of what was taken out with it: what can't be read stays counted.
void TCounterSystemObject::OnStackerBack(const std::string&, intptr_t, intptr_t) {
    long long bills = 0, credits = 0;
    const int result = pGameDBSrv->InTransaction([&] {
        bills = GetCounter(COUNTER_BILLS_IN_STACKER, nullptr, false);
        credits = GetCounter(COUNTER_BILL_CREDITS_IN_STACKER, nullptr, false);
        if (bills < 0 || credits < 0) return -1;
        return ResetCounter(COUNTER_BILLS_IN_STACKER) + ResetCounter(COUNTER_BILL_CREDITS_IN_STACKER);
    });
    if (result == 0 && bills > 0)
        pApplication->WriteLog(
            LS_OPERATOR_ACTIVITY | LT_CRITICAL_INFO, 0,
            "The stacker was emptied. Since the last time %lld bills, %lld credits had come in.", bills,
            credits);
}

int TCounterSystemObject::CountBill(int value) {
    const long long credits = MoneyToCredit(static_cast<double>(value));
    return pGameDBSrv->InTransaction([&] {
        IncrementCounter(COUNTER_BILLS_IN_STACKER, 1);
        IncrementCounter(COUNTER_BILL_CREDITS_IN_STACKER, credits);
        IncrementCounter(COUNTER_BILL_CREDITS, credits);
        IncrementCounter(COUNTER_BILL_MONEY, value);
        int counter = COUNTER_FIRST_BILL_VALUE;
        for (int known : BILL_VALUES) {
            if (value == known) IncrementCounter(counter, 1);
            ++counter;
        }
        return 0;
    });
}

void TCounterSystemObject::aaOnBonusSpinWin(const std::string&, intptr_t amount, intptr_t) {
    pGameDBSrv->InTransaction([&] {
        IncrementCounter(COUNTER_BONUS_SPIN_CREDITS, static_cast<int32_t>(amount));
        return IncrementCounter(COUNTER_BONUS_SPINS, 1);
    });
}
