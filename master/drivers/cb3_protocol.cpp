#include "master/drivers/cb3_protocol.h"

namespace cb3 {

namespace {

constexpr TRequest REQUESTS[] = {
    {BLOW, 3, ACK, 0, false},
    {RAISE_DRUM, 3, ACK, 0, false},
    {SET_MOTOR_SPEED, 2, ACK, 0, false},
    {SET_MOTOR_SPEED_RAW, 2, ACK, 0, false},
    {STOP_WHEEL, 2, ACK, 0, false},
    {ERROR_CLEAR, 0, ACK, 0, false},
    {COVER_OPEN, 0, ACK, 0, false},
    {COVER_CLOSE, 0, ACK, 0, false},
    {COVER_STOP, 0, ACK, 0, false},
    {RELAY_ON, 0, ACK, 0, false},
    {RELAY_OFF, 0, ACK, 0, false},
    {COUNTER_INCREMENT, 6, ACK, 0, false},
    {LIGHTS, 1, ACK, 0, false},
    {RESET, 0, ACK, 0, false},
    {STATUS_REQUEST, 0, STATUS_REQUEST_RESPONSE, 16, false},
    {EVENT_AGAIN, 1, EVENT_STACK_RESPONSE, 5, false},
    {GET_VERSION, 0, GET_VERSION_RESPONSE, 4, false},
    {SET_PARAM_BYTE, 2, ACK, 0, false},
    {GET_PARAM_BYTE, 1, GET_PARAM_BYTE_RESPONSE, 2, false},
    {SET_PARAM_WORD, 3, ACK, 0, false},
    {GET_PARAM_WORD, 1, GET_PARAM_WORD_RESPONSE, 3, false},
    {FIRMWARE_BEGIN, 4, ACK, 0, false},
    {FIRMWARE_DATA, 5, ACK, 0, true},
    {FIRMWARE_END, 2, ACK, 0, false},
};

constexpr size_t STATUS_LENGTH = 16;

// Where each yes or no stands in the status data.
constexpr struct {
    size_t Byte;
    int Bit;
    bool TBoardStatus::*Flag;
} FLAGS[] = {
    {0, 0, &TBoardStatus::BlowEnabled},
    {0, 1, &TBoardStatus::BallReady},
    {0, 2, &TBoardStatus::BallRotating},
    {0, 3, &TBoardStatus::BallOnWheel},
    {0, 6, &TBoardStatus::Slot},
    {0, 7, &TBoardStatus::ZeroSlot},
    {10, 3, &TBoardStatus::MainPowerFailed},
    {11, 0, &TBoardStatus::DrumEnabled},
    {11, 1, &TBoardStatus::RelayOn},
    {11, 2, &TBoardStatus::HurryUp},
    {11, 3, &TBoardStatus::BallSeenInEject},
    {11, 4, &TBoardStatus::BallSeenOnWheel},
    {15, 0, &TBoardStatus::EventWaiting},
};

constexpr struct {
    size_t Byte;
    uint8_t TBoardStatus::*Value;
} BYTES[] = {
    {1, &TBoardStatus::CurrentSlot},     {2, &TBoardStatus::WinSlot},
    {3, &TBoardStatus::WheelSpeed},      {4, &TBoardStatus::MotorSpeedRegister},
    {5, &TBoardStatus::MotorSpeedIndex}, {8, &TBoardStatus::NewWinCounter},
    {9, &TBoardStatus::BallLaps},        {14, &TBoardStatus::Battery},
};

}  // namespace

const TRequest* FindRequest(uint8_t code) {
    for (const TRequest& request : REQUESTS) {
        if (request.Code == code) return &request;
    }
    return nullptr;
}

bool IsAnswerTo(const easyserial::TMessage& request, const easyserial::TMessage& answer) {
    const TRequest* known = FindRequest(request.Command);
    if (!known) return false;
    const std::vector<uint8_t>& data = answer.Data;
    switch (answer.Command) {
        case ACK:
            if (known->Answer != ACK) return false;
            [[fallthrough]];
        case COMMAND_ERROR:
        case UNKNOWN_COMMAND:
            return data.empty() || data[0] == request.Command;
        case DEVICE_NOT_INITIALIZED:
            return true;
        case EVENT_STACK_RESPONSE:
            return request.Command == STATUS_REQUEST || request.Command == EVENT_AGAIN;
        case GET_PARAM_BYTE_RESPONSE:
        case GET_PARAM_WORD_RESPONSE:
            return answer.Command == known->Answer &&
                   data.size() >= static_cast<size_t>(known->AnswerLength) && data[0] == request.Data[0];
        default:
            return answer.Command == known->Answer && data.size() >= static_cast<size_t>(known->AnswerLength);
    }
}

std::vector<uint8_t> EncodeStatus(const TBoardStatus& status) {
    std::vector<uint8_t> data(STATUS_LENGTH);
    for (const auto& flag : FLAGS) data[flag.Byte] |= (status.*flag.Flag) << flag.Bit;
    for (const auto& byte : BYTES) data[byte.Byte] = status.*byte.Value;
    for (int door = 0; door < BOARD_DOORS; ++door) data[10] |= status.DoorOpen[door] << door;
    data[0] |= status.DoorOpen[0] << 4 | (status.DoorOpen[1] || status.DoorOpen[2]) << 5;
    data[6] = Low(static_cast<uint16_t>(status.CyclesInGame));
    data[7] = High(static_cast<uint16_t>(status.CyclesInGame));
    data[12] = Low(status.Errors);
    data[13] = High(status.Errors);
    return data;
}

std::optional<TBoardStatus> DecodeStatus(const std::vector<uint8_t>& data) {
    if (data.size() < STATUS_LENGTH) return std::nullopt;
    TBoardStatus status;
    for (const auto& flag : FLAGS) status.*flag.Flag = data[flag.Byte] >> flag.Bit & 1;
    for (const auto& byte : BYTES) status.*byte.Value = data[byte.Byte];
    for (int door = 0; door < BOARD_DOORS; ++door) status.DoorOpen[door] = data[10] >> door & 1;
    status.CyclesInGame = static_cast<int16_t>(Number(data, 6, 2));
    status.Errors = static_cast<uint16_t>(Number(data, 12, 2));
    return status;
}

}  // namespace cb3
