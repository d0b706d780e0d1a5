#pragma once

#include <optional>
#include <string>

#include "platform/easyserial.h"
#include "platform/serial_port.h"

// Question and answer with the control board. A line that was pulled out is opened again with the next
// question.
class TBoardLink {
public:
    explicit TBoardLink(std::string device) : device(std::move(device)) {}

    // Sends up to `tries` times and waits that long for each answer. Nothing when none came.
    std::optional<easyserial::TMessage> SendReceiveMessage(const easyserial::TMessage& request, int tries,
                                                           int waitMs);
    void Close() { port.Close(); }

private:
    std::optional<easyserial::TMessage> Receive(const easyserial::TMessage& request, int waitMs);

    const std::string device;
    platform::SerialPort port;
};
