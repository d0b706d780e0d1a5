#include "tests/system/evening/hall.h"

#include "link/client/master_client.h"
#include "tests/station/devices/simulated/money_setup.h"

namespace evening {
namespace {

constexpr int BET_SECONDS = 6;
constexpr unsigned WHEELS_DICE = 900;

int PortOf(const platform::DatabaseAddress& address) {
    return std::stoi(address.Server.substr(address.Server.find('/') + 1));
}

}  // namespace

Hall::Hall(const Equipment& equipment, unsigned seed)
    : Casino(equipment.Programs + "/kv7", equipment.Programs + "/" + equipment.Master, Board.Port(),
             BET_SECONDS),
      DatabaseLine(PortOf(Casino.address)),
      MasterLine(Casino.Port()),
      programs(equipment.Programs),
      zeros(equipment.Wheel),
      jackpotHasNumber(seed % 3 != 0) {
    Casino.master.Kill();
    SetUpWheel(seed);
    SetUpHouseRules();
    const Screen& small = zeros == Zeros::One ? SMALL_SCREEN_WITH_ONE_ZERO : SMALL_SCREEN;
    const Screen& large = zeros == Zeros::One ? small : LARGE_SCREEN;
    Cabinets.emplace_back(Casino, 0, large, Money::CoinsAndOwnValidator);
    Cabinets.emplace_back(Casino, 1, small, Money::CoinBoardAlone);
    Cabinets.emplace_back(Casino, 2, large, Money::TicketsFirst);
    Cabinets.emplace_back(Casino, 3, small, Money::TransfersFirst);
    Casino.StartMaster();
    for (const Cabinet& cabinet : Cabinets) {
        Casino.stations.emplace_back(
            programs + "/" + cabinet.Display.Program,
            Casino.folder / ("station" + std::to_string(cabinet.Index + 1) + ".out"));
        StartStation(cabinet.Index);
    }
}

void Hall::SetUpWheel(unsigned seed) {
    Board.WithWheel([&](TSimulatedWheel& wheel) {
        wheel.Habits.Slots = static_cast<int>(NumbersOf(zeros).size());
        wheel.Habits.CirclesAfter = 500;
        wheel.Habits.FallsAfter = 6500;  // when no station can save bets any more
        wheel.Habits.ReadEvery = 300;
        wheel.Habits.ChooseSlot = [this, dice = Dice(seed, WHEELS_DICE)](int slots) mutable {
            int slot = dice.Between(0, slots - 1);
            const std::vector<int>& numbers = NumbersOf(zeros);
            const auto lucky = std::find(numbers.begin(), numbers.end(), luckyNumber.load());
            if (lucky != numbers.end() && dice.OneIn(5)) slot = static_cast<int>(lucky - numbers.begin());
            const std::lock_guard lock(ballsMutex);
            balls.push_back({Now(), numbers[slot]});
            return slot;
        };
    });
}

void Hall::SetUpHouseRules() {
    for (const std::string& statement : money_setup::Statements()) Casino.Sql(statement);
    const std::pair<const char*, int> settings[] = {
        {"RPC_PORT_RNG1", MasterLine.Port()},
        {"IS_DOUBLE_ZERO", zeros == Zeros::Two},
        {"SCREEN_ROTATE", 0},
        {"PAYOUT_BUTTON_DISABLED", 2},  // the key pays at once
        {"HOPER_EMPTY_DO_HANDPAY", 1},
        {"AFT_RESTRICTED_ENABLED", 1},
        {"JACKPOT_AVAILABLE", 1},
        {"JACKPOT_ENABLE", 1},
        {"JACKPOT_MODE", jackpotHasNumber},
        {"JACKPOT_MIN_BET_CENTS", 1},
        {"J_GOLD_EVERY_MIN", 1},
        {"J_GOLD_EVERY_MAX", 1},
        {"J_GOLD_LUCKY_WHILE_BETS_OPEN", 1},
        {"JACKPOT_AUTO_RESET", 1},
        {"J_GOLD_FREQUENCY", 8},
        {"J_GOLD_INCREMENT_PERCENT_CENTS", 1000},
        {"J_GOLD_POT_RELOAD_INIT_CENTS", 1000},
    };
    for (const auto& [name, value] : settings) Casino.Set("192.168.0.0", name, value);
    Casino.Sql("select RES_RESULT from J_ADD_TO_POT('GOLD', 1000, 1000)");
}

void Hall::StartStation(size_t index) {
    Cabinets[index].NoteStationsStart();
    Casino.stationSettings = {{"WORKING_DIR", programs + "/" + Cabinets[index].Display.Artwork},
                              {"DB_SRV", "127.0.0.1/" + std::to_string(DatabaseLine.Port())},
                              {"INSTALL_ROOT", Casino.folder.string()},
                              {"TRIAL_MONEY", "0"}};
    Casino.StartStation(index);
}

std::optional<int> Hall::NumberUnderBall() {
    const bool lies =
        Board.WithWheel([](TSimulatedWheel& wheel) { return wheel.Ball() == wheel.BALL_ON_WHEEL; });
    const std::lock_guard lock(ballsMutex);
    return lies && !balls.empty() ? std::optional(balls.back().Number) : std::nullopt;
}

std::optional<int> Hall::LuckyNumber() {
    constexpr int PLACE_OF_LUCKY_NUMBER = 11;
    luckyNumber = AskMaster("GetGameState", PLACE_OF_LUCKY_NUMBER);
    return luckyNumber >= 0 ? std::optional<int>(luckyNumber) : std::nullopt;
}

int Hall::AskMaster(const char* method, int place, const XmlRpc::XmlRpcValue& input) {
    XmlRpc::XmlRpcValue answer;
    if (!TMasterClient("127.0.0.1", Casino.Port()).Call(method, input, answer, 2)) return -1;
    return answer.getType() == XmlRpc::XmlRpcValue::TypeArray ? int(answer[place]) : -1;
}

Facts Hall::Testify(bool withMeters) {
    Facts facts;
    facts.Wheel = zeros;
    facts.JackpotHasNumber = jackpotHasNumber;
    for (Cabinet& cabinet : Cabinets) facts.Cabinets.push_back(cabinet.Testify(withMeters));
    const std::lock_guard lock(ballsMutex);
    facts.Balls = balls;
    return facts;
}

}  // namespace evening
