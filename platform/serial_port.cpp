#include "platform/serial_port.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <termios.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "platform/machine.h"

namespace platform {
namespace {

constexpr tcflag_t STICKY_PARITY =
    010000000000;  // CMSPAR, which the C library shows only with its extensions

speed_t SpeedCode(int baud) {
    switch (baud) {
        case 300:
            return B300;
        case 600:
            return B600;
        case 1200:
            return B1200;
        case 1800:
            return B1800;
        case 2400:
            return B2400;
        case 4800:
            return B4800;
        case 9600:
            return B9600;
        case 19200:
            return B19200;
        case 38400:
            return B38400;
        case 57600:
            return B57600;
        case 115200:
            return B115200;
        case 230400:
            return B230400;
        default:
            return 0;
    }
}

tcflag_t ParityFlags(Parity parity) {
    switch (parity) {
        case Parity::None:
            return 0;
        case Parity::Even:
            return PARENB;
        case Parity::Odd:
            return PARENB | PARODD;
        case Parity::Mark:
            return PARENB | PARODD | STICKY_PARITY;
        case Parity::Space:
            return PARENB | STICKY_PARITY;
    }
    return 0;
}

// A pseudo-terminal has no parity and says so with an error, although it works.
bool IsPseudoTerminal(int descriptor) {
    struct stat device;
    return fstat(descriptor, &device) == 0 && major(device.st_rdev) >= 136 && major(device.st_rdev) <= 143;
}

// Another container's port may have the same name.
bool IsSameFile(const std::string& one, const std::string& other) {
    struct stat first, second;
    return stat(one.c_str(), &first) == 0 && stat(other.c_str(), &second) == 0 &&
           first.st_dev == second.st_dev && first.st_ino == second.st_ino;
}

}  // namespace

bool IsPortInUse(const std::string& device) {
    namespace fs = std::filesystem;
    std::error_code error;
    const fs::path port = fs::canonical(device, error);
    if (error) return false;
    for (const auto& process : fs::directory_iterator("/proc", error)) {
        const std::string name = process.path().filename();
        if (name.find_first_not_of("0123456789") != std::string::npos) continue;
        std::error_code ended;  // or another user's process
        fs::directory_iterator file(process.path() / "fd", ended), none;
        while (!ended && file != none) {
            std::error_code closed;
            if (fs::read_symlink(file->path(), closed) == port && IsSameFile(file->path(), port)) return true;
            file.increment(ended);
        }
    }
    return false;
}

std::vector<std::string> FreeSerialPorts(const std::vector<std::string>& order) {
    std::vector<std::string> ports;
    for (const std::string& name : order) {
        const std::string device = InstalledPath(name);
        if (access(device.c_str(), F_OK) == 0 && !IsPortInUse(device)) ports.push_back(device);
    }
    return ports;
}

bool SerialPort::Open(const std::string& device, const SerialSettings& settings) {
    Close();
    descriptor = open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (descriptor < 0) return false;
    auto before = std::make_shared<termios>();
    // The kernel's own exclusive mode doesn't hold for root.
    if (flock(descriptor, LOCK_EX | LOCK_NB) != 0 || tcgetattr(descriptor, before.get()) != 0) {
        Close();
        return false;
    }
    found = std::move(before);
    current = settings;
    tcflush(descriptor, TCIOFLUSH);
    if (Apply(TCSANOW)) return true;
    Close();
    return false;
}

void SerialPort::Close() {
    if (descriptor < 0) return;
    if (found) tcsetattr(descriptor, TCSANOW, found.get());
    found.reset();
    close(descriptor);
    descriptor = -1;
}

bool SerialPort::Apply(int when) {
    const speed_t speed = SpeedCode(current.Baud);
    if (descriptor < 0 || speed == 0) return false;
    termios line{};
    constexpr tcflag_t SIZES[] = {CS5, CS6, CS7, CS8};
    if (current.DataBits < 5 || current.DataBits > 8) return false;
    line.c_cflag = SIZES[current.DataBits - 5] | CREAD | CLOCAL | ParityFlags(current.TheParity);
    if (current.StopBits == 2) line.c_cflag |= CSTOPB;
    if (current.TheFlowControl == FlowControl::Hardware) line.c_cflag |= 020000000000;  // CRTSCTS
    if (current.TheFlowControl == FlowControl::Software) {
        line.c_iflag |= IXON | IXOFF;
        line.c_cc[VSTART] = 0x11;
        line.c_cc[VSTOP] = 0x13;
    }
    cfsetispeed(&line, speed);
    cfsetospeed(&line, speed);
    return tcsetattr(descriptor, when, &line) == 0 || (errno == EINVAL && IsPseudoTerminal(descriptor));
}

bool SerialPort::SetParity(Parity parity) {
    current.TheParity = parity;
    return Apply(TCSADRAIN);
}

bool SerialPort::SetBaud(int baud) {
    current.Baud = baud;
    return Apply(TCSADRAIN);
}

int SerialPort::Read(uint8_t* buffer, size_t size, int milliseconds) {
    if (descriptor < 0) return -1;
    pollfd line{descriptor, POLLIN, 0};
    const int ready = poll(&line, 1, milliseconds);
    if (ready == 0 || (ready < 0 && errno == EINTR)) return 0;
    if (ready < 0) return -1;
    const ssize_t count = read(descriptor, buffer, size);
    if (count > 0) return static_cast<int>(count);
    // Ready and yet nothing to read: the adapter was pulled out.
    return count < 0 && (errno == EAGAIN || errno == EINTR) ? 0 : -1;
}

bool SerialPort::Write(const uint8_t* data, size_t size) {
    if (descriptor < 0) return false;
    constexpr int STUCK_AFTER_MS = 1000;
    while (size > 0) {
        const ssize_t count = write(descriptor, data, size);
        if (count > 0) {
            data += count;
            size -= static_cast<size_t>(count);
            continue;
        }
        if (count < 0 && errno != EAGAIN && errno != EINTR) return false;
        pollfd line{descriptor, POLLOUT, 0};
        if (poll(&line, 1, STUCK_AFTER_MS) == 0) return false;
    }
    return true;
}

void SerialPort::DropInput() {
    if (descriptor >= 0) tcflush(descriptor, TCIFLUSH);
}

void SerialPort::DropOutput() {
    if (descriptor >= 0) tcflush(descriptor, TCOFLUSH);
}

bool SerialPort::IsWritable() const {
    pollfd line{descriptor, POLLOUT, 0};
    return poll(&line, 1, 0) > 0;
}

int SerialPort::UnsentBytes() const {
    int count = 0;
    return ioctl(descriptor, TIOCOUTQ, &count) == 0 ? count : 0;
}

bool SerialPort::Drain() {
    return descriptor >= 0 && tcdrain(descriptor) == 0;
}

}  // namespace platform
