#pragma once

#include <gtest/gtest.h>

#include "platform/database_statement.h"
#include "tests/database/trial_wheel.h"

// All rows of the answer: columns joined with "|", rows with " / "; null is "-".
inline std::string Ask(platform::DatabaseTransaction& transaction, const std::string& sql) {
    platform::DatabaseStatement statement(transaction, sql);
    statement.Execute();
    std::string answer;
    if (statement.Columns().empty()) return answer;
    for (int row = 0; statement.Fetch(); ++row) {
        if (row > 0) answer += " / ";
        for (int column = 0; column < static_cast<int>(statement.Columns().size()); ++column)
            answer += (column > 0 ? "|" : "") + (statement.IsNull(column) ? "-" : statement.Text(column));
    }
    return answer;
}

// Tests on a wheel's database as it is before the first start.
class WheelTest : public testing::Test {
protected:
    // In a transaction of its own.
    std::string Ask(const std::string& sql) {
        platform::DatabaseTransaction transaction(connection);
        const std::string answer = ::Ask(transaction, sql);
        transaction.Commit();
        return answer;
    }

    TrialWheel wheel;
    platform::DatabaseConnection connection{wheel.Address()};
};
