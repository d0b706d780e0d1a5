#include "station/sas/module/handpay_news.h"

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_text.h"

namespace {

constexpr size_t MOST_HANDPAYS = 50;  // their text has to fit into a parameter

}  // namespace

THandpayNews::THandpayNews(const std::string& stored) {
    if (stored.empty()) return;
    for (const std::string& entry : Split(stored, '#')) {
        const std::vector<std::string> fields = Split(entry, '|');
        const auto number = [&](size_t index) { return ToNumber(fields[index]).value_or(0); };
        const auto end = static_cast<uint8_t>(number(fields.size() - 1));
        if (fields.size() == 3)
            handpays.push_back({static_cast<uint32_t>(number(0)), number(1) == 1, end});
        else  // as it was stored before: the last event alone
            handpays.push_back({0, true, end == EXC_HANDPAY_PENDING ? uint8_t{EXC_NONE} : end});
    }
}

std::string THandpayNews::Text() const {
    std::string text;
    for (const THandpay& handpay : handpays)
        text += (text.empty() ? "" : "#") + std::to_string(handpay.Credits) + "|" +
                std::to_string(handpay.HasHeardBeginning) + "|" + std::to_string(handpay.End);
    return text;
}

bool THandpayNews::IsOpen() const {
    return !handpays.empty() && handpays.back().End == EXC_NONE;
}

void THandpayNews::Begin(uint32_t credits) {
    if (IsOpen() && handpays.back().Credits == credits) return;
    if (IsOpen()) handpays.pop_back();
    handpays.push_back({credits, false, EXC_NONE});
    // The first may be under way.
    if (handpays.size() > MOST_HANDPAYS) handpays.erase(handpays.begin() + 1);
}

void THandpayNews::End(uint8_t event, uint32_t credits) {
    if (!IsOpen() && event == EXC_HANDPAY_RESET) Begin(credits);
    if (IsOpen()) handpays.back().End = event;
}

void THandpayNews::TellAgain() {
    if (IsOpen()) handpays.back().HasHeardBeginning = false;
}

uint8_t THandpayNews::Next() const {
    if (handpays.empty()) return EXC_NONE;
    return handpays.front().HasHeardBeginning ? handpays.front().End : uint8_t{EXC_HANDPAY_PENDING};
}

void THandpayNews::Heard(uint8_t event) {
    if (event == EXC_NONE || event != Next()) return;
    if (event == EXC_HANDPAY_PENDING)
        handpays.front().HasHeardBeginning = true;
    else
        handpays.pop_front();
}
