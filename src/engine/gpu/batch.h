// Joins drawing calls of equal state. It holds the vertices of one call of the GPU and sends
// them when the state changes, when they are too many, or when flush() is called.
#pragma once

#include "engine/gpu/canvas.h"

#include <vector>

namespace engine {

class Batch {
public:
    struct Corner { // as the GPU gets it
        float x, y, w;
        float u, v;
        std::uint8_t r, g, b, a; // premultiplied
    };
    struct Room {
        Corner* corners;
        std::uint16_t* indices;
        std::uint16_t first; // index of the first corner
    };

    // Room for so many more in this state. At most 65536 corners.
    Room add(const Paint& paint, const Canvas::PixelRect& clip, const Canvas::Masking& masking, std::size_t corners,
             std::size_t indices);
    void flush();

    int flippedHeight = 0; // of the target, when it is a texture: its first row is the top one
    int calls = 0;

private:
    bool joins(const Paint& paint, const Canvas::PixelRect& clip, const Canvas::Masking& masking) const;
    void setState();
    void send();

    Paint paint;
    Canvas::PixelRect clip;
    Canvas::Masking masking;
    std::vector<Corner> corners; // never shrink: a quiet frame allocates nothing
    std::vector<std::uint16_t> indices;
    std::size_t cornerCount = 0, indexCount = 0;

    Ref<Program> plain = make<Program>("void main() { gl_FragColor = texture2D(u_texture, v_texCoord) * v_color; }",
                                       std::vector<std::string>{});
    Ref<Texture> white = make<Texture>(Image{1, 1, {255, 255, 255, 255}}, [] {
        return Image{1, 1, {255, 255, 255, 255}};
    });
    int serial = 0;
    unsigned buffers[2] = {};
};

} // namespace engine
