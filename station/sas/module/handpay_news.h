#pragma once

#include <cstdint>
#include <deque>
#include <string>

// The hand pays whose beginning or end the host has still to hear, the oldest first. It hears both of each,
// one after the other: else it takes the end of one for that of the next.
class THandpayNews {
public:
    explicit THandpayNews(const std::string& stored);
    std::string Text() const;

    bool IsOpen() const;           // the last one has not ended
    void Begin(uint32_t credits);  // or the open one has changed, and is told again with its new amount
    void End(uint8_t event, uint32_t credits = 0);
    void TellAgain();  // of the open one

    uint8_t Next() const;  // the event to tell now, or EXC_NONE
    uint32_t Credits() const { return handpays.empty() ? 0 : handpays.front().Credits; }  // that it is about
    void Heard(uint8_t event);

private:
    struct THandpay {
        uint32_t Credits;
        bool HasHeardBeginning;
        uint8_t End;
    };
    std::deque<THandpay> handpays;
};
