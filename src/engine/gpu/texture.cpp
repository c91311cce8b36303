/*
 * Sends a picture to the GPU at the first glName() in a context and then drops its pixels from
 * memory. A change of context number makes glName() upload afresh, asking again() for the pixels
 * if there is one, and write() takes the same path before it changes a part. Filters are set late,
 * just before the name is handed out.
 */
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
    // Calls no GL, so it works without a context; a changed value only makes the next glName() set
    // the filter.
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
        // A new texture starts with GL's default filter, which wants mipmaps that nobody makes
        // here, so it must be set.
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

// Two pixels become one, along the longer side.
static void halve(Image& image) {
    // Works in place, as the reading position never falls behind the writing one. row is taken
    // before the size is halved. A side of 5 becomes 2 and its last pixels are dropped; values of
    // 10 and 11 give 11.
    const bool wide = image.width >= image.height;
    const std::size_t row = std::size_t(4) * image.width, neighbour = wide ? 4 : row;
    (wide ? image.width : image.height) /= 2;
    std::uint8_t* to = image.rgba.data();
    for (int y = 0; y < image.height; ++y) {
        const std::uint8_t* from = image.rgba.data() + (wide ? y : 2 * y) * row;
        for (int x = 0; x < image.width; ++x, from += wide ? 8 : 4)
            for (int i = 0; i < 4; ++i)
                *to++ = std::uint8_t((from[i] + from[i + neighbour] + 1) / 2);
    }
}

void Texture::upload() {
    if (image.rgba.empty())
        image = again ? again() : Image{int(extent.x), int(extent.y)};
    int longest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &longest);
    image.width = std::max(1, image.width);
    image.height = std::max(1, image.height);
    image.rgba.resize(std::size_t(4) * image.width * image.height); // what is missing is transparent
    if (std::max(image.width, image.height) > longest)
        logFault("a picture of %d x %d pixels is too large for the GPU", image.width, image.height);
    // With a limit of 2048, 5000 x 3000 goes to 2500 x 3000, then 2500 x 1500, then 1250 x 1500.
    while (std::max(image.width, image.height) > std::max(1, longest)) // a little soft, but there
        halve(image);

    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, image.width, image.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
    image = {};
}

} // namespace engine
