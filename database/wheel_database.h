#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "database/schema.h"
#include "platform/database_connection.h"

namespace database {

// One line that says what is wrong and what to do.
class SetupError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

enum class Outcome { Created, Updated, UpToDate };

// Creates the wheel's database where there is none, else brings it up to date without touching a row that is
// there. A failure leaves no half-made database: a new one appears only when it is complete, and an update
// that was cut off is finished by the next call. Throws SetupError.
Outcome CreateOrUpdate(const platform::DatabaseAddress& address, const Schema& schema = BuiltInSchema());

// A line for every credit account that doesn't agree with its transfers; none when all do. Throws SetupError.
std::vector<std::string> CheckCredits(const platform::DatabaseAddress& address);

}  // namespace database
