/*
 * Registers a shader that can't compile before any GL context exists, then creates one and checks
 * that the pool drops the shader while its sprite still draws.
 */
#include "ui/drawing/zel_shader_program_pool.h"

#include "engine/pictures/sprite.h"
#include "engine/scene/stage.h"
#include "ui/widget_test.h"

#include <algorithm>

namespace {

TEST(ShaderPool, DropsAShaderThatANewContextRefuses) {
    ZelShaderProgramPool& pool = ZelShaderProgramPool::getInstance();
    ASSERT_TRUE(pool.registerShader("broken", "nonsense", {})) << "there is no context to say so";
    // Must come after the registration above, which succeeds just because nothing can compile the
    // source yet.
    engine::Driver driver;
    const auto sprite = engine::make<engine::Sprite>();
    sprite->setFrame(WidgetTest::plain(40, 40, {200, 100, 0}));
    sprite->program = pool.findShader("broken");
    engine::Stage::get().scene()->add(sprite);
    driver.step();
    driver.step();
    expectNear(driver.pixel(5, 5), {200, 100, 0});
    EXPECT_FALSE(pool.findShader("broken"));

    // With a context the refusal is immediate and logs a different fault.
    EXPECT_FALSE(pool.registerShader("broken", "nonsense", {}));
    EXPECT_EQ(std::ranges::count(driver.log, "fault: RefreshRegister Failed"), 1);
    EXPECT_EQ(std::ranges::count(driver.log, "fault: RegisterShader Failed"), 1);
}

}
