// A picture on the GPU. It gets there at its first drawing in sight, or shortly before, and its pixels
// leave the memory.
// `again` brings them where they are missing: after a lost context, or at the first drawing of an
// image that has only a size. Without it the texture is empty then. The size stays, whatever
// `again` brings: those who use the texture have measured by it.
// A picture too large for the GPU gets there softer: it is halved until it fits.
#pragma once

#include "engine/base/object.h"
#include "engine/files/image.h"

#include <functional>

namespace engine {

class Texture : public Object {
public:
    explicit Texture(Image image, std::function<Image()> again = {});
    ~Texture() override;

    Vec2 pixels() const { return extent; }
    Vec2 size() const;           // points
    void setSmooth(bool linear); // linear at the start, else nearest
    bool isReady() const;        // on the GPU, in the present context
    unsigned glName();           // makes it ready; 0 without a context. For the canvas

protected:
    void write(const Image& part, glm::ivec2 upperLeft); // in the present context only

private:
    void upload();

    Image image; // until it has been sent
    std::function<Image()> again;
    const Vec2 extent;
    unsigned name = 0;
    int serial = 0;
    bool smooth = true, filterSet = false;
};

} // namespace engine
