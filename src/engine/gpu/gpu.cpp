#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>

namespace engine {

void Gpu::contextMade() {
    const bool there = glGetString(GL_VERSION) != nullptr;
    present = there ? ++last : 0;
}

int contextNumber() {
    const Gpu* gpu = Gpu::find();
    return gpu ? gpu->serial() : 0;
}

unsigned takeGlError() { return contextNumber() ? glGetError() : 0; }

} // namespace engine
