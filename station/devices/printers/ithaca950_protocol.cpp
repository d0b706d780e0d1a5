#include "station/devices/printers/ithaca950_protocol.h"

#include <vector>

#include "station/devices/printers/ticket_layout.h"

namespace ithacha950drv {
namespace {

struct TLine {
    std::vector<char> Objects;  // the printer's own fields and captions
    std::string TTicketTexts::*Text;
};

using T = TTicketTexts;

// clang-format off
const std::vector<TLine> RECEIPT_LAYOUT = {
    {{0x01, 0x02}, &T::ValidationNumber},
    {{0x03},       &T::Title},
    {{0x04},       &T::Address1},
    {{0x05},       &T::Address2},
    {{0x26},       &T::Kind},
    {{0x14},       &T::Amount},
    {{0x15},       &T::AmountInWords},
    {{0x17},       &T::Date},
    {{0x18},       &T::Time},
    {{0x19},       &T::TicketNumber},
    {{0x1A, 0x1B}, &T::ValidationNumber},
    {{0x0F, 0x10}, &T::Expiration},
    {{0x11},       &T::Machine},
    {{0x1C},       &T::BarCode},
};

const std::vector<TLine> TICKET_LAYOUT = {
    {{0x01, 0x02}, &T::ValidationNumber},
    {{0x03},       &T::Title},
    {{0x04},       &T::Address1},
    {{0x05},       &T::Address2},
    {{0x26},       &T::Kind},
    {{0x07, 0x08}, &T::ValidationNumber},
    {{0x09},       &T::Date},
    {{0x0A},       &T::Time},
    {{0x0B},       &T::TicketNumber},
    {{0x0D},       &T::AmountInWords},
    {{0x0E},       &T::Amount},
    {{0x0F, 0x10}, &T::Expiration},
    {{0x11},       &T::Machine},
    {{0x12},       &T::BarCode},
};
// clang-format on

}  // namespace

std::string TicketStream(const TTicketTexts& texts) {
    constexpr char GS = 0x1D;
    std::string stream;
    for (const TLine& line : IsReceipt(texts) ? RECEIPT_LAYOUT : TICKET_LAYOUT) {
        for (const char object : line.Objects) stream += {GS, 'O', object};
        stream += Printable(texts.*line.Text) + '\r';
    }
    stream.back() = '\f';
    return stream;
}

std::optional<TPrinterStatus> DecodeStatus(std::deque<uint8_t>& received) {
    if (received.size() < 4) return std::nullopt;
    const int printer = received[2], paper = received[3];
    received.clear();

    TPrinterStatus status;
    status.PaperJam = paper & 0x80;
    status.Ready = printer & 0x01 && !status.PaperJam;
    status.HeadUp = printer & 0x08;
    status.ChassisOpen = printer & 0x10;
    status.PaperLow = paper & 0x01;
    status.PaperLoaded = paper & 0x02;
    status.BarcodePrinted = paper & 0x10;
    status.TicketPrinted = paper & 0x20;
    status.TicketWaiting = paper & 0x40;
    return status;
}

}  // namespace ithacha950drv
