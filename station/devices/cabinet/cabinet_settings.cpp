#include "station/devices/cabinet/cabinet_settings.h"

#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/devices/system_devices.h"

TCabinetSettings ReadCabinetSettings(TGameDBSrv& database, const std::string& address) {
    const auto read = [&](const char* name, int64_t value, const char* text, const char* caption,
                          const char* description) {
        database.ReadOrAddParamPS(address, name, &value, nullptr, value, text, caption, description,
                                  DEFAULT_LANGUAGE);
        return static_cast<int>(value);
    };
    const auto number = [&](const char* name, int value, const char* caption, const char* description) {
        return read(name, value, std::to_string(value).c_str(), caption, description);
    };
    const auto bareNumber = [&](const char* name, int value, const char* caption, const char* description) {
        return read(name, value, nullptr, caption, description);
    };
    const auto text = [&](const char* name, const char* standard, const char* caption,
                          const char* description) {
        std::string value = standard;
        int64_t unused = 0;
        database.ReadOrAddParamPS(address, name, &unused, &value, 0, standard, caption, description,
                                  DEFAULT_LANGUAGE);
        return value;
    };

    TCabinetSettings settings;
    if (number("LOCK_IF_BIG_DOOR_OPEN", 1, "Lock If Big Door Open",
               "Lock terminal if Big door opens. This only affects playstations. See STOP_GAME_IF_ for game "
               "behavior. 1-yes, 0-no"))
        settings.LockingDoors |= DOOR_BIG;
    if (number("LOCK_IF_DEPOSIT_BOX_DOOR_OPEN", 0, "Lock If DepositBox Door Open",
               "Lock terminal if DepositBox door opens. This only affects playstations. See STOP_GAME_IF_ "
               "for game behavior. 1-yes, 0-no"))
        settings.LockingDoors |= DOOR_DEPOSIT_BOX;
    if (number("LOCK_IF_LOGIC_DOOR_OPEN", 0, "Lock If Logic Door Open",
               "Lock terminal if Logic door opens. This only affects playstations. See STOP_GAME_IF_ for "
               "game behavior. 1-yes, 0-no"))
        settings.LockingDoors |= DOOR_LOGIC;
    if (number("LOCK_IF_SMALL_DOOR_OPEN", 0, "Lock If Small Door Open",
               "Lock terminal if Small(Drop) door opens. This only affects playstations. See STOP_GAME_IF_ "
               "for game behavior. 1-yes, 0-no"))
        settings.LockingDoors |= DOOR_SMALL;
    settings.LockOnCounterError =
        number("LOCK_IF_MECHANICAL_COUNTERS_ERROR", 0, "Lock If Mechanical Counters Error",
               "Lock terminal if mechanical counters are not ready or connected. This only affects current "
               "playstation. 1-yes, 0-no");

    settings.OnlineSystemType =
        number("ONLINE_SYSTEM_TYPE", 0, "Online System Type", "Defines which online system to use");
    settings.OnlineSystem.portName = text("ONLINE_SYSTEM_PORT", "/dev/ttyS0", "Online System Port",
                                          "Serial port to use for OnlineSystem - SAS communication");
    settings.OnlineSystem.address = bareNumber("ONLINE_SYSTEM_ADDRESS", 1, "Online System Address",
                                               "Station address for ex.SAS network.");
    settings.OnlineSystem.portSpeed =
        bareNumber("ONLINE_SYSTEM_PORT_SPEED", 19200, "Online System PortSpeed",
                   "Usualy this is set to 19200(can be also 9600,115200..). If unsure leave to 19200.");
    settings.OnlineSystem.linkTimeoutMs =
        bareNumber("ONLINE_SYSTEM_TIMEOUT_MS", 5000, "Online System CommError Timeout",
                   "Default is 5000 for 5sec timeout. If unsure set it to 5000. Value is in miliseconds.");
    settings.OnlineSystem.responseTimeoutMs =
        bareNumber("ONLINE_SYSTEM_RESPONSE_TIMEOUT_MS", 50, "Online System Response Timeout",
                   "By SAS book this is 20ms, we suggest 50ms. Check your online system how tolerant it is "
                   "and set accordingly. Value is in miliseconds.");

    settings.IOBoardType = number("IOBOARD_TYPE", 0, "IOBOard Type", "Defines which I/O board to use");
    settings.IOBoardPort =
        text("IOBOARD_PORT", "/dev/ttyS0", "IOBoard Port", "Serial port to use for I/O board");
    if (!HasAllBits(settings.IOBoardType, DEVICE_IO_BOARD)) return settings;

    settings.ToggleTimeMs = number("MCNT_TOGGLE_TIME", 28, "Mechanical Counters Toggle Time",
                                   "Time for one pulse in miliseconds. Example: counters with 18CPS set this "
                                   "value to 28, counters with 20CPS => 25, counters with 25CPS => 20");
    settings.SenseConnect =
        number("MCNT_SENSE_CONNECT", 0, "Mechanical Counters Sense Connect",
               "Enable counters connectivity check. If this parameter is 1, the station will refuse to work, "
               "if you disconnect mechanical counters. Set to 0 to disable this feature.");
    settings.Divisor = number("MCNT_DIVISOR", 1, "Mechanical Counters Divisior",
                              "How are mechanical counters divided before sending the value to counters. "
                              "Example: If 10, 100 credits will roll up counters for 10, if 100 for 1, etc.");
    settings.DivisorMask =
        number("MCNT_DIVISOR_MASK", 79, "Mechanical Counters Divisior Mask",
               "The Divisor will be applied only on counters that have their bit set in the mask. Example: "
               "0x0F(binary 00001111) divisor will be applied on first 4 counters.");
    settings.ClearPulsesToGo =
        number("MCNT_CLEAR_CTG", 0, "Mechanical Counters Clear CTG",
               "If this parameter is set, the station will clear CountsToGo on next restart. Do not forget "
               "this parameter high!!! Must be 0 for normal operation.");
    return settings;
}

std::string PortTakenBy(TGameDBSrv& database, const std::string& address, const std::string& port) {
    for (const std::string device :
         {"TOUCH", "KEYBOARD", "ADMIN_KEY", "COIN_SYS", "BILL_ACC", "TICKET", "IOBOARD"}) {
        const auto type = static_cast<int>(database.ReadParam(address, device + "_TYPE").Number);
        // These lie behind another device, and an old value of theirs says nothing.
        const bool opensPort =
            type > 0 && !HasAllBits(type, DEVICE_MOUSE_TOUCH) && !HasAllBits(type, DEVICE_KEYBOARD_READER);
        if (opensPort && database.ReadParam(address, device + "_PORT").Text == port) return device + "_PORT";
    }
    return "";
}
