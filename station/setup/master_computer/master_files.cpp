#include "station/setup/master_computer/master_files.h"

#include <algorithm>
#include <sstream>

namespace {

constexpr char ETH1[] = "/etc/sysconfig/network-scripts/ifcfg-eth1";
constexpr char GPRS[] = "/Wheelhost/GPRSConnect.sh";
constexpr char CHAT[] = "/Wheelhost/chat.connect.gprs";
constexpr char SMS[] = "/Wheelhost/smsd.conf";
constexpr char BLANK[] = "\\ ";
constexpr auto PLAIN = TFileParamEdit::KEY_VALUE;
constexpr auto QUOTED = TFileParamEdit::KEY_QUOTED;
constexpr auto WHOLE = TFileParamEdit::WHOLE_FILE;

// clang-format off
constexpr TMasterValue VALUES[MASTER_VALUES] = {
    {"GPRS Username",        570, 290, QUOTABLE,    GPRS, "GPRS_USER=", QUOTED},
    {"GPRS Password",        570, 320, QUOTABLE,    GPRS, "GPRS_PASS=", QUOTED},
    {"GPRS SerialPort",      570, 380, DEVICE_NAME, GPRS, "GPRS_SERIAL_PORT=", PLAIN},
    {"GPRS SerialSpeed",     570, 410, DIGITS,      GPRS, "GPRS_SERIAL_SPEED=", PLAIN},
    {"GPRS Parameters",      570, 350, QUOTABLE,    GPRS, "GPRS_PARAMETERS=", QUOTED},
    {"GPRS PhoneNumber",     570, 230, ANY_LINE,    CHAT, "OK\\\t\\\tATDT", PLAIN, "3"},
    {"GPRS APN",             570, 260, QUOTABLE,    CHAT, "OK\\\t\\\tAT+CGDCONT=1,\\\"IP\\\",", QUOTED, "4"},
    {"SMS SerialPort",       570, 130, DEVICE_NAME, SMS, "device = \\/dev\\/", PLAIN, "3"},
    {"SMS SerialSpeed",      570, 160, DIGITS,      SMS, "baudrate =", PLAIN, "2", BLANK},
    {"SIM PIN",              570, 100, DIGITS,      SMS, "pin =", PLAIN, "2", BLANK},
    {"SMS Init command",     570, 190, ANY_LINE,    SMS, "init =", PLAIN, "2,3,4", BLANK},
    {"SMTP Host",            180, 410, ANY_LINE,    "/Wheelhost/config/cfg.email_smtp_host", "", WHOLE},
    {"SMTP User",            180, 440, ANY_LINE,    "/Wheelhost/config/cfg.email_username", "", WHOLE},
    {"SMTP Password",        180, 470, ANY_LINE,    "/Wheelhost/config/cfg.email_password", "", WHOLE},
    {"Internet server port", 180, 320, TCP_PORT,    "/Wheelhost/Portkeep/ServerConf.tnl", " serverport", PLAIN, "2", BLANK},
    {"Internet IP",          180, 220, IP_ADDRESS,  ETH1, "IPADDR=", PLAIN},
    {"Internet netmask",     180, 250, IP_ADDRESS,  ETH1, "NETMASK=", PLAIN},
    {"Configuration method", 180, 190, DEVICE_NAME, ETH1, "BOOTPROTO=", PLAIN},
    {"Internet gateway IP",  180, 280, IP_ADDRESS,  "/etc/sysconfig/network", "GATEWAY=", PLAIN},
};
// clang-format on

const std::string DECIMAL = "0123456789";

bool HoldsOnly(const std::string& text, const std::string& characters) {
    return !text.empty() && text.find_first_not_of(characters) == std::string::npos;
}

bool IsNumberUpTo(const std::string& text, int highest) {
    return HoldsOnly(text, DECIMAL) && text.size() <= std::to_string(highest).size() &&
           std::stoi(text) <= highest;
}

bool IsAddress(const std::string& text) {
    std::istringstream parts(text + ".");
    int count = 0;
    for (std::string part; std::getline(parts, part, '.'); ++count)
        if (!IsNumberUpTo(part, 255)) return false;
    return count == 4;
}

}  // namespace

const TMasterValue& MasterValue(EMasterValue value) {
    return VALUES[value];
}

bool Fits(EValueForm form, const std::string& text) {
    const bool isOneLine = std::none_of(text.begin(), text.end(), [](unsigned char c) { return c < ' '; });
    if (!isOneLine || text.size() > TFileParamEdit::LONGEST_VALUE) return false;
    switch (form) {
        case ANY_LINE:
            return true;
        case QUOTABLE:
            return text.find_first_of("\"$`\\") == std::string::npos;
        case DIGITS:
            return HoldsOnly(text, DECIMAL);
        case DEVICE_NAME:
            return HoldsOnly(text, DECIMAL + "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ/_.-");
        case IP_ADDRESS:
            return text == NO_ADDRESS || IsAddress(text);
        case TCP_PORT:
            return IsNumberUpTo(text, 65535) && std::stoi(text) > 0;
    }
    return false;
}
