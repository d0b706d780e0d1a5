#pragma once

#include <cstdint>
#include <optional>
#include <string>

// A dangerous command acts at its second press, and only if that asks the same of the same target in time.
class TSecondPress {
public:
    static constexpr uint32_t DOUBLE_TAP_MS = 500;  // is one press: nobody has read the question yet

    // True: carry it out. False: this was a first press, so show the prompt.
    bool Confirms(const std::string& command, uint32_t windowMs, const std::string& target = "");
    // Told of each press before it acts. True for the second tap of a double one on the answer: it would ask
    // anew, and cover what the first has brought.
    bool IsAnswerRepeated(const std::string& eventId);
    void NoteAnswer() { isAnswered = true; }  // of what asks nothing, but is undone by the same key
    void HasActed();                          // the second tap may have waited for that
    bool IsArmed() const;
    bool Asks(const std::string& command) const { return IsArmed() && command == armedCommand; }
    void Disarm() {
        armedFor = 0;
        actedAt.reset();
    }

private:
    std::string armedCommand;
    std::string armedTarget;
    uint32_t armedAt = 0;
    uint32_t armedFor = 0;  // 0: not armed
    bool isAnswered = false;
    std::optional<uint32_t> actedAt;  // on the last answer
    std::string answerId;
};
