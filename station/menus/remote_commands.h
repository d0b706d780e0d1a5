#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <future>
#include <string>
#include <vector>

#include "framework/timed_task.h"
#include "station/data/commands/command_file.h"

// Commands on their way to other stations. Of each the attendant is told whether the station has taken it;
// what nobody takes is withdrawn, so that no station carries it out when he has long gone.
class TRemoteCommands {
public:
    struct TResult {
        bool isTaken;
        std::string title, text, text2;
    };
    // Answers false while it can't be told; then it is tried again.
    explicit TRemoteCommands(std::function<bool(const TResult&)> tell) : tell(std::move(tell)) {}
    ~TRemoteCommands();

    bool Send(int station, const std::string& folder, const std::string& word);

private:
    struct TSent {
        std::string word;
        std::string station;
        std::string file;
        uint32_t sentAt;
        std::future<TCommandFate> fate{};  // while its folder is asked
    };
    void Look();
    bool HasEnded(TSent& command);
    void Fail(const TSent& command, const std::string& why);

    const std::function<bool(const TResult&)> tell;
    brix2::TTimedTaskHandler* looking = nullptr;
    std::vector<TSent> open;
    std::deque<TResult> results;
};
