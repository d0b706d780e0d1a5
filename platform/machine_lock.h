#pragma once

#include <cstdint>
#include <string>

namespace platform {

// Something that one program of this machine may have at a time, known by its name. The system takes it back
// when the program ends, however that comes about.
class MachineLock {
public:
    MachineLock() = default;
    ~MachineLock() { Release(); }
    MachineLock(const MachineLock&) = delete;
    MachineLock& operator=(const MachineLock&) = delete;

    // False when another program has it, and still has it after that time.
    bool Take(const std::string& name, uint32_t waitMs);
    void Release();

private:
    int socket = -1;
};

}  // namespace platform
