#include <gtest/gtest.h>

#include "tests/system/sas/sas_cabinet.h"

using namespace host;

namespace {

const std::string KEY = "0102030405060708090A0B0C0D0E0F10111213FF";
const std::string NO_KEY(40, '0');

// Counter N stands at 12000000N, so its meter of four bytes reads 2000 and N. "??" is any byte, "ACK" the
// address.
const struct {
    std::string poll, answer;
} EXCHANGES[] = {
    // clang-format off
    {"01", "ACK"}, {"02", "ACK"}, {"03", "ACK"}, {"04", "ACK"}, {"07", "ACK"}, {"06", "ACK"}, {"0E 00", "ACK"},
    {"0F", "20000052 20000053 20000054 20000051 00000000 20000300"},
    {"10", "20000052"}, {"11", "20000053"}, {"12", "20000054"}, {"13", "20000051"}, {"14", "00000000"},
    {"15", "20000300"}, {"16", "20000301"}, {"17", "20000302"}, {"18", "0000 0304"},
    {"19", "20000053 20000054 20000051 00000000 20000300"},
    {"1A", "00000000"},
    {"1B", "00 80 0000000000 0000 00 00000000000000000000"},
    {"1C", "20000053 20000054 20000051 00000000 20000300 20000301 20000306 20000306"},
    {"1E", "20000331 20000333 20000334 20000335 20000337 20000338"},
    {"1F", "'QZ 'JYX 01 FF 00 0000 '000000 '9474"},
    {"20", "20000323"}, {"2A", "20000400"}, {"2B", "20000401"}, {"2C", "00000000"},
    {"2D 0000", "0000 20000504"},
    {"2F 09 0000 00 7F 27 0D 28 57 BD",
     "21 0000 00 20000053 7F 00009474 0D 0120000604 28 40001232 57 20000354 BD 20000516"},
    {"31", "20000331"}, {"32", "20000332"}, {"33", "20000333"}, {"34", "20000334"}, {"35", "20000335"},
    {"36", "20000337"}, {"37", "20000338"}, {"38", "20000341"}, {"39", "20000342"}, {"3A", "20000339"},
    {"3B", "20000336"}, {"3C", "20000343"}, {"3E", "20000344"}, {"3F", "20000345"}, {"40", "20000346"},
    {"41", "20000347"}, {"42", "20000348"}, {"43", "20000349"}, {"44", "20000350"}, {"45", "20000340"},
    {"46", "20000322"}, {"48", "39 00 00000000"}, {"49", "20000320"}, {"4A", "20000321"},
    {"4D 00", std::string(62, '0')},
    {"4D 1F", "00 1F" + std::string(58, '0')},
    {"50 00", "00 20000608 0120000605"}, {"50 01", "01 20000614 0120000612"}, {"50 10", "10 20000622 0120000620"},
    {"50 80", "80 20000607 0120000604"}, {"50 81", "81 20000613 0120000611"},
    {"51", "0000"},
    {"52 0000", "0000 20000053 20000054 00000000 20000300"},
    {"54", "07 '602 'W7-1"},
    {"57", "00 0000000000"},
    {"58 07 1234567890123456", "80"},
    {"6F 06 0000 A000 2700", "0E 0000 A000 06 000120000505 2700 00"},
    {"AF 1E 0000 " + std::string(56, 'F'),
     "26 0000 FF0000 FF0000 FF0000 FF0000 FF0000 FF0000 FF0000 FF0000 FF0000 FF0000 FF0000 FF0000"},
    {"70", "01 FF"},
    {"71 01 FF", "01 FF"},
    {"72 02 FF 00", "03 00 FF FF"},
    {"72 02 80 07", "02 07 C1"}, {"72 01 80", "02 00 C1"},
    {"73 01 FF", "1D 80 01000000" + NO_KEY + "00000000"},
    {"73 1D 00 09000000" + KEY + "01020304", "1D 00 01000000" + KEY + "00000000"},
    {"73 1D 40 09000000" + KEY + "01020304", "1D 40 01000000" + KEY + "00000000"},
    {"73 1D 01 39300000" + KEY + "01020304", "1D 01 39300000" + KEY + "00000000"},
    {"74 FF 00 0000", "23 39300000 FF 03 03 98 46 0000000000 0000000000 0000000000 0010000000 00000000 0000"},
    {"73 01 80", "1D 80 39300000" + KEY + "00000000"},
    {"7B 00", "0A 39300000 2F 00 0015 0030"},
    {"7B 08 0000 0000 0090 0007", "0A 39300000 2F 00 0090 0007"},
    {"7C 06 00 04 'Nice", "01"}, {"7C 00", "00"}, {"7C 03 00 09 41", "00"},
    {"7D 03 0100 1E", "01"}, {"7D 00", "00"},
    {"7E", "????20?? ??????"},
    {"7F 01022031 030405", "ACK"},
    {"8F", "FFFFFFFFFFFFFFFFFF"},
    {"94", "02"},
    {"A0 0000", "0000 B0 4D 01 000000"},
    {"B1", "01"},
    {"B2", "03 02 01 02"},
    // Known, and not answered by this machine or in this form.
    {"05", ""}, {"08 0000000000", ""}, {"09", ""}, {"0A", ""}, {"0B", ""}, {"0C 00000000", ""}, {"0D 00000000", ""},
    {"21 0000", ""}, {"2E 0000", ""}, {"3D", ""}, {"47", ""}, {"4C 010000 000000", ""}, {"50 40", ""}, {"52 0100", ""},
    {"55", ""}, {"56", ""}, {"75 00", ""}, {"76 00", ""}, {"B3", ""},
    // clang-format on
};

// As digits, with the question marks kept.
std::string Expected(const std::string& poll, const std::string& answer) {
    if (answer.empty() || answer == "ACK") return answer.empty() ? "" : "01";
    std::string digits = poll.substr(0, 2);
    std::istringstream words(answer);
    for (std::string word; words >> word;) digits += word[0] == '\'' ? Digits(Hex(word)) : word;
    return digits;
}

TEST(LongPolls, AreAnsweredByteForByte) {
    TrialCasino casino(BUILD_DIR "/kv7", BUILD_DIR "/wheelhost", "", 600);
    SasCabinet cabinet(casino, 0);
    casino.Sql(
        "execute block as declare n integer = 51; begin while (n < 630) do begin "
        "execute procedure INC_DIGITAL_CNT('192.168.0.1', n, 120000000 + n); n = iif(n = 56, 300, n + 1); "
        "end end");
    cabinet.Set("SERIAL_NUMBER", "W7-1");
    cabinet.Set("MAX_BET_35_1", 300);
    cabinet.Set("VIRTUAL_CREDIT_COEFF_3", 5);
    casino.AddStation();
    ASSERT_TRUE(cabinet.ComesUp());
    EXPECT_TRUE(cabinet.Host.Hears(0x17));
    EXPECT_EQ(cabinet.Host.Heard(0x17), 1);

    for (const auto& [poll, answer] : EXCHANGES) {
        const std::string expected = Expected(poll, answer);
        std::string got = Digits(cabinet.Host.Ask(Hex(poll), answer.empty() ? 200 : TrialHost::PATIENCE_MS));
        for (size_t at = 0; at < std::min(got.size(), expected.size()); ++at) {
            if (expected[at] == '?') got[at] = '?';
        }
        EXPECT_EQ(got, expected) << poll;
    }
    EXPECT_TRUE(cabinet.Host.Hears(0x6D) && cabinet.Host.Hears(0x6E));
}

}  // namespace
