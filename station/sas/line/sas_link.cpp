#include "station/sas/line/sas_link.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>

#include "station/sas/line/sas_log.h"

using namespace brix2;

namespace {

constexpr int BAUD_RATES[] = {300, 600, 1200, 1800, 2400, 4800, 9600, 38400, 57600, 115200, 230400};
constexpr int USUAL_BAUD_RATE = 19200;
constexpr size_t RING_SIZE = 64;
constexpr int GAP_MS = 12;   // ends a frame that isn't complete
constexpr int IDLE_MS = 50;  // between two looks at the quit request
constexpr uint32_t SETTLE_MS = 300;
constexpr uint32_t REOPEN_MS = 1000;
constexpr uint32_t PARITY_SETTLE_MS = 100;
constexpr uint32_t CALL_PERIOD_MS = 200;
constexpr uint32_t STALL_MS = 1000;

}  // namespace

void TSASLink::Load() {
    OpenPort();
    thread.Start([this] { LinkThread(); });
}

void TSASLink::Unload() {
    thread.Stop("Link");
    ringFilled.notify_all();
}

void TSASLink::OpenPort() {
    platform::SerialSettings settings;
    settings.Baud =
        std::count(std::begin(BAUD_RATES), std::end(BAUD_RATES), conf.Baud) ? conf.Baud : USUAL_BAUD_RATE;
    settings.TheParity = platform::Parity::Space;
    std::lock_guard<std::mutex> lock(portMutex);
    isMarkParity = false;
    if (port.Open(conf.DeviceName, settings)) {
        Synchronized = NOT_SYNCHRONIZED;
        return;
    }
    const int error = errno;
    if (Synchronized == PORT_ERROR) return;  // that has been told
    std::perror(conf.DeviceName.c_str());
    SAS_Log(LT_ERROR, "SAS error on open serial port %s: %s", conf.DeviceName.c_str(), std::strerror(error));
    Synchronized = PORT_ERROR;  // last: who sees it finds the reason in the log
}

void TSASLink::LinkThread() {
    while (!thread.IsQuitting()) {
        if (port.IsOpen())
            Receive();
        else
            thread.Sleep(REOPEN_MS);
        // At once: a converter that comes back to a port that is still held gets another name.
        if (!thread.IsQuitting()) OpenPort();
    }
}

// Until the line is gone.
void TSASLink::Receive() {
    thread.Sleep(SETTLE_MS);
    port.DropInput();
    TSASPoll frame;
    while (!thread.IsQuitting()) {
        uint8_t bytes[TSASPoll::LONGEST];
        const int count = port.Read(bytes, sizeof bytes, frame.Data.empty() ? IDLE_MS : GAP_MS);
        if (count <= 0) AddLinePacket(frame);
        if (count < 0) return;
        for (int i = 0; i < count; ++i) {
            frame.AppendChar(bytes[i]).LastByteTicks = platform::Ticks();
            if (frame.IsComplete(formOf(frame.Command()))) AddLinePacket(frame);
        }
    }
}

void TSASLink::AddLinePacket(TSASPoll& frame) {
    if (frame.Data.empty()) return;
    frame.Received = true;
    {
        std::lock_guard<std::mutex> lock(ringMutex);
        if (ring.size() < RING_SIZE)
            ring.push_back(frame);
        else
            SAS_Log(LT_ERROR, "RX SAS Poll discarded. Polls input buffer is full: %s",
                    frame.GetAsStr().c_str());
    }
    ringFilled.notify_one();
    frame = {};
}

std::optional<TSASPoll> TSASLink::TakeLinePacket() {
    std::unique_lock<std::mutex> lock(ringMutex);
    if (ring.empty()) ringFilled.wait_for(lock, std::chrono::milliseconds(GAP_MS));
    if (ring.empty()) return std::nullopt;
    TSASPoll frame = std::move(ring.front());
    ring.pop_front();
    return frame;
}

std::optional<TSASPoll> TSASLink::ReadPoll() {
    TSASTimer silence;
    silence.Start(conf.PollTimeoutMs);
    while (IsLoaded()) {
        const uint32_t passStart = platform::Ticks();
        if (std::optional<TSASPoll> frame = TakeLinePacket()) {
            if (SAS_isRXTXLog())
                SAS_Log(LT_CONSOLE_MESSAGE, "SAS RX: %s (%u ms)", frame->GetAsStr().c_str(),
                        frame->LastByteTicks);
            brokenReported = false;
            return frame;
        }
        // When this program stood still or has no port, it is not the host that is silent.
        if (TSASTimer::Since(passStart) > STALL_MS || Synchronized == PORT_ERROR)
            silence.Start(conf.PollTimeoutMs);
        if (silence.IsTimeout()) {
            CallForHost();
            silence.Start(CALL_PERIOD_MS);
        }
    }
    return std::nullopt;
}

void TSASLink::CallForHost() {
    Synchronized = NOT_SYNCHRONIZED;
    if (!brokenReported) SAS_Log(LT_ERROR, "SAS communication broken.");
    brokenReported = true;
    const TSASPoll call = TSASPoll::Ack(conf.Address);
    WritePoll(call, true);
    if (SAS_isRXTXLog())
        SAS_Log(LT_CONSOLE_MESSAGE, "TX SAS: %s (%u ms)", call.GetAsStr().c_str(), platform::Ticks());
}

bool TSASLink::WritePoll(const TSASPoll& frame, bool wakeup) {
    std::lock_guard<std::mutex> lock(portMutex);
    const auto write = [this](const uint8_t* bytes, size_t size, bool mark) {
        if (size > 0 && mark != isMarkParity) {
            port.SetParity(mark ? platform::Parity::Mark : platform::Parity::Space);
            isMarkParity = mark;
            std::puts(mark ? "Changed to MARK!" : "Changed to SPACE!");
            thread.Sleep(PARITY_SETTLE_MS);
        }
        return port.Write(bytes, size);
    };
    const size_t marked = wakeup && frame.Len() > 0 ? 1 : 0;
    if (!write(frame.Data.data(), marked, true) ||
        !write(frame.Data.data() + marked, frame.Len() - marked, false))
        return false;
    port.Drain();
    return true;
}
