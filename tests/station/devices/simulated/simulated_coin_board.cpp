#include "tests/station/devices/simulated/simulated_coin_board.h"

#include <algorithm>
#include <utility>

namespace {

constexpr uint16_t ARC = 0xA001;
constexpr int COIN_MS = 120;
constexpr uint8_t TICKET = 20;
const std::vector<uint8_t> OK = {0x50};
const std::vector<uint8_t> FAILED = {0x4B};

template <class Value>
Value Next(std::deque<Value>& untold) {
    if (untold.empty()) return {};
    const Value first = untold.front();
    untold.pop_front();
    return first;
}

}  // namespace

bool TSimulatedCoinBoard::InsertCoin(int channel) {
    const auto lock = Lock();
    if (!HasPower() || !Accepts() || channel < 1 || channel > 8 || configuration[12 + channel] == 0)
        return false;
    coins.push_back(channel);
    untoldCoins.push_back(static_cast<uint8_t>(channel));
    FillHopper(configuration[12 + channel]);
    return true;
}

// The sorter sends the coin to the hopper at the end of its way, if that has room.
void TSimulatedCoinBoard::FillHopper(uint8_t coin) {
    constexpr int WAYS = 5;
    const auto way =
        std::find(configuration.begin(), configuration.begin() + WAYS, coin) - configuration.begin();
    for (const int i : {0, 1}) {
        const int capacity = configuration[WAYS + 3 * i] | configuration[WAYS + 3 * i + 1] << 8;
        if (way < WAYS && configuration[WAYS + 3 * i + 2] == way + 1 && payers[i].Stock < capacity)
            ++payers[i].Stock;
    }
}

bool TSimulatedCoinBoard::HasOpenNews() const {
    return Lock(), !untoldCoins.empty() || coinInLastAnswer != 0 || TSimulatedBillAcceptor::HasOpenNews();
}

// The coins that it hasn't told yet, it tells the next host.
void TSimulatedCoinBoard::NoteHostsEnd() {
    const auto lock = Lock();
    CutOffOpenBills();
    if (coinInLastAnswer != 0) cutOffCoins.push_back(std::exchange(coinInLastAnswer, 0));
}

void TSimulatedCoinBoard::PressKey(int key, bool pressed) {
    const auto lock = Lock();
    untoldKeys.push_back(static_cast<uint8_t>(key | pressed << 7));
}

void TSimulatedCoinBoard::ThrowOutTicket(const std::string& number) {
    const auto lock = Lock();
    numberRead = number;
    numberWaits = true;
    untoldBills.insert(untoldBills.end(), {{0, 20}, {0, 3}});
}

void TSimulatedCoinBoard::SetStock(int payer, int count) {
    const auto lock = Lock();
    payers.at(payer - 1).Stock = count;
}

void TSimulatedCoinBoard::LoseMemory() {
    const auto lock = Lock();
    for (TPayer& payer : payers) payer.Stock = payer.Paid = 0;
    ForgetWhatIsToPay();
}

void TSimulatedCoinBoard::ForgetWhatIsToPay() {
    const auto lock = Lock();
    for (TPayer& payer : payers) {
        payer.ToPay = 0;
        payer.Stopped = false;
    }
}

void TSimulatedCoinBoard::SetAnswering(int number, bool answers, int paidMeanwhile) {
    const auto lock = Lock();
    TPayer& payer = payers.at(number - 1);
    payer.FellSilentPaying = !answers && payer.IsPaying();
    payer.Answers = answers;
    payer.Stock -= paidMeanwhile;
    payer.ToPay = std::max(0, payer.ToPay - paidMeanwhile);
    payer.Paid += paidMeanwhile;
    payer.AllPaid += paidMeanwhile;
}

void TSimulatedCoinBoard::SetEEPROM(bool isThere) {
    const auto lock = Lock();
    hasEEPROM = isThere;
}

void TSimulatedCoinBoard::OnCommand(uint8_t command, std::function<uint8_t()> mishap) {
    const auto lock = Lock();
    mishaps[command] = std::move(mishap);
}

void TSimulatedCoinBoard::RestartBeforeAnswering() {
    const auto lock = Lock();
    restartsBeforeAnswering = true;
}

TSimulatedDevice::TFrame TSimulatedCoinBoard::LastData(uint8_t command) const {
    const auto lock = Lock();
    return lastData.count(command) ? lastData.at(command) : TFrame{};
}

bool TSimulatedCoinBoard::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    const std::vector<int> n(numbers.begin(), numbers.end());
    if (verb == "coin" && n.size() == 1) return Offered(InsertCoin(n[0]));
    if (verb == "key" && n.size() == 2) return PressKey(n[0], n[1] != 0), true;
    if (verb == "stock" && n.size() == 2 && n[0] >= 1 && n[0] <= 3) return SetStock(n[0], n[1]), true;
    return TSimulatedBillAcceptor::OnOrder(verb, numbers);
}

void TSimulatedCoinBoard::OnReceived(TInput& input) {
    for (; loadsFirmware && !input.empty(); input.pop_front()) {
        if (input.front() == 0xFC && !firmware.empty()) break;  // the image is text: the station is back
        if (input.front() == ':' || !firmware.empty()) firmware += static_cast<char>(input.front());
    }
    if (!input.empty()) loadsFirmware = false;

    while (const auto body = TakeBody(input, ARC)) {
        if (body->size() < 2) continue;
        const uint8_t sequence = (*body)[0], command = (*body)[1];
        if (isMuteAtFirst && configuration.empty() && command != 0xE0) continue;
        if (lastAnswer.empty() || lastAnswer[0] != sequence) {
            coinInLastAnswer = 0;
            hasNewsInLastAnswer = false;
            if (std::exchange(isBillInLastAnswer, false)) NoteBillHeard();
            const TFrame& data = lastData[command] = TFrame(body->begin() + 2, body->end());
            auto mishap = mishaps.extract(command);
            const uint8_t instead = mishap ? mishap.mapped()() : 0;
            if (!HasPower()) return;
            lastAnswer = instead != 0 ? TFrame{instead} : Answer(command, data);
            lastAnswer.insert(lastAnswer.begin(), sequence);
            if (std::exchange(restartsBeforeAnswering, false)) {
                SetPower(false);
                return SetPower(true);
            }
        }
        Send(Framed(lastAnswer, ARC));
    }
}

TSimulatedDevice::TFrame TSimulatedCoinBoard::Answer(uint8_t command, const TFrame& data) {
    TPayer& hopper = payers[command & 1];
    const int word = data.size() < 2 ? 0 : data[0] | data[1] << 8;
    const auto takeOff = [](TPayer& payer, int count) {
        payer.ToPay = std::max(0, payer.ToPay - count);
        payer.Stopped = payer.Stopped && payer.ToPay > 0;
        return OK;
    };
    switch (command) {
        case 0x11:
            return Status();
        case 0x01:
            return {0x02, 0, 0, 12, 7, 0, 0};
        case 0xE0:
            if (data.size() != 25) return FAILED;
            configuration = data;
            return OK;
        case 0xBF:
        case 0xAC:
            enabled = command == 0xBF;
            return OK;
        case 0x18:
        case 0x19:
        case 0x22:
        case 0x23:
            return Pay(hopper, word);
        case 0x94:
            return Pay(payers[2], data.empty() ? 0 : data[0]);
        case 0x20:
        case 0x21:
            hopper.Stopped = false;
            return OK;
        case 0x28:
        case 0x29:
            hopper.Stock += word;
            return OK;
        case 0x30:
        case 0x31:
            return takeOff(hopper, word);
        case 0xD0:
        case 0xD1:
            return takeOff(hopper, hopper.ToPay);
        case 0x95:
            return takeOff(payers[2], payers[2].ToPay);
        case 0x96:
            payers[2].Stock = 0;
            return OK;
        case 0x90:
            return Stack() ? OK : FAILED;
        case 0x93:
            return Return() ? OK : FAILED;
        case 0x97: {
            numberWaits = false;
            const std::string answer = "\x97" + numberRead;
            return {answer.begin(), answer.end()};
        }
        case 0xA0:
            if (data.size() < 3 || data.size() != 3u + data[2]) return FAILED;
            std::copy(data.begin() + 3, data.end(), memory.begin() + word);
            return OK;
        case 0xA1: {
            if (data.size() != 3) return FAILED;
            TFrame answer = {0xA1, data[0], data[1], data[2]};
            for (int i = 0; i < data[2]; ++i) answer.push_back(memory[word + i]);
            return answer;
        }
        case 0xF0:
            loadsFirmware = true;
            return OK;
        case 0x38:
        case 0x39:
        case 0xA2:
        case 0xC0:
        case 0xC2:
        case 0xC3:
            return OK;
        default:
            return {0x54};
    }
}

TSimulatedDevice::TFrame TSimulatedCoinBoard::Pay(TPayer& payer, int count) {
    if (!payer.Answers) return FAILED;
    formerPayers = payers;
    formerAnswers = tellsLate ? 2 : 0;
    if (payer.ToPay == 0) payer.Paid = 0;
    payer.ToPay += count;
    sinceCoin.Restart();
    return OK;
}

TSimulatedDevice::TFrame TSimulatedCoinBoard::Status() {
    const std::array<TPayer, 3> payers = formerAnswers > 0 ? formerPayers : this->payers;
    formerAnswers = std::max(0, formerAnswers - 1);
    TFrame data(30);
    const auto setWord = [&](int at, int value) {
        data[at] = value & 0xFF;
        data[at + 1] = value >> 8 & 0xFF;
    };
    data[0] = (untoldCoins.empty() ? 0 : 0x01) | (untoldKeys.empty() ? 0 : 0x02) | (enabled ? 0 : 0x40);
    data[2] = coinInLastAnswer = Next(untoldCoins);
    data[3] = Next(untoldKeys);
    data[12] = hasEEPROM << 2 | configuration.empty() << 4;
    data[18] = coinsAnswer | acceptorAnswers << 3 | payers[2].Answers << 4;
    for (const int i : {0, 1}) {
        const TPayer& hopper = payers[i];
        data[0] |= hopper.Stopped << (4 + i);
        setWord(4 + 4 * i, hopper.ToPay);
        setWord(6 + 4 * i, hopper.Stock);
        data[12] |= hopper.IsPaying() << i | (hopper.Stock < 10) << (5 + i);
        setWord(13 + 2 * i, hopper.Paid);
        data[18] |= hopper.Answers << (1 + i);
    }
    std::tie(data[21], data[22]) = Next(untoldBills);
    isBillInLastAnswer = data[21] != 0 && data[22] == 0;
    hasNewsInLastAnswer = data[2] != 0 || data[21] != 0 || data[22] != 0;
    const TPayer& recycler = payers[2];
    data[23] = (recycler.Stock == 0) | recycler.IsPaying() << 2 | numberWaits << 3;
    data[24] = static_cast<uint8_t>(recycler.Stock);
    data[recycler.Stopped ? 27 : 25] = static_cast<uint8_t>(recycler.ToPay);
    data[26] = static_cast<uint8_t>(recycler.Paid);
    data.insert(data.begin(), 0x11);
    return data;
}

void TSimulatedCoinBoard::OnTick() {
    TSimulatedBillAcceptor::OnTick();
    if (sinceCoin.Ms() < COIN_MS) return;
    sinceCoin.Restart();
    for (TPayer& payer : payers) {
        if (!payer.IsPaying() || !payer.Answers) continue;
        payer.Stopped = payer.Stock == 0 || payer.IsJammed;
        if (payer.Stopped) continue;
        --payer.Stock;
        --payer.ToPay;
        ++payer.Paid;
        ++payer.AllPaid;
    }
}

void TSimulatedCoinBoard::OnPowerOff() {
    NoteHostsEnd();
    while (!untoldCoins.empty()) cutOffCoins.push_back(Next(untoldCoins));
}

void TSimulatedCoinBoard::OnPowerOn() {
    TSimulatedBillAcceptor::OnPowerOn();
    configuration.clear();
    enabled = numberWaits = false;
    untoldBills.clear();
    lastAnswer.clear();
    lastData.clear();
}

void TSimulatedCoinBoard::OnStep() {
    const auto type = static_cast<uint8_t>(item.Type == 0 ? TICKET : item.Type);
    numberWaits = Step() == EBillStep::Escrow && type == TICKET;
    if (numberWaits) numberRead = item.Number;
    if (Step() == EBillStep::Escrow) {
        if (type != TICKET && (configuration[23] >> (type - 1) % 16 & 1) == 0)
            Return();
        else if (type != TICKET && (configuration[22] == 0 || !hasEscrow))
            Stack();
        else
            untoldBills.emplace_back(type, 1);
    } else if (Step() == EBillStep::Returning) {
        untoldBills.emplace_back(0, 1);
    } else if (Step() == EBillStep::Stacked) {
        if (type == configuration[21]) ++payers[2].Stock;
        untoldBills.emplace_back(type, 0);
        Enter(EBillStep::Idle);
    }
}

void TSimulatedCoinBoard::OnTrouble() {
    if (std::exchange(toldStackerOut, stackerOut) != stackerOut)
        untoldBills.emplace_back(0, stackerOut ? 11 : 12);
    if (jammed) untoldBills.emplace_back(0, Step() == EBillStep::Stacking ? 7 : 16);
}
