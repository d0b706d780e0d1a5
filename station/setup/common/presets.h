#pragma once

#include <string>
#include <vector>

class TStyleComfirmButton2;

// Presets are scripts of the installation that set parameters on the master. They count from 1, and a
// parameter of the wheel, the marker, remembers the last one.

long ReadPresetMarker(const std::string& name, const std::string& usual);
void StorePresetMarker(const std::string& name, long preset);

// False when no button has that number.
bool HighlightPreset(const std::vector<TStyleComfirmButton2*>& buttons, long preset);
