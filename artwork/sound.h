#pragma once

#include <string>
#include <vector>

constexpr int SAMPLE_RATE = 22050;

// What is struck. Everything sounds like a thing of the salon: wood, clay chips, a small bell, a soft string.
enum class Voice {
    Mallet,
    Bell,
    String,
    Chip,   // clay on clay; the pitch only shades it
    Cloth,  // a hand that sweeps over it
};

struct Note {
    double start;  // seconds
    Voice voice;
    double pitch;     // hertz
    double volume;    // 0 to 1
    double side = 0;  // -1 left, 1 right
};

struct Sound {
    const char* file;
    double volume;  // of its loudest moment, 0 to 1
    std::vector<Note> notes;
};

// Left and right in turn, from the first sample until it has died away.
std::vector<float> Render(const std::vector<Note>& notes);

// 16 bit stereo; throws std::runtime_error when it can't be written.
void WriteWav(const Sound& sound, const std::string& directory);

const std::vector<Sound>& AllSounds();
