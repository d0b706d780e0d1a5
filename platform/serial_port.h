#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct termios;

namespace platform {

enum class Parity { None, Even, Odd, Mark, Space };
enum class FlowControl { None, Software, Hardware };

struct SerialSettings {
    int Baud = 9600;  // 300 to 230400
    int DataBits = 8;
    Parity TheParity = Parity::None;
    int StopBits = 1;
    FlowControl TheFlowControl = FlowControl::None;
};

// Whether any process, this one too, holds the port open.
bool IsPortInUse(const std::string& device);

inline const std::vector<std::string> USB_PORTS_FIRST = {
    "/dev/ttyUSB0", "/dev/ttyUSB1", "/dev/ttyUSB2", "/dev/ttyUSB3", "/dev/ttyUSB4",
    "/dev/ttyS0",   "/dev/ttyS1",   "/dev/ttyS2",   "/dev/ttyS3",   "/dev/ttyS4"};

// The ports of a search for a device, without the ones in use.
std::vector<std::string> FreeSerialPorts(const std::vector<std::string>& order = USB_PORTS_FIRST);

// A serial line in raw mode. Closing it gives the line back the settings that it had.
class SerialPort {
public:
    SerialPort() = default;
    ~SerialPort() { Close(); }
    SerialPort(const SerialPort&) = delete;
    SerialPort& operator=(const SerialPort&) = delete;

    bool Open(const std::string& device, const SerialSettings& settings);  // for nobody else of ours
    void Close();
    bool IsOpen() const { return descriptor >= 0; }

    // Between two bytes, for links whose parity marks an address. Waits until everything written is sent.
    bool SetParity(Parity parity);
    bool SetBaud(int baud);  // in the same way

    // Waits at most that long for the first byte and gives what is there; 0 nothing came, -1 the line is
    // gone.
    int Read(uint8_t* buffer, size_t size, int milliseconds);
    bool Write(const uint8_t* data, size_t size);
    void DropInput();
    void DropOutput();
    bool IsWritable() const;  // a short write would not wait
    int UnsentBytes() const;
    bool Drain();  // waits until everything written is sent

private:
    bool Apply(int when);

    int descriptor = -1;
    SerialSettings current;
    std::shared_ptr<termios> found;
};

}  // namespace platform
