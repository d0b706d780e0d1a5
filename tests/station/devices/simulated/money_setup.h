#pragma once

#include <string>
#include <vector>

// What an operator sets up for the simulated money devices, where a credit is a cent.
namespace money_setup {

constexpr int BILL_CENTS[] = {0, 500, 1000, 2000, 5000};     // by type
constexpr int COIN_CENTS[] = {0, 0, 0, 20, 0, 100, 200};     // by channel
constexpr int PAYER_CENTS[] = {0, 100, 200, BILL_CENTS[2]};  // hopper 1, hopper 2, recycler

inline std::string Parameter(const std::string& owner, const std::string& name, int number,
                             const std::string& text) {
    return "select RESULT from SET_PARAM('" + owner + "', 'test', '" + name + "', null, null, 14, " +
           std::to_string(number) + ", '" + text + "')";
}

// For the whole wheel. A station also needs BILL_ACC_TYPE and BILL_ACC_PORT, or COIN_SYS_TYPE and
// COIN_SYS_PORT.
inline std::vector<std::string> Statements() {
    std::vector<std::string> statements;
    const auto set = [&](const std::string& name, int value) {
        statements.push_back(Parameter("192.168.0.0", name, value, std::to_string(value)));
    };
    const auto convert = [&](int mcid, int cents) {
        statements.push_back(
            "update or insert into MONETARY_CONVERSION(MON_C_ID, MON_C_COEFFICIENT, MON_VALUE) values (" +
            std::to_string(mcid) + ", " + std::to_string(cents) + ", " + std::to_string(cents) +
            " / 100.00)");
    };
    for (int type = 1; type <= 4; ++type) {
        set("BILL_" + std::to_string(type) + "_VALUE", BILL_CENTS[type] / 100);
        convert(1998 + 2 * type, BILL_CENTS[type]);
    }
    for (const int channel : {3, 5, 6}) convert(2998 + 2 * channel, COIN_CENTS[channel]);
    set("COIN_WAY_3", PAYER_CENTS[2]);
    set("HOPER_2_WAY", 3);
    set("BILL_RECYCLE_CHANNEL", 2);
    return statements;
}

}  // namespace money_setup
