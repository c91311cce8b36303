#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>

namespace engine {

void Gpu::contextMade() {
    const bool there = glGetString(GL_VERSION) != nullptr;
    present = there ? ++last : 0;
}

} // namespace engine
