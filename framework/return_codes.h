#pragma once

constexpr int RET_OK = 0;
constexpr int RET_HANDLED_OK = 1;
constexpr int RET_EXCLUSIVE_OK = 1;
constexpr int RET_PARAM_ERROR = -1;
constexpr int RET_TRANSACTION_ERROR = -2;
constexpr int RET_CONNECTION_ERROR = -3;
constexpr int RET_GENERAL_ERROR = -4;
constexpr int RET_NO_ACCOUNT = -5;
constexpr int RET_NOT_ENOUGH_CREDITS = -6;
