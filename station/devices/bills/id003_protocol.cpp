#include "station/devices/bills/id003_protocol.h"

namespace ebadrv {

namespace {

constexpr struct {
    uint8_t Code;
    const char* Text;
} REJECT_REASONS[] = {
    {0x71, "Rejecting bill: Insertion error (Crooked insertion)"},
    {0x72, "Rejecting bill: Magnetic pattern error (Center)"},
    {0x73, "Rejecting bill: While idle, a sensor other than the entrance sensors detected something."},
    {0x74, "Rejecting bill: Data amplitude error."},
    {0x75, "Rejecting bill: Feed error"},
    {0x76, "Rejecting bill: Denomination assessing error"},
    {0x77, "Rejecting bill: Photo pattern error (Marks, tears etc)."},
    {0x78, "Rejecting bill: Photo level error (Sometimes caused by double notes or dirty bills)"},
    {0x79, "Rejecting bill: Bill was disabled by DIP switch or command (Inhibit, direction)."},
    {0x7A, "Rejecting bill: Reserved"},
    {0x7B, "Rejecting bill: Operation error"},
    {0x7C, "Rejecting bill: A bill was detected in the transport assembly at the wrong time."},
    {0x7D, "Rejecting bill: Length error"},
    {0x7E, "Rejecting bill: Color pattern error."},
    {0x91, "Rejecting ticket barcode: Barcode function not set"},
    {0x92, "Rejecting ticket barcode: Unknown code"},
    {0x93, "Rejecting ticket barcode: Character length error"},
    {0x94, "Rejecting ticket barcode: Start bit error"},
    {0x95, "Rejecting ticket barcode: Stop bit error"},
    {0x96, "Rejecting ticket barcode: Not set"},
    {0x9D, "Rejecting ticket barcode: Ticket length error"},
};

bool Answers(uint8_t code, uint8_t command) {
    if (code == ACK) return command >= CMD_RESET && command <= CMD_HOLD;
    return code < CMD_VERSION || code == command;  // a validator that can't obey tells its status
}

}  // namespace

std::vector<uint8_t> EncodeRequest(const TMessage& message) {
    return easyserial::Encode(message, easyserial::Signature::None, digest::Crc_CCITT_jcm);
}

std::optional<TMessage> DecodeAnswer(std::deque<uint8_t>& received, uint8_t command) {
    while (auto frame = easyserial::Decode(received, easyserial::Signature::None, digest::Crc_CCITT_jcm)) {
        if (Answers(frame->Command, command)) return frame;
    }
    return std::nullopt;
}

int EscrowType(const std::vector<uint8_t>& data) {
    if (data.empty()) return ESCROW_UNKNOWN;
    if (data[0] == 0x6F) return ESCROW_TICKET;
    const int code = data[0] > 0x70 ? data[0] - 0x10 : data[0];
    return code >= 0x61 && code <= 0x69 ? code - 0x60 : ESCROW_UNKNOWN;
}

uint8_t EscrowCode(int billType) {
    return static_cast<uint8_t>(0x60 + billType);
}

bool IsDeviceError(uint8_t status) {
    return status >= ST_STACKER_FULL && status <= ST_COMMUNICATION_ERROR && status != ST_PAUSE;
}

const char* RejectReason(uint8_t code) {
    for (const auto& reason : REJECT_REASONS) {
        if (reason.Code == code) return reason.Text;
    }
    return nullptr;
}

}  // namespace ebadrv
