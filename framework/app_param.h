#pragma once

#include <mutex>
#include <string>

namespace brix2 {

// One cached parameter of the program.
class TAppParam {
public:
    explicit TAppParam(std::string name, bool null = false, bool answered = true)
        : Name(std::move(name)), null(null), answered(answered) {}

    std::string AsString() const;
    long AsInteger() const;  // 0 when the text is no number
    bool IsNull() const { return null; }
    // False when the database could not be asked: the value is then no setting, and the next look asks again.
    bool IsAnswered() const { return answered; }

    const std::string Name;

private:
    friend class TParamMan;
    mutable std::mutex mutex;
    std::string value;
    std::string userAddress;
    std::string caption;
    std::string description;
    bool quiet = false;
    const bool null;  // the answer for a name that exists nowhere
    const bool answered;
};

}  // namespace brix2
