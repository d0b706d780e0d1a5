#pragma once

// A device type is a class bit with a model bit. The code of an event is a type or a class with an event bit,
// and a listener asks only for the class and the event.
constexpr bool HasAllBits(int code, int bits) {
    return (code & bits) == bits;
}

constexpr int DEVCLASS_TOUCH = 0x10000;
constexpr int DEVCLASS_KEYBOARD = 0x20000;
constexpr int DEVCLASS_BILL = 0x40000;
constexpr int DEVCLASS_COINS = 0x80000;
constexpr int DEVCLASS_USERID = 0x100000;
constexpr int DEVCLASS_TICKET = 0x400000;
constexpr int DEVCLASS_IOBOARD = 0x800000;

constexpr int DEVICE_MICROTOUCH = DEVCLASS_TOUCH | 0x1000;
constexpr int DEVICE_ELO = DEVCLASS_TOUCH | 0x2000;
constexpr int DEVICE_EGALAX = DEVCLASS_TOUCH | 0x4000;
constexpr int DEVICE_MOUSE_TOUCH = DEVCLASS_TOUCH | 0x8000;
constexpr int EVENT_TOUCH_LOST = DEVCLASS_TOUCH | 0x1;
constexpr int EVENT_TOUCH_FIRST_POINT = DEVCLASS_TOUCH | 0x2;
constexpr int EVENT_TOUCH_SECOND_POINT = DEVCLASS_TOUCH | 0x4;
constexpr int EVENT_TOUCH_CALIBRATED = DEVCLASS_TOUCH | 0x8;
constexpr int EVENT_TOUCH_CALIBRATION_ERROR = DEVCLASS_TOUCH | 0x10;
constexpr int EVENT_TOUCH_OPERATING = DEVCLASS_TOUCH | 0x20;
constexpr int EVENT_TOUCH_INITIALIZING = DEVCLASS_TOUCH | 0x40;
constexpr int EVENT_TOUCH_COMMAND_DONE = DEVCLASS_TOUCH | 0x80;
constexpr int EVENT_TOUCH_COMMAND_FAILED = DEVCLASS_TOUCH | 0x100;

constexpr int DEVICE_TKP1 = DEVCLASS_KEYBOARD | 0x1000;
constexpr int DEVICE_AGT = DEVCLASS_KEYBOARD | 0x4000;
constexpr int DEVICE_AIK = DEVCLASS_KEYBOARD | 0x8000;
constexpr int DEVICE_AIK_V2 = DEVCLASS_KEYBOARD | 0x400;
constexpr int DEVICE_ELBET = DEVCLASS_KEYBOARD | 0x800;
constexpr int EVENT_KEY_PRESSED = DEVCLASS_KEYBOARD | 0x1;
constexpr int EVENT_KEY_RELEASED = DEVCLASS_KEYBOARD | 0x2;
constexpr int EVENT_KEY_HELD = EVENT_KEY_PRESSED | 0x4;  // the keyboard repeats the press

constexpr int DEVICE_ID003 = DEVCLASS_BILL | 0x1000;
constexpr int DEVICE_ICT = DEVCLASS_BILL | 0x8000;
constexpr int EVENT_VALIDATOR_BACK = DEVCLASS_BILL;
constexpr int EVENT_VALIDATOR_LOST = DEVCLASS_BILL | 0x1;
constexpr int EVENT_BILL_IN_ESCROW = DEVCLASS_BILL | 0x2;  // data1: its MCID, data2: it is stacked already
constexpr int EVENT_BILL_STACKED = DEVCLASS_BILL | 0x4;    // data1: its MCID
constexpr int EVENT_STACKER_OPEN = DEVCLASS_BILL | 0x8;
constexpr int EVENT_STACKER_FULL = DEVCLASS_BILL | 0x10;
constexpr int EVENT_ACCEPTOR_JAM = DEVCLASS_BILL | 0x20;
constexpr int EVENT_STACKER_JAM = DEVCLASS_BILL | 0x40;
constexpr int EVENT_VALIDATOR_BROKEN = DEVCLASS_BILL | 0x60;
constexpr int EVENT_BILL_RETURNED = DEVCLASS_BILL | 0x80;  // data2: it isn't sure that it was the last one
constexpr int EVENT_POWER_UP_BILL_IN_ACCEPTOR = DEVCLASS_BILL | 0x100;
constexpr int EVENT_POWER_UP_BILL_IN_STACKER = DEVCLASS_BILL | 0x200;
constexpr int EVENT_STACKER_CLOSED = DEVCLASS_BILL | 0x400;
constexpr int EVENT_TICKET_IN_ESCROW = EVENT_BILL_IN_ESCROW | 0x800;  // the driver's escrow has the number
constexpr int EVENT_TICKET_STACKED = EVENT_BILL_STACKED | 0x800;
constexpr int EVENT_TICKET_RETURNED = EVENT_BILL_RETURNED | 0x800;
constexpr int EVENT_VALIDATOR_VERSION = DEVCLASS_BILL | 0xC00;  // the driver has read it

constexpr int DEVICE_COIN_BOARD = DEVCLASS_COINS | 0x1000;
constexpr int EVENT_COIN_BOARD_BACK = DEVCLASS_COINS;
constexpr int EVENT_COIN_BOARD_LOST = DEVCLASS_COINS | 0x1;
constexpr int EVENT_COIN_ACCEPTED = DEVCLASS_COINS | 0x2;  // data1: its MCID
// data1: the hopper, or the recycler. Each pay command ends in one of the first three, with its count.
constexpr int EVENT_PAYOUT_STARTED = DEVCLASS_COINS | 0x20;
constexpr int EVENT_PAYOUT_NOTHING_TO_BOOK = DEVCLASS_COINS | 0x8;  // refused, never sent, or a test
constexpr int EVENT_PAYOUT_UNANSWERED = DEVCLASS_COINS | 0x9;       // the device may be paying
constexpr int EVENT_COIN_PAID = DEVCLASS_COINS | 0x40;
constexpr int EVENT_PAYOUT_DONE = DEVCLASS_COINS | 0x4;
constexpr int EVENT_PAYER_EMPTY = DEVCLASS_COINS | 0x10;
constexpr int EVENT_EEPROM_LOST = DEVICE_COIN_BOARD | 0x80;
constexpr int EVENT_EEPROM_DATA = DEVICE_COIN_BOARD | 0x100;
constexpr int EVENT_COIN_BOARD_RESET = DEVICE_COIN_BOARD | 0x200;
constexpr int EVENT_EEPROM_UNSUPPORTED = DEVICE_COIN_BOARD | 0x400;
constexpr int EVENT_COIN_BOARD_VERSION = DEVICE_COIN_BOARD | 0xC00;  // it is in the board's state
constexpr int EVENT_CCTALK_DEVICE_BACK = DEVCLASS_COINS | 0x800;     // data1: which of those behind the board
constexpr int EVENT_CCTALK_DEVICE_LOST = DEVCLASS_COINS | 0x801;

constexpr int DEVICE_DS2401 = DEVCLASS_USERID | 0x1000;
constexpr int DEVICE_KEYBOARD_READER = DEVCLASS_USERID | 0x2000;
constexpr int DEVICE_ACORN = DEVCLASS_USERID | 0x4000;
constexpr int DEVICE_JORVRFID = DEVCLASS_USERID | 0x8000;
constexpr int EVENT_READER_LOST = DEVCLASS_USERID | 0x1;
constexpr int EVENT_USER_KEY_IN = DEVCLASS_USERID | 0x2;  // data1: the key's index
constexpr int EVENT_USER_KEY_OUT = DEVCLASS_USERID | 0x4;

constexpr int DEVICE_ITHACA950 = DEVCLASS_TICKET | 0x1000;
constexpr int DEVICE_GEN2 = DEVCLASS_TICKET | 0x2000;
constexpr int EVENT_PRINTER_LOST = DEVCLASS_TICKET | 0x1001;
constexpr int EVENT_PRINTER_READY = DEVCLASS_TICKET | 0x2;
constexpr int EVENT_PRINTER_RESET = DEVCLASS_TICKET | 0x4;
constexpr int EVENT_PRINT_STARTED = DEVCLASS_TICKET | 0x10;
constexpr int EVENT_PAPER_LOW = DEVCLASS_TICKET | 0x20;
constexpr int EVENT_PRINTER_ERROR = DEVCLASS_TICKET | 0x80;

constexpr int DEVICE_IO_BOARD = DEVCLASS_IOBOARD | 0x1000;
constexpr int EVENT_IO_BOARD_BACK = DEVICE_IO_BOARD;  // the driver knows its version
constexpr int EVENT_IO_BOARD_LOST = DEVICE_IO_BOARD | 0x1;
constexpr int EVENT_COUNTER_WIRES_LOST = DEVCLASS_IOBOARD | 0x28;
constexpr int EVENT_COUNTER_WIRES_BACK = DEVCLASS_IOBOARD | 0x30;
constexpr int EVENT_SWITCH_EDGE = DEVCLASS_IOBOARD | 0x40;  // data1: the edge's code, data2: its time

// Inputs 0 to 3 are the cabinet's doors, active when open; 4 to 7 its keys, active when pressed.
constexpr int SwitchEdgeCode(int input, bool active) {
    return 0x20008 + 8 * input + (active ? 1 : 2);
}
