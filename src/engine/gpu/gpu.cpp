#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>

namespace engine {

// An empty framebuffer marks the context that we have met last: no other context can have it, not even
// one that shares its textures. Numbers that GL gives out by itself begin at 1.
static unsigned markOf(int serial) { return 0x5a000000u + unsigned(serial); }

static void leaveMark(int serial) {
    GLint bound = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    glBindFramebuffer(GL_FRAMEBUFFER, markOf(serial)); // makes it
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(bound));
    glGetError(); // a driver that refuses such a number has a new context each time
}

void Gpu::contextMade() {
    const bool there = glGetString(GL_VERSION) != nullptr;
    if (there && !glIsFramebuffer(markOf(last)))
        leaveMark(++last);
    present = there ? last : 0;
}

int contextNumber() {
    const Gpu* gpu = Gpu::find();
    return gpu ? gpu->serial() : 0;
}

unsigned takeGlError() { return contextNumber() ? glGetError() : 0; }

} // namespace engine
