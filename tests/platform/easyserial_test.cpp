#include "platform/easyserial.h"

#include <gtest/gtest.h>

using namespace easyserial;
using Bytes = std::vector<uint8_t>;

namespace {

Bytes operator+(Bytes left, const Bytes& right) {
    left.insert(left.end(), right.begin(), right.end());
    return left;
}

// The commands of all frames that come out.
Bytes CommandsIn(const Bytes& bytes) {
    std::deque<uint8_t> received(bytes.begin(), bytes.end());
    Bytes commands;
    while (const auto message = Decode(received)) commands.push_back(message->Command);
    return commands;
}

}  // namespace

TEST(FramedLink, BuildsTheFramesThatTheBoardKnows) {
    EXPECT_EQ(Encode({0x11, {}}), (Bytes{0xFC, 0x05, 0x11, 0x03, 0x6C}));
    EXPECT_EQ(Encode({0x06, {}}), (Bytes{0xFC, 0x05, 0x06, 0x43, 0x62}));
    EXPECT_EQ(Encode({1, Bytes(250, 7)}).size(), 255u);
    EXPECT_TRUE(Encode({1, Bytes(251, 7)}).empty());
}

TEST(FramedLink, FindsWholeFramesInWhateverTheLineDelivers) {
    const Bytes one = Encode({1, {0xFC, 0xFC, 5}}), two = Encode({2, {}});
    Bytes damaged = one, longer = two;
    damaged[4] ^= 1;
    longer[1] = 9;  // swallows the frame behind it, if one believes it
    const struct {
        const char* what;
        Bytes bytes, commands;
    } cases[] = {
        {"glued", one + two + one, {1, 2, 1}},
        {"noise before", Bytes{0, 0x55, 0xFC, 3, 0xFC} + two, {2}},
        {"damaged", damaged + two, {2}},
        {"wrong length", longer + one + two, {1, 2}},
        {"impossible length", Bytes{0xFC, 4} + two, {2}},
        {"unfinished", Bytes(one.begin(), one.end() - 1), {}},
    };
    for (const auto& line : cases) EXPECT_EQ(CommandsIn(line.bytes), line.commands) << line.what;
}

TEST(FramedLink, AFrameMayComeByteByByte) {
    for (const Signature signature : {Signature::None, Signature::Crc16MY}) {
        const Bytes frame = Encode({0x12, {1, 2, 3}}, signature);
        std::deque<uint8_t> received;
        for (size_t i = 0; i + 1 < frame.size(); ++i) {
            received.push_back(frame[i]);
            ASSERT_FALSE(Decode(received, signature)) << i;
        }
        received.push_back(frame.back());
        const auto message = Decode(received, signature);
        ASSERT_TRUE(message);
        EXPECT_EQ(message->Data, (Bytes{1, 2, 3}));
        EXPECT_TRUE(received.empty());
    }
}
