#pragma once

#include <string>
#include <vector>

#include "station/gui/editors/file_param_edit.h"

// The values in the master's configuration files that a station may edit, in the order of their saving.
enum EMasterValue {
    GPRS_USER,
    GPRS_PASSWORD,
    GPRS_PORT,
    GPRS_SPEED,
    GPRS_PARAMETERS,
    GPRS_PHONE_NUMBER,
    GPRS_ACCESS_POINT,
    SMS_PORT,
    SMS_SPEED,
    SIM_PIN,
    SMS_INIT,
    SMTP_HOST,
    SMTP_USER,
    SMTP_PASSWORD,
    TUNNEL_PORT,
    NET_ADDRESS,
    NET_MASK,
    NET_METHOD,
    NET_GATEWAY,
    MASTER_VALUES
};

constexpr char NO_ADDRESS[] = "\"\"";

// Some of the files are shell code that root runs later, so a value has to be what its place expects.
enum EValueForm { ANY_LINE, QUOTABLE, DIGITS, DEVICE_NAME, IP_ADDRESS, TCP_PORT };
bool Fits(EValueForm form, const std::string& text);

struct TMasterValue {
    const char* caption;
    int x, y;
    EValueForm form;
    const char* file;
    const char* key;
    TFileParamEdit::TParseMode mode;
    const char* parseField = "2";
    const char* prepend = "";
};
const TMasterValue& MasterValue(EMasterValue value);
