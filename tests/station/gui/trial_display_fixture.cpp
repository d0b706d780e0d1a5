#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <stdexcept>
#include <string>

#include "tests/station/gui/trial_display.h"

namespace {

class TTrialDisplay {
public:
    TTrialDisplay() {
        int numberPipe[2];
        if (pipe(numberPipe) != 0) throw std::runtime_error("no pipe");
        server = fork();
        if (server == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);  // also when a test crashes
            close(numberPipe[0]);
            const std::string descriptor = std::to_string(numberPipe[1]);
            if (!freopen("/dev/null", "w", stderr)) _exit(1);
            execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", "1280x1024x24",
                   "-nolisten", "tcp", "-noreset", static_cast<char*>(nullptr));
            _exit(1);
        }
        close(numberPipe[1]);
        std::string number;
        for (char c; read(numberPipe[0], &c, 1) == 1 && c != '\n';) number += c;
        close(numberPipe[0]);
        if (number.empty()) throw std::runtime_error("Xvfb didn't start");
        setenv("DISPLAY", (":" + number).c_str(), 1);
        setenv("SDL_VIDEODRIVER", "x11", 1);
        setenv("SDL_VIDEO_WINDOW_POS", "0,0", 1);
    }

    ~TTrialDisplay() {
        kill(server, SIGTERM);
        waitpid(server, nullptr, 0);
    }

private:
    pid_t server;
};

}  // namespace

void UseTrialDisplay() {
    static TTrialDisplay display;
}
