#include "engine/gpu/texture.h"

#include "engine/base/log.h"
#include "engine/base/screen.h"
#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>
#include <algorithm>

namespace engine {

Texture::Texture(Image image, std::function<Image()> again)
    : image(std::move(image)),
      again(std::move(again)),
      extent(this->image.width, this->image.height) {}

Texture::~Texture() {
    if (name && isReady())
        glDeleteTextures(1, &name);
}

Vec2 Texture::size() const {
    const Screen* screen = Screen::find();
    return extent / (screen ? screen->contentScale : 1);
}

void Texture::setSmooth(bool linear) {
    filterSet = filterSet && smooth == linear;
    smooth = linear;
}

bool Texture::isReady() const { return serial == contextNumber(); }

unsigned Texture::glName() {
    const int now = contextNumber();
    if (!now)
        return 0;

    if (serial != now) {
        upload();
        serial = now;
        filterSet = false;
    }
    if (!filterSet) {
        const GLint filter = smooth ? GL_LINEAR : GL_NEAREST;
        glBindTexture(GL_TEXTURE_2D, name);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
        filterSet = true;
    }
    return name;
}

void Texture::write(const Image& part, glm::ivec2 upperLeft) {
    if (!glName())
        return;
    glBindTexture(GL_TEXTURE_2D, name);
    glTexSubImage2D(GL_TEXTURE_2D, 0, upperLeft.x, upperLeft.y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    part.rgba.data());
}

void Texture::upload() {
    if (image.rgba.empty())
        image = again ? again() : Image{int(extent.x), int(extent.y)};
    int longest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &longest);
    if (std::max(image.width, image.height) > longest) {
        logFault("a picture of %d x %d pixels is too large for the GPU", image.width, image.height);
        image = {};
    }
    const int width = std::max(1, image.width), height = std::max(1, image.height);
    image.rgba.resize(std::size_t(4) * width * height); // what is missing is transparent

    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
    image = {};
}

} // namespace engine
