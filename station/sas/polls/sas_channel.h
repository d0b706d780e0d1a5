#pragma once

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_link.h"
#include "station/sas/tickets/sas_ticketing.h"
#include "station/sas/transfer/sas_aft.h"

class TSASModule;

// The conversation with the host, on a thread of its own that never waits for the main thread or the
// database. The host acknowledges an answer by going on to something else, and says that it missed one by
// asking again.
class TSASChannel {
public:
    TSASChannel(TSASModule& module, TSASChannelConf conf);
    ~TSASChannel() { UnLoad(); }

    void Load();
    void UnLoad();

    bool IsLinkDown();

    TSASModule& Module;
    const TSASChannelConf Conf;
    TSASLink Link;
    TSASExceptions Exceptions;
    TSASAft Aft;
    TSASTicketing Ticketing;
    bool RealTimeReporting = false;  // the channel thread's own

private:
    using TFrame = std::optional<TSASPoll>;

    void ChannelThread();
    TFrame ReadPoll();
    bool WritePoll(const TSASPoll& poll, const TSASPoll& response);

    // These give the frame that followed when they had to look at it: it is the next poll.
    TFrame Handle(const TSASPoll& poll);
    TFrame AnswerGeneralPoll(const TSASPoll& poll);
    TFrame AnswerWithEvent(const TSASPoll& poll);
    TFrame AnswerLongPoll(const TSASPoll& poll);
    void CarryOutBroadcast(const TSASPoll& poll);

    void OnDelivered(uint8_t exception);
    bool IsAcknowledged(const TSASPoll& poll, const TFrame& next);
    void CheckForQuestionRX(const TSASPoll& frame);

    uint32_t unackedGeneralPolls = 0;
    TSASTimer lastPollTimer;
    TSASTimer lastAckTimer;
    TSASTimer handpayQuestionTimer;
    TSASThread thread;
};
