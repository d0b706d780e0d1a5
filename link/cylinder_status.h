#pragma once

#include <flxmlrpc/XmlRpcValue.h>

// What a station sees of the wheel: the answer to "GetCylinderState". The values here are those of a client
// that has no answer yet.
struct TCylinderStatus {
    enum TStatusBit {
        BLOW_ENABLED = 0x01,
        BALL_READY = 0x02,
        BALL_ROTATING = 0x04,
        BALL_ON_WHEEL = 0x08,
        COVER_OPEN = 0x10,
        DOOR_OPEN = 0x20,
        SLOT = 0x40,
        ZERO_SLOT = 0x80,
    };

    int StatusByte = 255;
    int WinNumber = 255;
    int WheelSpeed = 0;
    int MotorSpeedRegister = 255;
    int CyclesInGame = 0;
    int ErrorCode = 255;
    int StatusByte2 = 255;
    int CurrentSlot = 255;
    int MotorSpeedIndex = 255;
    int SerialNumber = 0;
};

XmlRpc::XmlRpcValue EncodeCylinderStatus(const TCylinderStatus& status);

// Throws XmlRpcException for an answer that isn't ten numbers, and then changes nothing.
void DecodeCylinderStatus(const XmlRpc::XmlRpcValue& answer, TCylinderStatus& status);
