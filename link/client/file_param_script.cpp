#include "link/client/file_param_script.h"

#include <cctype>

namespace {

// One word for the shell, with a backslash before everything that could mean something to it.
std::string ShellWord(const std::string& text) {
    if (text.empty()) return "''";
    std::string word;
    for (const char c : text) {
        if (c == '\n') {
            word += "$'\\n'";
            continue;
        }
        const bool plain =
            std::isalnum(static_cast<unsigned char>(c)) || static_cast<unsigned char>(c) >= 0x80;
        if (!plain) word += '\\';
        word += c;
    }
    return word;
}

std::string Unescape(const std::string& text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\' && i + 1 < text.size()) ++i;
        plain += text[i];
    }
    return plain;
}

std::string EscapeFor(const std::string& special, const std::string& text) {
    std::string escaped;
    for (const char c : text) {
        if (special.find(c) != std::string::npos) escaped += '\\';
        escaped += c;
    }
    return escaped;
}

std::string PrintWords(const std::string& command) {
    return GuardedScript("set -f; set -- $(" + command + "); printf %s \"$*\"");
}

// A basic regular expression for lines that begin with the key.
std::string LineWith(const std::string& plainKey) {
    return "^" + EscapeFor("\\.*[]^$", plainKey);
}

std::string Delimiter(const std::string& plainKey, bool isString) {
    return isString || plainKey.empty() ? "\"" : plainKey.substr(plainKey.size() - 1);
}

// `command` writes the new content; the file keeps its owner and rights, and a new one is the master's alone.
std::string ReplaceFile(const std::string& file, const std::string& command) {
    return GuardedScript("f=$(readlink -f -- " + FileWord(file) +
                         ") && t=$(mktemp \"$f\"_TMP.XXXXXX) && "
                         "{ [ ! -e \"$f\" ] || cp -p -- \"$f\" \"$t\"; } && " +
                         command +
                         " > \"$t\" && sync \"$t\" && mv -f -- \"$t\" \"$f\" && sync \"${f%/*}/\" "
                         "|| { rm -f -- \"$t\"; exit 1; }");
}

// Every user of the machine can read a command line, and the new value may be a password.
std::string EditFile(const std::string& edit, const std::string& options = "") {
    return "printf '%s\\n' " + ShellWord(edit) + " | LC_ALL=C sed " + options + "-f - -- \"$f\"";
}

}  // namespace

std::string GuardedScript(const std::string& script) {
    return "[ \"$CABINET\" = 1 ] || [ -n \"$INSTALL_ROOT\" ] || exit 1\n" + script;
}

std::string FileWord(const std::string& file) {
    return (file.compare(0, 1, "/") == 0 ? "\"$INSTALL_ROOT\"" : "") + ShellWord(file);
}

std::string GetFileParamScript(const std::string& file, const std::string& key, bool isString,
                               const std::string& parseFields) {
    const std::string plainKey = Unescape(key);
    return PrintWords("grep -F -e " + ShellWord(plainKey) + " -- " + FileWord(file) + " | cut -d " +
                      ShellWord(Delimiter(plainKey, isString)) + " -f " + ShellWord(parseFields));
}

std::string SetFileParamScript(const std::string& file, const std::string& key, const std::string& value,
                               bool isString, const std::string& prepend, const std::string& append) {
    const std::string quote = isString ? "\"" : "";
    const std::string rest = quote + Unescape(prepend) + value + Unescape(append) + quote;
    const std::string edit =
        "s/^\\(" + EscapeFor("\\.*[]^$/", Unescape(key)) + "\\)..*$/\\1" + EscapeFor("\\&/\n", rest) + "/";
    return ReplaceFile(file, EditFile(edit));
}

std::string GetWholeFileScript(const std::string& file) {
    return PrintWords("cat -- " + FileWord(file));
}

std::string SetWholeFileScript(const std::string& file, const std::string& value) {
    return ReplaceFile(file, "printf '%s\\n' " + ShellWord(value));
}

std::string ReadFileValueScript(const std::string& file, const std::string& key, bool isString,
                                const std::string& parseFields) {
    const std::string plainKey = Unescape(key);
    return PrintWords("LC_ALL=C grep -e " + ShellWord(LineWith(plainKey)) + " -- " + FileWord(file) +
                      " | cut -d " + ShellWord(Delimiter(plainKey, isString)) + " -f " +
                      ShellWord(parseFields));
}

std::string StoreFileValueScript(const std::string& file, const std::string& key, const std::string& value,
                                 bool isString, const std::string& prepend) {
    const std::string plainKey = Unescape(key);
    const std::string quote = isString ? "\"" : "";
    const std::string line = plainKey + quote + Unescape(prepend) + value + quote;
    const std::string matching = ShellWord(LineWith(plainKey));
    const std::string edit =
        "s/" + EscapeFor("/", LineWith(plainKey)) + ".*$/" + EscapeFor("\\&/\n", line) + "/";
    // The last line of the file may lack its end.
    const std::string command = "{ if LC_ALL=C grep -q -e " + matching + " -- \"$f\"; then " +
                                EditFile(edit) +
                                "; else { [ ! -e \"$f\" ] || sed -e '$a\\' -- \"$f\"; } && printf "
                                "'%s\\n' " +
                                ShellWord(line) + "; fi; }";
    return ReplaceFile(file, command) + "; printf %s " + ShellWord(FILE_VALUE_STORED);
}

std::string StoreWholeFileScript(const std::string& file, const std::string& value) {
    return SetWholeFileScript(file, value) + "; printf %s " + ShellWord(FILE_VALUE_STORED);
}

std::string MovePortRuleScript(const std::string& file, int oldPort, int newPort) {
    const std::string rule = "^(-A INPUT -p tcp -m tcp --dport )" + std::to_string(oldPort) + "( |$)";
    const std::string edit = "s/" + rule + "/\\1" + std::to_string(newPort) + "\\2/";
    return GuardedScript("if LC_ALL=C grep -qE -e " + ShellWord(rule) + " -- " + FileWord(file) + "; then\n" +
                         ReplaceFile(file, EditFile(edit, "-E ")) + "\nfi; printf %s " +
                         ShellWord(FILE_VALUE_STORED));
}
