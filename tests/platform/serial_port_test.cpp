#include "platform/serial_port.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/machine.h"
#include "tests/platform/pseudo_terminal.h"
#include "tests/platform/trial_database.h"

using namespace platform;

TEST(SerialPort, CarriesEveryByteUnchangedAtEverySetting) {
    std::vector<uint8_t> all(256);
    for (size_t i = 0; i < all.size(); ++i) all[i] = static_cast<uint8_t>(i);
    PseudoTerminal cable;
    SerialPort port;
    for (const int baud : {1200, 9600, 19200, 38400, 57600, 115200}) {
        for (const Parity parity : {Parity::None, Parity::Even, Parity::Odd, Parity::Mark, Parity::Space}) {
            ASSERT_TRUE(port.Open(cable.Device(), {baud, 8, parity, 1})) << baud;
            ASSERT_TRUE(port.SetParity(Parity::Mark));
            ASSERT_TRUE(port.Write(all.data(), all.size()));
            EXPECT_EQ(cable.Receive(all.size()), all);
            cable.Send(all);
            std::vector<uint8_t> received(all.size());
            size_t count = 0;
            while (count < received.size()) {
                const int read = port.Read(received.data() + count, received.size() - count, 1000);
                ASSERT_GT(read, 0);
                count += static_cast<size_t>(read);
            }
            EXPECT_EQ(received, all);
        }
    }
    EXPECT_FALSE(port.Open(cable.Device(), {12345}));
    EXPECT_FALSE(port.Open("/dev/no-such-port", {}));
}

TEST(SerialPort, TellsSilenceFromALostLine) {
    PseudoTerminal cable;
    SerialPort port;
    uint8_t byte;
    EXPECT_EQ(port.Read(&byte, 1, 0), -1);
    ASSERT_TRUE(port.Open(cable.Device(), {}));
    EXPECT_EQ(port.Read(&byte, 1, 20), 0);
    cable.Unplug();
    EXPECT_EQ(port.Read(&byte, 1, 20), -1);
    EXPECT_FALSE(port.Write(&byte, 1));
}

TEST(SerialPort, ASearchSkipsPortsInUse) {
    PseudoTerminal free, used;
    const auto root = TrialFolder::Path() / "root";
    std::filesystem::create_directories(root / "dev");
    std::filesystem::create_symlink(used.Device(), root / "dev/ttyUSB1");
    std::filesystem::create_symlink(free.Device(), root / "dev/ttyS0");
    SerialPort port;
    ASSERT_TRUE(port.Open(used.Device(), {}));
    setenv("INSTALL_ROOT", root.c_str(), 1);
    EXPECT_FALSE(SerialPort().Open(used.Device(), {})) << "a search that looked a moment ago";
    EXPECT_EQ(FreeSerialPorts(), std::vector<std::string>{(root / "dev/ttyS0").string()});
    port.Close();
    EXPECT_EQ(FreeSerialPorts().size(), 2u);
    unsetenv("INSTALL_ROOT");
}
