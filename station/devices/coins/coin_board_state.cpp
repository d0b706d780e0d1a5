#include "station/devices/coins/coin_board_state.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "station/data/device_codes.h"
#include "station/devices/coins/coin_protocol.h"

namespace coinsdrv {

namespace {

using TData = std::vector<uint8_t>;

constexpr int FIRST_KEY_RELEASED = 0x20029;
constexpr int KEYS = 8;
constexpr int MOST_COIN_EVENTS = 256;  // of one answer: they only move a display

bool Bit(uint8_t byte, int bit) {
    return (byte >> bit & 1) != 0;
}

bool Rises(bool& field, bool value) {
    return !std::exchange(field, value) && value;
}

bool Falls(bool& field, bool value) {
    return std::exchange(field, value) && !value;
}

void Tell(TStatusNews& news, int event, intptr_t data1 = 0, intptr_t data2 = 0) {
    news.Events.push_back({DEVICE_COIN_BOARD | event, data1, data2});
}

void TakeBasics(TCoinsBoardState& state, const TData& data, TStatusNews& news) {
    const int key = data[3] & 0x7F;
    if (Bit(data[0], 1) && key < KEYS)
        news.Events.push_back(
            {EVENT_SWITCH_EDGE, FIRST_KEY_RELEASED + 8 * key + Bit(data[3], 7), std::time(nullptr)});
    if (Bit(data[0], 0) && CoinMCID(data[2]) != NO_MCID)
        Tell(news, EVENT_COIN_ACCEPTED, CoinMCID(data[2]), 1);

    state.AcceptanceDisabled = Bit(data[0], 6);
    for (const int i : {0, 1}) {
        THopperState& hopper = state.Hoppers[i];
        hopper.Full = Bit(data[0], 2 + i);
        if (Rises(hopper.Error, Bit(data[0], 4 + i))) Tell(news, EVENT_PAYER_EMPTY, i + 1, 1);
        hopper.CTG = WordAt(data, 4 + 4 * i);
        hopper.Stock = static_cast<int16_t>(WordAt(data, 6 + 4 * i));
    }
}

void TakeFlags(TCoinsBoardState& state, uint8_t flags, TStatusNews& news) {
    for (const int i : {0, 1}) {
        if (Falls(state.Hoppers[i].Busy, Bit(flags, i))) Tell(news, EVENT_PAYOUT_DONE, i + 1);
        state.Hoppers[i].Low = Bit(flags, 5 + i);
    }
    if (Falls(state.EEPROMPresent, Bit(flags, 2))) Tell(news, EVENT_EEPROM_LOST);
    news.MemoryFailed = Rises(state.NVMemoryFailure, Bit(flags, 3));
    news.WantsConfiguration = Bit(flags, 4);
}

void TakePaidCount(THopperState& hopper, int number, int paid, TStatusNews& news) {
    hopper.PaidByBoard = paid;
    if (hopper.CP < 0) {
        hopper.CP = hopper.CP == THopperState::NOT_MATCHED ? paid : hopper.CP + 1;
        return;
    }
    for (int left = std::min(paid - hopper.CP, MOST_COIN_EVENTS); left > 0; --left)
        Tell(news, EVENT_COIN_PAID, number, left - 1);
    hopper.CP = paid;
}

void TakeDevices(TCoinsBoardState& state, uint8_t bits, TStatusNews& news) {
    for (int device = 0; device < CCTALK_DEVICES; ++device) {
        const bool answers = Bit(bits, device);
        if (std::exchange(state.Answers[device], answers) != answers)
            Tell(news, answers ? EVENT_CCTALK_DEVICE_BACK : EVENT_CCTALK_DEVICE_LOST, device);
    }
}

void TakeRecycler(TRecyclerState& recycler, const TData& data, TStatusNews& news) {
    recycler.Empty = Bit(data[23], 0);
    recycler.Full = Bit(data[23], 1);
    if (Falls(recycler.Paying, Bit(data[23], 2)) && data[27] == 0)
        Tell(news, EVENT_PAYOUT_DONE, PAYER_RECYCLER);
    recycler.Available = data[24];
    recycler.PayoutRemain = data[25];
    recycler.PaidByBoard = data[26];
    if (std::exchange(recycler.PaidOut, data[26]) < data[26]) Tell(news, EVENT_COIN_PAID, PAYER_RECYCLER);
    if (std::exchange(recycler.UnableToPay, data[27]) == 0 && data[27] != 0)
        Tell(news, EVENT_PAYER_EMPTY, PAYER_RECYCLER);
    recycler.StoreToStacker = data[28];
    recycler.ToStackRemain = data[29];
}

}  // namespace

TStatusNews TakeStatus(TCoinsBoardState& state, const TData& data) {
    TStatusNews news;
    TakeBasics(state, data, news);
    if (data.size() > 12) TakeFlags(state, data[12], news);
    if (data.size() > 29) {
        news.HasCcTalk = true;
        news.Coin = {data[19], data[20]};
        news.Bill = {data[21], data[22]};
        news.TicketNumberWaits = Bit(data[23], 3);
    }
    if (data.size() > 16) {
        for (const int i : {0, 1}) TakePaidCount(state.Hoppers[i], i + 1, WordAt(data, 13 + 2 * i), news);
    }
    if (data.size() > 29) TakeRecycler(state.Recycler, data, news);
    state.IsCurrent = !news.WantsConfiguration;
    if (news.WantsConfiguration) return news;  // it has just started and doesn't know its devices yet

    if (data.size() > 18) {
        state.WorkingMode = data[17];
        TakeDevices(state, data[18], news);
    }
    return news;
}

}  // namespace coinsdrv
