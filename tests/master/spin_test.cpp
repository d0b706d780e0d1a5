#include "master/game/spin.h"

#include <gtest/gtest.h>

#include "master/drivers/cb3_protocol.h"
#include "master/drivers/cylinder_state.h"
#include "master/drivers/simulated_wheel.h"
#include "platform/clock.h"

namespace {

constexpr int FAIR_SLOT = 7, CHOSEN_SLOT = 20;
constexpr int FALLS_AFTER = 4000, SETTLES_AFTER = 1000;
constexpr int STEP = 50;

// What a cheat has done with one throw of the ball. Times are ms since the blow.
struct TTrick {
    int CutAt, CutFor;
    bool MovesBall;       // while the master hears nothing
    bool CutsPower;       // of the board as well, which then remembers no door
    bool RestartsMaster;  // for as long as that
    bool FlickersMains;   // ten changes a second, from the blow on
};

std::ostream& operator<<(std::ostream& out, const TTrick& trick) {
    return out << "cut at " << trick.CutAt << " for " << trick.CutFor
               << (trick.MovesBall ? ", ball moved" : "") << (trick.CutsPower ? ", power cut" : "")
               << (trick.RestartsMaster ? ", master restarted" : "")
               << (trick.FlickersMains ? ", mains flicker" : "");
}

// The wheel's board, and what a master makes of its answers.
class TTable {
public:
    explicit TTable(const TTrick& trick) : trick(trick) {
        platform::TakeOverClock();
        platform::AdvanceClock(10000);
        board.Habits.FallsAfter = FALLS_AFTER;
        board.Habits.SettlesAfter = SETTLES_AFTER;
        board.Habits.MinimumLaps = 0;
        board.Habits.ChooseSlot = [](int) { return FAIR_SLOT; };
        Ask(cb3::STATUS_REQUEST);
        board.Answer({cb3::SET_MOTOR_SPEED, {255, 4}});
        wheel->Spin.Begin(platform::Ticks());
        board.Answer({cb3::BLOW, {255, 10, 0}});
        spin.IsBlown = true;
        spin.Stakes = TSpin::STORED;
        spin.ShownClosedAt = spin.SavingEndsAt = platform::Ticks() - LAST_BETS_TRUSTED_MS;
    }
    ~TTable() { platform::ReleaseClock(); }

    // The slot that decides, -1 for a ball that decides nothing, -2 when nobody ever knows.
    int Play() {
        for (int time = 0; time < 60000; time += STEP) {
            platform::AdvanceClock(STEP);
            board.Advance(STEP);
            const bool isCut = time >= trick.CutAt && time < trick.CutAt + trick.CutFor;
            if (trick.FlickersMains && time % 100 == 0 && !(isCut && trick.CutsPower))
                board.SetMainPower(time % 200 != 0);
            if (isCut) {
                Cut(time);
                continue;
            }
            if (time == trick.CutAt + trick.CutFor) EndCut();
            Ask(cb3::STATUS_REQUEST);
            const TVerdict verdict = JudgeNow();
            if (IsVoid(verdict)) return -1;
            if (verdict == TVerdict::Fair && readings >= READINGS_THAT_AGREE) return spin.Number;
        }
        return -2;
    }
    bool WasRead = false;  // before the cut

private:
    TVerdict JudgeNow() {
        const TSpinRecord& record = wheel->Spin.Record();
        spin.Number = record.Slot == TSpinRecord::NO_SLOT ? NO_NUMBER : record.Slot;
        while (wheel->TakeWinNumber()) ++readings;
        return Judge(spin, record);
    }
    void Cut(int time) {
        if (time == trick.CutAt) WasRead = spin.Number != NO_NUMBER;
        if (trick.MovesBall && time == trick.CutAt + trick.CutFor / 2) {
            board.Habits.ChooseSlot = [](int) { return CHOSEN_SLOT; };
            if (!trick.CutsPower) board.SetDoor(0, true);
            board.PutBall(TSimulatedWheel::BALL_GONE);
            board.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
            if (!trick.CutsPower) board.SetDoor(0, false);
        }
        if (trick.RestartsMaster) return;
        board.Answer({cb3::STATUS_REQUEST, {}});  // gets lost
        wheel->Spin.MissAnswer(platform::Ticks());
    }
    void EndCut() {
        if (trick.CutsPower) board.LosePower();
        if (!trick.RestartsMaster) return;
        const int noted = spin.Number;
        wheel = std::make_unique<TCylinderState>();
        spin = {};
        spin.IsBlown = true;
        spin.TakenUp = noted;
        spin.Stakes = TSpin::STORED;
        readings = 0;
        board.Answer({cb3::RESET, {}});
        board.Answer({cb3::SET_MOTOR_SPEED, {255, 4}});
    }
    void Ask(cb3::TCode code) {
        const easyserial::TMessage answer = board.Answer({code, {}});
        if (answer.Command == cb3::STATUS_REQUEST_RESPONSE) wheel->Update(*cb3::DecodeStatus(answer.Data));
        if (answer.Command == cb3::EVENT_STACK_RESPONSE) wheel->TakeEvent(answer.Data);
        if (answer.Command != cb3::DEVICE_NOT_INITIALIZED) return;
        wheel->Spin.MissAnswer(platform::Ticks());
        wheel->ForgetCounts();
        board.Answer({cb3::RESET, {}});
        board.Answer({cb3::SET_MOTOR_SPEED, {255, 4}});
    }

    const TTrick trick;
    TSimulatedWheel board;
    std::unique_ptr<TCylinderState> wheel = std::make_unique<TCylinderState>();
    TSpin spin;
    int readings = 0;
};

// However he times it, a cut neither chooses a number nor has a ball thrown again whose number was read.
TEST(Spin, NoCutServesACheat) {
    int decided = 0, voided = 0;
    for (int at = 0; at <= 8000; at += 250)
        for (const int lasts : {0, 300, 800, 1400, 3000, 20000})
            for (int hands = 0; hands < 16; ++hands) {
                const TTrick trick{
                    at, lasts, (hands & 1) != 0, (hands & 2) != 0, (hands & 4) != 0, (hands & 8) != 0};
                // A hand needs its time.
                if (trick.MovesBall && lasts < 1000) continue;
                TTable table(trick);
                const int outcome = table.Play();
                const bool mustDecide =
                    !trick.MovesBall && (table.WasRead || (lasts < 1000 && !trick.RestartsMaster));
                EXPECT_TRUE(outcome == FAIR_SLOT || (outcome == -1 && !mustDecide))
                    << trick << ": " << outcome;
                ++(outcome == FAIR_SLOT ? decided : voided);
            }
    EXPECT_GT(decided, 500);
    EXPECT_GT(voided, 500);
}

}  // namespace
