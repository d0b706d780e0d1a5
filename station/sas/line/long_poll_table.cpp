#include "station/sas/line/long_poll_table.h"

namespace {

constexpr TLongPollForm LONG_POLLS[] = {
    {0x01, 'S', 4},                // Shutdown (lock out play)
    {0x02, 'S', 4},                // Startup (enable play)
    {0x03, 'S', 4},                // Sound off (all sounds disabled)
    {0x04, 'S', 4},                // Sound on (all sounds enabled)
    {0x05, 'S', 4},                // Reel spin sound disabled
    {0x06, 'S', 4},                // Enable bill acceptor
    {0x07, 'S', 4},                // Disable bill acceptor
    {0x08, 'S', 9},                // Configure bill denominations
    {0x09, 'M', 4},                // Enable/disable game N
    {0x0A, 'S', 4},                // Enter maintenance mode
    {0x0B, 'S', 4},                // Exit maintenance mode
    {0x0C, 'S', 8},                // Set sound volume
    {0x0D, 'S', 8},                // Play sound
    {0x0E, 'S', 5},                // Enable/disable real time event reporting
    {0x0F, 'R', 2},                // Send meters 10 through 15
    {0x10, 'R', 2},                // Send jurisdictional canceled credit meter
    {0x11, 'R', 2},                // Send coin in meter
    {0x12, 'R', 2},                // Send coin out meter
    {0x13, 'R', 2},                // Send total drop meter
    {0x14, 'R', 2},                // Send jackpot meter
    {0x15, 'R', 2},                // Send games played meter
    {0x16, 'R', 2},                // Send games won meter
    {0x17, 'R', 2},                // Send games lost meter
    {0x18, 'R', 2},                // Send games since last power up and door closure
    {0x19, 'R', 2},                // Send meters 11-15
    {0x1A, 'R', 2},                // Send credits
    {0x1B, 'R', 2},                // Send hand pay information
    {0x1C, 'R', 2},                // Send meters
    {0x1E, 'R', 2},                // Send bill meters
    {0x1F, 'R', 2},                // Send gaming machine ID & information
    {0x20, 'R', 2},                // Send dollar value of bills meter
    {0x21, 'S', 6},                // ROM signature verification
    {0x2A, 'R', 2},                // Send true coin in
    {0x2B, 'R', 2},                // Send true coin out
    {0x2C, 'R', 2},                // Send current hopper level
    {0x2D, 'M', 6},                // Send hand paid credits
    {0x2E, 'S', 6},                // Delay game
    {0x2F, 'M', VARIABLE_LENGTH},  // Send selected meters command
    {0x31, 'R', 2},                // Send 1.00 bills in meter
    {0x32, 'R', 2},                // Send 2.00 bills in meter
    {0x33, 'R', 2},                // Send 5.00 bills in meter
    {0x34, 'R', 2},                // Send 10.00 bills in meter
    {0x35, 'R', 2},                // Send 20.00 bills in meter
    {0x36, 'R', 2},                // Send 50.00 bills in meter
    {0x37, 'R', 2},                // Send 100.00 bills in meter
    {0x38, 'R', 2},                // Send 500.00 bills in meter
    {0x39, 'R', 2},                // Send 1000.00 bills in meter
    {0x3A, 'R', 2},                // Send 200.00 bills in meter
    {0x3B, 'R', 2},                // Send 25.00 bills in meter
    {0x3C, 'R', 2},                // Send 2000.00 bills in meter
    {0x3D, 'R', 2},                // Send cash out ticket information
    {0x3E, 'R', 2},                // Send 2500.00 bills in meter
    {0x3F, 'R', 2},                // Send 5000.00 bills in meter
    {0x40, 'R', 2},                // Send 10000.00 bills in meter
    {0x41, 'R', 2},                // Send 20000.00 bills in meter
    {0x42, 'R', 2},                // Send 25000.00 bills in meter
    {0x43, 'R', 2},                // Send 50000.00 bills in meter
    {0x44, 'R', 2},                // Send 100000.00 bills in meter
    {0x45, 'R', 2},                // Send 250.00 bills in meter
    {0x46, 'R', 2},                // Send credit amount of all bills accepted
    {0x47, 'R', 2},                // Send coin amount accepted from an external coin acceptor
    {0x48, 'R', 2},                // Send last accepted bill information
    {0x49, 'R', 2},                // Send number of bills currently in the stacker
    {0x4A, 'R', 2},                // Send total credit amount of all bills currently in the stacker
    {0x4C, 'S', 10},               // Set secure Enhanced Validation ID
    {0x4D, 'S', 5},                // Send enhanced validation information
    {0x50, 'S', 5},                // Send validation meters
    {0x51, 'R', 2},                // Send total number of games implemented
    {0x52, 'M', 6},                // Send Game n meters
    {0x54, 'R', 2},                // Send SAS version ID and gaming machine serial number
    {0x55, 'R', 2},                // Send selected game number
    {0x56, 'R', 3},                // Send enabled game numbers
    {0x57, 'R', 2},                // Send pending cashout information
    {0x58, 'S', 13},               // Receive Validation Number Response
    {0x6F, 'M', VARIABLE_LENGTH},  // Send Extended Meters for Game N
    {0x70, 'R', 2},                // Send Ticket Validation Data Response
    {0x71, 'S', VARIABLE_LENGTH},  // Redeem ticket
    {0x72, 'S', VARIABLE_LENGTH},  // AFT transfer funds
    {0x73, 'S', VARIABLE_LENGTH},  // AFT register gaming machine
    {0x74, 'S', 8},                // AFT game lock and status request
    {0x75, 'S', VARIABLE_LENGTH},  // Set AFT receipt data
    {0x76, 'S', VARIABLE_LENGTH},  // Set custom AFT ticket data
    {0x7B, 'S', VARIABLE_LENGTH},  // Extended validation status
    {0x7C, 'S', VARIABLE_LENGTH},  // Set extended ticket data
    {0x7D, 'S', VARIABLE_LENGTH},  // Set ticket data
    {0x7E, 'R', 2},                // Send current Date and Time
    {0x7F, 'S', 11},               // Set Date and Time
    {0x8F, 'R', 2},                // Send physical reel stop
    {0x94, 'S', 4},                // Remote Handpay Reset
    {0xA0, 'M', 6},                // Send enabled features
    {0xAF, 'M', VARIABLE_LENGTH},  // Send Extended Meters for Game N
    {0xB1, 'R', 2},                // Send current player denomination
    {0xB2, 'R', 2},                // Send enabled player denominations
    {0xB3, 'R', 2},                // Send token denomination
};

}  // namespace

TLongPollForm LongPollForm(uint8_t command) {
    for (const TLongPollForm& form : LONG_POLLS) {
        if (form.Command == command) return form;
    }
    return {command, ' ', 0};
}
