#include "framework/app_gui_module.h"

#include <SDL_image.h>
#include <png.h>

#include <csetjmp>
#include <cstdio>
#include <memory>
#include <utility>

#include "framework/surface.h"

namespace brix2 {
namespace {

constexpr int PNG_COMPRESSION = 3;
constexpr Uint8 MAGENTA[] = {255, 0, 255};

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, CloseFile>;

void MakeTransparent(SDL_Surface* surface, int r, int g, int b) {
    SDL_SetColorKey(
        surface, SDL_SRCCOLORKEY,
        SDL_MapRGB(surface->format, static_cast<Uint8>(r), static_cast<Uint8>(g), static_cast<Uint8>(b)));
}

// Three bytes a pixel, red first, as a PNG has them.
TSurface AsRgbBytes(SDL_Surface* surface) {
#if SDL_BYTEORDER == SDL_LIL_ENDIAN
    const Uint32 masks[] = {0x0000FF, 0x00FF00, 0xFF0000};
#else
    const Uint32 masks[] = {0xFF0000, 0x00FF00, 0x0000FF};
#endif
    TSurface form(SDL_CreateRGBSurface(SDL_SWSURFACE, 1, 1, 24, masks[0], masks[1], masks[2], 0));
    return TSurface(form ? SDL_ConvertSurface(surface, form->format, SDL_SWSURFACE) : nullptr);
}

enum TPNGError {
    PNG_OK = 0,
    PNG_NO_MEMORY = -1,
    PNG_FILE_ERROR = -2,
    PNG_LIBRARY_ERROR = -3,
    PNG_BAD_ARGUMENT = -4
};

// libpng reports errors by a jump: nothing in these two functions may need a destructor.
int WritePicture(std::FILE* file, png_structp png, png_infop info, png_bytepp rows, png_uint_32 width,
                 png_uint_32 height, png_textp texts, int textCount) {
    if (setjmp(png_jmpbuf(png))) return PNG_LIBRARY_ERROR;
    png_init_io(png, file);
    png_set_compression_level(png, PNG_COMPRESSION);
    png_set_filter(png, PNG_FILTER_TYPE_BASE, PNG_FILTER_NONE);  // else all five are tried on each row
    png_set_IHDR(png, info, width, height, 8, PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (textCount > 0) png_set_text(png, info, texts, textCount);
    png_write_info(png, info);
    png_write_image(png, rows);
    png_write_end(png, nullptr);
    return PNG_OK;
}

bool ReadInfo(std::FILE* file, png_structp png, png_infop info) {
    if (setjmp(png_jmpbuf(png))) return false;
    png_init_io(png, file);
    png_read_info(png, info);
    return true;
}

}  // namespace

TAppGuiModule::~TAppGuiModule() {
    SDL_FreeSurface(pMySurface);
}

int TAppGuiModule::Show() {
    if (!Visible) OnShow();
    Visible = true;
    return 0;
}

int TAppGuiModule::Hide() {
    if (Visible) OnHide();
    Visible = false;
    return 0;
}

std::vector<SDL_Rect> TAppGuiModule::TakeRedrawn() {
    if (!pMySurface || !std::exchange(Redrawn, false)) return {};
    return {{0, 0, static_cast<Uint16>(pMySurface->w), static_cast<Uint16>(pMySurface->h)}};
}

// The layer takes the reference's format at once, whatever depth was asked for.
SDL_Surface* TAppGuiModule::CreateLayer(SDL_Surface* formatReference, int width, int height, bool transparent,
                                        int r, int g, int b, int /*depth*/) {
    if (!formatReference) return nullptr;
    const SDL_PixelFormat* format = formatReference->format;
    SDL_Surface* layer =
        SDL_CreateRGBSurface(SDL_SWSURFACE | SDL_SRCALPHA, width, height, format->BitsPerPixel, format->Rmask,
                             format->Gmask, format->Bmask, format->Amask);
    if (!layer) return nullptr;
    SDL_FillRect(
        layer, nullptr,
        SDL_MapRGBA(layer->format, static_cast<Uint8>(r), static_cast<Uint8>(g), static_cast<Uint8>(b), 0));
    if (transparent) MakeTransparent(layer, r, g, b);
    return layer;
}

SDL_Surface* TAppGuiModule::LoadImage(const std::string& file, int alphablend, bool transparentColor, int r,
                                      int g, int b) {
    if (file.empty()) return nullptr;
    TSurface image(IMG_Load(file.c_str()));
    if (!image) {
        std::printf("Error loading: %s\n", file.c_str());
        return nullptr;
    }
    // Without a screen there is no display format, and the picture stays as it is.
    if (SDL_GetVideoSurface()) {
        SDL_SetAlpha(image.get(), 0, SDL_ALPHA_OPAQUE);
        if (SDL_Surface* converted = SDL_DisplayFormat(image.get())) image.reset(converted);
    }
    if (transparentColor) MakeTransparent(image.get(), r, g, b);
    SDL_SetAlpha(image.get(), alphablend ? SDL_SRCALPHA : 0, static_cast<Uint8>(255 - alphablend));
    return image.release();
}

SDL_Surface* TAppGuiModule::SubImage(SDL_Surface* source, int x, int y, int width, int height) {
    if (!source) return nullptr;
    SDL_Surface* part = SDL_CreateRGBSurface(SDL_SWSURFACE, width, height, 16, 0xF800, 0x07E0, 0x001F, 0);
    if (!part) return nullptr;
    SDL_FillRect(part, nullptr, SDL_MapRGB(part->format, MAGENTA[0], MAGENTA[1], MAGENTA[2]));
    SDL_Rect from{static_cast<Sint16>(x), static_cast<Sint16>(y), static_cast<Uint16>(width),
                  static_cast<Uint16>(height)};
    SDL_BlitSurface(source, &from, part, nullptr);
    MakeTransparent(part, MAGENTA[0], MAGENTA[1], MAGENTA[2]);
    return part;
}

SDL_Surface* TAppGuiModule::GetSlideFromImage(SDL_Surface* image, int width, int height, int index) {
    if (!image || width <= 0 || height <= 0 || index < 0) return nullptr;
    if (image->w == width) {
        return index < image->h / height ? SubImage(image, 0, index * height, width, height) : nullptr;
    }
    if (image->h == height) {
        return index < image->w / width ? SubImage(image, index * width, 0, width, height) : nullptr;
    }
    return nullptr;
}

SDL_Rect* TAppGuiModule::CreateRect(int x, int y, int width, int height) {
    static SDL_Rect rectangle;
    rectangle = {static_cast<Sint16>(x), static_cast<Sint16>(y), static_cast<Uint16>(width),
                 static_cast<Uint16>(height)};
    return &rectangle;
}

int TAppGuiModule::SavePNG(SDL_Surface* surface, const std::string& file, const TPNGTexts& texts) {
    if (!surface || file.empty()) return PNG_BAD_ARGUMENT;
    const TSurface picture = AsRgbBytes(surface);
    if (!picture) return PNG_NO_MEMORY;

    std::vector<png_bytep> rows;
    for (int y = 0; y < picture->h; ++y) {
        rows.push_back(static_cast<png_bytep>(picture->pixels) + static_cast<size_t>(y) * picture->pitch);
    }
    std::vector<png_text> chunks;
    for (const auto& [keyword, text] : texts) {
        png_text chunk{};
        chunk.compression = PNG_TEXT_COMPRESSION_NONE;
        chunk.key = const_cast<png_charp>(keyword.c_str());
        chunk.text = const_cast<png_charp>(text.c_str());
        chunk.text_length = text.size();
        chunks.push_back(chunk);
    }

    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    int result = info ? PNG_OK : PNG_NO_MEMORY;
    std::FILE* output = info ? std::fopen(file.c_str(), "wb") : nullptr;
    if (info && !output) result = PNG_FILE_ERROR;
    if (output) {
        result = WritePicture(output, png, info, rows.data(), static_cast<png_uint_32>(picture->w),
                              static_cast<png_uint_32>(picture->h), chunks.data(),
                              static_cast<int>(chunks.size()));
        if (std::fclose(output) != 0 && result == PNG_OK) result = PNG_FILE_ERROR;
        if (result != PNG_OK) std::remove(file.c_str());
    }
    png_destroy_write_struct(&png, &info);
    return result;
}

int TAppGuiModule::GetPNGInfo(const std::string& file, TPNGTexts& texts) {
    const File input(std::fopen(file.c_str(), "rb"));
    png_structp png =
        input ? png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr) : nullptr;
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    const bool read = info && ReadInfo(input.get(), png, info);
    if (read) {
        png_textp chunks = nullptr;
        int count = 0;
        png_get_text(png, info, &chunks, &count);
        texts.clear();
        for (int i = 0; i < count; ++i) {
            texts.emplace_back(chunks[i].key, std::string(chunks[i].text, chunks[i].text_length));
        }
    } else {
        std::printf("Can not load %s\n", file.c_str());
    }
    if (png) png_destroy_read_struct(&png, &info, nullptr);
    return read ? 0 : -1;
}

}  // namespace brix2
