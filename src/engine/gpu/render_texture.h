// A picture to draw into with a Target, then to show like any texture. After a lost context
// it is transparent, and lost() says so: whoever owns it draws its contents again.
#pragma once

#include "engine/gpu/texture.h"

namespace engine {

class RenderTexture : public Texture {
public:
    RenderTexture(int width, int height); // pixels; no stencil, no depth
    ~RenderTexture() override;

    bool lost() const;        // nothing drawn into it yet, or its context is gone
    unsigned glFramebuffer(); // of the present context; 0 without one. For the canvas

private:
    unsigned framebuffer = 0;
    int drawnIn = -1; // number of the context
};

} // namespace engine
