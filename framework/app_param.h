#pragma once

#include <mutex>
#include <string>

namespace brix2 {

// One cached parameter of the program.
class TAppParam {
public:
    explicit TAppParam(std::string name, bool null = false) : Name(std::move(name)), null(null) {}

    std::string AsString() const;
    long AsInteger() const;  // 0 when the text is no number
    bool IsNull() const { return null; }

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
};

}  // namespace brix2
