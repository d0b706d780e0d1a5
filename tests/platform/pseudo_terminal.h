#pragma once

#include <fcntl.h>
#include <stdlib.h>
#include <termios.h>
#include <unistd.h>

#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

#include <poll.h>

// The device's end of a cable whose other end is a serial port for the program.
class PseudoTerminal {
public:
    PseudoTerminal() : master(posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC)) {
        char name[100];
        if (master < 0 || grantpt(master) != 0 || unlockpt(master) != 0 ||
            ptsname_r(master, name, sizeof name) != 0)
            throw std::runtime_error("No pseudo-terminal");
        device = name;
        // Raw from the start: a device may speak before the program has opened its port.
        termios line{};
        tcgetattr(master, &line);
        cfmakeraw(&line);
        tcsetattr(master, TCSANOW, &line);
    }
    ~PseudoTerminal() { Unplug(); }
    PseudoTerminal(const PseudoTerminal&) = delete;
    PseudoTerminal& operator=(const PseudoTerminal&) = delete;

    const std::string& Device() const { return device; }

    void Send(const std::vector<uint8_t>& bytes) {
        if (write(master, bytes.data(), bytes.size()) != static_cast<ssize_t>(bytes.size()))
            throw std::runtime_error("The pseudo-terminal is full");
    }

    // What the program sent, at most `size` bytes; fewer when nothing more comes for that long.
    std::vector<uint8_t> Receive(size_t size, int milliseconds = 1000) {
        std::vector<uint8_t> bytes;
        pollfd wait{master, POLLIN, 0};
        while (bytes.size() < size && poll(&wait, 1, milliseconds) > 0) {
            uint8_t buffer[4096];
            const ssize_t count = read(master, buffer, std::min(sizeof buffer, size - bytes.size()));
            if (count <= 0) break;
            bytes.insert(bytes.end(), buffer, buffer + count);
        }
        return bytes;
    }

    void Unplug() {
        if (master >= 0) close(master);
        master = -1;
    }

private:
    int master;
    std::string device;
};
