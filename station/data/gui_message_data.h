#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <utility>

// A message for the player, written by any thread and shown by the bottom panel.
class TGUIMessageData {
public:
    void set(const std::string& newText, uint32_t ms) {
        std::lock_guard<std::mutex> lock(mutex);
        text = newText;
        showForMs = ms;
    }
    std::pair<std::string, uint32_t> get() const {  // a text and its own time
        std::lock_guard<std::mutex> lock(mutex);
        return {text, showForMs};
    }

    void setText(const std::string& newText) {
        std::lock_guard<std::mutex> lock(mutex);
        text = newText;
    }
    std::string getText() const { return get().first; }
    void setShowForMs(uint32_t ms) {
        std::lock_guard<std::mutex> lock(mutex);
        showForMs = ms;
    }
    uint32_t getShowForMs() const { return get().second; }

private:
    mutable std::mutex mutex;
    std::string text;
    uint32_t showForMs = 1000;
};
