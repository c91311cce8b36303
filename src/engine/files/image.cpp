#include "engine/files/image.h"

#include <SDL_image.h>
#include <algorithm>
#include <memory>
#include <spng.h>

namespace engine {

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

static constexpr std::uint64_t mostPixels = 1 << 26; // a damaged size must not take all memory
static constexpr std::size_t mostText = 1 << 26;     // bytes in a PNG beside its pixels, unpacked

static std::uint64_t numberAt(std::string_view bytes, std::size_t at, int length) {
    std::uint64_t value = 0;
    for (; length > 0; --length, ++at)
        value = value << 8 | (at < bytes.size() ? std::uint8_t(bytes[at]) : 0);
    return value;
}

// What the header says, of each format that is decoded: any can name more pixels than a memory holds.
// Bytes whose size isn't found here count as too large, for a decoder may be more patient.
static std::uint64_t pixelsIn(std::string_view bytes) {
    const auto number = [&](std::size_t at, int length) { return numberAt(bytes, at, length); };
    constexpr std::uint64_t unknown = UINT64_MAX;
    if (bytes.starts_with("\x89PNG") && bytes.size() >= 16)
        return bytes.substr(12, 4) == "IHDR" ? number(16, 4) * number(20, 4) : unknown;
    if (bytes.starts_with("RIFF") && bytes.size() >= 16) {
        const auto low = [&](std::size_t at) { // little-endian
            return number(at, 1) | number(at + 1, 1) << 8 | number(at + 2, 1) << 16 | number(at + 3, 1) << 24;
        };
        const std::string_view kind = bytes.substr(12, 4);
        if (kind == "VP8L")
            return ((low(21) & 0x3FFF) + 1) * ((low(21) >> 14 & 0x3FFF) + 1);
        if (kind == "VP8X")
            return ((low(24) & 0xFFFFFF) + 1) * ((low(27) & 0xFFFFFF) + 1);
        return (low(26) & 0x3FFF) * (low(28) & 0x3FFF);
    }
    for (std::size_t at = bytes.starts_with("\xFF\xD8") ? 2 : bytes.size(); at < bytes.size();) {
        const auto marker = number(at, 2);
        if (marker >= 0xFFC0 && marker <= 0xFFCF && marker != 0xFFC4 && marker != 0xFFC8 && marker != 0xFFCC)
            return number(at + 5, 2) * number(at + 7, 2);
        const bool hasLength = marker > 0xFF01 && marker < 0xFFFF && (marker < 0xFFD0 || marker > 0xFFD9);
        at += hasLength ? 2 + number(at + 2, 2) : 1;
    }
    return unknown;
}

static Image blank(int width, int height) {
    Image image{width, height};
    image.rgba.resize(std::size_t(4) * width * height);
    return image;
}

// Some programs write more colours than the pixels can name, and libspng refuses such a palette. Without the surplus;
// empty: there is none.
static std::string withoutSurplusColors(std::string_view bytes) {
    const std::uint64_t bits = numberAt(bytes, 24, 1), kind = numberAt(bytes, 25, 1);
    constexpr std::uint64_t withPalette = 3;
    if (kind != withPalette || bits > 4)
        return {};
    std::uint64_t at = 33; // behind the header
    while (at + 8 < bytes.size() && bytes.substr(at + 4, 4) != "PLTE")
        at += 12 + numberAt(bytes, at, 4);
    const std::uint64_t length = numberAt(bytes, at, 4), most = 3 << bits;
    if (length <= most || at + 8 + length > bytes.size())
        return {};
    std::string png(bytes);
    png.erase(at + 8 + most, length - most);
    png.replace(at, 4, {0, 0, 0, char(most)});
    return png;
}

// SDL reads on behind the end of such a file, for ever, and unpacks all texts in it.
static Image decodePng(std::string_view bytes) {
    const std::unique_ptr<spng_ctx, void (*)(spng_ctx*)> png(spng_ctx_new(0), spng_ctx_free);
    spng_set_chunk_limits(png.get(), mostText, mostText);
    const std::string cut = withoutSurplusColors(bytes);
    if (!cut.empty()) {
        bytes = cut;
        spng_set_crc_action(png.get(), SPNG_CRC_USE, SPNG_CRC_USE); // that of the palette isn't right any more
    }
    spng_set_png_buffer(png.get(), bytes.data(), bytes.size());
    spng_ihdr header;
    if (spng_decode_chunks(png.get()) != 0 || spng_get_ihdr(png.get(), &header) != 0)
        return {};
    Image image = blank(int(header.width), int(header.height));
    if (spng_decode_image(png.get(), image.rgba.data(), image.rgba.size(), SPNG_FMT_RGBA8, SPNG_DECODE_TRNS) != 0)
        return {};
    return image;
}

static Image decodeOther(std::string_view bytes) {
    SDL_RWops* reader = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
    if (!reader) // no bytes
        return {};
    const Surface surface(IMG_isJPG(reader)    ? IMG_LoadJPG_RW(reader)
                          : IMG_isWEBP(reader) ? IMG_LoadWEBP_RW(reader)
                                               : nullptr,
                          SDL_FreeSurface);
    SDL_RWclose(reader);
    if (!surface)
        return {};
    Image image = blank(surface->w, surface->h);
    if (SDL_ConvertPixels(image.width, image.height, surface->format->format, surface->pixels, surface->pitch,
                          SDL_PIXELFORMAT_RGBA32, image.rgba.data(), 4 * image.width) != 0)
        return {};
    return image;
}

Image Image::decode(std::string_view bytes) {
    if (pixelsIn(bytes) > mostPixels)
        return {};
    Image image = bytes.starts_with("\x89PNG") ? decodePng(bytes) : decodeOther(bytes);
    for (std::size_t i = 0; i < image.rgba.size(); i += 4)
        for (std::size_t channel = i; channel < i + 3; ++channel)
            image.rgba[channel] = std::uint8_t((image.rgba[channel] * image.rgba[i + 3] + 127) / 255);
    return image;
}

Image Image::sizeOfPng(std::string_view bytes) {
    const std::uint64_t pixels = bytes.starts_with("\x89PNG") ? pixelsIn(bytes) : 0;
    if (pixels == 0 || pixels > mostPixels)
        return {};
    return {int(numberAt(bytes, 16, 4)), int(numberAt(bytes, 20, 4))};
}

Color Image::at(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height)
        return {0, 0, 0, 0};
    const std::uint8_t* pixel = &rgba[4 * (std::size_t(y) * width + x)];
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

bool Image::savePng(const std::string& path) const {
    std::vector<std::uint8_t> plain = rgba; // the format knows no premultiplied colours
    for (std::size_t i = 0; i < plain.size(); i += 4)
        if (const int alpha = plain[i + 3])
            for (std::size_t channel = i; channel < i + 3; ++channel)
                plain[channel] = std::uint8_t(std::min(255, (plain[channel] * 255 + alpha / 2) / alpha));
    const Surface surface(
        SDL_CreateRGBSurfaceWithFormatFrom(plain.data(), width, height, 32, 4 * width, SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    return surface && IMG_SavePNG(surface.get(), path.c_str()) == 0;
}

} // namespace engine
