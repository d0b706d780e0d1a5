#pragma once

#include <cstdint>
#include <string>

// What the coin acceptor and the bill acceptor behind the coin board report in their own language.
namespace coinsdrv {

constexpr uint8_t BILL_MASTER_INHIBIT = 0;  // also: nothing has happened
constexpr uint8_t BILL_RETURNED_FROM_ESCROW = 1;
constexpr uint8_t BILL_STACKER_OK = 10;
constexpr uint8_t BILL_BARCODE_DETECTED = 20;

struct TBillStatus {
    const char* Text;
    bool IsWarning;
    int Event;  // 0: none
};

std::string CoinErrorText(uint8_t code);      // empty for an unknown code
const TBillStatus* BillStatus(uint8_t code);  // null for an unknown code

}  // namespace coinsdrv
