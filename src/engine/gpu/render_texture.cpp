#include "engine/gpu/render_texture.h"

#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>
#include <algorithm>

namespace engine {

RenderTexture::RenderTexture(int width, int height) : Texture(Image{std::max(width, 1), std::max(height, 1)}) {}

RenderTexture::~RenderTexture() {
    if (framebuffer && madeIn == contextNumber())
        glDeleteFramebuffers(1, &framebuffer);
}

bool RenderTexture::lost() const { return drawnIn != contextNumber(); }

unsigned RenderTexture::glFramebuffer() {
    const unsigned texture = glName();
    drawnIn = contextNumber();
    if (texture && madeIn != drawnIn) {
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        madeIn = drawnIn;
    }
    return texture ? framebuffer : 0;
}

} // namespace engine
