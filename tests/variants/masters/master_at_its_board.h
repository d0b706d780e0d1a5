#pragma once

#include <algorithm>
#include <functional>
#include <future>
#include <ostream>
#include <string>
#include <utility>

#include "link/wheel_order.h"
#include "tests/master/trial_game.h"
#include "tests/variants/masters/trial_line.h"
#include "variants/master-legacy/legacy_cb3driver.h"
#include "variants/master-legacy/legacy_game.h"

struct TMaster {
    const char* Name;
    TRGSAObject* (*NewGame)();
    TVCBDriver* (*NewBoard)(TTrialLine& line, std::function<uint32_t()>& pass);
};

inline std::ostream& operator<<(std::ostream& out, const TMaster& master) {
    return out << master.Name;
}

template <class Driver>
TVCBDriver* NewBoardOn(TTrialLine& line, std::function<uint32_t()>& pass) {
    auto* const driver = new TDriverOnTrialLine<Driver>(line);
    pass = [driver] { return driver->Pass(); };
    return driver;
}

inline const TMaster MASTERS[] = {
    {"wheelhost", [] { return new TRGSAObject; }, NewBoardOn<TCB3Driver>},
    {"legacy", []() -> TRGSAObject* { return new TLegacyGame; }, NewBoardOn<TLegacyCB3Driver>},
};

// One master with its real driver at a played board, and a clock that runs as fast as they can work. Nobody
// helps.
class MasterAtItsBoard : public TrialGame {
public:
    void HideDatabase(bool isAway) {
        const std::string path = wheel.Address().Path, hidden = path + ".away";
        std::filesystem::rename(isAway ? path : hidden, isAway ? hidden : path);
        if (isAway) dbcon::Disconnect();
    }

    // Until it is let go nobody gets an answer, and whoever asks waits.
    void HoldDatabase() { isDatabaseHeld = dbcon::StartTransaction() == 0; }
    void LetDatabaseGo() {
        if (std::exchange(isDatabaseHeld, false)) dbcon::CommitTransaction();
        if (mainThread.valid()) mainThread.get();
    }

    // As after a power cut. The wheel has turned on meanwhile.
    void Restart() {
        constexpr uint32_t STARTS_AFTER_MS = 4000;
        Stop();
        platform::AdvanceClock(STARTS_AFTER_MS);
        line.Wheel.Advance(STARTS_AFTER_MS);
        Start();
    }

    TTrialLine line;
    bool DoesMainThreadLog = false;  // it then waits for the database, whatever it does

protected:
    explicit MasterAtItsBoard(const TMaster& master) : master(master) {
        Set("DEMO_TIME", 15);
        Set("SAME_WIN_NUMBER_MAX", 0);
        line.Wait = [this](int milliseconds) { Elapse(milliseconds); };
    }
    TRGSAObject* NewGame() override { return master.NewGame(); }
    TVCBDriver* NewBoard() override { return master.NewBoard(line, pass); }

    void Elapse(int milliseconds) {
        constexpr int STEP = 50;
        for (; milliseconds > 0; milliseconds -= STEP) {
            const int step = std::min(milliseconds, STEP);
            platform::AdvanceClock(static_cast<uint32_t>(step));
            line.Wheel.Advance(static_cast<uint32_t>(step));
            Poll();
            Watch();
        }
    }

    void Poll() {
        using std::chrono::milliseconds;
        if (isDatabaseHeld && DoesMainThreadLog) return;
        if (mainThread.valid() && mainThread.wait_for(milliseconds(0)) != std::future_status::ready) return;
        if (!isDatabaseHeld) return void(application->Poll());
        mainThread = std::async(std::launch::async, [this] { application->Poll(); });
        mainThread.wait_for(milliseconds(200));
    }

    void Watch() override {
        if (Published() == NO_NUMBER || game->Exported.Get().GameID == lastGame) return;
        lastGame = game->Exported.Get().GameID;
        ++games;
        EXPECT_EQ(Published(), NumberInSlot(line.Wheel.WinSlot(), 0, true)) << story;
    }

    template <class Condition>
    bool Comes(int seconds, Condition condition) {
        for (const uint32_t start = platform::Ticks(); !condition();) {
            if (platform::Ticks() - start > static_cast<uint32_t>(seconds) * 1000) return false;
            Elapse(static_cast<int>(pass()));
        }
        return true;
    }
    bool PlaysGames(int count, int seconds = 300) {
        return Comes(seconds, [this, wanted = games + count] { return games >= wanted; });
    }

    const TMaster master;
    std::function<uint32_t()> pass;
    std::string story;
    uint32_t lastGame = 0;
    int games = 0;

private:
    bool isDatabaseHeld = false;
    std::future<void> mainThread;  // while the database is held
};
