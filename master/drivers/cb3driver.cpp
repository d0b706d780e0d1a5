#include "master/drivers/cb3driver.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "framework/formatted.h"
#include "framework/log_manager.h"
#include "master/drivers/board_event.h"
#include "master/drivers/cb3_protocol.h"
#include "platform/clock.h"
#include "platform/digest.h"
#include "platform/machine.h"

using brix2::logman::WriteLog;

namespace {

constexpr int MAX_SEND_RECEIVE_RETRIES = 5;
constexpr int CONFIGURATION_RETRIES = 3;
constexpr int FIRMWARE_RETRIES = 40;  // the board is busy writing its memory
constexpr int SEND_RECEIVE_DELAY_MS = 50;
constexpr uint32_t START_PERIOD = 5;
// Of the places in the queue. The game's own commands, which come last, then wait a second or two, and never
// in vain.
constexpr int ORDERS_MAX = 20;
constexpr size_t COUNTS_MAX = 50;
constexpr int WORD_PARAMS_FROM = 256;

constexpr char FIRMWARE_FILE[] = "/Wheelhost/FIRMWARE/control_board.bin";
constexpr char VERSION_FILE[] = "/Wheelhost/VER/firmware_version_control_board.txt";

constexpr struct {
    bool TBoardStatus::*Flag;
    const char* On;
    const char* Off;
} OUTPUT_TEXTS[] = {
    {&TBoardStatus::DrumEnabled, "CB3DRV: Drum is ON.", "CB3DRV: Drum is OFF."},
    {&TBoardStatus::BlowEnabled, "CB3DRV: Blow is ON.", "CB3DRV: Blow is OFF."},
    {&TBoardStatus::RelayOn, "CB3DRV: Universal relay is ON.", "CB3DRV: Universal relay is OFF."},
};

constexpr const char* ERROR_TEXTS[BOARD_ERRORS] = {
    "CB3DRV: Laps count error. Ball made less laps than specified.",
    "CB3DRV: Ball speed error.",
    "CB3DRV: Ball out timeout error.",
    "CB3DRV: Ball is still in eject after blow.",
    "CB3DRV: Ball is still in cylinder after raise.",
    "CB3DRV: Ball is on wheel and on circumference.",
    "CB3DRV: There are two balls.",
    "CB3DRV: Ball is lost.",
    "CB3DRV: Wheel speed error.",
    "CB3DRV: Win number is known before hurry up.",
    "CB3DRV: Ball watchdog timeout.",
    "CB3DRV: Device configuration CRC error.",
    "CB3DRV: Slot sensor error.",
};

// What was accepted must not get lost with the link: the counters are meters.
bool IsCount(const easyserial::TMessage& command) {
    return command.Command == cb3::COUNTER_INCREMENT;
}

std::string WithTime(const char* format, time_t time) {
    char text[64];
    tm local{};
    localtime_r(&time, &local);
    return std::string(text, std::strftime(text, sizeof text, format, &local));
}

void WriteFile(const std::string& path, const std::string& text) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    std::ofstream file(path, std::ios::trunc);
    file << text;
    if (!file.flush()) WriteLog(brix2::LT_WARNING, 0, "CB3DRV: Can not write %s.", path.c_str());
}

bool IsForMotor(const easyserial::TMessage& command) {
    return command.Command == cb3::SET_MOTOR_SPEED || command.Command == cb3::SET_MOTOR_SPEED_RAW;
}

}  // namespace

TCB3Driver::~TCB3Driver() {
    TCB3Driver::Unload();
}

int TCB3Driver::Load(void* data) {
    const char* device = static_cast<const char*>(data);
    if (!device || !*device || thread.IsRunning()) return -1;
    port = device;
    link = std::make_unique<TBoardLink>(port);
    SetNextState(&TCB3Driver::stateUpdateFirmware);
    StartThread();
    return 0;
}

int TCB3Driver::Unload() {
    thread.Stop();
    link.reset();
    return 0;
}

void TCB3Driver::StartThread() {
    thread.Start([this] {
        while (!thread.IsQuitting()) platform::SleepMs(Pass());
    });
}

uint32_t TCB3Driver::Pass() {
    try {
        (this->*nextState)();
    } catch (const std::exception& failure) {
        WriteLog(brix2::LT_ERROR, 0, "CB3DRV: %s", failure.what());
    }
    return pollPeriod;
}

void TCB3Driver::SetNextState(TState state) {
    nextState = state;
    firstPass = true;
    stateSince = lastValidExchange = platform::Ticks();
    pollPeriod = Times.PollEvery;
}

uint32_t TCB3Driver::TimeInState() const {
    return platform::Ticks() - stateSince;
}

std::optional<easyserial::TMessage> TCB3Driver::Ask(const easyserial::TMessage& request, int tries) {
    return link->SendReceiveMessage(request, tries, SEND_RECEIVE_DELAY_MS);
}

// Hands at the ball need no longer than the link takes to come back, and what the board told of them may have
// gone into a dead line. A board that had no power has seen nothing.
std::optional<easyserial::TMessage> TCB3Driver::AskWatching(const easyserial::TMessage& request, int tries) {
    auto answer = Ask(request, tries);
    if (!answer || answer->Command == cb3::DEVICE_NOT_INITIALIZED) MissAnswer();
    return answer;
}

void TCB3Driver::MissAnswer() {
    isAnswerLost = true;
    WithState([](TCylinderState& now) { now.Spin.MissAnswer(platform::Ticks()); });
    TellOfBall();
}

// Start of the link

void TCB3Driver::stateUpdateFirmware() {
    const std::string file = platform::InstalledPath(FIRMWARE_FILE);
    std::error_code error;
    if (std::filesystem::exists(file, error)) {
        WriteLog(brix2::LT_INFO, 0, "CB3DRV: Firmware upgrade started...");
        if (UploadFirmware(file)) {
            // Under another name it isn't loaded again.
            std::filesystem::rename(file, file + WithTime(".upgraded_%F_%H-%M", std::time(nullptr)), error);
            WriteLog(brix2::LT_INFO, 0, "CB3DRV: Firmware upgraded successfully.");
        } else if (!thread.IsQuitting()) {
            WriteLog(brix2::LT_ERROR, 0, "CB3DRV: Firmware upgrade failed!");
        }
    }
    SetNextState(&TCB3Driver::stateReadDeviceConfigurationFromEEPROM);
}

bool TCB3Driver::UploadFirmware(const std::string& file) {
    std::ifstream input(file, std::ios::binary);
    const std::vector<uint8_t> image{std::istreambuf_iterator<char>(input), {}};
    if (image.empty()) return false;

    const auto number = [](size_t value) {
        return std::vector<uint8_t>{cb3::Low(value), cb3::High(value), cb3::Low(value >> 16),
                                    cb3::High(value >> 16)};
    };
    const auto accepted = [this](cb3::TCode code, std::vector<uint8_t> data) {
        const auto answer = Ask({code, std::move(data)}, FIRMWARE_RETRIES);
        return answer && answer->Command == cb3::ACK;
    };

    if (!accepted(cb3::FIRMWARE_BEGIN, number(image.size()))) return false;
    for (size_t offset = 0; offset < image.size(); offset += cb3::FIRMWARE_BLOCK) {
        if (thread.IsQuitting()) return false;
        std::vector<uint8_t> block = number(offset);
        const size_t end = std::min(offset + cb3::FIRMWARE_BLOCK, image.size());
        block.insert(block.end(), image.begin() + offset, image.begin() + end);
        if (!accepted(cb3::FIRMWARE_DATA, std::move(block))) return false;
    }
    const uint16_t sum = digest::Crc_16(0, image.data(), image.size());
    return accepted(cb3::FIRMWARE_END, {cb3::Low(sum), cb3::High(sum)});
}

void TCB3Driver::stateReadDeviceConfigurationFromEEPROM() {
    if (IsFirstPass()) {
        pollPeriod = START_PERIOD;
        configurationIndex = 0;
        WriteLog(brix2::LT_MESSAGE, 0, "CB3DRV: reading device configuration...");
    }
    if (configurationIndex == cb3::BYTE_PARAMS + cb3::WORD_PARAMS) {
        configurationKnown = true;
        WriteLog(brix2::LT_MESSAGE, 0, "CB3DRV: Configuration read OK.");
        SetNextState(&TCB3Driver::stateResetDevice);
        return;
    }

    const bool isByte = configurationIndex < cb3::BYTE_PARAMS;
    const uint8_t index = isByte ? configurationIndex : configurationIndex - cb3::BYTE_PARAMS;
    const auto answer =
        AskWatching({isByte ? cb3::GET_PARAM_BYTE : cb3::GET_PARAM_WORD, {index}}, CONFIGURATION_RETRIES);
    if (answer && answer->Command == (isByte ? cb3::GET_PARAM_BYTE_RESPONSE : cb3::GET_PARAM_WORD_RESPONSE)) {
        const uint16_t value = cb3::Number(answer->Data, 1, isByte ? 1 : 2);
        WithState([=](TCylinderState& now) {
            now.DeviceConfiguration[isByte ? index : WORD_PARAMS_FROM + index] = value;
        });
        ++configurationIndex;
    } else if (HasConfigurationTimeLimit() && TimeInState() > Times.TimeOut) {
        SetNextState(&TCB3Driver::stateCommunicationError);
    }
}

void TCB3Driver::stateResetDevice() {
    const auto answer = AskWatching({cb3::RESET, {}}, MAX_SEND_RECEIVE_RETRIES);
    if (answer && answer->Command == cb3::ACK) {
        // A board that restarts drops its drum, and the game would wait more than a minute for the ball.
        WithState([](TCylinderState& now) {
            now.ForgetCounts();
            now.LocalErrorClear();
        });
        if (const auto cut = std::exchange(runningRaise, std::nullopt))
            RaiseDrum(cut->Data[0], cut->Data[1], cut->Data[2]);
        RestoreSpeed();
        relayChecked = false;
        IdentifyBoard();
        SetNextState(&TCB3Driver::stateStatusRequest);
    } else if (TimeInState() > Times.TimeOut) {
        SetNextState(&TCB3Driver::stateCommunicationError);
    }
}

void TCB3Driver::IdentifyBoard() {
    const auto answer = AskWatching({cb3::GET_VERSION, {}}, MAX_SEND_RECEIVE_RETRIES);
    if (!answer || answer->Command != cb3::GET_VERSION_RESPONSE) return;
    const uint16_t serial = cb3::Number(answer->Data, 2, 2);
    WithState([serial](TCylinderState& now) { now.SerialNumber = serial; });
    const std::string version = Formatted("ver.: %d.%02d", answer->Data[0], answer->Data[1]);
    WriteLog(brix2::LT_MESSAGE, 0, "CB3DRV: Control board %s, serial number %d.", version.c_str(), serial);
    WriteFile(platform::InstalledPath(VERSION_FILE), version + "\n");
}

// The working link

void TCB3Driver::stateStatusRequest() {
    SendQueuedCommand();
    RequestStatus();
    WatchLink();
}

bool TCB3Driver::IsGivenUp(const TQueuedCommand& command) const {
    const uint32_t now = platform::Ticks();
    // A lost link keeps them: only a board that answers everything else may cost the meters a count.
    if (IsCount(command.Message)) return command.FirstSent && now - *command.FirstSent > 2 * Times.TimeOut;
    // Nobody at the wheel expects any more what was asked for so long ago.
    return now - command.QueuedAt > Times.TimeOut;
}

std::optional<easyserial::TMessage> TCB3Driver::NextCommand() {
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    const auto isGivenUp = [this](const TQueuedCommand& waiting) { return IsGivenUp(waiting); };
    commandQueue.erase(std::remove_if(commandQueue.begin(), commandQueue.end(), isGivenUp),
                       commandQueue.end());
    if (commandQueue.empty()) return std::nullopt;
    // Counts that nobody answers must not hold up what plays the game, nor the other way round.
    isCountsTurn = !isCountsTurn;
    const auto first = std::find_if(commandQueue.begin(), commandQueue.end(), [this](const auto& waiting) {
        return IsCount(waiting.Message) == isCountsTurn;
    });
    if (first != commandQueue.end()) std::rotate(commandQueue.begin(), first, first + 1);
    TQueuedCommand& next = commandQueue.front();
    if (!next.FirstSent) next.FirstSent = platform::Ticks();
    next.IsKnownToBoard = true;
    return next.Message;
}

bool TCB3Driver::SendQueuedCommand() {
    const auto next = NextCommand();
    if (!next) return false;
    const easyserial::TMessage& command = *next;
    const auto answer = Ask(command, IsCount(command) ? 1 : MAX_SEND_RECEIVE_RETRIES);
    if (answer && answer->Command == cb3::ACK) {
        if (command.Command == cb3::ERROR_CLEAR)
            WithState([](TCylinderState& now) { now.LocalErrorClear(); });
        if (command.Command == cb3::RAISE_DRUM) {
            runningRaise = command;
            // Until a report tells otherwise.
            WithState([](TCylinderState& now) { now.Last.DrumEnabled = true; });
        }
        if (IsForMotor(command)) runningSpeed = command;
        lastValidExchange = platform::Ticks();
    } else if (answer && answer->Command != cb3::DEVICE_NOT_INITIALIZED) {
        LogCommandRefused(command, *answer);
        lastValidExchange = platform::Ticks();
    } else {
        LogCommandFailed(command, answer ? answer->Command : 0);
        return false;
    }
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    commandQueue.pop_front();
    return true;
}

void TCB3Driver::RequestStatus() {
    auto answer = Ask({cb3::STATUS_REQUEST, {}}, 1);
    isAnswerLost |= !answer;
    if (!answer) answer = Ask({cb3::STATUS_REQUEST, {}}, MAX_SEND_RECEIVE_RETRIES - 1);
    if (!answer) {
        MissAnswer();
        WriteLog(brix2::LT_MESSAGE, 0, "CB3DRV: send recive ERROR command=%2X", cb3::STATUS_REQUEST);
        return;
    }
    if (std::exchange(isAnswerLost, false)) AskForLostEvents();
    if (answer->Command == cb3::STATUS_REQUEST_RESPONSE) {
        const auto report = cb3::DecodeStatus(answer->Data);
        if (!report) return;
        TakeReport(*report);
    } else if (answer->Command == cb3::EVENT_STACK_RESPONSE) {
        TakeEvent(*answer);
    } else if (answer->Command == cb3::DEVICE_NOT_INITIALIZED) {
        MissAnswer();
        WriteLog(brix2::LT_WARNING, 0, "CB3DRV: Device not initialized, will reset device for first use..");
        SetNextState(&TCB3Driver::stateResetDevice);
    }
    lastValidExchange = platform::Ticks();
}

// The board tells each one once, and that may have been into a dead line.
void TCB3Driver::AskForLostEvents() {
    constexpr uint8_t AT_MOST = 32;
    std::vector<easyserial::TMessage> lost;
    while (lost.size() < AT_MOST) {
        auto event = Ask({cb3::EVENT_AGAIN, {static_cast<uint8_t>(lost.size())}}, MAX_SEND_RECEIVE_RETRIES);
        if (!event || event->Command != cb3::EVENT_STACK_RESPONSE || IsKnown(*event)) break;
        lost.push_back(std::move(*event));
    }
    std::for_each(lost.rbegin(), lost.rend(), [this](const auto& event) { TakeEvent(event); });
}

// The board tells its age in whole seconds.
bool TCB3Driver::IsKnown(const easyserial::TMessage& event) const {
    const uint32_t sinceLast = platform::Ticks() - lastEvent.HappenedAt;
    const int64_t later = sinceLast - int64_t{1000} * cb3::Number(event.Data, 1, 4);
    return later < -1000 || (later <= 1000 && event.Data[0] == lastEvent.Id);
}

void TCB3Driver::TakeReport(const TBoardStatus& report) {
    WithState([&report](TCylinderState& now) {
        now.Update(report);
        now.CommunicationOK = true;
    });
    TellOfBall();
    // An older one would be young again when the clock has gone round.
    constexpr uint32_t DAY_MS = 24 * 3600 * 1000;
    if (platform::Ticks() - lastEvent.HappenedAt > DAY_MS) lastEvent.HappenedAt = platform::Ticks() - DAY_MS;
    if (!report.DrumEnabled) runningRaise.reset();
    for (const auto& output : OUTPUT_TEXTS) {
        if (lastReport.*output.Flag == report.*output.Flag) continue;
        WriteLog(brix2::LT_MESSAGE, 0, "%s", report.*output.Flag ? output.On : output.Off);
    }
    LogErrors(report.Errors);
    if (!std::exchange(relayChecked, true)) RestoreRelay(report);
    lastReport = report;
}

// The game has the board forget them every few seconds, and sees by those that come back which ones last.
void TCB3Driver::LogErrors(uint16_t errors) {
    constexpr uint32_t STILL_THE_SAME_MS = 5000;
    const uint32_t now = platform::Ticks();
    for (int error = 0; error < BOARD_ERRORS; ++error) {
        if ((errors >> error & 1) == 0) continue;
        const auto seenBefore = std::exchange(errorSeenAt[error], now);
        if (!seenBefore || now - *seenBefore >= STILL_THE_SAME_MS)
            WriteLog(brix2::LT_WARNING, 0, "%s", ErrorText(static_cast<TBoardError>(error)));
    }
}

void TCB3Driver::TakeEvent(const easyserial::TMessage& event) {
    WithState([&event](TCylinderState& now) { now.TakeEvent(event.Data); });
    TellOfBall();
    if (event.Data.empty()) return;
    const uint8_t id = event.Data[0];
    lastEvent = {id, platform::Ticks() - 1000 * cb3::Number(event.Data, 1, 4)};
    const char* text = BoardEventText(id);
    const std::string what = text ? text : "Event " + std::to_string(id) + ".";
    if (id > EVENT_LAST_TIMED || event.Data.size() < 5) {
        WriteLog(brix2::LT_CRITICAL_INFO, 0, "CB3DRV: %s", what.c_str());
        return;
    }
    const time_t time = std::time(nullptr) - static_cast<time_t>(cb3::Number(event.Data, 1, 4));
    WriteLog(brix2::LT_WARNING, 0, "CB3DRV: %s (%s)", what.c_str(), WithTime("%F %T", time).c_str());
}

void TCB3Driver::WatchLink() {
    const uint32_t silence = platform::Ticks() - lastValidExchange;
    if (silence > Times.WarnAfter) WriteLog(brix2::LT_MESSAGE, 0, "CB3DRV: Communication bad...");
    if (silence > Times.TimeOut) SetNextState(&TCB3Driver::stateCommunicationError);
}

// The lost link

void TCB3Driver::stateCommunicationError() {
    if (IsFirstPass()) {
        LoseLink();
        pollPeriod = Times.RetryEvery;
        WriteLog(brix2::LT_ERROR, 0, "CB3DRV: Communication error!");
    }
    link->Close();
    const auto answer = AskWatching({cb3::STATUS_REQUEST, {}}, 1);
    if (!answer) return;

    WriteLog(brix2::LT_CRITICAL_INFO, 0, "CB3DRV: Communication OK!");
    if (std::exchange(isAnswerLost, false)) AskForLostEvents();
    if (answer->Command == cb3::EVENT_STACK_RESPONSE) TakeEvent(*answer);  // the board tells each one once
    {
        std::lock_guard<std::mutex> lock(commandQueueMutex);
        linkDown = false;
    }
    // A board that has kept its power goes on where it is; any other may have been exchanged.
    const bool isSameBoard = configurationKnown && answer->Command != cb3::DEVICE_NOT_INITIALIZED;
    SetNextState(isSameBoard ? &TCB3Driver::stateStatusRequest
                             : &TCB3Driver::stateReadDeviceConfigurationFromEEPROM);
}

void TCB3Driver::LoseLink() {
    WithState([](TCylinderState& now) {
        now.CommunicationOK = false;
        now.ForgetCounts();
    });
    relayChecked = false;
    runningSpeed.reset();  // the game stands still until the link is back, and sets it anew
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    linkDown = true;
    std::deque<TQueuedCommand> kept;
    for (TQueuedCommand& command : commandQueue) {
        // Anything else would surprise people at a wheel that was out of reach for a while.
        if (!IsCount(command.Message)) continue;
        command.FirstSent.reset();
        kept.push_back(std::move(command));
    }
    commandQueue.swap(kept);
}

// Called by everybody

int TCB3Driver::Send(easyserial::TMessage message) {
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    if ((linkDown && !IsCount(message)) || !link || commandQueue.size() >= QUEUE_MAX) return -1;
    commandQueue.push_back({std::move(message), platform::Ticks()});
    return 0;
}

std::string TCB3Driver::GetPort() {
    return access(port.c_str(), R_OK | W_OK) == 0 ? port : port + " (" + std::strerror(errno) + ")";
}

bool TCB3Driver::IsBusy() {
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    return std::count_if(commandQueue.begin(), commandQueue.end(),
                         [](const auto& waiting) { return !IsCount(waiting.Message); }) >= ORDERS_MAX;
}

// After each game all stations count at once, and on the same few meters.
int TCB3Driver::CounterIncrement(int counter, int count) {
    if (AddToWaitingCount(counter, count)) return 0;
    {
        std::lock_guard<std::mutex> lock(commandQueueMutex);
        if (commandQueue.size() >= COUNTS_MAX) return -1;
    }
    return TBoardDriver::CounterIncrement(counter, count);
}

// What the board may have counted already it knows by its mark, and would not count again.
bool TCB3Driver::AddToWaitingCount(int counter, int count) {
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    for (TQueuedCommand& waiting : commandQueue) {
        std::vector<uint8_t>& data = waiting.Message.Data;
        if (waiting.Message.Command != cb3::COUNTER_INCREMENT || waiting.IsKnownToBoard || data[0] != counter)
            continue;
        const int64_t sum = int64_t{cb3::Number(data, 1, 4)} + count;
        if (count < 0 || sum > INT32_MAX) return false;
        for (int i = 0; i < 4; ++i) data[1 + i] = cb3::Low(static_cast<unsigned>(sum >> (8 * i)));
        return true;
    }
    return false;
}

bool TCB3Driver::IsDrumCommandPending() {
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    const auto isRaise = [](const auto& waiting) { return waiting.Message.Command == cb3::RAISE_DRUM; };
    return std::any_of(commandQueue.begin(), commandQueue.end(), isRaise) || IsDrumEnabled();
}

int TCB3Driver::SetUniversalRelay() {
    return SwitchRelay(true);
}

int TCB3Driver::ResetUniversalRelay() {
    return SwitchRelay(false);
}

// The relay feeds the stations: they would stay dark if the link was lost just before they are switched on
// again.
int TCB3Driver::SwitchRelay(bool on) {
    {
        std::lock_guard<std::mutex> lock(commandQueueMutex);
        relayWanted = on;
    }
    return on ? TBoardDriver::SetUniversalRelay() : TBoardDriver::ResetUniversalRelay();
}

// A wheel that stands reads no number: the ball that lies in it would count as lost, and be thrown again.
void TCB3Driver::RestoreSpeed() {
    std::lock_guard<std::mutex> lock(commandQueueMutex);
    const bool isNewerWaiting = std::any_of(commandQueue.begin(), commandQueue.end(),
                                            [](const auto& waiting) { return IsForMotor(waiting.Message); });
    if (runningSpeed && !isNewerWaiting) commandQueue.push_front({*runningSpeed, platform::Ticks()});
}

void TCB3Driver::RestoreRelay(const TBoardStatus& report) {
    std::optional<bool> wanted;
    {
        std::lock_guard<std::mutex> lock(commandQueueMutex);
        wanted = relayWanted;
    }
    if (wanted && *wanted != report.RelayOn) SwitchRelay(*wanted);
}

// Texts

const char* TCB3Driver::ErrorText(TBoardError error) const {
    return ERROR_TEXTS[error];
}

void TCB3Driver::LogCommandRefused(const easyserial::TMessage& command, const easyserial::TMessage& answer) {
    constexpr size_t BYTES_SHOWN = 5;
    const bool isCounter = command.Command == cb3::COUNTER_INCREMENT;
    std::string text = Formatted("CB3DRV: error %s(cmd=0x%2X, response=0x%2X, length=%zu",
                                 isCounter ? "incrementing central mechanical counters" : "sending command",
                                 command.Command, answer.Command, answer.Data.size());
    for (size_t i = 0; i < std::min(answer.Data.size(), BYTES_SHOWN); ++i)
        text += Formatted(", b%zu=0x%2X", i + 1, answer.Data[i]);
    WriteLog(brix2::LT_MESSAGE, text + (isCounter ? "). CONSIDER CHANGING MCID FACTOR!!!" : ")"));
}

void TCB3Driver::LogCommandFailed(const easyserial::TMessage& command, int answer) {
    WriteLog(brix2::LT_MESSAGE, 0,
             "CB3DRV: command 0x%2X SendRecive error(cbresponse: 0x%2X) will try again later!",
             command.Command, answer);
}
