#include "framework/formatted.h"

#include <gtest/gtest.h>

namespace {

TEST(Formatted, LosesNothingOfALongText) {
    const std::string longText(5000, 'x');
    EXPECT_EQ(Formatted("%s, %d%%", longText.c_str(), 7), longText + ", 7%");
}

}  // namespace
