#pragma once

#include <string>
#include <vector>

namespace database {

struct Script {
    const char* Name;
    const char* Text;
};

// What the wheel's database has to look like, built into the program from the files beside this one.
struct Schema {
    // schema/*.sql. Tables, columns, constraints, indexes and sequences are added where they are missing;
    // everything written as "create or alter" is replaced at every change. A column that comes to a table
    // later may be null or has a default. What is no longer defined stays: a trigger would go on working
    // until an upgrade drops it.
    std::vector<Script> Definitions;
    // upgrade/*.sql moves rows that older versions stored otherwise, once in the life of a database, when it
    // has all definitions of today. A new database takes these scripts, too.
    std::vector<Script> Upgrades;
    // seed/*.sql adds the rows that are missing.
    std::vector<Script> Seeds;
    // The file "versions": the digest of every version, the newest last. Branches that meet keep the lines of
    // both, so a version that follows others has a higher number than each of them.
    std::vector<std::string> Versions;

    int Version() const { return static_cast<int>(Versions.size()); }
    std::string Digest() const;  // changes with every text
};

const Schema& BuiltInSchema();

}  // namespace database
