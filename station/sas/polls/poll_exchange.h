#pragma once

#include "station/sas/module/sas_module_base.h"
#include "station/sas/polls/long_poll_answers.h"
#include "station/sas/polls/sas_channel.h"

// One long poll and what is said to it: nothing, unless one of these operations is called.
struct TPollExchange {
    const TSASPoll& Poll;
    TSASChannel& Channel;
    TSASModule& Module;
    TSASParameters& Parameters;
    TLongPollAnswer Answer;

    void Ack() { Answer.Frame = TSASPoll::Ack(Channel.Conf.Address); }
    void Send(const TSASPoll& data) {
        Answer.Frame = TSASPoll::Response(Channel.Conf.Address, Poll.Command(), data);
    }
    void SendByte(uint8_t byte) { Send(TSASPoll({byte})); }
    // A poll that ends before this field gets the NACK.
    bool Needs(size_t start, size_t size) {
        if (Poll.Holds(start, size)) return true;
        Answer.Frame = TSASPoll::Nack(Channel.Conf.Address);
        return false;
    }
    bool IsBroadcast() const { return Poll.Address() == TSASPoll::BROADCAST; }
};

namespace polls {

// meter_polls.cpp
void SendPlainMeters(TPollExchange& exchange, const std::vector<EMeter>& meters);  // nothing else
void SendGamesSince(TPollExchange& exchange);
void SendGameMeters(TPollExchange& exchange);
void SendHandPaidCredits(TPollExchange& exchange);
void SendSelectedMeters(TPollExchange& exchange);
void SendExtendedMeters(TPollExchange& exchange);
void SendValidationMeters(TPollExchange& exchange);
void SendLastBill(TPollExchange& exchange);

// ticket_polls.cpp
void SendCashoutTicket(TPollExchange& exchange);
void SetValidationID(TPollExchange& exchange);
void SendValidationRecord(TPollExchange& exchange);
void SendPendingCashout(TPollExchange& exchange);
void ReceiveValidationNumber(TPollExchange& exchange);
void SendTicketValidationData(TPollExchange& exchange);
void RedeemTicket(TPollExchange& exchange);
void SendValidationStatus(TPollExchange& exchange);
void SetExtendedTicketData(TPollExchange& exchange);
void SetTicketData(TPollExchange& exchange);

// transfer_polls.cpp
void TransferFunds(TPollExchange& exchange);
void RegisterMachine(TPollExchange& exchange);
void LockAndSendStatus(TPollExchange& exchange);

}  // namespace polls
