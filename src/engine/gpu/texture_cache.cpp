/*
 * Gives one shared texture for each file: load() resolves the name to a path, which is the key in
 * the map, and reads the file only when that key is unknown. A picture that can't be read isn't
 * stored, so the next load() tries its file again.
 */
#include "engine/gpu/texture_cache.h"

#include "engine/files/files.h"

namespace engine {

static Image read(const std::string& path, Decoding decoding) {
    // A file whose head gives no PNG width falls through to the full decoding below.
    if (decoding == Decoding::whenDrawn)
        if (Image size = Image::sizeOfPng(Files::get().read(path, Image::headOfPng)); size.width > 0)
            return size;
    Image image = Image::decode(Files::get().read(path));
    if (image.width == 0)
        Files::get().report(path, "is no picture");
    return image;
}

Ref<Texture> TextureCache::load(std::string_view name, Decoding decoding) {
    const std::string path = Files::get().resolve(name);
    if (const auto known = textures.find(path); known != textures.end())
        return known->second;

    Image image = read(path, decoding);
    if (image.width == 0)
        return nullptr;
    loaded += std::size_t(image.width) * image.height;
    // Asks for atOnce, since whenDrawn could give the bare size once more.
    const auto again = [path] { return read(path, Decoding::atOnce); };
    return textures[path] = make<Texture>(std::move(image), again);
}

void TextureCache::drop(const Texture& texture) {
    std::erase_if(textures, [&](const auto& entry) { return entry.second.get() == &texture; });
}

void TextureCache::dropUnused() {
    std::erase_if(textures, [](const auto& entry) { return entry.second->uses() == 1; });
}

void TextureCache::clear() { textures.clear(); }

} // namespace engine
