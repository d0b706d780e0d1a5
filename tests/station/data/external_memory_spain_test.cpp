#include "station/data/memory_pack/external_memory_spain.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "station/data/memory_pack/memory_pack.h"
#include "tests/framework/test_application.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/gui/idle_cabinet.h"

namespace {

class MemoryPack : public IdleMoneyAcceptor {
public:
    int ExternalEEPROMIsConnected() override { return 1; }
    int ExternalEEPROMWrite(int address, const unsigned char* data, int length) override {
        if (length > 246 || address + length > MEMORY_PACK_SIZE) return -1;
        std::memcpy(&content[address], data, static_cast<size_t>(length));
        return 0;
    }
    int ExternalEEPROMFetchData(int address, int) override {
        fetched.push_back(address);
        return 0;
    }
    std::vector<unsigned char> content = std::vector<unsigned char>(MEMORY_PACK_SIZE, 0xAA);
    std::vector<int> fetched;
};

}  // namespace

TEST(ExternalMemory, KeepsItsRecordsInTheirPlaces) {
    static_assert(YearRecordAddress(2026) == 7701 && YearRecordAddress(2024) + 21 == 7785);
}

TEST(ExternalMemory, AnErasedPackHoldsOnlyItsIdentification) {
    StoppedClock clock;
    TestApplication application;
    auto* pack = new MemoryPack;
    pack->Init(&application, "MoneyAcceptor1", nullptr);
    for (const char* name : {"GameDBSrv1", "GameClient1", "CounterSystem1"})
        (new IdleBets)->Init(&application, name, nullptr);
    auto* memory = new TExternalMemorySpain;
    ASSERT_EQ(memory->Init(&application, "ExternalMemorySpain1", brix2::LOAD_NOW), 0);

    memory->EraseEeprom();
    EXPECT_EQ(memory->ReadFromEeprom(), 0);
    for (int i = 0; i < 50; ++i) {
        platform::AdvanceClock(51);
        application.ProcessTasks();
    }
    std::vector<unsigned char> expected(MEMORY_PACK_SIZE, 0);
    expected[7969] = expected[7969 + 27] = 1;
    expected[7998] = 0x9D;  // CRC-16/XMODEM of the block, low byte first
    expected[7999] = 0xF8;
    EXPECT_EQ(pack->content, expected);
    EXPECT_EQ(application.GetParam("MINIGAME_CURRENT_LOCAL_ID")->AsInteger(), 1);

    EXPECT_EQ(pack->fetched.size(), 1u);
    EXPECT_EQ(memory->ReadFromEeprom(), -1);
    application.GenerateAction("EEPROMNewDataReady");
    application.ProcessActions();
    EXPECT_EQ(memory->ReadFromEeprom(), 0);
    while (!application.Modules().empty()) application.Modules().back()->Destroy();
}
