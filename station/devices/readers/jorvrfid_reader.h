#pragma once

#include "platform/jorvrfid_drv.h"
#include "station/data/device_codes.h"
#include "station/devices/readers/key_reader.h"

// The card reader that the master has too, as one of the station's readers.
class TJorvRFIDReader : public TKeyReader {
public:
    // Null when "AUTO" finds none.
    static std::unique_ptr<TKeyReader> Start(const std::string& port) {
        void* handle = jorvrfid_drv::Init(port.c_str(), DEVICE_JORVRFID | EVENT_USER_KEY_IN,
                                          DEVICE_JORVRFID | EVENT_USER_KEY_OUT,
                                          DEVICE_JORVRFID | EVENT_READER_LOST, MISSES_UNTIL_OUT);
        return std::unique_ptr<TKeyReader>(handle ? new TJorvRFIDReader(handle) : nullptr);
    }

    int GetKeyCode(int* index, unsigned char* code) override {
        short place = 0;
        const int result = jorvrfid_drv::GetKeyCode(driver.get(), index ? &place : nullptr, code);
        if (result == 0 && index) *index = place;
        return result;
    }

private:
    static constexpr int MISSES_UNTIL_OUT = 5;  // some ten a second are read

    explicit TJorvRFIDReader(void* handle) : driver(handle, jorvrfid_drv::Destroy) {}

    const std::unique_ptr<void, void (*)(void*)> driver;
};
