#pragma once

#include <string>
#include <vector>

// What a key of the cabinet's button board (column << 16 | row) does: the ids of the panel buttons it stands
// for.
std::vector<std::string> BoardKeyEventIds(int key);
