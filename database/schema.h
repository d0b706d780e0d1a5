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
    // schema/*.sql. Tables, indexes and sequences are created where they are missing; everything written as
    // "create or alter" is replaced at every change. So only a change to the columns of a table that stands
    // in installed databases needs an upgrade step.
    std::vector<Script> Definitions;
    // upgrade/N_what.sql brings a database of version N-1 to version N, before the definitions are applied.
    std::vector<Script> Upgrades;
    // seed/*.sql adds the rows that are missing.
    std::vector<Script> Seeds;

    int Version() const;         // of the last upgrade step; the first schema is version 1
    std::string Digest() const;  // changes with every text
};

const Schema& BuiltInSchema();

// The number that the name of an upgrade step begins with.
int UpgradeNumber(const Script& upgrade);

}  // namespace database
