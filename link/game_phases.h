#pragma once

// The numbers that the master and its stations tell each other.

// What the master's game is doing. Its states are called by the phase that they show.
enum TGamePhase : int {
    GAME_PAUSED_STATE = 0,
    GAME_INIT_STATE = 10,
    STARTING_GAME_STATE = 20,
    PREPARING_BALL_STATE = 21,
    BETS_OPEN_STATE = 22,
    BETS_ARE_CLOSING_STATE = 23,
    BALL_OUT_STATE = 24,
    WAITING_WIN_NUMBER_STATE = 30,
    READING_WIN_NUMBER_STATE = 31,
    CLOSING_GAME_STATE = 40,
    LAST_REGULAR_GAME_STATE_ID = 50,
    ERROR_CAN_NOT_OPEN_GAME_DB_STATE = 51,
    ERROR_CAN_NOT_ACCESS_DB_STATE = 52,
    ERROR_UNKNOWN_DB_ERROR_STATE = 53,
    ERROR_CAN_NOT_FIND_BALL_STATE = 61,
    ERROR_WIN_NUMBER_KNOWN_WHILE_BO_STATE = 62,
    ERROR_CAN_NOT_READ_WIN_NUMBER_STATE = 66,
    ERROR_SAME_WIN_NUMBER_READ_TOO_MANY_TIMES = 67,
    ERROR_WIN_NUMBER_CHECK_FAILED = 68,
    CB_COMMUNICATION_ERROR_STATE = 71,
    ERROR_CB_CONFIG_CRC_ERROR = 73,
    ERROR_BALL_SPEED = 80,
    DOOR_OPEN_STATE = 81,
    ERROR_BALL_OUT_TIMEOUT = 82,
    ERROR_BALL_LAPS_COUNT = 83,
    ERROR_BALL_IN_EJECT_AFTER_BLOW = 84,
    ERROR_BALL_IN_CYLINDER_AFTER_RAISE = 85,
    ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE = 86,
    ERROR_TWO_BALLS_ON_WHEEL = 87,
    ERROR_BALL_LOST_ERROR = 88,
    ERROR_WHEEL_SPEED = 89,
    ERROR_ROULETTE_WAS_IN_ERROR_BEFORE_POWER_DOWN = 90,
    POWER_RESTART = 100,
    POWER_RESTART_PLAYBOARDS = 101,
    POWER_POWERSAVE1 = 102,
    POWER_POWERSAVE2 = 103,
    POWER_SHUTDOWN = 106,
    POWER_RESTART_PLAYBOARDS_HARD = 107,
    POWER_REGULAR_DBSERVICE = 110,
    POWER_MONEY_COLLECT = 120,
    POWER_MONEY_COLLECT_DOORS_NOT_CLOSED = 121,
};

constexpr bool IsRegularPhase(int phase) {
    return phase > GAME_PAUSED_STATE && phase <= LAST_REGULAR_GAME_STATE_ID;
}
constexpr bool AreBetsOpen(int phase) {
    return phase >= PREPARING_BALL_STATE && phase <= BALL_OUT_STATE;
}
constexpr bool IsErrorPhase(int phase) {
    return phase > LAST_REGULAR_GAME_STATE_ID && phase < POWER_RESTART;
}

// A station takes bets for that long after it last asked and heard that the ball is out and bets are open.
// The master lets no ball decide that fell within this time after the closing.
constexpr unsigned LAST_BETS_TRUSTED_MS = 1000;

enum TMotorSpeed {
    MOTOR_SPEED_0 = 0,
    MOTOR_SPEED_1 = 1,
    MOTOR_SPEED_2 = 2,
    MOTOR_SPEED_3 = 3,
    MOTOR_SPEED_4 = 4,
    MOTOR_SPEED_5 = 5,
    MOTOR_SPEED_6 = 6,
    MOTOR_SPEED_7 = 7,
    MOTOR_SPEED_RANDOM = 8,
    MOTOR_SPEED_NO_CHANGE = 9,
};

// What a station tells about its doors.
enum TStationEvent {
    BIG_DOOR_OPEN = 1,
    BIG_DOOR_CLOSE = 2,
    BIG_DOOR_STILL_OPEN = 3,
    SMALL_DOOR_OPEN = 4,
    SMALL_DOOR_CLOSE = 5,
    SMALL_DOOR_STILL_OPEN = 6,
    LOGIC_DOOR_OPEN = 7,
    LOGIC_DOOR_CLOSE = 8,
    LOGIC_DOOR_STILL_OPEN = 9,
    DEPOSIT_BOX_DOOR_OPEN = 10,
    DEPOSIT_BOX_DOOR_CLOSE = 11,
    DEPOSIT_DOOR_STILL_OPEN = 12,
};
