#pragma once

#include <string>

// Every script that names a file or a program of the installation is made with these two. It then ends at
// once on a master that is neither in a cabinet nor has an INSTALL_ROOT: that machine is somebody else's.
std::string GuardedScript(const std::string& script);
std::string FileWord(const std::string& file);  // one word for the shell, below the master's INSTALL_ROOT

// Shell scripts that read and change one value of a configuration file on the master. A file is replaced
// whole or not at all, whatever the value holds.
//
// Keys, and what stands before and after a value, come in the form that the shell once took them in: a
// backslash stands for the character behind it. File names and values are taken as they are.

// What the lines with the key hold, cut at double quotes (isString) or at the key's last character;
// `parseFields` counts from 1 and may be a list. Runs of blanks come as one.
std::string GetFileParamScript(const std::string& file, const std::string& key, bool isString,
                               const std::string& parseFields);

// Every line that begins with the key, and goes on behind it, gets the value in place of its rest. With
// isString the value stands in double quotes.
std::string SetFileParamScript(const std::string& file, const std::string& key, const std::string& value,
                               bool isString, const std::string& prepend = "",
                               const std::string& append = "");

// For files that hold nothing but one value.
std::string GetWholeFileScript(const std::string& file);
std::string SetWholeFileScript(const std::string& file, const std::string& value);

// For an editor of one value: only lines that begin with the key count, and one that is missing is added at
// the end. A script that has stored the value prints FILE_VALUE_STORED last.
constexpr char FILE_VALUE_STORED[] = "!Stored!";
std::string ReadFileValueScript(const std::string& file, const std::string& key, bool isString,
                                const std::string& parseFields);
std::string StoreFileValueScript(const std::string& file, const std::string& key, const std::string& value,
                                 bool isString, const std::string& prepend);
std::string StoreWholeFileScript(const std::string& file, const std::string& value);

// In a firewall's file only the rule for that port gets the new one. Without such a rule there is nothing to
// do, which counts as stored.
std::string MovePortRuleScript(const std::string& file, int oldPort, int newPort);
