#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/polls/poll_exchange.h"

namespace {

constexpr size_t KEY_SIZE = 20;
constexpr size_t ID_LENGTH_AT = 46;

void LogRefusal(uint8_t status) {
    SAS_Log(brix2::LT_ERROR, "AFT Error: %s", GetAFTTransferStatusCodesTxt(status).c_str());
}

void SendRefusal(TPollExchange& exchange, uint8_t status) {
    LogRefusal(status);
    const uint8_t index = exchange.Poll.Holds(4, 1) ? exchange.Poll.GetByte(4) : 0;
    exchange.Send(TSASPoll({index, status}).WithLength());
}

void SendRecord(TPollExchange& exchange, const TSASAftTransaction& record) {
    TSASPoll data(
        {record.TransactionBufferPosition, record.TransferStatus, record.ReceiptStatus, record.TransferType});
    for (const std::string& amount : record.Amounts) data.AppendBCD(amount, 5);
    data.AppendChar(record.TransferFlags)
        .AppendInt(record.AssetNumber, 4)
        .AppendBuf(
            TSASPoll().AppendStr(record.TransactionId.substr(0, LONGEST_TRANSACTION_ID)).WithLength().Data)
        .AppendBCD(record.TransactionDate, 4)
        .AppendBCD(record.TransactionTime, 3)
        .AppendBCD(record.Expiration, 4)
        .AppendInt(record.PoolId, 2);
    for (const std::string& meter : record.CumulativeAmounts)
        data.AppendBuf(TSASPoll().AppendBCD(meter, meter.empty() ? 0 : 6).WithLength().Data);
    exchange.Send(data.WithLength());
}

TSASAftTransaction ReadRequest(const TSASPoll& poll) {
    TSASAftTransaction request;
    request.TransferCode = poll.GetByte(3);
    request.TransactionIndex = poll.GetByte(4);
    request.TransferType = poll.GetByte(5);
    request.Amounts = {poll.GetBCDAsStr(6, 5), poll.GetBCDAsStr(11, 5), poll.GetBCDAsStr(16, 5)};
    request.TransferFlags = poll.GetByte(21);
    request.AssetNumber = poll.GetInt(22, 4);
    request.RegistrationKey = poll.GetBCDAsStr(26, KEY_SIZE);
    request.TransactionId = poll.GetStr(ID_LENGTH_AT + 1, poll.GetByte(ID_LENGTH_AT));
    const size_t rest = ID_LENGTH_AT + 1 + request.TransactionId.size();
    if (poll.Holds(rest, 4)) request.Expiration = poll.GetBCDAsStr(rest, 4);
    if (poll.Holds(rest + 4, 2)) request.PoolId = poll.GetInt(rest + 4, 2);
    return request;
}

void Interrogate(TPollExchange& exchange) {
    TSASAft& aft = exchange.Channel.Aft;
    const uint8_t index = exchange.Poll.GetByte(4);
    if (const auto record = aft.History.GetTransaction(index))
        SendRecord(exchange, *record);
    else
        exchange.Send(TSASPoll({aft.History.IsEmpty() ? uint8_t{0} : index, AFT_NO_INFORMATION, NO_RECEIPT})
                          .WithLength());
    if (index == 0 && aft.GetTransferStatus() == AFT_TS_PROCESSED)
        exchange.Answer.OnAcknowledged = [&aft] { aft.OnOutcomeRead(); };
}

void RequestTransfer(TPollExchange& exchange) {
    if (!exchange.Needs(ID_LENGTH_AT, 1 + exchange.Poll.GetByte(ID_LENGTH_AT))) return;
    TSASAft& aft = exchange.Channel.Aft;
    TSASAftTransaction request = ReadRequest(exchange.Poll);
    if (const auto known = aft.FindRepeated(request)) return SendRecord(exchange, *known);
    if ((request.TransferFlags & AFT_FLAG_LOCK_REQUIRED) && !exchange.Module.IsAFTLock())
        return SendRefusal(exchange, AFT_NOT_LOCKED);

    request.UpdateTransferFlag(exchange.Parameters.Number("AFT_TRANSFER_FLAGS"));
    request.TransferStatus = aft.TransferFundsResponse(request);
    if (request.TransferStatus == AFT_PENDING)
        exchange.Answer.OnSent = [&aft, request] { aft.Accept(request); };
    else
        LogRefusal(request.TransferStatus);
    SendRecord(exchange, request);
}

}  // namespace

namespace polls {

void TransferFunds(TPollExchange& exchange) {
    if (!exchange.Parameters.IsOn("AFT_SUPPORTED") || !exchange.Needs(3, 1)) return;
    switch (exchange.Poll.GetByte(3)) {
        case AFT_INTERROGATE:
        case AFT_INTERROGATE_STATUS:
            if (exchange.Needs(4, 1)) Interrogate(exchange);
            return;
        case AFT_FULL:
        case AFT_PARTIAL:
            return RequestTransfer(exchange);
        default:
            return SendRefusal(exchange, AFT_UNSUPPORTED);
    }
}

void RegisterMachine(TPollExchange& exchange) {
    constexpr uint8_t INITIALIZE = 0x00, REGISTER = 0x01, ASK_OPERATOR = 0x40, UNREGISTER = 0x80;
    constexpr size_t POS_ID_SIZE = 4;
    TSASParameters& parameters = exchange.Parameters;
    if (!parameters.IsOn("AFT_SUPPORTED") || !exchange.Needs(3, 1)) return;
    const uint8_t code = exchange.Poll.GetByte(3);
    const bool bringsKey = code == INITIALIZE || code == REGISTER || code == ASK_OPERATOR;
    if (bringsKey && !exchange.Needs(8, KEY_SIZE)) return;

    if (bringsKey) parameters.Set("AFT_REGISTRATION_KEY", exchange.Poll.GetBCDAsStr(8, KEY_SIZE));
    if (bringsKey || code == UNREGISTER) parameters.Set("AFT_REGISTRATION_STATUS", std::to_string(code));
    if (code == REGISTER) {
        parameters.Set("AFT_ASSET_NUMBER", std::to_string(exchange.Poll.GetInt(4, 4)));
        exchange.Module.SASExceptionAdd(EXC_AFT_REGISTRATION_ACKNOWLEDGED);
    }
    if (code == UNREGISTER) exchange.Module.SASExceptionAdd(EXC_AFT_REGISTRATION_CANCELLED);
    if (parameters.Get("AFT_REGISTRATION_KEY").size() != 2 * KEY_SIZE)
        parameters.Set("AFT_REGISTRATION_KEY", std::string(2 * KEY_SIZE, '0'));

    exchange.Send(TSASPoll()
                      .AppendChar(parameters.Number("AFT_REGISTRATION_STATUS"))
                      .AppendInt(parameters.Number("AFT_ASSET_NUMBER"), 4)
                      .AppendBuf(StrToBCD(parameters.Get("AFT_REGISTRATION_KEY"), KEY_SIZE))
                      .AppendChar(0, POS_ID_SIZE)
                      .WithLength());
}

void LockAndSendStatus(TPollExchange& exchange) {
    constexpr uint8_t LOCK = 0x00, CANCEL = 0x80, LOCKED = 0x00, NOT_LOCKED = 0xFF;
    constexpr uint8_t TO_MACHINE = 0x01, FROM_MACHINE = 0x02, BONUS = 0x10;
    constexpr uint8_t HOST_CASHOUT_ON = 0x03, REGISTERED = 0x08, IN_HOUSE_ON = 0x90, BONUS_ON = 0x20;
    TSASParameters& parameters = exchange.Parameters;
    if (!parameters.IsOn("AFT_SUPPORTED")) return;
    TSASAft& aft = exchange.Channel.Aft;
    const uint64_t hundredths = ToNumber(exchange.Poll.GetBCDAsStr(4, 2)).value_or(0);
    if (exchange.Poll.GetByte(2) == LOCK) aft.LockRequest(exchange.Poll.GetByte(3), hundredths * 10);
    if (exchange.Poll.GetByte(2) == CANCEL) aft.LockCancel();

    TSASPoll data;
    data.AppendInt(parameters.Number("AFT_ASSET_NUMBER"), 4)
        .AppendChar(exchange.Module.IsAFTLock() ? LOCKED : NOT_LOCKED);
    if (aft.IsAFTInHouseEnabled()) {
        data.AppendChar((aft.TransferToGamingMachinePosible() ? TO_MACHINE : 0) |
                        (aft.TransferFromGamingMachinePosible() ? FROM_MACHINE : 0) |
                        (aft.BonusAwardToGamingMachinePosible() ? BONUS : 0))
            .AppendChar(HOST_CASHOUT_ON)
            .AppendChar(IN_HOUSE_ON | (parameters.IsOn("AFT_REGISTRATION_STATUS") ? REGISTERED : 0) |
                        (aft.IsAFTBonusEnabled() ? BONUS_ON : 0));
    } else {
        data.AppendChar(0, 3);
    }
    const TSASAmounts cents = aft.GetCurrentAmounts();
    data.AppendChar(TSASAftHistoryBuf::SIZE)
        .AppendBCD(cents.Cashable, 5)
        .AppendBCD(cents.Restricted, 5)
        .AppendBCD(cents.Nonrestricted, 5)
        .AppendBCD(aft.GetRoomInCents(), 5)
        .AppendBCD(parameters.Get("PREV_RESTRICTED_EXPIRATION"), 4)
        .AppendInt(parameters.Number("PREV_POOL_ID"), 2);
    exchange.Send(data.WithLength());
}

}  // namespace polls
