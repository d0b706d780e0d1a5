#include "station/gui/gui_message_data.h"

void TGUIMessageData::set(const std::string& newText, uint32_t ms) {
    std::lock_guard<std::mutex> lock(mutex);
    text = newText;
    showForMs = ms;
}

std::pair<std::string, uint32_t> TGUIMessageData::get() const {
    std::lock_guard<std::mutex> lock(mutex);
    return {text, showForMs};
}

void TGUIMessageData::setText(const std::string& newText) {
    std::lock_guard<std::mutex> lock(mutex);
    text = newText;
}

std::string TGUIMessageData::getText() const {
    return get().first;
}

void TGUIMessageData::setShowForMs(uint32_t ms) {
    std::lock_guard<std::mutex> lock(mutex);
    showForMs = ms;
}

uint32_t TGUIMessageData::getShowForMs() const {
    return get().second;
}
