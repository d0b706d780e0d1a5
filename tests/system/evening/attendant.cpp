#include "tests/system/evening/attendant.h"

#include "link/access_code.h"

namespace evening {
namespace {

// From the corner of the menu's keys.
constexpr Point PAY_IN{65, 97}, PAY_OUT{240, 97}, UNLOCK{153, 388}, CONTINUE{240, 388};
constexpr Point PLAYER_HAS_IT{150, 228}, IT_IS_INSIDE{150, 309};
constexpr Point TEN{153, 247}, KEYPAD_OK{153, 388}, CONFIRM{240, 388};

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
    if (Now() < sight.LockedSince + WALK) return;
    if (sight.AsksForBill)
        return UseMenu(cabinet, {UNLOCK, cabinet.Bills().HasKeptLast() ? IT_IS_INSIDE : PLAYER_HAS_IT});
    switch (sight.Lock) {
        case LOCK_HANDPAY_PENDING:
            return UseMenu(cabinet, {CONFIRM});
        case LOCK_HANDPAY_REQUESTED:
        case LOCK_BILL_ACCEPTOR_ERROR:
        case LOCK_DOOR_OPEN:
        case LOCK_HOPPER:  // which is not his to lift
            return UseMenu(cabinet, {UNLOCK});
    }
}

void Attendant::Meddle(Cabinet& cabinet) {
    if (cabinet.CoinBoard)
        for (const int payer : {1, 2, 3}) cabinet.CoinBoard->SetStock(payer, dice.OneIn(5) ? 2 : 1000);
    if (cabinet.Look().Lock != LOCK_NONE) return;
    switch (dice.Between(1, 9)) {
        case 1:
        case 2:
            cabinet.NoteKeyedIn(1000);
            return UseMenu(cabinet, {PAY_IN, TEN, KEYPAD_OK});
        case 3:
        case 4:
            return UseMenu(cabinet, {PAY_OUT, KEYPAD_OK, CONFIRM});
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

void Attendant::UseMenu(Cabinet& cabinet, std::initializer_list<Point> keys) {
    const std::lock_guard seat(cabinet.Seat);
    cabinet.KeyReader->Order("in 1 2 3 4 5 6 7");
    if (Within(3 * SECOND, [&] { return cabinet.Look().IsKeyIn; })) {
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
