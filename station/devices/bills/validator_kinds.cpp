#include "station/devices/bills/validator_kinds.h"

#include "station/data/device_codes.h"
#include "station/devices/bills/ict_validator.h"
#include "station/devices/bills/id003_validator.h"
#include "station/devices/money_settings.h"

namespace {

std::unique_ptr<TBillValidator> StartId003(const TMoneySettings& settings, TUnbookedMoneyFile* unbooked) {
    return StartDriver<ebadrv::TId003Validator>(settings.BillAccPort, settings.Id003, unbooked);
}

std::unique_ptr<TBillValidator> StartIct(const TMoneySettings& settings, TUnbookedMoneyFile* unbooked) {
    return StartDriver<ictdrv::TIctValidator>(settings.BillAccPort, unbooked);
}

constexpr TValidatorKind KINDS[] = {
    {DEVICE_ID003, "JCM_ID0003", "JCM ID0003", "ID003 COM Error", true, StartId003},
    {DEVICE_ICT, "ICTProtocol", "ICT Protocol", "ICT COM error", false, StartIct},
};

}  // namespace

const TValidatorKind* FindValidatorKind(int type) {
    for (const TValidatorKind& kind : KINDS)
        if (HasAllBits(type, kind.Type)) return &kind;
    return nullptr;
}
