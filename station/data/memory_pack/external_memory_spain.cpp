#include "station/data/memory_pack/external_memory_spain.h"

#include <utility>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/memory_pack/memory_pack.h"
#include "station/devices/money_acceptor.h"

namespace {

constexpr int BLOCK = 200;
constexpr uint32_t BLOCK_MS = 50;  // the memory's time to write one

}  // namespace

int TExternalMemorySpain::Load(void*) {
    pMoneyAcceptor = pApplication->FindModule<TMoneyAcceptor>("MoneyAcceptor1");
    if (!pMoneyAcceptor) return -1;
    for (const char* needed : {"GameDBSrv1", "GameClient1", "CounterSystem1"}) {
        if (!pApplication->GetModuleByName(needed)) return -1;
    }
    PackSerialNumber = static_cast<uint16_t>(
        pApplication
            ->GetOrSetParam(pApplication->GetParam("ClientIP")->AsString(), "MEMORY_PACK_SN", "0", true,
                            "Counters Memory Pack SN",
                            "Defines the last used memory pack on this terminal. It must not change to work "
                            "correctly.",
                            false)
            ->AsInteger());
    for (const char* action :
         {Action::EEPROMNewDataReady, Action::EEPROMDataReadError, Action::EEPROMDisconnected})
        pApplication->AddActionListener(action, this, &TExternalMemorySpain::OnReadEnded);
    return 0;
}

bool TExternalMemorySpain::isMemmoryAttached() {
    return pMoneyAcceptor && pMoneyAcceptor->ExternalEEPROMIsConnected() != 0;
}

// The game goes on meanwhile: every block has its own task.
void TExternalMemorySpain::EraseEeprom() {
    const bool isRunning = eraseAddress >= 0;
    eraseAddress = 0;
    if (!isRunning) EraseNextBlock();
}

void TExternalMemorySpain::EraseNextBlock() {
    if (eraseAddress >= MEMORY_PACK_SIZE) {
        EndErase();
        return;
    }
    constexpr unsigned char ZEROS[BLOCK] = {};
    pMoneyAcceptor->ExternalEEPROMWrite(eraseAddress, ZEROS, BLOCK);
    eraseAddress += BLOCK;
    pApplication->RunOnceAfter(BLOCK_MS, this, &TExternalMemorySpain::EraseNextBlock,
                               "TExternalMemorySpain::EraseNextBlock, 50");
}

void TExternalMemorySpain::EndErase() {
    eraseAddress = -1;
    const TMemoryPackId id = NewMemoryPackId();
    pMoneyAcceptor->ExternalEEPROMWrite(PACK_ID_ADDRESS, id.data(), PACK_ID_SIZE);
    pApplication->SetParam("MINIGAME_CURRENT_LOCAL_ID", 1, true);
    if (std::exchange(readAfterErase, false)) ReadFromEeprom();
}

int TExternalMemorySpain::ReadFromEeprom() {
    if (readsOpen > 0) return -1;
    if (eraseAddress >= 0)
        readAfterErase = true;
    else
        Fetch(YearRecordAddress(MyUtils::ThisYear()), YEAR_RECORD_SIZE);
    return 0;
}

void TExternalMemorySpain::AcceptCurrentMemorySerialNumber() {
    Fetch(PACK_ID_ADDRESS, PACK_ID_SIZE);
}

void TExternalMemorySpain::Fetch(int address, int length) {
    if (!isMemmoryAttached()) return;  // nothing would ever end this read
    ++readsOpen;
    pMoneyAcceptor->ExternalEEPROMFetchData(address, length);
}
