#include "ui/drawing/zel_gray_sprite.h"

#include "engine/app/platform.h"
#include "engine/pictures/frame_cache.h"
#include "ui/drawing/zel_shader_program_pool.h"

static constexpr const char* shaderText = R"(
uniform bool u_bgray;
uniform bool u_bhigh;
uniform float u_highlight;
void main() {
    vec4 texel = texture2D(u_texture, v_texCoord);
    if (u_bgray)
        texel.rgb = vec3(dot(texel.rgb, vec3(0.299, 0.587, 0.114)));
    if (u_bhigh)
        texel.rgb += u_highlight * texel.a;
    gl_FragColor = texel * v_color.a;
}
)";

void ZelSpriteLook::setSpriteState(int newState) {
    if (gray)
        newState = newState == 2 ? 3 : 1;
    processShaderState(newState);
}

void ZelSpriteLook::setGray(bool on) {
    if (on == gray)
        return;
    gray = on;
    if (gray)
        processShaderState(state == 2 ? 3 : 1);
    else
        processShaderState(state == 3 ? 2 : 0);
}

void ZelSpriteLook::processShaderState(int newState) {
    if (newState == state)
        return;
    state = newState;
    if (!state) {
        program = nullptr;
        return;
    }
    ZelGraySprite::prepareshader();
    program = ZelShaderProgramPool::getInstance().findShader("ZelGraySprite");
    const bool grayed = state == 1 || state == 3, lit = state == 2 || state == 3;
    uniforms[0].x = grayed;
    uniforms[1].x = lit;
    uniforms[2].x = lit ? 0.4f : 0;
}

void ZelGraySprite::prepareshader() {
    if (!ZelShaderProgramPool::getInstance().findShader("ZelGraySprite"))
        ZelShaderProgramPool::getInstance().registerShader("ZelGraySprite", shaderText,
                                                           {"u_bgray", "u_bhigh", "u_highlight"});
}

engine::Ref<ZelGraySprite> ZelGraySprite::create(const std::string& file) {
    auto sprite = engine::make<ZelGraySprite>();
    return sprite->setFile(file) ? sprite : nullptr;
}

engine::Ref<ZelGraySprite> ZelGraySprite::createWithTexture(engine::Ref<engine::Texture> texture) {
    return createWithSpriteFrame(engine::Frame::whole(std::move(texture)));
}

engine::Ref<ZelGraySprite> ZelGraySprite::createWithSpriteFrame(engine::Frame frame) {
    if (!frame.texture)
        return nullptr;
    auto sprite = engine::make<ZelGraySprite>();
    sprite->setFrame(std::move(frame));
    return sprite;
}

engine::Ref<ZelGraySprite> ZelGraySprite::createWithSpriteFrameName(const std::string& name) {
    auto sprite = engine::make<ZelGraySprite>();
    if (sprite->setFrame(name))
        return sprite;
    engine::messageBox(("Invalid spriteFrameName: " + name).substr(0, 255), "ERROR");
    return nullptr;
}

void ZelGraySprite::setSpriteState(int state) {
    look.setSpriteState(state);
    show();
}

void ZelGraySprite::setGray(bool gray) {
    look.setGray(gray);
    show();
}

void ZelGraySprite::show() {
    program = look.program;
    uniforms = look.uniforms;
}
