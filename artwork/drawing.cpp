#include "artwork/drawing.h"

#include <atomic>
#include <exception>
#include <filesystem>
#include <iostream>
#include <mutex>
#include <thread>

#include "artwork/fonts.h"

int DrawArtwork(int argc, char** argv, std::initializer_list<Pictures (*)()> subjects) {
    if (argc != 2) {
        std::cerr << "usage: draw-artwork OUTDIR\n";
        return 2;
    }
    const std::string directory = (std::filesystem::path(argv[1]) / "OEM_SKIN2").string();
    try {
        CopyFonts(directory);
    } catch (const std::exception& error) {
        std::cerr << "draw-artwork: " << error.what() << '\n';
        return 1;
    }

    Pictures pictures;
    for (const auto subject : subjects)
        for (Picture& picture : subject()) pictures.push_back(std::move(picture));
    std::atomic<size_t> next{0};
    std::atomic<bool> failed{false};
    std::mutex errorLock;
    const auto work = [&] {
        for (size_t i = next++; i < pictures.size(); i = next++) {
            try {
                WritePicture(pictures[i], directory);
            } catch (const std::exception& error) {
                const std::lock_guard lock(errorLock);
                std::cerr << "draw-artwork: " << error.what() << '\n';
                failed = true;
            }
        }
    };
    std::vector<std::thread> workers;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        workers.emplace_back(work);
    for (std::thread& worker : workers) worker.join();
    return failed ? 1 : 0;
}
