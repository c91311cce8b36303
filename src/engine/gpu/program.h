// A fragment shader. Its text finds these declared before it, with the best precision that
// the device has:
//     varying vec4 v_color;     // premultiplied
//     varying vec2 v_texCoord;
//     uniform sampler2D u_texture;
// Its own uniforms may be bool, float, vec2, vec3 or vec4. It links itself when it is needed,
// again after a lost context.
#pragma once

#include "engine/base/object.h"

#include <array>
#include <functional>
#include <glm/vec4.hpp>
#include <string>
#include <vector>

namespace engine {

using Uniforms = std::array<glm::vec4, 4>; // one for each name, in order

class Program : public Object {
public:
    Program(std::string fragment, std::vector<std::string> uniformNames);
    ~Program() override;

    bool ready();                           // links if need be; false: broken text, or no context
    std::function<void(Program&)> onBroken; // it couldn't be linked; once in a context

    // For the canvas: takes the program into use. Below 1, pixels of an alpha up to the
    // threshold are left out. False: it isn't ready.
    bool use(const Uniforms& uniforms, float alphaThreshold);

private:
    struct Linked { // one form that keeps all pixels, one that leaves some out
        unsigned name = 0;
        bool tried = false;
        int threshold = -1;
        std::array<int, 4> places{};
        std::array<unsigned, 4> types{};
    };
    Linked& form(bool cutting);

    std::string fragment;
    std::vector<std::string> uniformNames;
    std::array<Linked, 2> forms;
    int serial = 0;
};

} // namespace engine
