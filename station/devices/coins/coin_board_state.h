#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "station/data/money_channels.h"

namespace coinsdrv {

enum ECcTalkDevice {
    CCTALK_COINS,
    CCTALK_HOPPER_1,
    CCTALK_HOPPER_2,
    CCTALK_BILLS,
    CCTALK_RECYCLER,
    CCTALK_DEVICES
};

struct THopperState {
    static constexpr int NOT_MATCHED = -500;
    static constexpr int JUST_STARTED = -2;  // two more answers may still tell of the pay-out before

    bool Full = false;
    bool Low = false;
    bool Error = false;  // stopped with coins still to pay
    bool Busy = false;
    int CTG = 0;           // coins still to pay
    int CP = NOT_MATCHED;  // coins of this pay-out that were reported as paid
    int PaidByBoard = 0;   // the board's own count of them
    int Stock = 0;
};

struct TRecyclerState {
    bool Full = false;
    bool Empty = true;
    bool Paying = false;
    int Available = 0;
    int PaidOut = 0;      // as far as it was reported
    int PaidByBoard = 0;  // the board's own count of them
    int PayoutRemain = 0;
    int UnableToPay = 0;
    int StoreToStacker = 0;
    int ToStackRemain = 0;
};

// What is known of the coin board and the devices behind it.
struct TCoinsBoardState {
    const THopperState& Hopper(int number) const { return Hoppers[number == 1 ? 0 : 1]; }
    int StillToPay(int payer) const {
        return payer == PAYER_RECYCLER ? Recycler.PayoutRemain + Recycler.UnableToPay : Hopper(payer).CTG;
    }
    int PaidByBoard(int payer) const {
        return payer == PAYER_RECYCLER ? Recycler.PaidByBoard : Hopper(payer).PaidByBoard;
    }
    int Stock(int payer) const { return payer == PAYER_RECYCLER ? Recycler.Available : Hopper(payer).Stock; }
    bool IsBusy(int payer) const { return payer == PAYER_RECYCLER ? Recycler.Paying : Hopper(payer).Busy; }

    bool CommunicationOK = false;
    bool IsCurrent = false;  // a status has come since the board was last away or left a pay command open
    uint32_t HeardAt = 0;    // ticks; of the last status
    std::array<bool, 3> HasBegun{};  // payers that a status has shown at work since their last pay command
    int OldAnswers = 0;              // until one surely knows of the last pay command
    unsigned TimesConfigured = 0;    // before each it may have started anew, and lost its memory
    uint8_t FirmwareVersion = 0;
    uint8_t ProtocolVersion = 0;
    uint8_t WorkingMode = 255;
    std::array<bool, CCTALK_DEVICES> Answers{};
    bool AcceptanceDisabled = true;
    bool EEPROMPresent = true;
    bool NVMemoryFailure = false;
    std::array<THopperState, 2> Hoppers;
    TRecyclerState Recycler;
};

// What a status answer tells besides the state.
struct TStatusNews {
    struct TEvent {
        int Code;
        intptr_t Data1 = 0;
        intptr_t Data2 = 0;
    };
    struct TCcTalkEvent {
        uint8_t A = 0;  // 0: B is an error or a status
        uint8_t B = 0;
        bool operator==(const TCcTalkEvent& other) const { return A == other.A && B == other.B; }
    };

    std::vector<TEvent> Events;
    bool MemoryFailed = false;
    bool WantsConfiguration = false;
    bool HasCcTalk = false;  // else nothing below
    TCcTalkEvent Coin;
    TCcTalkEvent Bill;
    bool TicketNumberWaits = false;
};

// Takes the at least 12 data bytes of a status answer into the state. Older boards send fewer of its parts.
TStatusNews TakeStatus(TCoinsBoardState& state, const std::vector<uint8_t>& data);

}  // namespace coinsdrv
