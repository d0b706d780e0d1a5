// make-sounds OUTDIR: makes every sound of the station below OUTDIR/AUDIO.

#include <exception>
#include <filesystem>
#include <iostream>

#include "artwork/sound.h"

int main(int argc, char** argv) {
    if (argc != 2) {
        std::cerr << "usage: make-sounds OUTDIR\n";
        return 2;
    }
    try {
        for (const Sound& sound : AllSounds())
            WriteWav(sound, (std::filesystem::path(argv[1]) / "AUDIO").string());
    } catch (const std::exception& error) {
        std::cerr << "make-sounds: " << error.what() << '\n';
        return 1;
    }
    return 0;
}
