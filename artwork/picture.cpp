#include "artwork/picture.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace {

// Without soft edges a pixel is in or out; what was half in turns towards the outline, never towards the key.
void CutHard(cairo_surface_t* surface, Color key) {
    cairo_surface_flush(surface);
    const int width = cairo_image_surface_get_width(surface);
    const int height = cairo_image_surface_get_height(surface);
    for (int y = 0; y < height; ++y) {
        auto* row = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface) +
                                                y * cairo_image_surface_get_stride(surface));
        for (int x = 0; x < width; ++x) {
            const uint32_t opacity = row[x] >> 24;
            uint32_t pixel = key.rgb;
            if (opacity >= 128) {
                pixel = 0;
                for (int shift = 0; shift <= 16; shift += 8)
                    pixel |= ((row[x] >> shift & 255) + (OUTLINE.rgb >> shift & 255) * (255 - opacity) / 255)
                             << shift;
            }
            row[x] = 0xFF000000 | pixel;
        }
    }
    cairo_surface_mark_dirty(surface);
}

// The station's screen keeps 5, 6 and 5 bits of the colours and would cut off the rest, which turns dark
// greys green and soft light into bands. Here the rest decides how many pixels of a spot become lighter.
void PrepareFor16Bits(cairo_surface_t* surface) {
    cairo_surface_flush(surface);
    const int width = cairo_image_surface_get_width(surface);
    const int height = cairo_image_surface_get_height(surface);
    const bool opaque = cairo_image_surface_get_format(surface) == CAIRO_FORMAT_RGB24;
    const auto fraction = [](double value) { return value - std::floor(value); };
    for (int y = 0; y < height; ++y) {
        auto* row = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface) +
                                                y * cairo_image_surface_get_stride(surface));
        for (int x = 0; x < width; ++x) {
            // Spread evenly without a pattern that the eye finds.
            const double threshold = fraction(52.9829189 * fraction(0.06711056 * x + 0.00583715 * y));
            uint32_t pixel = 0;
            for (int shift = 0; shift <= 16; shift += 8) {
                const int bits = shift == 8 ? 6 : 5;
                const int steps = (1 << bits) - 1;
                const double exact = (row[x] >> shift & 255) * steps / 255.0;
                const int step = static_cast<int>(exact + (shift == 8 ? 1 - threshold : threshold) * 0.999);
                const int value = step << (8 - bits) | step >> (2 * bits - 8);
                pixel |= static_cast<uint32_t>(value) << shift;
            }
            if (opaque || row[x] >> 24 == 255) row[x] = 0xFF000000 | pixel;
        }
    }
    cairo_surface_mark_dirty(surface);
}

void WriteBmp(cairo_surface_t* surface, const std::string& path) {
    cairo_surface_flush(surface);
    const int width = cairo_image_surface_get_width(surface);
    const int height = cairo_image_surface_get_height(surface);
    const uint32_t rowSize = (width * 3 + 3) / 4 * 4;
    const uint32_t headerSize = 54;
    std::array<unsigned char, 54> header{'B', 'M'};
    const auto put = [&](size_t place, uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) header[place + i] = value >> (8 * i) & 255;
    };
    put(2, headerSize + rowSize * height, 4);
    put(10, headerSize, 4);
    put(14, 40, 4);
    put(18, width, 4);
    put(22, height, 4);
    put(26, 1, 2);
    put(28, 24, 2);
    put(34, rowSize * height, 4);

    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(header.data()), header.size());
    std::vector<char> line(rowSize);
    for (int y = height - 1; y >= 0; --y) {
        const auto* row = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface) +
                                                            y * cairo_image_surface_get_stride(surface));
        for (int x = 0; x < width; ++x)
            for (int i = 0; i < 3; ++i) line[x * 3 + i] = static_cast<char>(row[x] >> (8 * i) & 255);
        file.write(line.data(), line.size());
    }
    if (!file.flush()) throw std::runtime_error("can't write " + path);
}

}  // namespace

void WritePicture(const Picture& picture, const std::string& directory) {
    Canvas canvas(picture.width, picture.height,
                  picture.cut == Cut::None ? Canvas::Opaque : Canvas::Transparent);
    picture.paint(canvas);
    PrepareFor16Bits(canvas.Surface());
    if (picture.cut == Cut::Magenta) CutHard(canvas.Surface(), {0xFF00FF});
    if (picture.cut == Cut::White) CutHard(canvas.Surface(), WHITE);

    const std::filesystem::path path = std::filesystem::path(directory) / picture.file;
    std::filesystem::create_directories(path.parent_path());
    if (path.extension() == ".bmp") return WriteBmp(canvas.Surface(), path.string());
    const cairo_status_t status = cairo_surface_write_to_png(canvas.Surface(), path.c_str());
    if (status != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("can't write " + path.string() + ": " + cairo_status_to_string(status));
}
