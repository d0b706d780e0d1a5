#pragma once

// Stations of one wheel get their power at the same moment, and neither their questions at the start nor what
// they store in every round shall fall together.

// Before the first call of random(): with the time as a seed they would all wait alike.
void SeedRandom();

// In a cabinet: waits the fixed time and up to the random one.
void SpreadStations(int fixedSeconds, int randomSeconds);
