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
    EXPECT_FALSE(connection.IsConnected());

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

// A machine without power answers nothing at all; neither does a port whose queue of callers is full.
TEST(DatabaseServer, AMachineWithoutPowerIsNotWaitedFor) {
    const auto open = [] { return socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0); };
    const int silent = open();
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(silent, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(silent, 0), 0);
    getsockname(silent, reinterpret_cast<sockaddr*>(&address), &size);
    int callers[4];
    for (int& caller : callers) connect(caller = open(), reinterpret_cast<sockaddr*>(&address), size);

    DatabaseConnection connection({"127.0.0.1/" + std::to_string(ntohs(address.sin_port)), "/x.fdb", "", ""});
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_THROW(connection.Connect(), DatabaseError);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5))
        << "the system tries for two minutes";
    for (const int caller : callers) close(caller);
    close(silent);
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
