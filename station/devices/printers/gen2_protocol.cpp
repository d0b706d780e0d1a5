#include "station/devices/printers/gen2_protocol.h"

#include <algorithm>
#include <array>

#include "station/devices/printers/ticket_layout.h"

namespace gen2drv {

const std::vector<std::string> Template = {
    "^R|$|DR|^",
    "^R|1|R|104|1027|65|1020|0|3|1|8|2|2|0|0||^",
    "^R|2|R|122|1027|31|502|0|3|1|8|1|1|0|0||^^R|3|R|122|520|31|520|0|3|0|8|1|1|0|0||^",
    "^R|4|R|208|1027|89|1020|0|3|1|3|2|2|0|1|CASHOUT TICKET|^",
    "^R|5|R|208|1027|89|1020|0|3|1|3|2|2|0|1|JACKPOT TICKET|^",
    "^R|6|R|208|1027|89|1020|0|3|1|3|2|2|0|1|DEMO TICKET|^",
    "^R|7|R|208|1027|89|1020|0|3|1|3|2|2|0|1|VOID TICKET VOID|^",
    "^R|8|R|208|1027|89|1020|0|3|1|3|2|2|0|1|JACKPOT RECEIPT|^",
    "^R|h|R|208|1027|89|1020|0|3|1|3|2|2|0|1|CASHOUT RECEIPT|^",
    "^R|9|R|208|1027|89|1020|0|3|1|3|2|2|0|1|VOID DEMO VOID|^",
    "^R|A|R|358|822|31|210|0|3|0|8|1|1|0|1|VALIDATION|^",
    "^R|B|R|358|607|31|607|0|3|0|8|1|1|0|0||^",
    "^R|C|R|383|841|31|220|0|3|1|8|1|1|0|0||^",
    "^R|D|R|383|616|31|180|0|3|1|8|1|1|0|0||^",
    "^R|E|R|383|435|31|434|0|3|0|8|1|1|0|0||^",
    "^R|F|R|398|1027|24|1020|0|3|1|7|1|1|0|0||^",
    "^R|G|R|419|1027|24|1020|0|3|1|7|1|1|0|0||^",
    "^R|I|R|491|1027|69|1020|0|3|1|5|2|2|0|0||^",
    "^R|J|R|500|987|24|327|0|3|2|7|1|1|0|1|Ticket Void after|^",
    "^R|K|R|500|650|24|193|0|3|0|7|1|1|0|0||^",
    "^R|L|R|500|452|24|366|0|3|0|7|1|1|0|0||^",
    "^R|N|R|268|1027|69|1020|0|3|1|5|2|2|0|0||^",
    "^R|O|R|279|1027|24|1020|0|3|1|7|1|1|0|0||^",
    "^R|P|R|303|1027|24|1020|0|3|1|7|1|1|0|0||^",
    "^R|Q|R|331|841|31|220|0|3|1|8|1|1|0|0||^",
    "^R|R|R|331|615|31|180|0|3|1|8|1|1|0|0||^",
    "^R|S|R|331|430|31|425|0|3|0|8|1|1|0|0||^",
    "^R|T|R|361|822|31|210|0|3|0|5|1|1|0|1|VALIDATION|^",
    "^R|U|R|361|607|31|607|0|3|0|5|1|1|0|0||^",
    "^R|Z|R|202|263|108|624|0|3|1|l|4|8|108|0||^",
    "^R|X|R|362|263|108|624|0|3|1|l|4|8|108|0||^",
    "^R|a|R|18|10|490|35|0|0|1|5|1|1|0|1|VOID VOID VOID VOID|^",
    "^R|b|R|18|55|490|35|0|0|1|5|1|1|0|1|VOID VOID VOID VOID|^",
    "^R|c|R|18|105|490|35|0|0|1|5|1|1|0|1|VOID VOID VOID VOID|^",
    "^R|d|R|18|160|490|35|0|0|1|5|1|1|0|1|VOID VOID VOID VOID|^",
    "^R|e|R|18|210|490|35|0|0|1|5|1|1|0|1|VOID VOID VOID VOID|^",
    "^R|f|R|18|275|490|35|0|0|1|5|1|1|0|1|VOID VOID VOID VOID|^",
    "^R|g|R|427|1155|265|744|0|3|1|3|6|6|0|1|VOID|^",
    "^R|i|R|125|8|370|31|0|0|0|8|1|1|0|0||^",
    "^R|j|R|208|1027|89|1020|0|3|1|3|2|2|0|0||^",
    "^R|k|R|358|822|31|210|0|3|0|8|1|1|0|0||^",
    "^R|l|R|500|987|24|327|0|3|2|7|1|1|0|0||^",
    "^R|m|R|361|822|31|210|0|3|0|5|1|1|0|0||^",
    "^R|n|R|18|10|490|35|0|0|1|5|1|1|0|0||^",
    "^R|o|R|18|55|490|35|0|0|1|5|1|1|0|0||^",
    "^R|p|R|427|1155|265|744|0|3|1|3|6|6|0|0||^",
    "^R|q|R|500|987|24|405|0|3|2|7|1|1|0|0||^",
    "^T|0|R|500|1240|i|1|2|3|4|A|B|C|D|E|F|G|I|J|K|L|Z|^",
    "^T|1|R|500|1240|i|1|2|3|5|A|B|C|D|E|F|G|I|J|K|L|Z|^",
    "^T|2|R|500|1240|i|1|2|3|6|A|B|C|D|E|F|G|I|J|K|L|Z|^",
    "^T|3|R|500|1240|1|2|3|7|N|O|P|Q|R|S|T|U|J|K|L|X|^",
    "^T|4|R|500|1240|i|1|2|3|8|N|O|P|Q|R|S|T|U|J|K|L|X|^",
    "^T|5|R|500|1240|i|1|2|3|9|N|O|P|Q|R|S|T|U|J|K|L|X|^",
    "^T|6|R|500|1240|a|b|c|d|e|f|g|^",
    "^T|7|R|500|1240|i|1|2|3|h|A|B|C|D|E|F|G|I|J|K|L|Z|^",
    "^T|8|R|500|1240|i|1|2|3|h|N|O|P|Q|R|S|T|U|J|K|L|X|^",
    "^T|9|R|500|1240|i|1|2|3|j|k|B|C|D|E|F|G|I|q|L|Z|^",
    "^T|A|R|500|1240|i|1|2|3|j|N|O|P|Q|R|S|m|U|q|L|X|^",
    "^T|B|R|500|1240|n|o|p|^",
    "^z|V|P|ROULETTE-LAYOUT_3.4|^",
    "^z|$|^",
};

std::string PrintCommand(const TTicketTexts& t) {
    const std::string expiry = t.ExpirationLabel + " " + t.Expiration;
    // In the order of the regions of the templates "9" and "A".
    using TFields = std::array<std::string, 16>;
    // clang-format off
    const TFields ticket = {t.ValidationNumber, t.Title, t.Address1, t.Address2, t.Kind,
                            t.ValidationLabel, t.ValidationNumber, t.Date, t.Time, t.TicketNumber,
                            t.AmountInWords, "", t.Amount, expiry, t.Machine, t.BarCode};
    const TFields receipt = {t.ValidationNumber, t.Title, t.Address1, t.Address2, t.Kind,
                             t.Amount, t.AmountInWords, "", t.Date, t.Time, t.TicketNumber,
                             t.ValidationLabel, t.ValidationNumber, expiry, t.Machine, t.BarCode};
    // clang-format on
    std::string command = IsReceipt(t) ? "^P|A|1|" : "^P|9|1|";
    for (const std::string& field : IsReceipt(t) ? receipt : ticket) command += Printable(field, "|^") + "|";
    return command + "^";
}

std::string SpeedCommand(int baud) {
    if (baud == 115200) return "";
    const int code = baud == 19200 ? 9 : baud == 38400 ? 10 : baud == 57600 ? 11 : 8;
    return "^A|" + std::to_string(code) + "|N|8|X|^";
}

std::optional<TStatus> DecodeStatus(std::deque<uint8_t>& received) {
    constexpr int HEAD = 7;
    constexpr int FLAGS = 5;
    if (received.size() <= HEAD) return std::nullopt;
    const auto bar = std::find(received.begin() + HEAD, received.end(), '|');
    if (received.end() - bar <= 2 * FLAGS) return std::nullopt;
    // There is no checksum: the bars are all that tells a whole answer from a piece of one.
    for (int flag = 1; flag <= FLAGS; ++flag) {
        if (bar[2 * flag] != '|') return std::nullopt;
    }
    const int a = bar[1], b = bar[3], c = bar[5], d = bar[7], e = bar[9];
    received.clear();

    TStatus status;
    status.HeadUp = a & 0x08;
    status.ChassisOpen = e & 0x04;
    status.PaperJam = d & 0x02;
    status.Error = a & 0x16 || status.HeadUp || status.ChassisOpen || status.PaperJam;
    status.Ready = !status.Error && !(a & 0x32);
    status.PaperLoaded = !(a & 0x04);
    status.TicketWaiting = c & 0x08;
    status.PaperLow = d & 0x01;
    status.WasReset = e & 0x01;
    status.BarcodePrinted = status.TicketPrinted = e & 0x32;
    const std::pair<int, const char*> complaints[] = {
        {c & 0x16, "Unsupported command"},
        {b & 0x01, "Out of job memory - will try to print ticket anyway"},
        {b & 0x02, "Printer internal buffer overflow - handshake problem?"},
        {b & 0x16, "Object not defined in printer library"},
        {b & 0x08, "Print region had to be truncated"},
        {b & 0x04, "Ticket library or object load error"},
    };
    for (const auto& [isSet, text] : complaints) {
        if (isSet) status.Complaints.push_back(text);
    }
    return status;
}

}  // namespace gen2drv
