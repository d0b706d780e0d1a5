#include "link/game_status.h"

#include <algorithm>

namespace {

using XmlRpc::XmlRpcValue;

constexpr int ALWAYS_THERE = 7;  // elements that every answer has

const struct {
    int element;
    int TGameStatus::*field;
} NUMBERS[] = {
    {0, &TGameStatus::GamePhase},
    {1, &TGameStatus::TimeLeft},
    {2, &TGameStatus::GameID},
    {3, &TGameStatus::WinNumber},
    {4, &TGameStatus::FullGameTimeWas},
    {5, &TGameStatus::FullBetTimeWas},
    {6, &TGameStatus::TimeLeftPercent},
    {7, &TGameStatus::DoorStatusByte},
    {8, &TGameStatus::BallLapsCount},
    {9, &TGameStatus::BlowTimeWas},
    {10, &TGameStatus::IsWheelInPositionForScreenshot},
    {11, &TGameStatus::JackpotLuckyNumber},
    {14, &TGameStatus::IsJackpotGame},
    {15, &TGameStatus::IsBonusSpinGame},
    {16, &TGameStatus::BonusSuggestedMultiplicatorPercent},
    {17, &TGameStatus::FreeSpinInNextGame},
    {18, &TGameStatus::StartButtonPressedByOtherClient},
    {19, &TGameStatus::MaxWinInCurrentGameCredits},
    {21, &TGameStatus::GamePhaseSubId},
};

// An amount travels as its low and its high 32 bits.
const struct {
    int low, high;
    int64_t TGameStatus::*field;
} AMOUNTS[] = {
    {12, 20, &TGameStatus::JackpotPotValue},
    {22, 23, &TGameStatus::JackpotReloadPotValue},
    {27, 28, &TGameStatus::Jackpot1PotValue},
    {30, 31, &TGameStatus::Jackpot1ReloadPotValue},
};

const struct {
    int element;
    std::string TGameStatus::*field;
} TEXTS[] = {
    {13, &TGameStatus::JackpotStatus},
    {29, &TGameStatus::Jackpot1Status},
};

int64_t Amount(int low, int high) {
    return static_cast<int64_t>(static_cast<uint64_t>(static_cast<uint32_t>(high)) << 32 |
                                static_cast<uint32_t>(low));
}

}  // namespace

XmlRpcValue EncodeGameStatus(const TGameStatus& status, int length) {
    XmlRpcValue::ValueArray elements(GAME_STATE_LENGTH);
    for (const auto& number : NUMBERS) elements[number.element] = status.*number.field;
    for (const auto& amount : AMOUNTS) {
        elements[amount.low] = static_cast<int>(status.*amount.field);
        elements[amount.high] = static_cast<int>(status.*amount.field >> 32);
    }
    for (const auto& text : TEXTS) elements[text.element] = status.*text.field;
    // Kept free for a third level; an element that isn't set would shift those behind it.
    elements[24] = "";
    elements[25] = 0;
    elements[26] = "";
    elements.resize(std::clamp(length, ALWAYS_THERE, GAME_STATE_LENGTH));
    return elements;
}

void DecodeGameStatus(const XmlRpcValue& answer, TGameStatus& status) {
    const int size = answer.getType() == XmlRpcValue::TypeArray ? answer.size() : 0;
    for (const auto& number : NUMBERS) {
        if (number.element < std::max(size, ALWAYS_THERE)) status.*number.field = int(answer[number.element]);
    }
    for (const auto& amount : AMOUNTS) {
        if (amount.low >= size) continue;
        status.*amount.field =
            Amount(int(answer[amount.low]), amount.high < size ? int(answer[amount.high]) : 0);
    }
    for (const auto& text : TEXTS) {
        if (text.element < size) status.*text.field = static_cast<const std::string&>(answer[text.element]);
    }
}
