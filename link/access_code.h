#pragma once

#include <string>

// The code without which the master runs no script and sets no clock. Stations and master must have the same
// one, from the environment: eSRV_RPC_ACCESS_CODE or RPC_ACCESS_CODE. It is never logged.
std::string AccessCode();
