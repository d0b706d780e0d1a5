#pragma once

// Marks an assertion that says no more than that a game went by without its player:
//
//     ASSERT_GE(games.size(), 3U) << GAME_LOST;
//
// If the machine stalled and nothing else failed, the test is tried again. Never for an amount of credits.
inline constexpr char GAME_LOST[] = "A game went by unplayed.";
