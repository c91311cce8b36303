// A picture to draw into with a Target, then to show like any texture. After a lost context
// it is transparent, and lost() says so: whoever owns it draws its contents again.
#pragma once

#include "engine/gpu/texture.h"

namespace engine {

class RenderTexture : public Texture {
public:
    enum class Masks { none, stencil }; // with a stencil it can stand for the window

    RenderTexture(int width, int height, Masks masks = Masks::none); // pixels
    ~RenderTexture() override;

    bool lost() const;        // nothing drawn into it yet, or its context is gone
    unsigned glFramebuffer(); // to draw into now; 0 without a context. For the canvas

private:
    const Masks masks;
    unsigned framebuffer = 0, stencil = 0;
    int madeIn = 0, drawnIn = -1; // numbers of contexts
};

} // namespace engine
