#include <gtest/gtest.h>
#include <netinet/tcp.h>

#include "platform/database_statement.h"
#include "tests/platform/trial_server.h"

using namespace platform;

namespace {

// Seconds after which the system asks whether the other machine is still there, for every connection of ours.
std::vector<int> SecondsToKeepalive() {
    std::vector<int> seconds;
    for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd")) {
        const int socket = atoi(file.path().filename().c_str());
        sockaddr_storage peer{};
        socklen_t size = sizeof peer, length = sizeof(int);
        int idle = 0;
        if (getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0 &&
            peer.ss_family != AF_UNIX && getsockopt(socket, IPPROTO_TCP, TCP_KEEPIDLE, &idle, &length) == 0)
            seconds.push_back(idle);
    }
    return seconds;
}

}  // namespace

TEST(DatabaseServer, ALostServerBreaksTheGroupAndTheNextOneFindsItAgain) {
    TrialServer server;
    DatabaseConnection connection(server.Address());
    RunScript(connection, "create table T (ID integer);");
    EXPECT_EQ(SecondsToKeepalive(), std::vector<int>{3});

    DatabaseTransaction transaction(connection);
    DatabaseStatement insert(transaction, "insert into T values (?)");
    insert.Execute(1);
    transaction.Commit();
    insert.Execute(2);
    server.Kill();
    try {
        insert.Execute(3);
        ADD_FAILURE() << "inserted without a server";
    } catch (const DatabaseError& error) {
        EXPECT_TRUE(error.IsConnectionLost()) << error.what();
    }
    EXPECT_THROW(transaction.Commit(), DatabaseError);
    transaction.Rollback();
    EXPECT_THROW(transaction.Start(), DatabaseError) << "still no server";
    EXPECT_FALSE(connection.IsAlive());

    server.Start();
    insert.Execute(4);
    transaction.Commit();
    server.Kill();  // between two transactions: nobody notices
    server.Start();
    DatabaseStatement select(transaction, "select list(ID) from (select ID from T order by ID)");
    select.Execute();
    ASSERT_TRUE(select.Fetch());
    EXPECT_EQ(select.Text(0), "1,4");
}

TEST(DatabaseServer, AWrongPasswordIsRefused) {
    TrialServer server;
    DatabaseAddress wrong = server.Address();
    wrong.Password = "guess";
    try {
        DatabaseConnection(wrong).Connect();
        ADD_FAILURE() << "let in";
    } catch (const DatabaseError& error) {
        EXPECT_EQ(error.SqlCode, -902);
        EXPECT_FALSE(error.IsConnectionLost());
    }
}
