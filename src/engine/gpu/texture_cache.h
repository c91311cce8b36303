// One texture for each picture file. It keeps its textures until they are dropped; dropping
// frees the cache's hold only, so pictures in use stay on the screen.
//
// A screen can have hundreds of pictures of which few are in sight. So a PNG gives only its size
// until it is drawn, and one with a broken body is found out then.
#pragma once

#include "engine/base/current.h"
#include "engine/gpu/texture.h"

#include <map>
#include <string>
#include <string_view>

namespace engine {

enum class Decoding { whenDrawn, atOnce }; // at once: sheets, which are loaded ahead so that no frame waits

class TextureCache : public Current<TextureCache> {
public:
    // One for each resolved path; null: missing or no picture.
    Ref<Texture> load(std::string_view name, Decoding decoding = Decoding::whenDrawn);
    void drop(const Texture& texture);
    void dropUnused(); // those that only the cache holds
    void clear();
    std::size_t pixelsLoaded() const { return loaded; } // so far, dropped or not

private:
    std::size_t loaded = 0;
    std::map<std::string, Ref<Texture>, std::less<>> textures; // by resolved path
};

} // namespace engine
