// One texture for each picture file. It keeps its textures until they are dropped; dropping
// frees the cache's hold only, so pictures in use stay on the screen.
#pragma once

#include "engine/base/current.h"
#include "engine/gpu/texture.h"

#include <map>
#include <string>
#include <string_view>

namespace engine {

class TextureCache : public Current<TextureCache> {
public:
    Ref<Texture> load(std::string_view name); // one for each resolved path; null: missing or no picture
    void drop(const Texture& texture);
    void dropUnused(); // those that only the cache holds
    void clear();
    std::size_t pixelsLoaded() const { return loaded; } // so far, dropped or not

private:
    std::size_t loaded = 0;
    std::map<std::string, Ref<Texture>, std::less<>> textures; // by resolved path
};

} // namespace engine
