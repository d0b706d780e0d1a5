#include "station/devices/touch/touch_protocols.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using TInput = std::deque<uint8_t>;

// What the bytes at the front are: `Length` of them a message, or noise, or with 0 too few to tell.
struct TFront {
    size_t Length = 0;
    std::optional<TTouchMessage> Message{};
};
const TFront UNFINISHED{0};
const TFront NOISE{1};

std::optional<TTouchMessage> TakeMessage(TInput& received, TFront (*read)(const TInput&)) {
    while (!received.empty()) {
        const TFront front = read(received);
        received.erase(received.begin(), received.begin() + static_cast<long>(front.Length));
        if (front.Message || front.Length == 0) return front.Message;
    }
    return std::nullopt;
}

// Only the first byte of a report has its top bit set: such a byte in the middle of a message has cut it off.
bool IsCutOff(const TInput& received, size_t length) {
    const auto end = received.begin() + static_cast<long>(std::min(length, received.size()));
    return std::any_of(received.begin() + 1, end, [](uint8_t byte) { return byte & 0x80; });
}

// Far outside every screen, and still an int.
int Pixels(double value) {
    return static_cast<int>(std::clamp(value, -1e6, 1e6));
}

int Scaled(int64_t value, int pixels, int range) {
    return Pixels(std::round(static_cast<double>(value) * pixels / range));
}

}  // namespace

namespace mtdrv {
namespace {

constexpr uint8_t SOH = 0x01;
constexpr uint8_t TOUCHING = 0xD8;
constexpr uint8_t LIFTED = 0x98;
constexpr size_t REPORT_LENGTH = 5;
constexpr size_t LONGEST_REPLY = 10;
constexpr int RANGE = 0x3FFF;

TFront Read(const TInput& in) {
    if (in[0] == SOH) {
        const auto end = std::find(in.begin(), in.end(), '\r');
        const auto length = static_cast<size_t>(end - in.begin()) + 1;
        if (length > LONGEST_REPLY || IsCutOff(in, length)) return NOISE;
        if (end == in.end()) return UNFINISHED;
        return {length, TTouchMessage{TTouchMessage::REPLY, {}, {in.begin() + 1, end}}};
    }
    if ((in[0] != TOUCHING && in[0] != LIFTED) || IsCutOff(in, REPORT_LENGTH)) return NOISE;
    if (in.size() < REPORT_LENGTH) return UNFINISHED;
    const auto kind = in[0] == TOUCHING ? TTouchMessage::TOUCH : TTouchMessage::LIFT;
    return {REPORT_LENGTH, TTouchMessage{kind, {in[2] * 128 + in[1], in[4] * 128 + in[3]}}};
}

}  // namespace

std::vector<uint8_t> Encode(const std::string& command) {
    const std::string frame = static_cast<char>(SOH) + command + '\r';
    return {frame.begin(), frame.end()};
}

std::optional<TTouchMessage> Decode(TInput& received) {
    return TakeMessage(received, Read);
}

TTouchPoint ToScreen(TTouchPoint raw, const TCalibration& c, const TTouchSetup& screen) {
    return {Scaled(2048 + PartOfWay(raw.X, c.X1, c.X2, 12287), screen.ScreenWidth, RANGE),
            Scaled(14335 - PartOfWay(raw.Y, c.Y1, c.Y2, 12287), screen.ScreenHeight, RANGE)};
}

}  // namespace mtdrv

namespace etdrv {
namespace {

constexpr uint8_t LEAD_IN = 'U';
constexpr size_t FRAME_LENGTH = 10;
constexpr int RANGE = 4096;

template <class Bytes>
uint8_t Checksum(const Bytes& frame) {
    return static_cast<uint8_t>(std::accumulate(frame.begin(), frame.begin() + FRAME_LENGTH - 1, 0xAA));
}

TFront Read(const TInput& in) {
    if (in[0] != LEAD_IN) return NOISE;
    if (in.size() < FRAME_LENGTH) return UNFINISHED;
    if (Checksum(in) != in[FRAME_LENGTH - 1]) return NOISE;
    const auto kind = in[2] & 0x03   ? TTouchMessage::TOUCH
                      : in[2] & 0x04 ? TTouchMessage::LIFT
                                     : TTouchMessage::OTHER_REPORT;
    return {FRAME_LENGTH, TTouchMessage{kind, {in[3] | in[4] << 8, in[5] | in[6] << 8}}};
}

}  // namespace

std::vector<uint8_t> Encode(char command) {
    std::vector<uint8_t> frame = {LEAD_IN, static_cast<uint8_t>(command), 0, 0, 0, 0, 0, 0, 0, 0};
    frame.back() = Checksum(frame);
    return frame;
}

std::optional<TTouchMessage> Decode(TInput& received) {
    return TakeMessage(received, Read);
}

// The controller's y grows upwards.
TTouchPoint ToScreen(TTouchPoint raw, const TCalibration& c, const TTouchSetup& screen) {
    const int64_t fromRight = RANGE - 527 - PartOfWay(raw.X, c.X1, c.X2, 3072);
    const int64_t fromTop = RANGE - 533 - PartOfWay(raw.Y, c.Y1, c.Y2, 3070);
    return {screen.ScreenWidth - Scaled(fromRight, screen.ScreenWidth, RANGE),
            Scaled(fromTop, screen.ScreenHeight, RANGE)};
}

}  // namespace etdrv

namespace galaxtouchdrv {
namespace {

constexpr uint8_t FRAME_START = 0x0A;
constexpr int RANGE = 0x7FF;

TFront Read(const TInput& in) {
    if (in[0] == FRAME_START) {
        const size_t length = in.size() < 2 ? 3 : 2 + in[1];
        if (length < 3 || IsCutOff(in, length)) return NOISE;
        if (in.size() < length) return UNFINISHED;
        return {length,
                TTouchMessage{
                    TTouchMessage::REPLY, {}, {in.begin() + 2, in.begin() + static_cast<long>(length)}}};
    }
    const size_t length = in[0] & 0x60 ? 6 : 5;
    if (!(in[0] & 0x80) || IsCutOff(in, length)) return NOISE;
    if (in.size() < length) return UNFINISHED;
    const int extraBits = in[0] >> 1 & 3;
    const auto kind = in[0] & 0x01 ? TTouchMessage::TOUCH : TTouchMessage::LIFT;
    return {length,
            TTouchMessage{kind, {(in[1] * 128 + in[2]) >> extraBits, (in[3] * 128 + in[4]) >> extraBits}}};
}

int ScaledUp(int64_t value, int pixels) {
    return Pixels(std::ceil(static_cast<double>(value) * pixels / RANGE));
}

}  // namespace

std::vector<uint8_t> Encode(char command) {
    return {FRAME_START, 1, static_cast<uint8_t>(command)};
}

std::optional<TTouchMessage> Decode(TInput& received) {
    return TakeMessage(received, Read);
}

// The controller's y grows upwards.
TTouchPoint ToScreen(TTouchPoint raw, const TCalibration& c, const TTouchSetup& screen) {
    return {ScaledUp(256 + PartOfWay(raw.X, c.X1, c.X2, 1535), screen.ScreenWidth),
            screen.ScreenHeight - ScaledUp(256 + PartOfWay(raw.Y, c.Y1, c.Y2, 1535), screen.ScreenHeight)};
}

}  // namespace galaxtouchdrv
