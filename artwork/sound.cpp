#include "artwork/sound.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <random>
#include <stdexcept>

namespace {

// One tone of a struck body: times the pitch, how loud, and how long until it has faded to a third.
struct Partial {
    double ratio;
    double volume;
    double fade;
};

struct Body {
    std::vector<Partial> partials;
    double attack;  // seconds
    double noise;   // of the stroke itself
    double noiseFade;
    double noiseTone;  // 0 dull, 1 bright
};

const Body& BodyOf(Voice voice) {
    static const Body mallet{{{1, 1, 0.09}, {3.93, 0.22, 0.04}, {9.2, 0.06, 0.02}}, 0.002, 0.05, 0.004, 0.5};
    static const Body bell{
        {{1, 1, 0.32}, {2.0, 0.35, 0.25}, {2.76, 0.22, 0.18}, {5.4, 0.08, 0.12}}, 0.003, 0, 1, 0};
    static const Body string{{{1, 1, 0.7}, {2, 0.4, 0.5}, {3, 0.18, 0.45}, {4, 0.07, 0.3}}, 0.06, 0, 1, 0};
    static const Body chip{{{1, 0.8, 0.010}, {1.58, 0.6, 0.008}, {2.37, 0.4, 0.006}, {0.12, 0.5, 0.018}},
                           0.0004,
                           0.35,
                           0.004,
                           0.9};
    static const Body cloth{{}, 0.05, 1, 0.07, 0.25};
    switch (voice) {
        case Voice::Mallet:
            return mallet;
        case Voice::Bell:
            return bell;
        case Voice::String:
            return string;
        case Voice::Chip:
            return chip;
        case Voice::Cloth:
            return cloth;
    }
    return mallet;
}

double LongestFade(const Body& body) {
    double longest = body.noise > 0 ? body.noiseFade : 0;
    for (const Partial& partial : body.partials) longest = std::max(longest, partial.fade);
    return longest;
}

void Strike(std::vector<float>& samples, const Note& note) {
    const Body& body = BodyOf(note.voice);
    const double left = std::sqrt((1 - note.side) / 2), right = std::sqrt((1 + note.side) / 2);
    const size_t first = static_cast<size_t>(note.start * SAMPLE_RATE);
    const size_t count = static_cast<size_t>((body.attack + LongestFade(body) * 7) * SAMPLE_RATE);
    samples.resize(std::max(samples.size(), 2 * (first + count)));

    std::mt19937 dice(static_cast<unsigned>(note.start * 1000) + 17);
    double dull = 0;
    for (size_t i = 0; i < count; ++i) {
        const double time = double(i) / SAMPLE_RATE;
        double value = 0;
        for (const Partial& partial : body.partials)
            if (const double pitch = note.pitch * partial.ratio; pitch < SAMPLE_RATE * 0.45)
                value += partial.volume * std::exp(-time / partial.fade) * std::sin(2 * M_PI * pitch * time);
        if (body.noise > 0) {
            const double white = dice() / 2147483648.0 - 1;
            dull += (white - dull) * (0.08 + 0.9 * body.noiseTone);
            value += body.noise * dull * std::exp(-std::max(0.0, time - body.attack) / body.noiseFade);
        }
        value *= note.volume * std::min(1.0, time / body.attack);
        samples[2 * (first + i)] += static_cast<float>(value * left);
        samples[2 * (first + i) + 1] += static_cast<float>(value * right);
    }
}

// A small room with soft walls: three late, quiet echoes that cross sides.
void AddRoom(std::vector<float>& samples) {
    constexpr struct { double delay, volume; } echoes[] = {{0.023, 0.16}, {0.037, 0.11}, {0.059, 0.07}};
    const std::vector<float> dry = samples;
    samples.resize(samples.size() + 2 * size_t(0.06 * SAMPLE_RATE));
    for (const auto& echo : echoes) {
        const size_t delay = 2 * size_t(echo.delay * SAMPLE_RATE);
        for (size_t i = 0; i < dry.size(); ++i)
            samples[(i ^ 1) + delay] += static_cast<float>(dry[i] * echo.volume);
    }
}

}  // namespace

std::vector<float> Render(const std::vector<Note>& notes) {
    std::vector<float> samples;
    for (const Note& note : notes) Strike(samples, note);
    AddRoom(samples);

    constexpr float SILENCE = 0.003f;
    size_t end = samples.size();
    while (end > 2 && std::abs(samples[end - 1]) < SILENCE && std::abs(samples[end - 2]) < SILENCE) end -= 2;
    samples.resize(end);
    // No click at the end.
    const size_t tail = std::min(end, size_t(0.01 * SAMPLE_RATE) * 2);
    for (size_t i = 0; i < tail; ++i) samples[end - 1 - i] *= float(i / 2) / (tail / 2.0f);
    return samples;
}

void WriteWav(const Sound& sound, const std::string& directory) {
    const std::vector<float> samples = Render(sound.notes);
    float loudest = 1e-6f;
    for (const float sample : samples) loudest = std::max(loudest, std::abs(sample));

    std::string data;
    const auto put = [&](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) data += static_cast<char>(value >> (8 * i) & 255);
    };
    const uint32_t size = static_cast<uint32_t>(samples.size() * 2);
    data += "RIFF";
    put(36 + size, 4);
    data += "WAVEfmt ";
    put(16, 4);
    put(1, 2);  // PCM
    put(2, 2);
    put(SAMPLE_RATE, 4);
    put(SAMPLE_RATE * 4, 4);
    put(4, 2);
    put(16, 2);
    data += "data";
    put(size, 4);
    for (const float sample : samples)
        put(static_cast<uint16_t>(static_cast<int16_t>(std::lround(sample / loudest * sound.volume * 32767))),
            2);

    std::filesystem::create_directories(directory);
    const std::string path = (std::filesystem::path(directory) / sound.file).string();
    std::ofstream file(path, std::ios::binary);
    if (!file.write(data.data(), static_cast<std::streamsize>(data.size())).flush())
        throw std::runtime_error("can't write " + path);
}
