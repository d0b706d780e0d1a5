#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <utility>

// A message for the player, written by any thread and shown by the bottom panel.
class TGUIMessageData {
public:
    void set(const std::string& newText, uint32_t ms);
    std::pair<std::string, uint32_t> get() const;  // a text and its own time

    void setText(const std::string& newText);
    std::string getText() const;
    void setShowForMs(uint32_t ms);
    uint32_t getShowForMs() const;

private:
    mutable std::mutex mutex;
    std::string text;
    uint32_t showForMs = 1000;
};
