#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <string>

#include "platform/serial_port.h"
#include "station/sas/line/sas_poll.h"
#include "station/sas/line/sas_thread.h"

struct TSASChannelConf {
    std::string DeviceName = "/dev/ttyS0";
    int Baud = 19200;
    uint8_t Address = 1;
    uint32_t PollTimeoutMs = 5000;  // silence that is an outage
    // From the last byte of a poll; a later response is not sent.
    uint32_t MinResponseDelayMs = 5;
    uint32_t MaxResponseTimeMs = 20;
    uint32_t GeneralPollRetries = 3;
};

// The machine's end of the line. A thread of its own cuts what comes into frames; one other thread takes them
// and writes. The ninth bit of the line, which wakes up the listener, is the parity bit.
class TSASLink {
public:
    enum ESynchronized { PORT_ERROR = -2, NOT_SYNCHRONIZED = 0, SYNCHRONIZED = 1 };

    using TFormOf = TLongPollForm (*)(uint8_t command);
    TSASLink(const TSASChannelConf& conf, TFormOf formOf) : conf(conf), formOf(formOf) {}

    // A port that is missing, or goes away with its cable, is taken up as soon as it is there.
    void Load();
    // Ends ReadPoll too. The port stays open for whoever still writes.
    void Unload();
    bool IsLoaded() const { return !thread.IsQuitting(); }

    // Waits for the next frame, and calls for a host that is silent. Nothing when the link is unloaded.
    std::optional<TSASPoll> ReadPoll();
    bool WritePoll(const TSASPoll& frame, bool wakeup);

    std::atomic<ESynchronized> Synchronized{NOT_SYNCHRONIZED};

private:
    void OpenPort();
    void LinkThread();
    void Receive();
    void AddLinePacket(TSASPoll& frame);
    std::optional<TSASPoll> TakeLinePacket();
    void CallForHost();

    const TSASChannelConf& conf;
    const TFormOf formOf;
    std::mutex portMutex;  // to write, and while the port is opened anew
    platform::SerialPort port;
    bool isMarkParity = false;
    bool brokenReported = false;

    std::mutex ringMutex;
    std::condition_variable ringFilled;
    std::deque<TSASPoll> ring;
    TSASThread thread;
};
