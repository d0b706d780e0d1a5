#include "master/drivers/cb3_protocol.h"

#include <gtest/gtest.h>

#include <chrono>
#include <deque>
#include <random>

#include "master/drivers/cylinder_state.h"
#include "master/drivers/simulated_wheel.h"

namespace {

using easyserial::TMessage;
using Bytes = std::vector<uint8_t>;

std::mt19937 chance(20240229);  // the same frames in every run

int Below(int limit) {
    return std::uniform_int_distribution<int>(0, limit - 1)(chance);
}

Bytes RandomBytes(int longest) {
    Bytes bytes(Below(longest + 1));
    for (uint8_t& byte : bytes) byte = Below(256);
    return bytes;
}

// Every bit that a report may carry arrives where it left, whatever a sensor says, and the laps error stands
// in byte 12, bit 0.
TEST(BoardProtocol, ReportsArriveAsSent) {
    for (int round = 0; round < 100000; ++round) {
        Bytes sent;
        for (const int limit : {256, 256, 256, 256, 256, 256, 256, 256, 256, 256, 16, 32, 256, 256, 256, 2}) {
            sent.push_back(Below(limit));
        }
        // The doors stand in the flags once more.
        sent[0] = (sent[0] & 0xCF) | (sent[10] & 1) << 4 | ((sent[10] & 6) != 0) << 5;
        const auto report = cb3::DecodeStatus(sent);
        ASSERT_TRUE(report);
        ASSERT_EQ(cb3::EncodeStatus(*report), sent);
    }
    TBoardStatus report;
    report.Errors = 1 << BOARD_ERROR_BALL_LAPS_COUNT;
    EXPECT_EQ(cb3::EncodeStatus(report)[12], 1);
}

// Each request of the table gets an answer that the driver takes for it, and a wrong length is refused.
TEST(BoardProtocol, BoardAnswersEveryRequestAndNothingElse) {
    for (int code = 0; code < 256; ++code) {
        TSimulatedWheel board;
        const cb3::TRequest* request = cb3::FindRequest(code);
        TMessage message{static_cast<uint8_t>(code), Bytes(request ? request->DataLength : 0)};
        const TMessage answer = board.Answer(message);
        if (!request) {
            EXPECT_EQ(answer.Command, cb3::UNKNOWN_COMMAND) << code;
            continue;
        }
        EXPECT_TRUE(cb3::IsAnswerTo(message, answer)) << code;
        // Part of a firmware that nobody has announced is refused, and an event that was never told.
        const bool isRefused = code == cb3::FIRMWARE_DATA || code == cb3::EVENT_AGAIN;
        EXPECT_EQ(answer.Command, isRefused ? cb3::COMMAND_ERROR : request->Answer) << code;
        message.Data.resize(request->DataLength == 0 ? 1 : request->DataLength - 1);
        EXPECT_EQ(board.Answer(message).Command, cb3::COMMAND_ERROR) << code;
    }
}

// An answer that comes late must not pass for the answer to the next question.
TEST(BoardProtocol, LateAnswersAreTold) {
    const TMessage blow{cb3::BLOW, {255, 20, 0}};
    const struct {
        const char* what;
        TMessage request, answer;
        bool taken;
    } cases[] = {
        {"its own", blow, {cb3::ACK, {cb3::BLOW}}, true},
        {"a board that repeats nothing", blow, {cb3::ACK, {}}, true},
        {"another command's", blow, {cb3::ACK, {cb3::ERROR_CLEAR}}, false},
        {"another command's refusal", blow, {cb3::COMMAND_ERROR, {cb3::ERROR_CLEAR}}, false},
        {"a report", blow, {cb3::STATUS_REQUEST_RESPONSE, Bytes(16)}, false},
        {"a report that is too short",
         {cb3::STATUS_REQUEST, {}},
         {cb3::STATUS_REQUEST_RESPONSE, Bytes(15)},
         false},
        {"another parameter", {cb3::GET_PARAM_BYTE, {7}}, {cb3::GET_PARAM_BYTE_RESPONSE, {6, 1}}, false},
        {"the parameter", {cb3::GET_PARAM_BYTE, {7}}, {cb3::GET_PARAM_BYTE_RESPONSE, {7, 1}}, true},
    };
    for (const auto& row : cases) EXPECT_EQ(cb3::IsAnswerTo(row.request, row.answer), row.taken) << row.what;
}

// A million frames of any length and content, damaged, cut and glued together: none is taken for a report but
// the one that was sent, and neither end of the line is upset.
TEST(BoardProtocol, DamagedFramesChangeNothing) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    const TMessage request{cb3::STATUS_REQUEST, {}};
    TBoardStatus sent;
    sent.WinSlot = 17;
    sent.CurrentSlot = 3;
    const Bytes good = easyserial::Encode({cb3::STATUS_REQUEST_RESPONSE, cb3::EncodeStatus(sent)});
    TCylinderState state;
    TSimulatedWheel board;
    std::deque<uint8_t> received;

    for (int frame = 0; frame < 1000000 && (frame % 1000 || std::chrono::steady_clock::now() < end);
         ++frame) {
        Bytes bytes = good;
        switch (frame % 4) {
            case 0:
                bytes = RandomBytes(40);
                break;
            case 1:
                for (int flips = 1 + Below(3); flips > 0; --flips)
                    bytes[Below(bytes.size())] ^= 1 << Below(8);
                break;
            case 2:
                bytes.resize(Below(bytes.size()));
                break;
            case 3:
                // Too short for a report.
                bytes = easyserial::Encode({static_cast<uint8_t>(Below(256)), RandomBytes(15)});
                break;
        }
        received.insert(received.end(), bytes.begin(), bytes.end());
        while (const auto message = easyserial::Decode(received)) {
            board.Answer(*message);
            if (message->Command != cb3::STATUS_REQUEST_RESPONSE || !cb3::IsAnswerTo(request, *message))
                continue;
            if (const auto report = cb3::DecodeStatus(message->Data)) state.Update(*report);
        }
        if (frame % 4 == 2) received.clear();  // as every new question does
    }
    board.Advance(60000);
    EXPECT_TRUE(state.Last.WinSlot == 255 || state.Last.WinSlot == 17);
    EXPECT_FALSE(state.TakeWinNumber());
    EXPECT_EQ(state.Errors, 0);
}

}  // namespace
