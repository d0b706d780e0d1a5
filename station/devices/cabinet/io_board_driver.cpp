#include "station/devices/cabinet/io_board_driver.h"

#include "framework/formatted.h"
#include "station/data/device_codes.h"
#include "station/devices/serial/firmware_version.h"
#include "station/devices/system_devices.h"

using namespace cntswserial;

namespace cntswbatdrv {
namespace {

constexpr size_t MAX_WAITING = 1000;
constexpr int TRIES = 5;
constexpr int ANSWER_WITHIN_MS = 60;
constexpr int IDLE_PAUSE_MS = 20;  // with the period, a cycle of 80 ms
constexpr int MAX_REFUSALS = 10;
constexpr int MAX_DUPLICATES = 10;
constexpr int SILENT_AFTER_MS = 3000;
constexpr int RETRY_AFTER_MS = 5000;
constexpr int COUNTER_STATUS_EVERY_MS = 500;
constexpr int SWITCHES_EVERY_CYCLES = 5;
constexpr int KEYS = 0xF0;

// Its answer is what matters, so "done before" is none.
bool IsQuestion(uint8_t command) {
    for (const uint8_t question :
         {CMD_GET_RTC, CMD_GET_BAT, CMD_GET_CNT_ST, CMD_GET_SW, CMD_GET_SW_EV, CMD_GET_SW_NV}) {
        if (command == question) return true;
    }
    return false;
}

// Year since 2000, month, day, hour, minute, second, in local time.
time_t TimeAt(const uint8_t* bytes) {
    tm time{};
    time.tm_year = 100 + (bytes[0] & 0x3F);
    time.tm_mon = bytes[1] - 1;
    time.tm_mday = bytes[2];
    time.tm_hour = bytes[3];
    time.tm_min = bytes[4];
    time.tm_sec = bytes[5];
    time.tm_isdst = -1;
    return mktime(&time);
}

TBytes ClockSetting() {
    const time_t now = time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    TBytes bytes;
    for (const int value : {(local.tm_year - 100) & 0x3F, local.tm_mon + 1, local.tm_mday, local.tm_hour,
                            local.tm_min, local.tm_sec % 60})
        bytes.push_back(static_cast<uint8_t>(value));
    return bytes;
}

// Day, month, year since 2000.
std::string DateAt(const uint8_t* bytes) {
    return Formatted("%d-%02d-%02d", 2000 + bytes[2], bytes[1], bytes[0]);
}

}  // namespace

TDriver::TDriver(TSettings settings)
    : TSerialDriver({"CntSwBat", {115200}, 60, 500}), settings(std::move(settings)) {}

// --- For the module

int TDriver::GetSwitchStatus() const {
    // A board that has never told its levels can't vouch for these doors.
    return levels | (wasLost && !levelsKnown ? DOOR_LOGIC | DOOR_SMALL : 0);
}

int TDriver::Queue(TMessage command) {
    if (!communicationOK) return -2;
    if (commands.Size() > MAX_WAITING) return -3;
    CountWaiting(command, +1);
    commands.Push(std::move(command));
    return 0;
}

int TDriver::CounterIncrement(int counter, int pulses) {
    if (counter < 0 || counter >= COUNTERS || pulses < 1 || pulses > MAX_PULSES) return -1;
    return Queue({CMD_INC_CNT,
                  {BOARD_COUNTER[counter], static_cast<uint8_t>(pulses), static_cast<uint8_t>(pulses >> 8)}});
}

int TDriver::CounterClear(int counter) {
    if (counter < 0 || counter >= COUNTERS) return -1;
    return Queue({CMD_CLR_CNT, {BOARD_COUNTER[counter]}});
}

void TDriver::CountWaiting(const TMessage& command, int sign) {
    if (command.Command == CMD_INC_CNT)
        waitingPulses[command.Data[0]] += sign * (command.Data[1] | command.Data[2] << 8);
}

// --- Exchanges

std::optional<TMessage> TDriver::Ask(TRequest& request, int tries, int waitMs) {
    // Answers carry no number. A late one shows by its command, or by calling a first sending a repetition.
    const auto ourAnswer = [&](TReceived& received) {
        auto answer = DecodeAnswer(received);
        while (answer && answer->Command != request.Message.Command && answer->Command != CMD_ERR &&
               (answer->Command != CMD_DUP || request.Sendings == 1))
            answer = DecodeAnswer(received);
        return answer;
    };
    DropInput();
    for (int attempt = 0; attempt < tries && !Stopping(); ++attempt) {
        if (Send(EncodeRequest(request.Message, request.Sequence)) && ++request.Sendings == 1)
            CountWaiting(request.Message, -1);
        if (auto answer = Receive(ourAnswer, waitMs)) return answer;
    }
    return std::nullopt;
}

std::optional<TMessage> TDriver::Identify() {
    for (int attempt = 0; attempt < TRIES; ++attempt) {
        TRequest request = Number({CMD_GET_ID});
        const auto answer = Ask(request, TRIES, ANSWER_WITHIN_MS);
        if (!answer || answer->Command == CMD_GET_ID) return answer;
    }
    return std::nullopt;
}

bool TDriver::CheckDevicePresent() {
    return Identify().has_value();
}

// One exchange of the unsettled request. False when the board didn't answer at all.
bool TDriver::Settle() {
    const auto answer = Ask(*unsettled, TRIES, ANSWER_WITHIN_MS);
    if (!answer) return false;
    const uint8_t command = unsettled->Message.Command;
    if (answer->Command == CMD_ERR) {
        if (++unsettled->Refusals < MAX_REFUSALS) return true;
        Print("Command 0x%02X was refused %d times and is dropped.", command, MAX_REFUSALS);
        unsettled.reset();
    } else if (answer->Command == CMD_DUP && IsQuestion(command)) {
        if (++duplicates <= MAX_DUPLICATES) sinceGood.Restart();
        unsettled = Number({command});
    } else {
        duplicates = 0;
        sinceGood.Restart();
        unsettled.reset();
        TakeAnswer({command, answer->Data});
    }
    return true;
}

// Asks something while a command isn't answered, and with that command's number: a board that has taken the
// command says so, and one that answers the question never has.
std::optional<TMessage> TDriver::AskMeanwhile(uint8_t question) {
    TRequest request{{question}, unsettled->Sequence, unsettled->Sendings};
    const auto answer = Ask(request, 1, TRIES * ANSWER_WITHIN_MS);
    if (!answer || answer->Command == CMD_ERR) return std::nullopt;
    duplicates = 0;
    sinceGood.Restart();
    const TRequest command = *std::exchange(unsettled, std::nullopt);
    if (answer->Command == CMD_DUP) {
        TakeAnswer({command.Message.Command});
        return std::nullopt;
    }
    if (command.Sendings > 0) CountWaiting(command.Message, +1);
    if (command.Refusals > 0 || command.Message.Command == CMD_CLR_SW_EV)
        postponed = command;
    else
        commands.Push(command.Message);
    return answer;
}

// Doors and keys wait for no command, also for one that the board never answers.
void TDriver::LetSwitchesPass() {
    const uint8_t command = unsettled->Message.Command;
    if (command == CMD_GET_SW_EV || command == CMD_CLR_SW_EV) return;
    if (IsQuestion(command)) {
        QueueOnce(command);
        unsettled.reset();
        return;
    }
    const auto answer = AskMeanwhile(CMD_GET_SW_EV);
    if (answer || unsettled) cyclesSinceSwitches = 0;
    if (answer) TakeSwitchEvent(answer->Data);
}

void TDriver::QueueOnce(uint8_t command) {
    if (!commands.Contains([&](const TMessage& waiting) { return waiting.Command == command; }))
        commands.Push({command});
}

void TDriver::Plan(uint8_t command) {
    if (std::find(planned.begin(), planned.end(), command) == planned.end()) planned.push_back(command);
}

TDriver::TRequest TDriver::NextRequest() {
    if (sinceCounterStatus.Ms() >= COUNTER_STATUS_EVERY_MS) {
        sinceCounterStatus.Restart();
        QueueOnce(CMD_GET_CNT_ST);
    }
    std::optional<TMessage> command;
    if (cyclesSinceSwitches < SWITCHES_EVERY_CYCLES) {
        if (postponed) {
            TRequest again = Number(postponed->Message);
            again.Refusals = std::exchange(postponed, std::nullopt)->Refusals;
            return again;
        }
        command = planned.empty() ? commands.Pop() : TMessage{planned.front()};
        if (!planned.empty()) planned.pop_front();
    }
    if (!command) {
        cyclesSinceSwitches = 0;
        return Number({CMD_GET_SW_EV});
    }
    if (command->Command == CMD_SET_RTC) command->Data = ClockSetting();
    if (command->Command == CMD_SET_CFG)
        command->Data = {settings.CheckCommonWires, static_cast<uint8_t>(settings.HalfPulseTime)};
    return Number(*command);
}

// --- States

void TDriver::Pass() {
    state.Current() == State::StatusRequest ? StateStatusRequest() : StateCommunicationError();
}

void TDriver::StateCommunicationError() {
    if (state.Entering()) {
        communicationOK = false;
        if (unsettled && unsettled->Message.Command == CMD_INC_CNT && unsettled->Sendings == 0)
            commands.Push(std::exchange(unsettled, std::nullopt)->Message);
        if (state.Previous()) {
            Print("Commmunication ERROR!");
            wasLost = true;
            Post(EVENT_IO_BOARD_LOST);
        }
    }
    if (unsettled && IsQuestion(unsettled->Message.Command)) unsettled.reset();
    if (unsettled && Settle()) return;
    const bool wasUnsettled = unsettled.has_value();
    if (const auto identity = unsettled ? AskMeanwhile(CMD_GET_ID) : Identify())
        return Connect(identity->Data);
    if (wasUnsettled && !unsettled) return;
    if (!state.Previous()) state.Go(State::CommunicationError);
    if (Wait(RETRY_AFTER_MS)) Reopen();
}

void TDriver::Connect(const TBytes& identity) {
    const std::string version = "version: " + DateAt(&identity[4]);
    Print("Device PCB name is %s", std::string(&identity[1], &identity[4]).c_str());
    Print("Device Firmware DATE is %s", DateAt(&identity[4]).c_str());
    Print("Device Interface DATE is %s", DateAt(&identity[7]).c_str());
    firmwareVersion.With([&](std::string& known) { known = version; });
    WriteFirmwareVersion(settings.OldGamesDir, "firmware_version_wnj_counters.txt", version);
    Print("Commmunication OK!");

    planned = {CMD_GET_RTC, CMD_GET_BAT, CMD_GET_SW_EV, CMD_SET_RTC, CMD_SET_CFG, CMD_EN_CNT};
    eventsAreFresh = false;
    duplicates = 0;
    sinceGood.Restart();
    communicationOK = true;
    Post(EVENT_IO_BOARD_BACK);
    state.Go(State::StatusRequest);
}

void TDriver::StateStatusRequest() {
    KeepOpen();
    if (++cyclesSinceSwitches >= SWITCHES_EVERY_CYCLES && unsettled && unsettled->Sendings > 0)
        LetSwitchesPass();
    if (!unsettled) unsettled = NextRequest();
    Settle();
    if (!unsettled && !postponed && planned.empty() && commands.Size() == 0) RestLonger(IDLE_PAUSE_MS);
    if (sinceGood.Ms() <= SILENT_AFTER_MS) return;
    if (duplicates >= MAX_DUPLICATES)
        Print("Too many duplicated commands received, going to communication error.");
    state.Go(State::CommunicationError);
}

// --- Answers

void TDriver::TakeAnswer(const TMessage& answer) {
    const TBytes& data = answer.Data;
    switch (answer.Command) {
        case CMD_INC_CNT:
            return QueueOnce(CMD_CLR_CNT_ER);
        case CMD_GET_SW:
            return TakeLevels(data[1]);
        case CMD_GET_SW_EV:
            return TakeSwitchEvent(data);
        case CMD_GET_BAT:
            return TakeBattery(data);
        case CMD_GET_CNT_ST:
            return TakeCounterStatus(data);
        case CMD_SET_CFG:
            return Print("Configuration updated successfuly");
        case CMD_GET_RTC:
            return Print("Current date/time on device is %02d:%02d %d-%02d-%02d", data[4], data[5],
                         2000 + data[1], data[2], data[3]);
        case CMD_GET_SW_NV:
            if (data[1] == 0) return;
            unsettled = Number({CMD_CLR_SW_NV});
            return Plan(CMD_GET_SW_NV);
    }
}

void TDriver::TakeSwitchEvent(const TBytes& data) {
    if (data[1] == 0) {
        if (std::exchange(eventsAreFresh, true)) return;
        Plan(CMD_GET_SW);  // only now: the levels would show a waiting edge a second time
        return Plan(CMD_GET_SW_NV);
    }
    // The board's clock drifts and knows no summer time: it dates only what happened while we were away.
    HandleSwitchEvent(data[2], data[3], eventsAreFresh ? time(nullptr) : TimeAt(&data[4]));
    unsettled = Number({CMD_CLR_SW_EV});
    if (data[1] > 1 || !eventsAreFresh) Plan(CMD_GET_SW_EV);
}

void TDriver::TakeLevels(int now) {
    // A key that is down at the start was pressed by nobody.
    if (!levelsKnown) levels = (levels & ~KEYS) | (now & KEYS);
    HandleSwitchEvent(now, levels, time(nullptr));
    levelsKnown = true;
}

void TDriver::HandleSwitchEvent(int now, int before, time_t time) {
    const int changed = now ^ before;
    levels = (levels & ~changed) | (now & changed);
    for (const bool high : {true, false}) {
        for (int input = 0; input < 8; ++input) {
            const int bit = 1 << input;
            if ((changed & bit) && ((now & bit) != 0) == high)
                Post(DEVICE_IO_BOARD | EVENT_SWITCH_EDGE, SwitchEdgeCode(input, (bit & KEYS) ? !high : high),
                     time);
        }
    }
}

void TDriver::TakeBattery(const TBytes& data) {
    const int presence = data[1] & 0x03;
    if (presence == 1) Print("Batery on device is NOT PRESENT");
    if (presence != 0 && presence != 2) return;
    Print("Batery on device is %s(voltage=%d [mV], charging=%s, status=%s) ",
          presence ? "PRESENT" : "UNKNOWN", data[2] | data[3] << 8, data[1] & 0x04 ? "YES" : "NO",
          data[1] & 0x08 ? "OK" : "FAULT");
}

void TDriver::TakeCounterStatus(const TBytes& data) {
    const bool enabled = data[1] & 0x80;
    if (std::exchange(countersEnabled, enabled) != enabled)
        Print(enabled ? "Counters Enabled!" : "Counters Disabled!");
    if (!settings.CheckCommonWires) return;

    // Kept through a lost link: wires that were mended meanwhile must still be reported.
    const bool wired = data[1] & 0x02;
    if (std::exchange(commonWiresOK, wired) != wired) {
        Post(DEVICE_IO_BOARD | (wired ? EVENT_COUNTER_WIRES_BACK : EVENT_COUNTER_WIRES_LOST));
        if (wired) Plan(CMD_EN_CNT);
        Print(wired ? "Counters CommonWires Status OK!" : "Counters CommonWires Error!");
    }
    const int changed = std::exchange(wireErrors, data[2]) ^ data[2];
    for (int wire = 0; wire < COUNTERS; ++wire) {
        if (changed >> wire & 1)
            Print("Counter Wire %d %s", wire, data[2] >> wire & 1 ? "Error!" : "Status OK!");
    }
}

}  // namespace cntswbatdrv
