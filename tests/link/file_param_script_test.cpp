#include "link/file_param_script.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "link/script.h"

namespace {

constexpr int kScriptMs = 10000;

// Tests run side by side, each in a process of its own.
const std::string kFile = "/" + std::to_string(getpid()) + " file of the master.conf";
const std::string kPath = testing::TempDir() + kFile;
const struct TRemoveAtEnd {
    ~TRemoveAtEnd() { unlink(kPath.c_str()); }
} kRemoveAtEnd;

void Write(const std::string& text) {
    std::ofstream(kPath) << text;
}

std::string Read() {
    std::ostringstream text;
    text << std::ifstream(kPath).rdbuf();
    return text.str();
}

class FileParam : public testing::Test {
protected:
    FileParam() { setenv("INSTALL_ROOT", testing::TempDir().c_str(), 1); }
    ~FileParam() override { unsetenv("INSTALL_ROOT"); }
};

}  // namespace

TEST_F(FileParam, NothingRunsOnAMasterThatIsNoCabinetAndHasNoInstallRoot) {
    unsetenv("INSTALL_ROOT");
    Write("KEY=1\n");
    // They name the test's own file by its whole path, so a guard that fails does no harm.
    for (const std::string& script :
         {GetFileParamScript(kPath, "KEY=", false, "2"), SetFileParamScript(kPath, "KEY=", "2", false),
          ReadFileValueScript(kPath, "KEY=", false, "2"), StoreFileValueScript(kPath, "KEY=", "2", false, ""),
          GetWholeFileScript(kPath), StoreWholeFileScript(kPath, "2"),
          GuardedScript("rm " + FileWord(kPath))}) {
        const TScriptResult result = RunScript(script, kScriptMs);
        EXPECT_EQ(result.Status, 1) << script;
        EXPECT_EQ(result.Output, "") << script;
        EXPECT_EQ(Read(), "KEY=1\n") << script;
    }
}

TEST_F(FileParam, AValueReplacesTheRestOfItsLineWhateverItHolds) {
    const struct {
        const char *key, *value;
        bool isString;
        const char *prepend, *append;
        const char *before, *after;
    } cases[] = {
        {"IPADDR=", "10.0.0.7", false, "", "", "A=1\nIPADDR=1.2.3.4\nNETMASK=\n",
         "A=1\nIPADDR=10.0.0.7\nNETMASK=\n"},
        {"IPADDR=", "10.0.0.7", false, "", "", "IPADDR=\nXIPADDR=1", "IPADDR=\nXIPADDR=1"},
        {"PASS=", R"(a/b\1&;|<>$(id)`id`'"*? %s)", true, "", "", "PASS=x\n",
         "PASS=\"a/b\\1&;|<>$(id)`id`'\"*? %s\"\n"},
        {R"(-A\ INPUT\ -p\ tcp\ --dport)", "2222", false, R"(\ )", R"(\ -j\ ACCEPT)",
         "-A INPUT -p tcp --dport 1 -j DROP\n", "-A INPUT -p tcp --dport 2222 -j ACCEPT\n"},
        {R"(device = \/dev\/)", "ttyS1", false, "", "", "device = /dev/ttyS0\n", "device = /dev/ttyS1\n"},
        {"OK\\\t\\\tAT+CGDCONT=1,\\\"IP\\\",", "internet", true, "", "",
         "OK\t\tAT+CGDCONT=1,\"IP\",\"old\"\n", "OK\t\tAT+CGDCONT=1,\"IP\",\"internet\"\n"},
        {"a.c=", "2", false, "", "", "abc=1\na.c=1\n", "abc=1\na.c=2\n"},
    };
    for (const auto& edit : cases) {
        Write(edit.before);
        const std::string script =
            SetFileParamScript(kFile, edit.key, edit.value, edit.isString, edit.prepend, edit.append);
        EXPECT_EQ(RunScript(script, kScriptMs).Status, 0) << script;
        EXPECT_EQ(Read(), edit.after) << script;
    }
}

TEST_F(FileParam, AFailedEditLeavesTheFileAsItWas) {
    const std::string before = "KEY=1\n" + std::string(100000, 'x') + "\n";
    Write(before);
    chmod(kPath.c_str(), 0640);
    const std::string script = SetFileParamScript(kFile, "KEY=", "2", false);
    const std::string left =
        "; ls " + testing::TempDir() + " | grep -c '^" + std::to_string(getpid()) + " .*_TMP'";
    EXPECT_EQ(RunScript("ulimit -f 10; (" + script + ")" + left, kScriptMs).Output,
              "0\n");  // as on a full disk
    EXPECT_EQ(Read(), before);
    EXPECT_EQ(RunScript("(" + script + ")" + left, kScriptMs).Output, "0\n");
    EXPECT_EQ(Read().substr(0, 6), "KEY=2\n");
    struct stat now {};
    stat(kPath.c_str(), &now);
    EXPECT_EQ(now.st_mode & 0777, 0640u);
}

TEST_F(FileParam, ReadsWhatItWrote) {
    Write("#\ninit = AT+X=1=*  y\nNAME=\"old\"\n");
    EXPECT_EQ(RunScript(GetFileParamScript(kFile, "init =", false, "2,3,4"), kScriptMs).Output, "AT+X=1=* y");
    RunScript(SetFileParamScript(kFile, "NAME=", "a name", true), kScriptMs);
    EXPECT_EQ(RunScript(GetFileParamScript(kFile, "NAME=", true, "2"), kScriptMs).Output, "a name");
    RunScript(SetWholeFileScript(kFile, "it's $5"), kScriptMs);
    EXPECT_EQ(Read(), "it's $5\n");
    EXPECT_EQ(RunScript(GetWholeFileScript(kFile), kScriptMs).Output, "it's $5");
}
