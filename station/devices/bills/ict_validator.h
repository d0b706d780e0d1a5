#pragma once

#include "station/devices/bills/bill_validator.h"
#include "station/devices/serial/driver_state.h"

namespace ictdrv {

// A validator that speaks in single bytes, without frame or checksum. It takes no tickets.
class TIctValidator : public TBillValidator {
public:
    explicit TIctValidator(TUnbookedMoneyFile* unbooked = nullptr);

protected:
    void Pass() override;

private:
    enum class EState { Initializing, StatusRequest, CommunicationError };
    enum class EBill { None, AwaitingType, Undecided };

    void stateInitializing();
    void stateStatusRequest();
    void stateCommunicationError();

    void Wake(bool mayHoldBill);
    void SendWish();
    void Order(uint8_t command);
    std::optional<uint8_t> Read(int waitMs);
    std::optional<uint8_t> Poll();
    bool ActOnWaitingBytes();
    void Act(uint8_t report);
    void ReportBillsEnd(uint8_t report);
    void EndEscrow();

    TDriverState<EState> state{EState::Initializing};
    TStopwatch silence;
    std::optional<TStopwatch> sinceStackOrder;
    std::string statusText;
    EBill bill = EBill::None;
    bool isStackerOut = false;
    int billType = 0;  // from its announcement until it is stacked or returned
};

}  // namespace ictdrv
