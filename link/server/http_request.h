#pragma once

#include <cstddef>
#include <string>

// The requests of one connection, taken out of its bytes as they come.
class THttpRequests {
public:
    enum TState {
        INCOMPLETE,
        COMPLETE,
        REFUSED,  // no request of ours, or too large: the connection is not worth keeping
    };

    static constexpr size_t MAX_HEADER = 8 * 1024;
    static constexpr size_t MAX_BODY = 1024 * 1024;  // the longest scripts of the stations stay far below

    void Add(const char* bytes, size_t count) { received.append(bytes, count); }
    bool IsEmpty() const { return received.empty(); }

    // The next whole request, removed from what was received.
    TState Take(std::string& body, bool& keepAlive);

private:
    TState ReadHeader();

    std::string received;
    size_t searched = 0;   // up to here there is no end of the header
    size_t bodyStart = 0;  // 0 while the header isn't complete
    size_t bodyLength = 0;
    bool keepsAlive = true;
};
