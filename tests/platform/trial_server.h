#pragma once

#include <arpa/inet.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "platform/child_process.h"
#include "tests/platform/trial_database.h"

// A database server of this test's own, on 127.0.0.1, with a SYSDBA of its own. It may be killed and started
// again.
class TrialServer {
public:
    TrialServer() : folder(TrialFolder::Path() / "server"), port(FreePort()) {
        namespace fs = std::filesystem;
        fs::create_directories(folder / "lock");
        for (const auto& file : fs::directory_iterator("/etc/firebird/3.0"))
            if (file.path().extension() == ".conf") fs::copy(file.path(), folder);
        std::ofstream(folder / "firebird.conf", std::ios::app)
            << "\nSecurityDatabase = " << (folder / "security.fdb").string() << "\n";
        const auto result = platform::RunChild(
            {"env", "FIREBIRD=" + folder.string(), "isql-fb", "-q", "-user", "SYSDBA"}, 60000,
            "create database '" + (folder / "security.fdb").string() +
                "' user 'SYSDBA'; commit; create user SYSDBA password 'trial'; commit;\n");
        if (result.ExitCode != 0 || !result.Output.empty())
            throw std::runtime_error("No user for the server: " + result.Output);
        Start();
        // On a busy machine it may need longer for its first client than a client waits.
        for (int triesLeft = 5;; --triesLeft) {
            try {
                platform::CreateDatabase(Address());
                break;
            } catch (const platform::DatabaseError&) {
                if (triesLeft == 0) throw;
            }
        }
    }
    ~TrialServer() {
        Kill();
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }
    TrialServer(const TrialServer&) = delete;
    TrialServer& operator=(const TrialServer&) = delete;

    platform::DatabaseAddress Address() const {
        return {"127.0.0.1/" + std::to_string(port), (folder / "trial.fdb").string(), "SYSDBA", "trial"};
    }

    // For a program that a test starts, another one at each call. Below the ports that the system gives to
    // outgoing connections: one of those could take it before the program does.
    static int FreePort() {
        constexpr int FIRST = 10000, COUNT = 20000;
        static int next = getpid() * 100;
        for (int tries = 0; tries < COUNT; ++tries) {
            const int port = FIRST + static_cast<int>(static_cast<unsigned>(next++) % COUNT);
            const int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            const sockaddr_in address = LocalHost(port);
            const bool isFree = bind(probe, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
            close(probe);
            if (isFree && Reserve(port)) return port;
        }
        throw std::runtime_error("No free port");
    }

    void Start() {
        const std::string home = "FIREBIRD=" + folder.string(),
                          lock = "FIREBIRD_LOCK=" + (folder / "lock").string();
        const std::string number = std::to_string(port);
        // It ends with the thread that starts it, also when the test is killed.
        const char* arguments[] = {"setpriv",    "--pdeathsig",        "KILL", "env",          home.c_str(),
                                   lock.c_str(), "/usr/sbin/firebird", "-p",   number.c_str(), nullptr};
        if (posix_spawnp(&process, "setpriv", nullptr, nullptr, const_cast<char**>(arguments), environ) != 0)
            throw std::runtime_error("The server can't be started");
        for (int i = 0; i < 6000 && !Answers(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }

    void Signal(int signal) {
        if (process > 0) kill(process, signal);
    }

    // As a loss of power would: without a word to its clients.
    void Kill() {
        if (process > 0) {
            kill(process, SIGKILL);
            waitpid(process, nullptr, 0);
        }
        process = -1;
    }

private:
    // A port stands empty until its program has started, and while that is killed. The tests beside this one
    // keep off it as long as a socket of its name exists, which is until this program ends.
    static bool Reserve(int port) {
        const int mark = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        sockaddr_un name{AF_UNIX, {}};
        std::snprintf(name.sun_path + 1, sizeof name.sun_path - 1, "trial-port-%d", port);
        if (bind(mark, reinterpret_cast<const sockaddr*>(&name), sizeof name) == 0) return true;
        close(mark);
        return false;
    }
    static sockaddr_in LocalHost(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<uint16_t>(port));
        return address;
    }
    bool Answers() const {
        const int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const sockaddr_in address = LocalHost(port);
        const bool answers = connect(probe, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
        close(probe);
        return answers;
    }

    std::filesystem::path folder;
    int port;
    pid_t process = -1;
};
