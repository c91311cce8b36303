/*
 * Builds GL programs from fragment text when they are first needed and puts them into use. ready()
 * and use() both go through form(), which links one of two variants, plain or cutting by alpha,
 * and keeps the outcome, failure included, until the context number changes. Linking also records
 * where each uniform sits and what type it has, and use() relies on this record to send its
 * values.
 */
#include "engine/gpu/program.h"

#include "engine/base/log.h"
#include "engine/gpu/gpu.h"

#include <GLES2/gl2.h>
#include <algorithm>

namespace engine {

namespace {

// z is fixed at 0 and the third component goes out as w, so the GPU still divides by it: x = 1
// with w = 2 lands at 0.5.
constexpr const char* vertexText = R"(
attribute vec3 a_position; // x, y and w
attribute vec2 a_texCoord;
attribute vec4 a_color;
varying vec4 v_color;
varying vec2 v_texCoord;
void main() {
    gl_Position = vec4(a_position.xy, 0.0, a_position.z);
    v_color = a_color;
    v_texCoord = a_texCoord;
}
)";

constexpr const char* fragmentHead = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
varying vec4 v_color;
varying vec2 v_texCoord;
uniform sampler2D u_texture;
)";

// Puts a main() of our own around that of the text.
constexpr const char* cuttingHead = "#define main paintPixel\n";
// By here the text's own main() is called paintPixel(), and the #undef frees the name for this
// one. A discarded pixel leaves the stencil untouched too, which is what lets alpha shape a mask.
// With a threshold of 0.5, an alpha of exactly 0.5 goes.
constexpr const char* cuttingTail = R"(
#undef main
uniform float u_alphaThreshold;
void main() {
    paintPixel();
    if (gl_FragColor.a <= u_alphaThreshold)
        discard;
}
)";

std::string logOf(unsigned name, decltype(glGetShaderiv) ask, decltype(glGetShaderInfoLog) read) {
    GLint length = 0;
    ask(name, GL_INFO_LOG_LENGTH, &length);
    // GL counts the closing zero in length but not in written, so the resize below cuts it off.
    std::string text(std::max(length, 1), '\0');
    GLsizei written = 0;
    read(name, text.size(), &written, text.data());
    text.resize(written);
    while (text.ends_with('\n'))
        text.pop_back();
    return text;
}

unsigned compile(GLenum kind, const std::string& text) {
    const unsigned shader = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (good)
        return shader;
    logFault("a shader can't be compiled: %s", logOf(shader, glGetShaderiv, glGetShaderInfoLog).c_str());
    glDeleteShader(shader);
    return 0;
}

unsigned link(const std::string& fragment) {
    const unsigned vertexShader = compile(GL_VERTEX_SHADER, vertexText);
    const unsigned fragmentShader = compile(GL_FRAGMENT_SHADER, fragment);
    if (!vertexShader || !fragmentShader) {
        glDeleteShader(vertexShader); // 0 is no fault here
        glDeleteShader(fragmentShader);
        return 0;
    }
    const unsigned program = glCreateProgram();
    glAttachShader(program, vertexShader);
    glAttachShader(program, fragmentShader);
    // Places take effect only at linking, so they are bound before it. Both forms thus share one
    // layout of attributes.
    glBindAttribLocation(program, 0, "a_position");
    glBindAttribLocation(program, 1, "a_texCoord");
    glBindAttribLocation(program, 2, "a_color");
    glLinkProgram(program);
    glDeleteShader(vertexShader);
    glDeleteShader(fragmentShader);

    GLint good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    if (good)
        return program;
    logFault("a shader can't be linked: %s", logOf(program, glGetProgramiv, glGetProgramInfoLog).c_str());
    glDeleteProgram(program);
    return 0;
}

// Gives 0 for a uniform that the linker has dropped as unused; use() has no case for 0 and skips
// it.
unsigned typeOf(unsigned program, const std::string& uniform) {
    GLint count = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        char name[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(program, i, sizeof name, nullptr, &size, &type, name);
        if (uniform == name)
            return type;
    }
    return 0;
}

} // namespace

Program::Program(std::string fragment, std::vector<std::string> uniformNames)
    : fragment(std::move(fragment)),
      uniformNames(std::move(uniformNames)) {
    // With six names the last two go, so no loop runs past the four places of Linked. The
    // parameter has been moved from, hence this->.
    if (this->uniformNames.size() > Uniforms{}.size()) {
        logFault("a shader may have %zu uniforms, not %zu", Uniforms{}.size(), this->uniformNames.size());
        this->uniformNames.resize(Uniforms{}.size());
    }
}

Program::~Program() {
    if (serial != contextNumber())
        return;
    for (const Linked& form : forms)
        if (form.name)
            glDeleteProgram(form.name);
}

bool Program::ready() { return form(false).name != 0; }

bool Program::use(const Uniforms& uniforms, float alphaThreshold) {
    const bool cutting = alphaThreshold < 1;
    const Linked& linked = form(cutting);
    if (!linked.name)
        return false;

    glUseProgram(linked.name);
    if (cutting)
        glUniform1f(linked.threshold, alphaThreshold);
    for (std::size_t i = 0; i < uniformNames.size(); ++i) {
        const float* value = &uniforms[i].x;
        switch (linked.types[i]) {
        case GL_BOOL:
        case GL_FLOAT:
            glUniform1fv(linked.places[i], 1, value);
            break;
        case GL_FLOAT_VEC2:
            glUniform2fv(linked.places[i], 1, value);
            break;
        case GL_FLOAT_VEC3:
            glUniform3fv(linked.places[i], 1, value);
            break;
        case GL_FLOAT_VEC4:
            glUniform4fv(linked.places[i], 1, value);
            break;
        }
    }
    return true;
}

Program::Linked& Program::form(bool cutting) {
    const int now = contextNumber();
    if (serial != now) {
        // Forgets tried as well, so a text that failed gets another go in a new context.
        forms = {};
        serial = now;
    }
    Linked& linked = forms[cutting];
    // Without a context tried stays false, so the linking is merely put off.
    if (linked.tried || !now)
        return linked;

    // Set before onBroken can run: a handler that calls ready() gets the failure back instead of
    // linking again without end.
    linked.tried = true;
    linked.name = link(cutting ? std::string(fragmentHead) + cuttingHead + fragment + cuttingTail
                               : std::string(fragmentHead) + fragment);
    if (!linked.name && !cutting && onBroken)
        onBroken(*this);
    if (!linked.name)
        return linked;
    linked.threshold = glGetUniformLocation(linked.name, "u_alphaThreshold");
    for (std::size_t i = 0; i < uniformNames.size(); ++i) {
        linked.places[i] = glGetUniformLocation(linked.name, uniformNames[i].c_str());
        linked.types[i] = typeOf(linked.name, uniformNames[i]);
    }
    return linked;
}

} // namespace engine
