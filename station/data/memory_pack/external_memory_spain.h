#pragma once

#include "framework/app_module.h"

class TMoneyAcceptor;

// The external accounting memory behind the coin board. Module "ExternalMemorySpain1".
class TExternalMemorySpain : public brix2::TAppModule {
public:
    int Load(void* data) override;
    int Unload() override { return 0; }

    // Makes a new, empty pack of the one that is attached. It takes two seconds and goes on by itself.
    void EraseEeprom();
    // Starts with the records of this year, after an erase that still runs. -1 while another read is open.
    int ReadFromEeprom();
    void AcceptCurrentMemorySerialNumber();
    bool isMemmoryAttached();

    int PackSerialNumber = 0;  // of the last pack that was used here

private:
    void EraseNextBlock();
    void EndErase();
    void Fetch(int address, int length);
    void OnReadEnded() { readsOpen = 0; }

    TMoneyAcceptor* pMoneyAcceptor = nullptr;
    int eraseAddress = -1;  // -1: no erase runs
    bool readAfterErase = false;
    int readsOpen = 0;
};
