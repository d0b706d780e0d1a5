#pragma once

#include "tests/system/evening/evidence.h"

// The judge touches nothing: he is shown evidence, and answers with a line for each thing that is wrong.
namespace evening {

using Findings = std::vector<std::string>;

// While money is on its way. The facts must be younger than the books.
Findings JudgeInPlay(const Books& books, const Facts& facts);

// When nobody has touched anything for a while: now everything has to agree.
Findings JudgeAtRest(const Books& books, const Facts& facts);

// The sizes of one run of a program, one for each game.
Findings JudgeGrowth(const std::string& program, const std::vector<Size>& sizes, bool withMemory);

}  // namespace evening
