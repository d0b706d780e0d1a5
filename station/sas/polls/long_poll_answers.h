#pragma once

#include <functional>

#include "station/sas/line/sas_poll.h"

class TSASChannel;

struct TLongPollAnswer {
    TSASPoll Frame;  // empty: silence
    // What may happen only when the answer has gone out, and when the host has shown that it arrived.
    std::function<void()> OnSent;
    std::function<void()> OnAcknowledged;
};

TLongPollForm LongPollForm(uint8_t command);

// Carries out a long poll whose length and CRC are right. The caller holds the module's state.
TLongPollAnswer BuildLongPollResponse(const TSASPoll& poll, TSASChannel& channel);
