#include "platform/jorvrfid_drv.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <memory>
#include <mutex>
#include <string>

#include "platform/driver_report.h"
#include "platform/jorvrfid_key.h"
#include "platform/serial_port.h"
#include "platform/worker_thread.h"

namespace jorvrfid_drv {
namespace {

using platform::DriverNews;
// A device keeps real time, whatever a test does with the program's clock.
using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr platform::SerialSettings LINE{38400};
constexpr milliseconds PERIOD{100};
constexpr milliseconds FIRST_FRAME{300};
constexpr milliseconds SILENCE{2000};
constexpr milliseconds SEARCH_PERIOD{2000};

void Log(DriverNews news, const char* text) {
    platform::WriteDriverLog(news, std::string("krvo_rfid_drv: ") + text);
}

struct TMyData {
    std::string pSerialFileName;
    bool IsSearching = false;  // it was found on no port yet
    int OnKeyInsertUserCode = 0;
    int OnKeyEjectUserCode = 0;
    int OnCommunicationErrorUserCode = 0;

    platform::SerialPort Port;
    std::deque<uint8_t> Received;

    std::mutex KeyMutex;
    TKey Key;

    platform::WorkerThread Worker;

    // Waits a little for news from the port; gives the next whole frame.
    std::optional<easyserial::TMessage> Receive() {
        if (auto message = easyserial::Decode(Received)) return message;
        uint8_t bytes[256];
        const int count = Port.Read(bytes, sizeof bytes, static_cast<int>(PERIOD.count()));
        if (count < 0) {
            Port.Close();  // or an adapter that is back at once gets another name
            Worker.Wait(PERIOD);
        }
        Received.insert(Received.end(), bytes, bytes + std::max(count, 0));
        return easyserial::Decode(Received);
    }

    bool CheckDevicePresent() {
        Received.clear();
        if (!Port.Open(pSerialFileName, LINE)) return false;
        for (const auto end = Clock::now() + FIRST_FRAME; Clock::now() < end && !Worker.IsQuitting();) {
            const auto message = Receive();
            if (message && TKey().Take(*message)) return true;
        }
        return false;
    }

    bool FindDevice() {
        for (const std::string& name : platform::USB_PORTS_FIRST) {
            const auto free = platform::FreeSerialPorts({name});  // others open theirs meanwhile
            if (free.empty()) continue;
            const std::string& port = pSerialFileName = free.front();
            const bool found = CheckDevicePresent();
            if (found || !IsSearching)
                std::printf("krvo_rfid_drv: Autoconfig checking for device on %s - %s\n", port.c_str(),
                            found ? "FOUND" : "NO DEVICE");
            if (found) return true;
            Port.Close();
        }
        return false;
    }

    void MainInThread() {
        while (IsSearching && !FindDevice())
            if (!Worker.Wait(SEARCH_PERIOD)) return;
        for (bool wasHeard = false; !Worker.IsQuitting(); wasHeard = true) {
            platform::PostDriverEvent(OnCommunicationErrorUserCode, 0, 0);
            if (wasHeard) Log(DriverNews::Error, "Communication error!");
            while (!CheckDevicePresent()) {
                Port.Close();
                if (!Worker.Wait(PERIOD)) return;
            }
            Log(wasHeard ? DriverNews::Notable : DriverNews::Message, "Communication OK!");
            ReadKeys();
        }
    }

    // Until the reader has been silent for too long.
    void ReadKeys() {
        for (auto lastFrame = Clock::now(); Clock::now() - lastFrame <= SILENCE && !Worker.IsQuitting();) {
            const auto message = Receive();
            if (message && TakeFrame(*message)) lastFrame = Clock::now();
        }
        std::lock_guard lock(KeyMutex);
        const bool hadKey = Key.Index != KEY_ABSENT;
        Key.Forget();
        if (hadKey && !Worker.IsQuitting()) platform::PostDriverEvent(OnKeyEjectUserCode, KEY_ABSENT, 0);
    }

    bool TakeFrame(const easyserial::TMessage& message) {
        std::lock_guard lock(KeyMutex);
        const auto news = Key.Take(message);
        if (news == TKey::News::KeyIn) platform::PostDriverEvent(OnKeyInsertUserCode, KEY_PRESENT, 0);
        if (news == TKey::News::KeyOut) {
            std::puts("cardOUT");
            platform::PostDriverEvent(OnKeyEjectUserCode, KEY_ABSENT, 0);
        }
        return news.has_value();
    }
};

}  // namespace

void* Init(const char* port, int keyInCode, int keyOutCode, int commErrorCode, int missesUntilOut,
           bool searchesOn) {
    if (port == nullptr) return nullptr;
    auto data = std::make_unique<TMyData>();
    data->pSerialFileName = port;
    data->OnKeyInsertUserCode = keyInCode;
    data->OnKeyEjectUserCode = keyOutCode;
    data->OnCommunicationErrorUserCode = commErrorCode;
    data->Key.MissesUntilOut = missesUntilOut;
    const bool search = data->pSerialFileName == "AUTO" || data->pSerialFileName == "auto";
    if (search && !data->FindDevice()) {
        Log(DriverNews::Error, "AUTOCONFIG FAILED!");
        if (!searchesOn) return nullptr;
        data->IsSearching = true;
    }
    TMyData* running = data.release();
    running->Worker.Start([running] { running->MainInThread(); });
    return running;
}

void Destroy(void* handle) {
    delete static_cast<TMyData*>(handle);
}

int GetKeyCode(void* handle, short* index, unsigned char* code) {
    if (handle == nullptr || (index == nullptr && code == nullptr)) return -1;
    auto* data = static_cast<TMyData*>(handle);
    std::lock_guard lock(data->KeyMutex);
    if (data->Key.Index == KEY_ABSENT) return 1;
    if (index != nullptr) *index = static_cast<short>(data->Key.Index);
    if (code != nullptr) std::copy(data->Key.SerialNumber.begin(), data->Key.SerialNumber.end(), code);
    return 0;
}

}  // namespace jorvrfid_drv
