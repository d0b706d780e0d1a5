#pragma once

#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "station/devices/touch/touch_mapping.h"

// The three serial touch controllers, on bytes alone. Decode takes the next whole message out of `received`
// and drops noise and cut messages. ToScreen gives the place on an upright screen, which may lie outside it.

struct TTouchMessage {
    enum EKind { TOUCH, LIFT, OTHER_REPORT, REPLY } Kind;
    TTouchPoint Raw{};
    std::string Reply{};
};

namespace mtdrv {

constexpr TCalibration DEFAULT_CALIBRATION{2048, 14335, 14335, 2048};

std::vector<uint8_t> Encode(const std::string& command);
std::optional<TTouchMessage> Decode(std::deque<uint8_t>& received);
TTouchPoint ToScreen(TTouchPoint raw, const TCalibration& calibration, const TTouchSetup& screen);

}  // namespace mtdrv

namespace etdrv {

constexpr TCalibration DEFAULT_CALIBRATION{527, 533, 3599, 3603};

std::vector<uint8_t> Encode(char command);
std::optional<TTouchMessage> Decode(std::deque<uint8_t>& received);
TTouchPoint ToScreen(TTouchPoint raw, const TCalibration& calibration, const TTouchSetup& screen);

}  // namespace etdrv

namespace galaxtouchdrv {

constexpr TCalibration DEFAULT_CALIBRATION{256, 256, 1791, 1791};

std::vector<uint8_t> Encode(char command);
// Positions have 11 bits, however many the controller sends. A reply begins with its command's letter.
std::optional<TTouchMessage> Decode(std::deque<uint8_t>& received);
TTouchPoint ToScreen(TTouchPoint raw, const TCalibration& calibration, const TTouchSetup& screen);

}  // namespace galaxtouchdrv
