#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <string>

#include "station/sas/line/sas_poll.h"
#include "station/sas/line/sas_timer.h"

// The codes that the engine raises itself or sends data with.
enum ESASException : uint8_t {
    EXC_NONE = 0x00,
    EXC_NO_ACTIVITY = 0x1F,
    EXC_OPTIONS_CHANGED = 0x3C,
    EXC_TICKET_PRINTED = 0x3D,
    EXC_HANDPAY_VALIDATED = 0x3E,
    EXC_VALIDATION_ID_NOT_CONFIGURED = 0x3F,
    EXC_HANDPAY_PENDING = 0x51,
    EXC_HANDPAY_RESET = 0x52,
    EXC_HANDPAY_CANCELED = 0x55,
    EXC_SYSTEM_VALIDATION_REQUEST = 0x57,
    EXC_CASHOUT_BUTTON_PRESSED = 0x66,
    EXC_TICKET_INSERTED = 0x67,
    EXC_TICKET_TRANSFER_COMPLETE = 0x68,
    EXC_AFT_TRANSFER_COMPLETE = 0x69,
    EXC_AFT_CASHOUT_REQUEST = 0x6A,
    EXC_AFT_WIN_CASHOUT_REQUEST = 0x6B,
    EXC_AFT_REQUEST_TO_REGISTER = 0x6C,
    EXC_AFT_REGISTRATION_ACKNOWLEDGED = 0x6D,
    EXC_AFT_REGISTRATION_CANCELLED = 0x6E,
    EXC_GAME_LOCKED = 0x6F,
    EXC_BUFFER_OVERFLOW = 0x70,
    EXC_GAME_STARTED = 0x7E,
    EXC_GAME_ENDED = 0x7F,
    EXC_REEL_STOPPED = 0x88,
};

struct structExcStr {
    uint8_t Code = EXC_NONE;
    std::string Text;  // the event's data, fields separated by "#"
};

TSASPoll BuildRealTimeEventResponse(const structExcStr& exception, uint8_t address);

// What waits to be reported to the host: priority codes, each once and in their order, before a queue of the
// others. Any thread.
class TSASExceptions {
public:
    void AddException(uint8_t code, const std::string& text = "");
    void RemovePriorityExc(uint8_t code);
    bool Holds(uint8_t code);

    structExcStr PeekException();
    // The exception is under way until one of the next two tells what became of it.
    structExcStr TakeException();
    void Delivered();
    void PutBack();

    uint8_t getLastExcWinNum();  // 255 before the first

    // The queue as it is stored, with the exception under way in front; priority codes are not kept.
    std::string ArrayToExc();
    void ExcToArray(const std::string& text);

private:
    structExcStr Next();
    bool IsQueued(uint8_t code) const;
    void MarkOverflow();

    std::mutex mutex;
    std::set<uint8_t> priorityPending;
    std::deque<structExcStr> entries;
    structExcStr underWay;
    TSASTimer fullTimer;
    uint8_t lastReelStop = 255;
};
