#include "master/drivers/smsserver.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <system_error>
#include <utility>
#include <vector>

#include "framework/log_manager.h"
#include "framework/my_utils.h"
#include "master/drivers/sms_spool.h"
#include "platform/worker_thread.h"

namespace smsserver {

namespace {

constexpr size_t MACHINE_NAME_MAX = 20;
constexpr std::chrono::milliseconds POLL_EVERY{500};
constexpr char BLOW_COMMAND[] = "RDOLM BLOW ";
constexpr char WHO_COMMAND[] = "WHO ";

std::string Folder(const std::string& setting, const char* variable, const char* usual) {
    if (!setting.empty()) return setting;
    const char* value = std::getenv(variable);
    return value && *value ? value : usual;
}

// One line, single blanks, upper case: phones write as they like.
std::string Normalize(const std::string& text) {
    std::string words;
    for (const char letter : text) {
        const bool isBlank =
            letter == ' ' || letter == '\t' || letter == '\r' || letter == '\n' || letter == '\0';
        if (!isBlank) {
            words += letter;
        } else if (!words.empty() && words.back() != ' ') {
            words += ' ';
        }
    }
    return MyUtils::ToUppercase(MyUtils::trim(words));
}

bool StartsWith(const std::string& text, const std::string& beginning) {
    return text.compare(0, beginning.size(), beginning) == 0;
}

std::vector<std::string> PhonesIn(const std::string& list) {
    std::vector<std::string> phones;
    std::string number;
    for (const char letter : list + ":") {
        if (std::string(":,;").find(letter) == std::string::npos) {
            number += letter;
        } else if (const std::string digits = PhoneDigits(std::exchange(number, "")); !digits.empty()) {
            phones.push_back(digits);
        }
    }
    return phones;
}

std::string SetBlowTimes(const std::string& preset, const TSettings& settings) {
    for (const int allowed : {0, 1, 2, 4}) {
        if (preset != std::to_string(allowed)) continue;
        const bool stored = settings.SetBlowTimesPreset && settings.SetBlowTimesPreset(allowed);
        return settings.MachineName + "\nBLOW_TIMES_PRESET " +
               (stored ? "= " + preset : "could not be stored.");
    }
    return "";
}

}  // namespace

std::string HandleSMS(const std::string& text, const TSettings& settings) {
    const std::string command = Normalize(text);
    if (command == "RDOLM GETVER") return settings.MachineName + "\nver: " + settings.Version;
    if (command == "WHO" || (StartsWith(command, WHO_COMMAND) &&
                             command.substr(sizeof WHO_COMMAND - 1) == Normalize(settings.MachineName))) {
        return settings.MachineName + "\nSoftware version: " + settings.Version;
    }
    if (StartsWith(command, BLOW_COMMAND))
        return SetBlowTimes(command.substr(sizeof BLOW_COMMAND - 1), settings);
    return "";
}

struct TMyData {
    explicit TMyData(const TSettings& given)
        : Settings(given),
          Phones(PhonesIn(given.Phones)),
          Spool(Folder(given.IncomingFolder, "eSRV_SMS_INCOMING_FOLDER", "/var/spool/sms/incoming"),
                Folder(given.OutgoingFolder, "eSRV_SMS_OUTGOING_FOLDER", "/var/spool/sms/outgoing")) {
        Settings.MachineName = Settings.MachineName.substr(0, MACHINE_NAME_MAX);
    }

    bool Send(const TSms& message) {
        std::lock_guard<std::mutex> lock(SendMutex);
        return Spool.Send(message);
    }

    void Answer(const TSms& message) {
        if (std::find(Phones.begin(), Phones.end(), message.Phone) == Phones.end()) {
            brix2::logman::WriteLog(brix2::LT_WARNING, 0, "smssrv: SMS from unknown phone %s ignored.",
                                    message.Phone.c_str());
            return;
        }
        const std::string reply = HandleSMS(message.Text, Settings);
        brix2::logman::WriteLog(brix2::LT_INFO, 0, "smssrv: %s from %s.",
                                reply.empty() ? "SMS without a command" : "Command", message.Phone.c_str());
        if (!reply.empty()) Send({message.Phone, reply});
    }

    void MainInThread() {
        do {
            while (const auto message = Thread.IsQuitting() ? std::nullopt : Spool.Receive())
                Answer(*message);
        } while (Thread.Wait(POLL_EVERY));
    }

    TSettings Settings;
    const std::vector<std::string> Phones;
    TSmsSpool Spool;
    std::mutex SendMutex;
    platform::WorkerThread Thread;
};

TMyData* Init(const TSettings& settings) {
    auto data = std::make_unique<TMyData>(settings);
    brix2::logman::WriteLog(brix2::LT_INFO, 0, "smssrv: SMS to and from %zu phones of SMS_PHONES.",
                            data->Phones.size());
    try {
        data->Thread.Start([&started = *data] { started.MainInThread(); });
    } catch (const std::system_error&) {
        return nullptr;
    }
    return data.release();
}

int Destroy(TMyData* handle) {
    if (!handle) return -1;
    std::puts("smssrv: Waiting for thread to finish.");
    handle->Thread.Stop();
    std::puts("smssrv: Thread terminated.");
    delete handle;
    return 0;
}

int SendSMS(TMyData* handle, const std::string& text) {
    if (!handle) return -1;
    bool sent = true;
    for (const std::string& phone : handle->Phones) sent &= handle->Send({phone, text});
    return sent ? 0 : -1;
}

}  // namespace smsserver
