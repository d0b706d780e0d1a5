#pragma once

#include <algorithm>
#include <cstdint>
#include <mutex>
#include <optional>

#include "master/game/game_state.h"
#include "master/game/spin.h"
#include "platform/clock.h"

// What the game module tells the stations, and what they tell it. One lock, held for copies only: an answer
// to a station never waits for the game, the board or the database.
class TGameExportedData {
public:
    struct TValues {
        uint32_t GameID = 0;
        int16_t TimeLeft = 0;              // seconds until bets close
        int32_t FullGameTimeWas = 0;       // ms; -1 once a bet has set the bet time
        int32_t FullBetTimeWas = 0;        // ms
        int16_t RemainingTimePercent = 0;  // 0..100
        int16_t GamePhase = GAME_INIT_STATE;
        int32_t GamePhaseSubId = 0;
        int16_t WinNumber = -1;  // -1 until it is final: stations pay what they read here
        int16_t LuckyNumber = -1;
        uint16_t AfterGameFinishState = STARTING_GAME_STATE;
        uint8_t BetCreditStatus = 0;        // bit 0 a bet was placed, bit 1 credit is on a table
        uint32_t BettingFinishedCount = 0;  // start presses in this game
        bool NeedsAttendant = false;        // to end an error that came too often
        bool BigDoorOpen = false, SmallDoorOpen = false, LogicDoorOpen = false, DepositBoxDoorOpen = false;
        // Blown for this game, and may still decide it: as far as a new master knows, the one that it finds
        // does.
        bool IsBallOut = true;
        // Ticks. Once the ball is out bets close by the clock, whatever the game is waiting for.
        std::optional<uint32_t> BetsCloseAt, ShownClosedAt;
        // Stations ask several times a second, and whoever can't doesn't reach the database either.
        std::optional<uint32_t> StationHeardAt;  // ticks, since bets were opened
        std::optional<uint32_t> StakeWaitedAt;   // the same, for one that had still to save its stake
        uint32_t BetSavingMs = 0;
        uint32_t StationsSilentMs = 0;  // at a stretch while bets were saved

        void CountSilence(uint32_t now) {
            if (!StationHeardAt || !BetsCloseAt) return;
            const uint32_t savingEndsAt = *BetsCloseAt + BetSavingMs;
            const uint32_t from = IsAtOrAfter(*StationHeardAt, *BetsCloseAt) ? *StationHeardAt : *BetsCloseAt;
            const uint32_t to = IsAtOrAfter(now, savingEndsAt) ? savingEndsAt : now;
            if (IsAtOrAfter(to, from)) StationsSilentMs = std::max(StationsSilentMs, to - from);
        }
    };

    TValues Get() const {
        std::lock_guard<std::mutex> lock(mutex);
        CloseBetsWhenDue();
        return values;
    }

    // Changes several values at once, so that no station sees half of it.
    template <class Change>
    auto Update(Change change) {
        std::lock_guard<std::mutex> lock(mutex);
        return change(values);
    }

private:
    void CloseBetsWhenDue() const {
        const uint32_t now = platform::Ticks();
        if (!values.BetsCloseAt) return;
        if (!values.ShownClosedAt && IsAtOrAfter(now, *values.BetsCloseAt)) values.ShownClosedAt = now;
        if (!values.ShownClosedAt) return;
        if (AreBetsOpen(values.GamePhase)) values.GamePhase = WAITING_WIN_NUMBER_STATE;
        values.TimeLeft = values.RemainingTimePercent = 0;
    }

    mutable std::mutex mutex;
    mutable TValues values;
};
