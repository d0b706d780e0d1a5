#include "station/sas/line/sas_exceptions.h"

#include <algorithm>
#include <utility>

#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"

namespace {

constexpr size_t QUEUE_SIZE = 32;
constexpr uint32_t OVERFLOW_PERIOD_MS = 15000;
constexpr uint8_t REAL_TIME_EVENT = 0xFF;

constexpr uint8_t PRIORITY_CODES[] = {
    EXC_SYSTEM_VALIDATION_REQUEST,
    EXC_TICKET_INSERTED,
    EXC_TICKET_TRANSFER_COMPLETE,
    EXC_VALIDATION_ID_NOT_CONFIGURED,
    EXC_AFT_CASHOUT_REQUEST,
    EXC_AFT_WIN_CASHOUT_REQUEST,
    EXC_GAME_LOCKED,
    EXC_TICKET_PRINTED,
    EXC_HANDPAY_VALIDATED,
    EXC_AFT_TRANSFER_COMPLETE,
    EXC_AFT_REQUEST_TO_REGISTER,
    EXC_AFT_REGISTRATION_ACKNOWLEDGED,
    EXC_HANDPAY_PENDING,
    EXC_HANDPAY_RESET,
    EXC_BUFFER_OVERFLOW,
};

bool IsPriorityExc(uint8_t code) {
    return std::count(std::begin(PRIORITY_CODES), std::end(PRIORITY_CODES), code) != 0;
}

std::optional<uint64_t> Field(const structExcStr& exception, size_t index) {
    const std::vector<std::string> fields = Split(exception.Text, '#');
    return index < fields.size() ? ToNumber(fields[index]) : std::nullopt;
}

}  // namespace

TSASPoll BuildRealTimeEventResponse(const structExcStr& exception, uint8_t address) {
    const auto field = [&](size_t index) { return Field(exception, index).value_or(0); };
    TSASPoll data({exception.Code});
    if (exception.Code == EXC_GAME_STARTED)
        data.AppendBCD(field(0), 2).AppendBCD(field(1), 4).AppendChar(field(2)).AppendChar(0);
    if (exception.Code == EXC_GAME_ENDED) data.AppendBCD(field(0), 4);
    if (exception.Code == EXC_REEL_STOPPED && !exception.Text.empty())
        data.AppendChar(field(0)).AppendChar(Field(exception, 1).value_or(field(0)));
    return TSASPoll::Response(address, REAL_TIME_EVENT, data);
}

void TSASExceptions::AddException(uint8_t code, const std::string& text) {
    if (code == EXC_NONE) return;
    std::lock_guard<std::mutex> lock(mutex);
    if (IsPriorityExc(code)) {
        priorityPending.insert(code);
        return;
    }
    // The host reads them all again when it hears the one that waits.
    if (code == EXC_OPTIONS_CHANGED && IsQueued(code)) return;
    if (entries.size() == QUEUE_SIZE) entries.pop_front();
    entries.push_back({code, text});
    MarkOverflow();
}

void TSASExceptions::MarkOverflow() {
    if (entries.size() < QUEUE_SIZE || (fullTimer.IsSet() && !fullTimer.IsTimeout())) return;
    priorityPending.insert(EXC_BUFFER_OVERFLOW);
    SAS_Log(brix2::LT_CONSOLE_MESSAGE, "Online events buffer full");
    fullTimer.Start(OVERFLOW_PERIOD_MS);
}

void TSASExceptions::RemovePriorityExc(uint8_t code) {
    std::lock_guard<std::mutex> lock(mutex);
    priorityPending.erase(code);
    if (underWay.Code == code && IsPriorityExc(code)) underWay = {};
}

bool TSASExceptions::Holds(uint8_t code) {
    std::lock_guard<std::mutex> lock(mutex);
    return underWay.Code == code || priorityPending.count(code) != 0 || IsQueued(code);
}

bool TSASExceptions::IsQueued(uint8_t code) const {
    return std::any_of(entries.begin(), entries.end(),
                       [code](const structExcStr& exception) { return exception.Code == code; });
}

structExcStr TSASExceptions::Next() {
    for (uint8_t code : PRIORITY_CODES) {
        if (priorityPending.count(code)) return {code, ""};
    }
    if (entries.empty()) return {};
    if (entries.front().Code == EXC_REEL_STOPPED) lastReelStop = Field(entries.front(), 1).value_or(255);
    return entries.front();
}

structExcStr TSASExceptions::PeekException() {
    std::lock_guard<std::mutex> lock(mutex);
    return Next();
}

structExcStr TSASExceptions::TakeException() {
    std::lock_guard<std::mutex> lock(mutex);
    underWay = Next();
    if (priorityPending.erase(underWay.Code) == 0 && !entries.empty()) entries.pop_front();
    return underWay;
}

void TSASExceptions::Delivered() {
    std::lock_guard<std::mutex> lock(mutex);
    underWay = {};
}

void TSASExceptions::PutBack() {
    std::lock_guard<std::mutex> lock(mutex);
    const structExcStr exception = std::exchange(underWay, {});
    if (IsPriorityExc(exception.Code)) {
        priorityPending.insert(exception.Code);
    } else if (exception.Code != EXC_NONE) {
        if (entries.size() == QUEUE_SIZE) entries.pop_back();
        entries.push_front(exception);
        MarkOverflow();
    }
}

uint8_t TSASExceptions::getLastExcWinNum() {
    std::lock_guard<std::mutex> lock(mutex);
    return lastReelStop;
}

std::string TSASExceptions::ArrayToExc() {
    std::lock_guard<std::mutex> lock(mutex);
    const auto stored = [](const structExcStr& exception) {
        if (exception.Code == EXC_HANDPAY_CANCELED) return std::string();  // kept with the hand pays
        return ToHex(TSASPoll({exception.Code}).AppendStr(exception.Text).Data) + "#";
    };
    std::string text = underWay.Code == EXC_NONE || IsPriorityExc(underWay.Code) ? "" : stored(underWay);
    for (const structExcStr& exception : entries) text += stored(exception);
    return text;
}

void TSASExceptions::ExcToArray(const std::string& text) {
    std::lock_guard<std::mutex> lock(mutex);
    entries.clear();
    std::vector<std::string> fields = Split(text, '#');
    fields.pop_back();  // not ended, so not whole
    for (const std::string& field : fields) {
        const auto bytes = FromHex(field);
        if (!bytes || bytes->empty() || bytes->front() == EXC_NONE || entries.size() == QUEUE_SIZE) continue;
        if (IsPriorityExc(bytes->front()))
            priorityPending.insert(bytes->front());
        else
            entries.push_back({bytes->front(), {bytes->begin() + 1, bytes->end()}});
    }
}
