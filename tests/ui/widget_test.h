// A stage for widgets: a window, touches that reach them, and small pictures.
#pragma once

#include "engine/pictures/frame.h"
#include "engine/scene/stage.h"
#include "engine/testing/driver.h"
#include "ui/input/zel_touch_manager.h"
#include "ui/zel_widget_listener.h"

#include <functional>
#include <gtest/gtest.h>

// The driver is built before the touch manager is switched on, and the listener is removed while
// the driver still exists. Nothing can therefore call a fixture that is half destroyed once the
// engine shuts down.
struct WidgetTest : testing::Test, ZelWidgetListener {
    engine::Driver driver;
    std::vector<std::string> told; // by widgets that tell the interface

    explicit WidgetTest(engine::DriverOptions options = {}) : driver(std::move(options)) {
        ZelWidgetListener::install(this);
        ZelTouchManager::sharedTouchManager().enableDelegate(true, -1000);
    }
    ~WidgetTest() override { ZelWidgetListener::install(nullptr); }

    // Needs a scene on the stage. It returns the widget, so a member or a local can be initialised
    // with the call.
    template<class Widget> engine::Ref<Widget> show(engine::Ref<Widget> widget, engine::Vec2 position) {
        widget->setPosition(position);
        engine::Stage::get().scene()->add(widget);
        return widget;
    }

    static engine::Frame picture(int width, int height, const std::function<engine::Color(int x, int y)>& colorAt) {
        engine::Image image{width, height};
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // Half transparent red is {128, 0, 0, 128}, for example, and not {255, 0, 0, 128}.
                const engine::Color c = colorAt(x, y); // premultiplied
                image.rgba.insert(image.rgba.end(), {c.r, c.g, c.b, c.a});
            }
        // The function handed to the texture keeps its own copy of the image, since the local one
        // ends with this call.
        return engine::Frame::whole(engine::make<engine::Texture>(image, [image] { return image; }));
    }
    static engine::Frame plain(int width, int height, engine::Color color) {
        return picture(width, height, [&](int, int) { return color; });
    }
};

namespace engine {
// It has to stand in the namespace of Color, where gtest looks for it. The casts make numbers of
// the channels, which would otherwise print as characters.
inline void PrintTo(const Color& c, std::ostream* out) {
    *out << int(c.r) << "," << int(c.g) << "," << int(c.b) << "," << int(c.a);
}
}

// Compares red, green and blue but leaves out alpha. Each channel may differ by the tolerance, so
// 254 passes for 255.
inline void expectNear(engine::Color found, engine::Color expected, int tolerance = 1, int line = __builtin_LINE()) {
    EXPECT_TRUE(std::abs(found.r - expected.r) <= tolerance && std::abs(found.g - expected.g) <= tolerance &&
                std::abs(found.b - expected.b) <= tolerance)
        << "line " << line << ": found " << testing::PrintToString(found) << ", expected "
        << testing::PrintToString(expected);
}
