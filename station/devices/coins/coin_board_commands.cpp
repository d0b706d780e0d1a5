// What the money module asks of the coin board, on the module's thread.

#include <algorithm>

#include "framework/return_codes.h"
#include "station/devices/coins/coin_board.h"

namespace coinsdrv {

namespace {

constexpr size_t QUEUE_LIMIT = 1000;
constexpr bool LIMITED = true;
constexpr int LONGEST_EEPROM_BLOCK = 246;
constexpr int FIRST_LIGHT_OFF = 0x29;
constexpr int LIGHT_WITH_SHORT_MODE = 5;
constexpr int PROTOCOL_WITH_REVERSED_LIGHTS = 7;

bool IsHopper(int number) {
    return number == 1 || number == 2;
}

// The second hopper's command is the first one's plus one.
uint8_t ForHopper(ECode forFirst, int hopper) {
    return static_cast<uint8_t>(forFirst + hopper - 1);
}

uint8_t Reversed(uint8_t bits) {
    uint8_t reversed = 0;
    for (int bit = 0; bit < 8; ++bit) reversed |= (bits >> bit & 1) << (7 - bit);
    return reversed;
}

}  // namespace

int LightOf(uint32_t code) {
    const int offset = static_cast<int>(code & 0xFFFF) - FIRST_LIGHT_OFF;
    return offset >= 0 && offset < 8 * LIGHTS && offset % 8 < 2 ? offset / 8 : -1;
}

// Under the state's lock: a pay command must not slip in behind those that a lost board has just dropped.
int TCoinBoard::Queue(TCommand command, bool limited) {
    return board.With([&](TCoinsBoardState& known) {
        if (!known.CommunicationOK) return BOARD_IS_AWAY;
        if (limited && commands.Size() > QUEUE_LIMIT) return QUEUE_IS_FULL;
        if (command.Payer != 0) {
            known.Recycler.PaidOut = 0;
            for (THopperState& hopper : known.Hoppers) hopper.CP = THopperState::JUST_STARTED;
        }
        commands.Push(std::move(command));
        return RET_OK;
    });
}

int TCoinBoard::QueueForHopper(int hopper, ECode forFirst, uint16_t count, bool pays) {
    if (!IsHopper(hopper)) return RET_PARAM_ERROR;
    return Queue({ForHopper(forFirst, hopper), WordBytes(count), pays ? hopper : 0, count}, LIMITED);
}

void TCoinBoard::UpdateDeviceConfig(const TCoinsConfig& config) {
    configuration.With([&](TCoinsConfig& inForce) { inForce = config; });
    configChanged = true;
}

int TCoinBoard::HopperPayOut(int hopper, uint16_t count) {
    return QueueForHopper(hopper, CMD_H1_PAY, count, true);
}

int TCoinBoard::HopperPayOutTestMode(int hopper, uint16_t count) {
    return QueueForHopper(hopper, CMD_H1_TEST_PAY, count, true);
}

int TCoinBoard::ResumeHoper(int hopper) {
    return IsHopper(hopper) ? Queue({ForHopper(CMD_H1_RESUME, hopper)}) : RET_PARAM_ERROR;
}

int TCoinBoard::ResetHoper(int hopper, uint16_t count) {
    if (count != 0) return QueueForHopper(hopper, CMD_H1_UnPAY, count, false);
    return IsHopper(hopper) ? Queue({ForHopper(CMD_H1_RESET, hopper)}) : RET_PARAM_ERROR;
}

int TCoinBoard::SetHoperStock(int hopper, uint16_t count) {
    return QueueForHopper(hopper, CMD_H1_SET_STOCK, count, false);
}

int TCoinBoard::RefillHoper(int hopper, uint16_t count) {
    return QueueForHopper(hopper, CMD_H1_REFIL, count, false);
}

int TCoinBoard::BillRecyclerPayout(uint16_t count) {
    const auto bills = static_cast<uint8_t>(count);
    return Queue({CMD_BILL_DISPENSE_BILLS, {bills}, PAYER_RECYCLER, bills}, LIMITED);
}

int TCoinBoard::ExternalEEPROMSetAutopollInterval(uint8_t interval) {
    return Queue({CMD_EXT_EEPROM_POLL, {interval}}, LIMITED);
}

int TCoinBoard::ExternalEEPROMFetchData(uint16_t address, int length) {
    if (length < 0 || length > LONGEST_EEPROM_BLOCK) return RET_PARAM_ERROR;
    TBytes request = WordBytes(address);
    request.push_back(static_cast<uint8_t>(length));
    return Queue({CMD_EXT_EEPROM_READ, request}, LIMITED);
}

int TCoinBoard::ExternalEEPROMWrite(uint16_t address, const uint8_t* data, int length) {
    if (length < 0 || length > LONGEST_EEPROM_BLOCK) return RET_PARAM_ERROR;
    TBytes request = WordBytes(address);
    request.push_back(static_cast<uint8_t>(length));
    request.insert(request.end(), data, data + length);
    return Queue({CMD_EXT_EEPROM_WRITE, request}, LIMITED);
}

int TCoinBoard::ExternalEEPROMRead(uint8_t* buffer, int size) const {
    const TBytes data = eepromData.Get();
    const int count = std::clamp(size, 0, static_cast<int>(data.size()));
    std::copy_n(data.begin(), count, buffer);
    return count;
}

int TCoinBoard::SetLights(uint32_t code) {
    const TCoinsBoardState known = State();
    if (!known.CommunicationOK) return BOARD_IS_AWAY;
    const int light = LightOf(code);
    if (light < 0) return NO_SUCH_LIGHT;

    const bool on = code % 2 == 0;
    lightsOn = static_cast<uint8_t>((lightsOn & ~(1 << light)) | on << light);
    lightModes[light] = code >> 16 & (light == LIGHT_WITH_SHORT_MODE && !on ? 0x0F : 0xFF);
    TBytes data = {known.ProtocolVersion == PROTOCOL_WITH_REVERSED_LIGHTS ? Reversed(lightsOn) : lightsOn};
    data.insert(data.end(), lightModes.rbegin(), lightModes.rend());
    return Queue({CMD_LIGHTS_SET, data}, LIMITED);
}

int TCoinBoard::SetRGBSemaphore(uint8_t red, uint8_t green, uint8_t blue, uint8_t paramA, uint8_t paramB,
                                uint8_t paramC) {
    constexpr uint8_t ALL_COLOURS = 7;
    const auto lit = static_cast<uint8_t>(4 * (red != 0) + 2 * (green != 0) + (blue != 0));
    return Queue({CMD_SEMAPHORE_SET, {ALL_COLOURS, lit, paramC, paramB, paramA}}, LIMITED);
}

int TCoinBoard::SetDeviceWorkingMode(uint8_t mode) {
    const int result = Queue({CMD_SET_WORKING_MODE, {mode}});
    if (result == RET_OK) board.With([&](TCoinsBoardState& known) { known.WorkingMode = mode; });
    return result;
}

}  // namespace coinsdrv
