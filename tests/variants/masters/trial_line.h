#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>

#include "master/drivers/cb3_protocol.h"
#include "master/drivers/simulated_wheel.h"
#include "platform/clock.h"

// The cable between a driver and its wheel, in the time of a clock that was taken over. What is to go wrong
// on it happens once.
class TTrialLine {
public:
    // The board answers what has reached it, and the answer may still get lost.
    std::optional<easyserial::TMessage> Carry(const easyserial::TMessage& request) {
        if (BeforeExchange) BeforeExchange(request);
        if (static_cast<int32_t>(SilentUntil - platform::Ticks()) > 0 || request.Command == Unanswered)
            return std::nullopt;
        const auto answer =
            cb3::FindRequest(request.Command)->Answer == cb3::ACK && std::exchange(IsOrderIdle, false)
                ? easyserial::TMessage{cb3::ACK, {request.Command}}
                : Wheel.Answer(request);
        if (std::exchange(IsAnswerLost, false) || AreAnswersLost) return std::nullopt;
        if (answer.Command != cb3::STATUS_REQUEST_RESPONSE || !(WrongWord || StuckWord)) return answer;
        TBoardStatus report = *cb3::DecodeStatus(answer.Data);
        if (StuckWord) StuckWord(report);
        if (WrongWord) std::exchange(WrongWord, nullptr)(report);
        return easyserial::TMessage{answer.Command, cb3::EncodeStatus(report)};
    }

    TSimulatedWheel Wheel;
    std::function<void(const easyserial::TMessage&)> BeforeExchange;
    std::function<void(int)> Wait;  // lets so many ms pass

    uint32_t SilentUntil = platform::Ticks();
    bool IsOrderIdle = false;  // taken, and nothing happens
    bool IsAnswerLost = false;
    std::function<void(TBoardStatus&)> WrongWord;

    // These last.
    std::function<void(TBoardStatus&)> StuckWord;
    uint8_t Unanswered = 0;  // this order
    bool AreAnswersLost = false;
};

// The real driver, whose thread is the test: while it waits for its board, the game goes on.
template <class Driver>
class TDriverOnTrialLine : public Driver {
public:
    explicit TDriverOnTrialLine(TTrialLine& line) : line(line) {}
    int Load(void*) override {
        char port[] = "trial";
        return Driver::Load(port);
    }
    using Driver::Pass;

protected:
    void StartThread() override {}
    std::optional<easyserial::TMessage> Ask(const easyserial::TMessage& request, int tries) override {
        constexpr int ANSWER_TAKES_MS = 10, PATIENCE_MS = 50;
        for (int attempt = 0; attempt < tries; ++attempt) {
            const auto answer = line.Carry(request);
            line.Wait(answer ? ANSWER_TAKES_MS : PATIENCE_MS);
            if (answer) return answer;
        }
        return std::nullopt;
    }

private:
    TTrialLine& line;
};
