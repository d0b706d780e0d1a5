#include "platform/digest.h"

#include <gtest/gtest.h>

TEST(Digest, MatchesThePublishedCheckValues) {
    const auto* text = reinterpret_cast<const uint8_t*>("123456789");
    EXPECT_EQ(digest::Crc_16(0, text, 9), 0xBB3D);
    EXPECT_EQ(digest::Crc_CCITT(0, text, 9), 0x31C3);
    EXPECT_EQ(digest::Crc_CCITT_jcm(0, text, 9), 0x2189);
    EXPECT_EQ(digest::Crc_CCITT_jcm(0x1234, text, 0), 0);
    EXPECT_EQ(digest::Crc_32(5, text, 9), 0xCBF43926u);
    EXPECT_EQ(digest::Crc_16(digest::Crc_16(0, text, 4), text + 4, 5), 0xBB3D) << "summed in pieces";
}
