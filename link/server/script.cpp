#include "link/server/script.h"

#include <fcntl.h>
#include <stdlib.h>
#include <unistd.h>

#include "platform/child_process.h"

namespace {

constexpr size_t MAX_OUTPUT = 1024;

// The script comes as standard input, from where the second bash opens it anew, so that what the script runs
// can't read on in it.
const char* const RUN_INPUT = "exec 9<&0 </dev/null 2>/dev/null; exec bash /dev/fd/9";
// Into a file and not a pipe: what a script leaves running may go on writing.
const char* const RUN_INPUT_INTO_FILE = "exec 9<&0 </dev/null >\"$0\" 2>/dev/null; exec bash /dev/fd/9";

}  // namespace

TScriptResult RunScript(const std::string& script, int milliseconds) {
    TScriptResult result;
    char path[] = "/tmp/script-output-XXXXXX";
    const int file = mkostemp(path, O_CLOEXEC);
    if (file < 0) return result;
    const platform::ChildResult child =
        platform::RunChild({"bash", "-c", RUN_INPUT_INTO_FILE, path}, milliseconds, script);
    unlink(path);
    char output[MAX_OUTPUT];
    const ssize_t count = pread(file, output, sizeof output, 0);
    close(file);

    result.Started = child.ExitCode >= 0 || child.TimedOut;
    result.Status = child.ExitCode;
    if (count > 0) result.Output.assign(output, static_cast<size_t>(count));
    return result;
}

bool StartScript(const std::string& script) {
    return platform::StartDetached({"bash", "-c", RUN_INPUT}, script);
}
