#pragma once

#include <functional>
#include <string>

// Lets the wheel's technicians ask and set a few things by SMS, and tells them what the log has for them.
namespace smsserver {

struct TSettings {
    std::string MachineName;  // the wheel's name; 20 characters of it are used
    std::string Version;
    std::string Phones;  // who gets messages, and the only ones who may send commands; with colons between
    std::string IncomingFolder;  // "" takes eSRV_SMS_INCOMING_FOLDER, else the gateway's usual one
    std::string OutgoingFolder;  // the same with eSRV_SMS_OUTGOING_FOLDER
    std::function<bool(int)> SetBlowTimesPreset;  // stores BLOW_TIMES_PRESET; called on the server's thread
};

struct TMyData;

TMyData* Init(const TSettings& settings);  // null when the thread can't start
int Destroy(TMyData* handle);              // 0; -1 for null

// To every phone of the settings: 0, or -1 when it could not be handed to the gateway. Any thread.
int SendSMS(TMyData* handle, const std::string& text);

// The reply to a command, "" for a text that is none:
// "RDOLM GETVER", "WHO", "WHO <machine name>", "RDOLM BLOW 0|1|2|4".
std::string HandleSMS(const std::string& text, const TSettings& settings);

}  // namespace smsserver
