#include "artwork/sound.h"

namespace {

constexpr Voice Mallet = Voice::Mallet, Bell = Voice::Bell, String = Voice::String, Chip = Voice::Chip,
                Cloth = Voice::Cloth;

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
        {"button_press.wav", 0.35, {{0, Chip, 1500, 1}}},
        {"selection.wav", 0.32, {{0, Mallet, G5, 1}}},
        {"menu_select.wav", 0.30, {{0, Mallet, E5, 1}}},
        {"menu_back.wav", 0.32, {{0, Mallet, E5, 1}, {0.07, Mallet, C5, 0.9}}},
        {"menu_validate.wav", 0.35, {{0, Mallet, G5, 0.9}, {0.07, Mallet, C6, 1}}},

        {"bet_place_normal.wav", 0.50, {{0, Chip, CLAY, 1}, {0.021, Chip, CLAY_HIGH, 0.3}}},
        {"bet_place_group.wav",
         0.50,
         {{0, Chip, CLAY, 1, -0.5},
          {0.045, Chip, CLAY_HIGH, 0.85, -0.15},
          {0.095, Chip, CLAY_LOW, 0.9, 0.2},
          {0.135, Chip, CLAY_HIGH, 0.7, 0.5}}},
        {"bet_repeat.wav",
         0.45,
         {{0, Chip, CLAY, 0.9, -0.3},
          {0.06, Chip, CLAY, 0.9, 0.3},
          {0.06, Mallet, G5, 0.35},
          {0.13, Mallet, C6, 0.35}}},
        {"bet_clear_current.wav", 0.40, {{0, Chip, CLAY_LOW, 0.8}, {0.01, Cloth, 0, 0.35}}},
        {"bet_clear_all.wav",
         0.45,
         {{0, Cloth, 0, 0.8, -0.5},
          {0.04, Chip, CLAY, 0.6, -0.4},
          {0.09, Cloth, 0, 0.8, 0.4},
          {0.10, Chip, CLAY_LOW, 0.6, 0.1},
          {0.15, Chip, CLAY_HIGH, 0.4, 0.5}}},
        {"bet_store_to_memory.wav",
         0.35,
         {{0, Mallet, C5, 0.8}, {0.08, Mallet, E5, 0.8}, {0.16, Mallet, G5, 1}}},
        {"bet_restore_from_memory.wav",
         0.40,
         {{0, Mallet, G5, 0.8}, {0.08, Mallet, E5, 0.8}, {0.16, Mallet, C5, 1}, {0.17, Chip, CLAY, 0.6}}},
        {"bet_place_error.wav", 0.40, {{0, Mallet, A3, 1}, {0.11, Mallet, A3, 0.8}}},
        {"wrong.wav", 0.40, {{0, Mallet, D4, 1}, {0.13, Mallet, A3, 1}}},

        {"correct.wav",
         0.40,
         {{0, Mallet, A5, 1},
          {0.14, Mallet, A5, 0.9},
          {0.28, Mallet, E5, 0.8}}},  // a key was left in the station
        {"credit_transfer.wav",
         0.45,
         {{0, Chip, CLAY, 0.6, -0.4},
          {0.05, Chip, CLAY_HIGH, 0.6, 0},
          {0.10, Chip, CLAY, 0.6, 0.4},
          {0.10, Mallet, C5, 0.6},
          {0.18, Mallet, G5, 0.7},
          {0.26, Mallet, C6, 0.8}}},

        {"plain_win.wav",
         0.50,
         {{0, Bell, C5, 0.7, -0.3},
          {0.10, Bell, E5, 0.7, -0.1},
          {0.20, Bell, G5, 0.8, 0.1},
          {0.32, Bell, C6, 1, 0.3},
          {0, String, C4, 0.35}}},
        {"bonus_spin_win.wav",
         0.55,
         {{0, Bell, G5, 0.7, -0.4},
          {0.09, Bell, A5, 0.7, -0.2},
          {0.18, Bell, C6, 0.8, 0},
          {0.27, Bell, D6, 0.8, 0.2},
          {0.40, Bell, G6, 1, 0.4},
          {0, String, G4, 0.4},
          {0.40, String, C5, 0.4}}},
        {"jackpot_win.wav",
         0.65,
         {{0, String, C4, 0.7, -0.2},    {0, String, G4, 0.5, 0.2},    {0, Bell, C5, 0.8, -0.4},
          {0.14, Bell, E5, 0.8, -0.2},   {0.28, Bell, G5, 0.8, 0.2},   {0.42, Bell, C6, 0.9, 0.4},
          {0.84, String, A3, 0.7, -0.2}, {0.84, String, E4, 0.5, 0.2}, {0.84, Bell, A4, 0.8, -0.4},
          {0.98, Bell, C5, 0.8, -0.2},   {1.12, Bell, E5, 0.8, 0.2},   {1.26, Bell, A5, 0.9, 0.4},
          {1.68, String, C4, 0.8, -0.2}, {1.68, String, E4, 0.6, 0.2}, {1.68, String, G4, 0.6, 0},
          {1.68, Bell, G5, 0.8, -0.4},   {1.80, Bell, C6, 0.9, -0.2},  {1.92, Bell, E6, 0.9, 0.2},
          {2.04, Bell, G6, 1, 0.4},      {2.16, Bell, C7, 0.8, 0}}},
        {"intro.wav",
         0.45,
         {{0, String, C4, 0.7, -0.3},
          {0.25, String, G4, 0.6, 0.3},
          {0.5, String, E5, 0.5, 0},
          {0.75, Mallet, G5, 0.5, -0.2},
          {0.95, Mallet, D5, 0.4, 0.2},
          {1.15, Bell, C6, 0.6, 0}}},
    };
    return sounds;
}
