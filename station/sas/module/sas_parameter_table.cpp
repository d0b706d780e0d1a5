#include "station/sas/module/sas_parameter_table.h"

#include "station/sas/tickets/validation_buffer.h"
#include "station/sas/transfer/aft_history.h"

namespace {

struct TRow {
    const char* Name;
    const char* Default;
    const char* Caption;
    const char* Description;
};

constexpr TRow WHEEL_PARAMETERS[] = {
    {"AFT_SUPPORTED", "1", "AFT Supported", "Enable AFT"},
    {"AFT_INHOUSE_ENABLED", "1", "AFT In House Enabled", "AFT In House Enabled"},
    {"AFT_BONUS_ENABLED", "0", "AFT Bonus Enabled", "AFT Bonus Enabled"},
    {"AFT_RESTRICTED_ENABLED", "0", "AFT Restricted Enabled", "Enable restricted credit"},
    {"AFT_NONRESTRICTED_ENABLED", "0", "AFT Non-Restricted Enabled", "Enable non-restricted credit"},
    {"AFT_AUTO_CASHOUT", "0", "AFT Auto Cashout", "AFT Auto Cashout"},
    {"AFT_IN_LIMIT", "100000", "AFT Credit-Limit",
     "Maximum credit limit. If exceded, payin will not be possible. In money, no decimals"},
    {"AFT_MAX_PAY_OUT", "0", "AFT Out-Limit", "Maximum payout. In money, no decimals"},
    {"TICKET_IN_LIMIT", "0", "Ticket In Limit", "Ticket In Limit"},
    {"TICKET_OUT_LIMIT", "0", "Ticket Out Limit", "Ticket Out Limit"},
    {"TICKET_VALIDATION_TYPE", "SYSTEM", "Validation type",
     "Validation type: SYSTEM is currently supported."},
    {"TICKET_VALIDATION", "1", "Ticket Validation", "Ticket Validation"},
    {"TICKET_REDEMPTION", "1", "Ticket Redemption", "Ticket Redemption"},
    {"TICKET_PROMO_REDEMPTION", "1", "Promo Ticket Redemption", "Promo Ticket Redemption"},
    {"TICKET_PROMO_PRINT", "1", "Print Promo Tickets", "Print Promo Tickets"},
    {"TICKET_EXPIRATION", "15", "Ticket Expiration", "Ticket Expiration"},
    {"TICKET_LOCATION", "World", "Ticket Location", "Ticket Location"},
    {"TICKET_ADDRESS_1", "Address 1", "Ticket Adress1", "Ticket Adress1"},
    {"TICKET_ADDRESS_2", "Address 2", "Ticket Adress2", "Ticket Adress2"},
    {"TICKET_PRINT_HANDPAY_RECEIPT", "1", "Print Handpay Receipt",
     "If 1 then a ticket HANDPAY RECEIPT is printed after handpay is done. Applicale only for enhanced "
     "validation"},
    {"SAS_CASHOUT_PRIORITY", "AFT", "SAS Cashout Priority",
     "Priority for cashout procedure. Can be AFT or TICKET"},
    {"SAS_DISABLE_SET_TIME", "0", "SAS Disable Set Time LongPoll",
     "If <>0, SAS long poll to set time, will have no effect."},
};

constexpr TRow STATION_PARAMETERS[] = {
    {"AFT_ASSET_NUMBER", "1", "AFT Asset Number", "AFT Asset Number"},
    {"AFT_CURRENT", "0", "AFT Current", "AFT Current"},
    {"AFT_CURRENT_TRANSACTION", "", "AFT Current Transaction", ""},
    {"AFT_MAX_HISTORY_BUFF_INDEX", "70", "AFT MaxHistoryBufferIndex", ""},
    {"AFT_AUTO_CASHOUT_STATE", "0", "AFT AutoCashoutState", ""},
    {"AFT_REGISTRATION_KEY", "0000000000000000000000000000000000000000", "AFT RegistrationKey", ""},
    {"AFT_REGISTRATION_STATUS", "128", "AFT RegistrationStatus", ""},
    {"AFT_TRANSFER_FLAGS", "0", "AFT TransferFlags", ""},
    {"AFT_TRANSFER_STATUS", "0", "AFT TransferStatus", ""},
    {"PREV_RESTRICTED_EXPIRATION", "", "AFT RestrictedExpiration", ""},
    {"PREV_POOL_ID", "", "AFT PrevPoolID", ""},
    {"AFT_WIN_CREDITS_TO_PAY", "0", "AFTWinCreditsToPay", "staticna spremenljivka za notranjo uporabo"},
    {"TICKET_DATA_STATUS_FLAG", "0", "Ticket data status flag", ""},
    {"TICKETS_TO_PRINT", "", "Tickets to print", "Queue of tickets that have to be printed"},
    {"TICKET_NUMBER", "0", "Ticket number", "Sequential ticket number"},
    {"TICKET_REC_TO_PRINT", "", "Ticket record to print",
     "Ticket record from validation records to be printed next"},
    {"EXPIRATION_7B", "", "Expiration 7B", "Expiration date sent in 0x7B"},
    {"RESTRICTED_EXPIRATION_7B", "30", "Restrictted Expiration 7B",
     "Restricted Expiration date sent in 0x7B"},
    {"EXT_TICKET_DATA_STATUS_FLAG", "0", "", ""},
    {"RESTRICTED_TICKET_TXT", "PLAYABLE ONLY", "", ""},
    {"VALIDATION_NUMBER_FOR_CASHABLE", "", "Validation number for cashable ticket",
     "Validation number for cashable ticket for system validation"},
    {"VALIDATION_NUMBER_FOR_PROMOTIONAL", "", "Validation number for promotional ticket",
     "Validation number for promotionl ticket for system validation"},
    {"PRINTED_TICKET_AMOUNT", "", "Printed ticket amount", ""},
    {"PRINTED_VALIDATION_NUM", "", "Printed validation number", ""},
    {"VALIDATION_SYSTEM_ID", "00", "System Validation ID, two digits", ""},
    {"VALIDATION_SYSTEM_ID_PROMO", "00", "System Validation ID of the promotional ticket", ""},
    {"VALIDATION_CONF_SET", "0", "ValidationConfigSet",
     "1 if machine validation id and validation seq num received from online"},
    {"MACHINE_VALIDATION_ID", "0", "Machine Validation ID", "Seed for generating validation number"},
    {"VALIDATION_SEQ_NUM", "0", "Validation Seq Number", "Seed for generating validation number"},
    {"HOST_ID", "0", "", ""},
    {"TICKET_REDEMPTION_RESULT", "", "", "A credited ticket of which the host has not heard yet"},
    {"VALIDATION_LAST_SEEDS", "", "", "Validation ID and sequence number as the host sent them last"},
    {"SAS_MOVEMENT_NUMBER", "0", "", "Counts with every movement of money, in its transaction"},
    {"SAS_HANDPAYS_REPORTED", "", "",
     "Counter of hand-paid credits as the host knows it. Empty when it knows it all"},
    {"SAS_HANDPAY_EVENT", "", "", "Hand pays whose beginning or end the host has still to hear"},
    {"TICKET_BEING_REDEEMED", "", "", "Number of the ticket that the host may have granted already"},
};

}  // namespace

std::vector<TSASParameterForm> SASParameterTable() {
    std::vector<TSASParameterForm> forms;
    for (const TRow& row : WHEEL_PARAMETERS)
        forms.push_back({row.Name, row.Default, row.Caption, row.Description, true});
    for (const TRow& row : STATION_PARAMETERS)
        forms.push_back({row.Name, row.Default, row.Caption, row.Description, false});
    for (int position = 1; position <= TSASAftHistoryBuf::SIZE; ++position)
        forms.push_back({TSASAftHistoryBuf::ParameterName(position), "", "", "", false});
    for (int position = 0; position < TValidationBuffer::SIZE; ++position)
        forms.push_back({TValidationBuffer::ParameterName(position),
                         TValidationBuffer::FreeRecord(position).ToStr(), "", "", false});
    return forms;
}
