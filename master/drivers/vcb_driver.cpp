#include "master/drivers/vcb_driver.h"

#include "link/wheel_order.h"

void TVCBDriver::SetWheel(bool isDoubleZero, int zeroNumberOffset) {
    std::lock_guard<std::mutex> lock(wheelMutex);
    doubleZero = isDoubleZero;
    zeroOffset = zeroNumberOffset;
}

int TVCBDriver::GetWinNumber(int zeroNumberOffset, int winSlot) {
    const int slot = winSlot == SLOT_ANY ? GetWinSlot() : winSlot;
    std::lock_guard<std::mutex> lock(wheelMutex);
    return NumberInSlot(slot, zeroNumberOffset == SLOT_ANY ? zeroOffset : zeroNumberOffset, doubleZero);
}
