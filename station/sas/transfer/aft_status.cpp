#include "station/sas/transfer/aft_status.h"

#include "station/sas/line/sas_text.h"

namespace {

constexpr Ips STATUS_TEXTS[] = {
    {0x00, "Full transfer successful"},
    {0x01, "Partial transfer successful"},
    {0x40, "Transfer pending"},
    {0x80, "Transfer cancelled by host"},
    {0x81, "Transaction ID not unique (same as last successful transfer logged in history)"},
    {0x82, "Not a valid transfer function (unsupported type, amount, index, etc.)"},
    {0x83, "Not a valid transfer amount or expiration (non-BCD, etc.)"},
    {0x84, "Transfer amount exceeds the gaming machine transfer limit"},
    {0x85, "Transfer amount not an even multiple of machine denomination"},
    {0x86, "Gaming machine unable to perform partial transfers to the host"},
    {0x87, "Gaming machine currently unable to perform transfers(door open,cashout in progress,..."},
    {0x88, "Gaming machine not registered (required for debit transfers)"},
    {0x89, "Registration key does not match"},
    {0x8A, "No POS ID (required for debit transfers"},
    {0x8B, "No won credits available for cahout"},
    {0x8C, "No gaming machine denomination set (unable to perform cents to credits conversion)"},
    {0x8D, "Expiration not valid for transfer to ticket (already expired)"},
    {0x8E, "Transfer to ticket device no available"},
    {0x8F, "Unable to accept transfer due to existing restricted amounts from different pool"},
    {0x90, "Unable to print transaction receipt (receipt device not currently available)"},
    {0x91, "Insufficient data to print transaction receipt (required fields missing)"},
    {0x92, "Transaction receipt not allowed for specified transfer type"},
    {0x93, "Asset number zerro or does not match"},
    {0x94, "Gaming machine not locked (transfer specified lock required)"},
    {0x95, "Transaction ID not valid"},
    {0x9F, "Unexpected error"},
    {0xC0, "Not compatible with current transfer in progress"},
    {0xC1, "Unsupported transfer code"},
    {0xFF, "No transfer information available"},
};

}  // namespace

std::string GetAFTTransferStatusCodesTxt(int code) {
    return FindMsg(STATUS_TEXTS, code);
}
