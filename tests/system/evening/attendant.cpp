#include "tests/system/evening/attendant.h"

#include "link/access_code.h"
#include "station/devices/payout.h"
#include "station/menus/menu_parts.h"
#include "station/menus/money/preset_keys.h"

namespace evening {
namespace {

template <class Key>
constexpr Point On(const Key& key) {
    constexpr int FINGER = 20;  // from its corner
    return {key.x + FINGER, key.y + FINGER};
}
constexpr Point PAY_IN = On(PAY_IN_BUTTON), PAY_OUT = On(PAY_OUT_BUTTON), UNLOCK = On(UNLOCK_BUTTON);
constexpr Point CONTINUE = On(CONTINUE_BUTTON), TEN = On(PRESET_KEYS[1]), OK = On(OK_BUTTON);
constexpr Point CONFIRM = On(CONFIRM_BUTTON);
constexpr Point Digit(int digit) {
    return On(QUESTION_DIGITS.PlaceOf(digit));
}
constexpr Point YES = Digit(5), NO = Digit(8);

constexpr int FIRST_WHEEL_ERROR = 54, LAST_WHEEL_ERROR = 90;
constexpr Moment WALK = 2 * SECOND;  // until he is at a station that calls

}  // namespace

void Attendant::MakeRound() {
    LookAfterWheel();
    for (Cabinet& cabinet : hall.Cabinets) LookAfter(cabinet);
    if (mood != Mood::Lively || Now() < nextMeddling) return;
    Meddle(dice.Among(hall.Cabinets));
    nextMeddling = Now() + dice.Between(3, 12) * SECOND;
}

void Attendant::LookAfterWheel() {
    const int phase = hall.AskMaster("GetGameState");
    if (phase == 0) hall.AskMaster("ResumeSA");
    if (phase >= FIRST_WHEEL_ERROR && phase <= LAST_WHEEL_ERROR)
        hall.AskMaster("GameContinue", 0, XmlRpc::XmlRpcValue::ValueArray{AccessCode()});
}

void Attendant::LookAfter(Cabinet& cabinet) {
    const Sight sight = cabinet.Look();
    if (sight.Lock == LOCK_NONE || Now() < sight.LockedSince + WALK) return;
    // If he can't confirm it at once, he has to read first of one that a power cut has ended.
    if (sight.Lock == LOCK_HANDPAY_PENDING)
        UseMenu(cabinet, {CONFIRM}, Now() > sight.LockedSince + 3 * WALK ? 3 * SECOND : 0);
    try {
        if (!sight.PayersInDoubt.empty()) return AnswerForPayer(cabinet, *sight.PayersInDoubt.begin());
        if (sight.BillInDoubt != 0) return AnswerForBill(cabinet, sight.BillInDoubt);
    } catch (const platform::DatabaseError&) {
        return;  // it has been killed, and he comes back
    }
    switch (sight.Lock) {
        case LOCK_HANDPAY_REQUESTED:
        case LOCK_BILL_ACCEPTOR_ERROR:
        case LOCK_DOOR_OPEN:
        case LOCK_HOPPER:  // which is not his to lift
            return UseMenu(cabinet, {UNLOCK});
    }
}

// It is inside if the acceptor has kept one since the record was made: no later one is taken meanwhile.
void Attendant::AnswerForBill(Cabinet& cabinet, int record) {
    const auto age = hall.Casino.Sql(
        "select datediff(millisecond from MON_OPERATION_TIME to cast('now' as timestamp)) from MONETARY "
        "where MON_ID = " +
        std::to_string(record));
    UseMenu(cabinet, {UNLOCK, cabinet.Bills().SinceKeptMs() < age.at(0)[0] ? NO : YES});
}

// The player has what came out beyond the books, or lacks what they have too much.
void Attendant::AnswerForPayer(Cabinet& cabinet, int payer) {
    const std::string station = "CLIENT_IP = '" + hall.Casino.Ip(cabinet.Index) + "'";
    platform::DatabaseConnection connection(hall.Casino.address);
    platform::DatabaseTransaction reading(connection, {platform::Access::Read});
    platform::DatabaseStatement note(reading, "select NUM_VALUE, STR_VALUE from CONFIGURATION where " +
                                                  station + " and ATTR_NAME = 'PAYOUT_UNSETTLED_" +
                                                  std::to_string(payer) + "'");
    note.Execute();
    note.Fetch();
    const TPayout payout = TPayout::FromNote(note.Integer(0), note.Text(1));
    if (!payout.IsOpen()) return UseMenu(cabinet, {UNLOCK});

    const int64_t booked = hall.Casino.Sql(
        "select sum(MON_CREDIT_VALUE) from MONETARY where " + station +
        " and MON_OPERATION_TYPE = 'OUT' and MON_C_ID = " + std::to_string(payout.MCID))[0][0];
    const int64_t has = (payout.Kind == TPayout::Order ? payout.KnownPaid() : payout.Whole) +
                        cabinet.CoinBoard->Paid(payer) - booked / payout.ValueCents;
    if (payout.Count == 1) return UseMenu(cabinet, {UNLOCK, has == payout.Whole ? YES : NO});
    std::vector<Point> keys{UNLOCK};
    for (const char digit : std::to_string(has)) keys.push_back(Digit(digit - '0'));
    keys.push_back(CONFIRM);
    UseMenu(cabinet, keys);
}

void Attendant::Meddle(Cabinet& cabinet) {
    if (cabinet.CoinBoard)
        for (const int payer : {1, 2, 3}) cabinet.CoinBoard->SetStock(payer, dice.OneIn(5) ? 2 : 1000);
    if (cabinet.Look().Lock != LOCK_NONE) return;
    switch (dice.Between(1, 9)) {
        case 1:
        case 2:
            cabinet.NoteKeyedIn(1000);
            return UseMenu(cabinet, {PAY_IN, TEN, OK});
        case 3:
        case 4:
            return UseMenu(cabinet, {PAY_OUT, OK, CONFIRM});
        case 5:
        case 6:
            return cabinet.Order("PAYOUT");
        case 7:
        case 8:
            cabinet.IOBoard->Order("open 0");
            Pause(dice.Between(300, 2000));
            cabinet.IOBoard->Order("close 0");
            return UseMenu(cabinet, {CONTINUE});
        default:
            hall.AskMaster("PauseSA");
            Pause(dice.Between(300, 3000));
    }
}

void Attendant::UseMenu(Cabinet& cabinet, const std::vector<Point>& keys, Moment reading) {
    const std::lock_guard seat(cabinet.Seat);
    cabinet.KeyReader->Order("in 1 2 3 4 5 6 7");
    if (Within(3 * SECOND, [&] { return cabinet.Look().IsKeyIn; })) {
        Pause(reading);
        for (const Point key : keys) {
            Pause(300);
            cabinet.Press({cabinet.Display.Menu.X + key.X, cabinet.Display.Menu.Y + key.Y});
        }
        Pause(300);
    }
    cabinet.KeyReader->Order("out");
    Within(3 * SECOND, [&] { return !cabinet.Look().IsKeyIn; });
}

}  // namespace evening
