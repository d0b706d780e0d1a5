#pragma once

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <string>
#include <thread>
#include <vector>

// One of the real programs. What it prints goes to a file that can be read while it runs.
class Program {
public:
    using Environment = std::map<std::string, std::string>;

    Program(std::string file, std::filesystem::path output)
        : file(std::move(file)), output(std::move(output)) {}
    ~Program() {
        Kill();
        if (wasStarted) TellFault();
    }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    void Start(const Environment& environment) {
        std::vector<std::string> texts;
        for (char** variable = environ; *variable; ++variable) texts.push_back(*variable);
        for (const auto& [name, value] : environment) texts.push_back(name + "=" + value);
        std::vector<char*> pointers;
        // The last one of a name would lose against an inherited one, so ours come first.
        for (auto text = texts.rbegin(); text != texts.rend(); ++text) pointers.push_back(text->data());
        pointers.push_back(nullptr);

        char* arguments[] = {file.data(), nullptr};
        process = fork();
        if (process == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // should the test itself be ended
            const int text = open(output.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0644);
            dup2(text, STDOUT_FILENO);
            dup2(text, STDERR_FILENO);
            execve(file.c_str(), arguments, pointers.data());
            _exit(127);
        }
        if (process < 0) throw std::runtime_error("Can't start " + file);
        wasStarted = true;
    }

    void Signal(int signal) {
        if (process > 0) kill(process, signal);
    }
    void Kill() {
        Signal(SIGKILL);
        Wait(std::chrono::seconds(10));
    }
    // How it ended, as waitpid tells it; nothing while it runs on.
    std::optional<int> Wait(std::chrono::milliseconds atMost) {
        const auto end = std::chrono::steady_clock::now() + atMost;
        while (process > 0) {
            if (waitpid(process, &ending, WNOHANG) == process) {
                process = -1;
                return ending;
            }
            if (std::chrono::steady_clock::now() >= end) return std::nullopt;
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        return ending;
    }
    pid_t Id() const { return process; }
    // The signal that ended it.
    int CutOffBy() const { return WIFSIGNALED(ending) ? WTERMSIG(ending) : 0; }
    bool IsRunning() { return process > 0 && !Wait(std::chrono::milliseconds(0)); }

    std::string Output() const {
        std::ifstream file(output);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    int Count(const std::string& text) const {
        const std::string all = Output();
        int count = 0;
        for (size_t at = all.find(text); at != std::string::npos; at = all.find(text, at + 1)) ++count;
        return count;
    }

    // How many of the programs that are gone had crashed or had a sanitizer's report, in any of their runs.
    inline static std::atomic<int> Faulty{0};

private:
    void TellFault() const {
        const std::string all = Output();
        size_t first = std::string::npos;
        for (const char* sign : {"Sanitizer:", "runtime error:", "CRITICAL: Signal 4 ", "CRITICAL: Signal 6 ",
                                 "CRITICAL: Signal 7 ", "CRITICAL: Signal 8 ", "CRITICAL: Signal 11 "})
            first = std::min(first, all.find(sign));
        if (first == std::string::npos) return;
        ++Faulty;
        std::printf("--- %s\n%s\n", file.c_str(), all.substr(all.rfind('\n', first) + 1, 10000).c_str());
    }

    std::string file;
    std::filesystem::path output;
    pid_t process = -1;
    int ending = 0;
    bool wasStarted = false;
};
