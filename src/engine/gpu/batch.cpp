#include "engine/gpu/batch.h"

#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>
#include <cstddef>

namespace engine {

static constexpr std::size_t mostCorners = 65536; // what an index can name

static constexpr GLenum glFactor(Factor factor) {
    constexpr GLenum names[] = {GL_ZERO,
                                GL_ONE,
                                GL_SRC_COLOR,
                                GL_DST_COLOR,
                                GL_SRC_ALPHA,
                                GL_DST_ALPHA,
                                GL_ONE_MINUS_SRC_COLOR,
                                GL_ONE_MINUS_DST_COLOR,
                                GL_ONE_MINUS_SRC_ALPHA,
                                GL_ONE_MINUS_DST_ALPHA};
    return names[int(factor)];
}

Batch::Room Batch::add(const Paint& nextPaint, const Canvas::PixelRect& nextClip, const Canvas::Masking& nextMasking,
                       std::size_t moreCorners, std::size_t moreIndices) {
    if (cornerCount + moreCorners > mostCorners || !joins(nextPaint, nextClip, nextMasking))
        flush();
    if (cornerCount == 0) {
        paint = nextPaint;
        clip = nextClip;
        masking = nextMasking;
    }

    const auto first = std::uint16_t(cornerCount);
    cornerCount += moreCorners;
    indexCount += moreIndices;
    if (cornerCount > corners.size())
        corners.resize(2 * cornerCount);
    if (indexCount > indices.size())
        indices.resize(2 * indexCount);
    return {&corners[cornerCount - moreCorners], &indices[indexCount - moreIndices], first};
}

bool Batch::joins(const Paint& next, const Canvas::PixelRect& nextClip, const Canvas::Masking& nextMasking) const {
    return paint.texture == next.texture && paint.blend == next.blend && paint.program == next.program &&
           (!paint.program || paint.uniforms == next.uniforms) && clip == nextClip && masking == nextMasking;
}

void Batch::flush() {
    if (indexCount > 0) {
        setState();
        send();
        ++calls;
    }
    cornerCount = indexCount = 0;
    paint = {}; // a texture may go now
}

void Batch::setState() {
    const float threshold = masking.write ? masking.alphaThreshold : 1;
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, (paint.texture ? paint.texture : white)->glName());
    if (!paint.program || !paint.program->use(paint.uniforms, threshold))
        plain->use({}, threshold);

    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(glFactor(paint.blend.src), glFactor(paint.blend.dst));
    glEnable(GL_SCISSOR_TEST);
    glScissor(clip.left, flippedHeight ? flippedHeight - clip.top : clip.bottom, clip.right - clip.left,
              clip.top - clip.bottom);

    const bool colors = masking.write == 0;
    glColorMask(colors, colors, colors, colors);
    if (masking.test || masking.write) {
        glEnable(GL_STENCIL_TEST);
        glStencilFunc(GL_EQUAL, masking.test | (masking.value ? masking.write : 0), masking.test);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        glStencilMask(masking.write);
    } else {
        glDisable(GL_STENCIL_TEST);
    }
}

void Batch::send() {
    if (serial != contextNumber()) {
        glGenBuffers(2, buffers);
        serial = contextNumber();
    }
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, cornerCount * sizeof(Corner), corners.data(), GL_STREAM_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indexCount * sizeof indices[0], indices.data(), GL_STREAM_DRAW);

    const auto part = [](unsigned place, int count, GLenum type, bool share, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type, share, sizeof(Corner), reinterpret_cast<const void*>(offset));
    };
    part(0, 3, GL_FLOAT, false, offsetof(Corner, x));
    part(1, 2, GL_FLOAT, false, offsetof(Corner, u));
    part(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Corner, r));
    glDrawElements(GL_TRIANGLES, indexCount, GL_UNSIGNED_SHORT, nullptr);
}

} // namespace engine
