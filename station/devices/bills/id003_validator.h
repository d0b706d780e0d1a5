#pragma once

#include <optional>

#include "station/devices/bills/bill_validator.h"
#include "station/devices/bills/id003_protocol.h"
#include "station/devices/serial/driver_state.h"

namespace ebadrv {

struct TInitData {
    int EscrowTimeout = 30000;  // ms that the station has for its decision
    uint8_t BillMask = 0xFF;    // a bit for each of the types 1 to 8
    uint8_t SecurityMask = 0xF0;
    bool AcceptTickets = true;
    bool AcceptBanknotes = true;
    uint8_t BarcodeLength = 18;
    uint8_t BarcodeType = 1;  // interleaved 2 of 5
    std::string OldGamesDir;
    int TypeOnTheWay = 0;  // of the bill that the station had told it to stack when the power failed; 0: none
};

// A validator for bills and tickets that speaks ID-003.
class TId003Validator : public TBillValidator {
public:
    explicit TId003Validator(TInitData settings, TUnbookedMoneyFile* unbooked = nullptr);

    void ResetDevice() { resetWanted = true; }

protected:
    bool CheckDevicePresent() override;
    void Pass() override;

private:
    enum class EState { Reset, StatusRequest, Initializing, VendValid, DeviceError, CommunicationError };

    // What is inside, from its escrow until the validator has let go of it.
    struct TItem {
        std::vector<uint8_t> Code;
        TStopwatch Age;
        std::optional<TStopwatch> SinceOrder;
        bool StackSent = false;
        bool ReturnReported = false;
        bool HadTrouble = false;
    };

    void stateResetDevice();
    void stateStatusRequest();
    void stateInitializing();
    void stateAckVendValid();
    void stateDeviceError();
    void stateCommunicationError();

    std::optional<TMessage> SendReceive(const TMessage& request);
    std::optional<TMessage> AskStatus();
    bool Command(uint8_t command);
    bool Set(const TMessage& setting);
    bool SendWish();
    bool Initialize();
    void ReadVersion();

    void FollowItem(const TMessage& status);
    void BeginItem(const std::vector<uint8_t>& code);
    void ServeEscrow();
    void EndItem(bool stacked);
    void LoseItem();
    void ReportReturn();
    void ReportError(uint8_t status);
    void PostBill(int event);

    const TInitData settings;
    std::atomic<bool> resetWanted{false};

    TDriverState<EState> state{EState::Reset};
    TStopwatch silence;
    std::string statusText = "Driver init...";
    std::string printedText;
    size_t settingsSent = 0;
    uint8_t lastError = 0;
    bool isStackerOut = false;
    std::optional<TItem> item;
    int escrowType = ESCROW_UNKNOWN;  // of the last item
    bool stackedReported = false;     // for the last item
};

}  // namespace ebadrv
