#include "link/cylinder_status.h"

#include <cstdint>
#include <iterator>

namespace {

using XmlRpc::XmlRpcValue;

enum TWidth { BYTE, SIGNED_WORD, WORD };

// In the order of the answer, each with the width that the value has on the board.
const struct {
    int TCylinderStatus::*field;
    TWidth width;
} ELEMENTS[] = {
    {&TCylinderStatus::StatusByte, BYTE},          {&TCylinderStatus::WinNumber, BYTE},
    {&TCylinderStatus::WheelSpeed, BYTE},          {&TCylinderStatus::MotorSpeedRegister, BYTE},
    {&TCylinderStatus::CyclesInGame, SIGNED_WORD}, {&TCylinderStatus::ErrorCode, BYTE},
    {&TCylinderStatus::StatusByte2, BYTE},         {&TCylinderStatus::CurrentSlot, BYTE},
    {&TCylinderStatus::MotorSpeedIndex, BYTE},     {&TCylinderStatus::SerialNumber, WORD},
};

int Narrow(int value, TWidth width) {
    switch (width) {
        case BYTE:
            return static_cast<uint8_t>(value);
        case SIGNED_WORD:
            return static_cast<int16_t>(value);
        case WORD:
            break;
    }
    return static_cast<uint16_t>(value);
}

}  // namespace

XmlRpcValue EncodeCylinderStatus(const TCylinderStatus& status) {
    XmlRpcValue::ValueArray elements;
    for (const auto& element : ELEMENTS) elements.emplace_back(Narrow(status.*element.field, element.width));
    return elements;
}

void DecodeCylinderStatus(const XmlRpcValue& answer, TCylinderStatus& status) {
    TCylinderStatus taken;
    int index = 0;
    for (const auto& element : ELEMENTS) {
        taken.*element.field = Narrow(int(answer[index++]), element.width);
    }
    status = taken;
}
