#include "artwork/sound.h"

namespace {

constexpr Voice MALLET = Voice::Mallet, BELL = Voice::Bell, STRING = Voice::String, CHIP = Voice::Chip,
                CLOTH = Voice::Cloth;

constexpr double A3 = 220.00, C4 = 261.63, D4 = 293.66, E4 = 329.63, G4 = 392.00, A4 = 440.00, C5 = 523.25,
                 D5 = 587.33, E5 = 659.26, G5 = 783.99, A5 = 880.00, C6 = 1046.50, D6 = 1174.66, E6 = 1318.51,
                 G6 = 1567.98, C7 = 2093.00;
constexpr double CLAY = 2300;  // a chip on the cloth
constexpr double CLAY_HIGH = 2700;
constexpr double CLAY_LOW = 1900;

}  // namespace

// A player hears these thousands of times a day: short, quiet, all in one key, and nothing that scolds.
const std::vector<Sound>& AllSounds() {
    static const std::vector<Sound> sounds = {
        {"button_press.wav", 0.90, {{0, CHIP, 1500, 1}}},
        {"selection.wav", 0.32, {{0, MALLET, G5, 1}}},
        {"menu_select.wav", 0.30, {{0, MALLET, E5, 1}}},
        {"menu_back.wav", 0.32, {{0, MALLET, E5, 1}, {0.07, MALLET, C5, 0.9}}},
        {"menu_validate.wav", 0.35, {{0, MALLET, G5, 0.9}, {0.07, MALLET, C6, 1}}},

        {"bet_place_normal.wav", 0.50, {{0, CHIP, CLAY, 1}, {0.021, CHIP, CLAY_HIGH, 0.3}}},
        {"bet_place_group.wav",
         0.50,
         {{0, CHIP, CLAY, 1, -0.5},
          {0.045, CHIP, CLAY_HIGH, 0.85, -0.15},
          {0.095, CHIP, CLAY_LOW, 0.9, 0.2},
          {0.135, CHIP, CLAY_HIGH, 0.7, 0.5}}},
        {"bet_repeat.wav",
         0.45,
         {{0, CHIP, CLAY, 0.9, -0.3},
          {0.06, CHIP, CLAY, 0.9, 0.3},
          {0.06, MALLET, G5, 0.35},
          {0.13, MALLET, C6, 0.35}}},
        {"bet_clear_current.wav", 0.40, {{0, CHIP, CLAY_LOW, 0.8}, {0.01, CLOTH, 0, 0.35}}},
        {"bet_clear_all.wav",
         0.45,
         {{0, CLOTH, 0, 0.8, -0.5},
          {0.04, CHIP, CLAY, 0.6, -0.4},
          {0.09, CLOTH, 0, 0.8, 0.4},
          {0.10, CHIP, CLAY_LOW, 0.6, 0.1},
          {0.15, CHIP, CLAY_HIGH, 0.4, 0.5}}},
        {"bet_store_to_memory.wav",
         0.35,
         {{0, MALLET, C5, 0.8}, {0.08, MALLET, E5, 0.8}, {0.16, MALLET, G5, 1}}},
        {"bet_restore_from_memory.wav",
         0.40,
         {{0, MALLET, G5, 0.8}, {0.08, MALLET, E5, 0.8}, {0.16, MALLET, C5, 1}, {0.17, CHIP, CLAY, 0.6}}},
        {"bet_place_error.wav", 0.40, {{0, MALLET, A3, 1}, {0.11, MALLET, A3, 0.8}}},
        {"wrong.wav", 0.40, {{0, MALLET, D4, 1}, {0.13, MALLET, A3, 1}}},

        {"correct.wav",
         0.70,
         {{0, MALLET, A5, 1},
          {0.14, MALLET, A5, 0.9},
          {0.28, MALLET, E5, 0.8}}},  // a key was left in the station, or a door is open
        {"credit_transfer.wav",
         0.45,
         {{0, CHIP, CLAY, 0.6, -0.4},
          {0.05, CHIP, CLAY_HIGH, 0.6, 0},
          {0.10, CHIP, CLAY, 0.6, 0.4},
          {0.10, MALLET, C5, 0.6},
          {0.18, MALLET, G5, 0.7},
          {0.26, MALLET, C6, 0.8}}},

        {"plain_win.wav",
         0.50,
         {{0, BELL, C5, 0.7, -0.3},
          {0.10, BELL, E5, 0.7, -0.1},
          {0.20, BELL, G5, 0.8, 0.1},
          {0.32, BELL, C6, 1, 0.3},
          {0, STRING, C4, 0.35}}},
        {"bonus_spin_win.wav",
         0.55,
         {{0, BELL, G5, 0.7, -0.4},
          {0.09, BELL, A5, 0.7, -0.2},
          {0.18, BELL, C6, 0.8, 0},
          {0.27, BELL, D6, 0.8, 0.2},
          {0.40, BELL, G6, 1, 0.4},
          {0, STRING, G4, 0.4},
          {0.40, STRING, C5, 0.4}}},
        {"jackpot_win.wav",
         0.65,
         {{0, STRING, C4, 0.7, -0.2},    {0, STRING, G4, 0.5, 0.2},    {0, BELL, C5, 0.8, -0.4},
          {0.14, BELL, E5, 0.8, -0.2},   {0.28, BELL, G5, 0.8, 0.2},   {0.42, BELL, C6, 0.9, 0.4},
          {0.84, STRING, A3, 0.7, -0.2}, {0.84, STRING, E4, 0.5, 0.2}, {0.84, BELL, A4, 0.8, -0.4},
          {0.98, BELL, C5, 0.8, -0.2},   {1.12, BELL, E5, 0.8, 0.2},   {1.26, BELL, A5, 0.9, 0.4},
          {1.68, STRING, C4, 0.8, -0.2}, {1.68, STRING, E4, 0.6, 0.2}, {1.68, STRING, G4, 0.6, 0},
          {1.68, BELL, G5, 0.8, -0.4},   {1.80, BELL, C6, 0.9, -0.2},  {1.92, BELL, E6, 0.9, 0.2},
          {2.04, BELL, G6, 1, 0.4},      {2.16, BELL, C7, 0.8, 0}}},
        {"intro.wav",
         0.45,
         {{0, STRING, C4, 0.7, -0.3},
          {0.25, STRING, G4, 0.6, 0.3},
          {0.5, STRING, E5, 0.5, 0},
          {0.75, MALLET, G5, 0.5, -0.2},
          {0.95, MALLET, D5, 0.4, 0.2},
          {1.15, BELL, C6, 0.6, 0}}},
    };
    return sounds;
}
