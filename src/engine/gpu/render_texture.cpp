/*
 * Backs a texture with a framebuffer, made at the first glFramebuffer() in each context, after
 * glName() has made the texture itself. madeIn tells when to build again, drawnIn lets lost() tell
 * whether the contents are gone.
 */
#include "engine/gpu/render_texture.h"

#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>
#include <GLES2/gl2ext.h>
#include <algorithm>

namespace engine {

RenderTexture::RenderTexture(int width, int height, Masks masks)
    : Texture(Image{std::max(width, 1), std::max(height, 1)}),
      masks(masks) {}

RenderTexture::~RenderTexture() {
    if (!framebuffer || madeIn != contextNumber())
        return;
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteRenderbuffers(1, &stencil); // 0: none
}

bool RenderTexture::lost() const { return drawnIn != contextNumber(); }

unsigned RenderTexture::glFramebuffer() {
    const unsigned texture = glName();
    // Noted even without a context, as 0, so lost() turns true once a context comes. Before any
    // call it is -1, which no context number equals.
    drawnIn = contextNumber();
    if (texture && madeIn != drawnIn) {
        // The framebuffer stays bound after this, but only when it was just made.
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        if (masks == Masks::stencil) { // with a depth that nobody needs: every desktop has this pair
            glGenRenderbuffers(1, &stencil);
            glBindRenderbuffer(GL_RENDERBUFFER, stencil);
            glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8_OES, int(pixels().x), int(pixels().y));
            for (const GLenum part : {GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT})
                glFramebufferRenderbuffer(GL_FRAMEBUFFER, part, GL_RENDERBUFFER, stencil);
        }
        madeIn = drawnIn;
    }
    return texture ? framebuffer : 0;
}

} // namespace engine
