// As it stands this is one storm. For a long evening:
//
// EVENING_GAMES, EVENING_KILLS  it goes on until both are reached, or until a storm has brought a finding
// EVENING_MINUTES               no storm begins after so many
// EVENING_SEED                  the same throws again, as the one storm has by itself; when they meet the
//                               programs is still up to the machine
// EVENING_PROGRAMS              the folder of an optimised build, whose memory and pace are judged too;
//                               the seed then gives some evenings the legacy master or a single zero
// EVENING_KEEP                  a folder for the logs and the database of an evening with findings
#include "tests/system/evening/evening.h"

#include <gmock/gmock.h>

using namespace evening;

namespace {

constexpr unsigned OWNERS_DICE = 901;

int64_t Setting(const char* name, int64_t usual) {
    const char* text = std::getenv(name);
    return text ? std::atoll(text) : usual;
}

// The sanitizers hoard memory, and where all tests run side by side a station may need a minute just to
// start.
Plan PlanOfTonight() {
    const char* programs = std::getenv("EVENING_PROGRAMS");
    const int64_t usual = programs ? std::random_device()() % 1000000 : 1;
    const auto seed = static_cast<unsigned>(Setting("EVENING_SEED", usual));
    if (programs) {
        Dice dice(seed, OWNERS_DICE);
        const Equipment equipment{std::filesystem::absolute(programs),
                                  dice.OneIn(4) ? "wheelhost-legacy" : "wheelhost",
                                  dice.OneIn(4) ? Zeros::One : Zeros::Two};
        return {equipment, seed, 180 * SECOND, 60 * SECOND, true};
    }
    return {{BUILD_DIR}, seed, 70 * SECOND, 180 * SECOND, false};
}

void Keep(Hall& hall, unsigned seed) {
    const char* folder = std::getenv("EVENING_KEEP");
    if (!folder) return;
    platform::RunChild({"cp", "-a", hall.Casino.folder, folder + ("/evening-" + std::to_string(seed))}, 60000,
                       "");
}

TEST(AnEveningOfPlay, NoCreditIsLostOrMadeAndEveryStationPlaysOn) {
    const Plan plan = PlanOfTonight();
    Tell("EVENING_SEED=" + std::to_string(plan.Seed) + ": " + plan.Fitted.Master + ", " +
         std::to_string(NumbersOf(plan.Fitted.Wheel).size()) + " slots");
    ASSERT_TRUE(std::filesystem::exists(plan.Fitted.Programs + "/" + plan.Fitted.Master));
    const Moment lastStorm = Now() + Setting("EVENING_MINUTES", 1000000) * 60 * SECOND;
    Evening evening(plan);
    evening.PlayUntilEachHasBet();
    do {
        evening.Storm();
        evening.Recover();
        evening.PlayUntilEachHasBet();
        evening.BalanceBooks(plan.Recovery);
    } while (
        evening.AllFindings().empty() && Now() < lastStorm &&
        (evening.Games() < Setting("EVENING_GAMES", 0) || evening.Kills() < Setting("EVENING_KILLS", 0)));

    EXPECT_THAT(evening.AllFindings(), testing::IsEmpty());
    if (HasFailure()) return Keep(evening.TheHall(), plan.Seed);

    // A win that is paid once more leaves all accounts and their transfers in agreement.
    evening.TheHall().Casino.Sql(
        "select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.0', '192.168.0.1', 36, 11)");
    const Books books = ReadBooks(evening.TheHall().Casino.address, evening.TheHall().Cabinets.size(), 0);
    EXPECT_THAT(JudgeInPlay(books, evening.TheHall().Testify(false)),
                testing::Contains(testing::StartsWith("station 1, game 1: the win is ")));
}

}  // namespace
