#include "link/client/file_param_script.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "link/server/script.h"

namespace {

using testing::HasSubstr;
using testing::Not;

constexpr int SCRIPT_MS = 10000;

// Tests run side by side, each in a process of its own.
const std::string CONFIG_FILE = "/" + std::to_string(getpid()) + " file of the master.conf";
const std::string PATH = testing::TempDir() + CONFIG_FILE;
const struct TRemoveAtEnd {
    ~TRemoveAtEnd() { unlink(PATH.c_str()); }
} REMOVE_AT_END;

void Write(const std::string& text) {
    std::ofstream(PATH) << text;
}

std::string Read() {
    std::ostringstream text;
    text << std::ifstream(PATH).rdbuf();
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
         {GetFileParamScript(PATH, "KEY=", false, "2"), SetFileParamScript(PATH, "KEY=", "2", false),
          ReadFileValueScript(PATH, "KEY=", false, "2"), StoreFileValueScript(PATH, "KEY=", "2", false, ""),
          GetWholeFileScript(PATH), StoreWholeFileScript(PATH, "2"), GuardedScript("rm " + FileWord(PATH))}) {
        const TScriptResult result = RunScript(script, SCRIPT_MS);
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
            SetFileParamScript(CONFIG_FILE, edit.key, edit.value, edit.isString, edit.prepend, edit.append);
        EXPECT_EQ(RunScript(script, SCRIPT_MS).Status, 0) << script;
        EXPECT_EQ(Read(), edit.after) << script;
    }
}

TEST_F(FileParam, AFailedEditLeavesTheFileAsItWas) {
    const std::string before = "KEY=1\n" + std::string(100000, 'x') + "\n";
    Write(before);
    chmod(PATH.c_str(), 0640);
    const std::string script = SetFileParamScript(CONFIG_FILE, "KEY=", "2", false);
    const std::string left =
        "; ls " + testing::TempDir() + " | grep -c '^" + std::to_string(getpid()) + " .*_TMP'";
    EXPECT_EQ(RunScript("ulimit -f 10; (" + script + ")" + left, SCRIPT_MS).Output,
              "0\n");  // as on a full disk
    EXPECT_EQ(Read(), before);
    EXPECT_EQ(RunScript("(" + script + ")" + left, SCRIPT_MS).Output, "0\n");
    EXPECT_EQ(Read().substr(0, 6), "KEY=2\n");
    struct stat now {};
    stat(PATH.c_str(), &now);
    EXPECT_EQ(now.st_mode & 0777, 0640u);
}

TEST_F(FileParam, NoOtherUserOfTheMasterReadsAPasswordThatIsStored) {
    const std::string tellCalls = "sed() { echo \"$*\" >&3; command sed \"$@\"; }; exec 3>&1\n";
    unlink(PATH.c_str());
    for (const std::string& script : {StoreFileValueScript(CONFIG_FILE, "PASS=", "secret", true, ""),
                                      StoreFileValueScript(CONFIG_FILE, "PASS=", "secret", true, ""),
                                      SetFileParamScript(CONFIG_FILE, "PASS=", "secret", true)})
        EXPECT_THAT(RunScript(tellCalls + script, SCRIPT_MS).Output, Not(HasSubstr("secret"))) << script;
    EXPECT_EQ(Read(), "PASS=\"secret\"\n");
    struct stat now {};
    stat(PATH.c_str(), &now);
    EXPECT_EQ(now.st_mode & 0777, 0600u);
}

TEST_F(FileParam, ReadsWhatItWrote) {
    Write("#\ninit = AT+X=1=*  y\nNAME=\"old\"\n");
    EXPECT_EQ(RunScript(GetFileParamScript(CONFIG_FILE, "init =", false, "2,3,4"), SCRIPT_MS).Output,
              "AT+X=1=* y");
    RunScript(SetFileParamScript(CONFIG_FILE, "NAME=", "a name", true), SCRIPT_MS);
    EXPECT_EQ(RunScript(GetFileParamScript(CONFIG_FILE, "NAME=", true, "2"), SCRIPT_MS).Output, "a name");
    RunScript(SetWholeFileScript(CONFIG_FILE, "it's $5"), SCRIPT_MS);
    EXPECT_EQ(Read(), "it's $5\n");
    EXPECT_EQ(RunScript(GetWholeFileScript(CONFIG_FILE), SCRIPT_MS).Output, "it's $5");
}
