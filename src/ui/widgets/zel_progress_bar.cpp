#include "ui/widgets/zel_progress_bar.h"

#include "engine/files/files.h"
#include "framework/text/config_loader.h"
#include "ui/units.h"
#include "ui/zel_widget_listener.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <utility>

using engine::Ref;
using engine::Vec2;

Ref<ZelProgressBar> ZelProgressBar::create(Picture background, Picture bar) {
    if (!background || !bar)
        return {};
    const auto widget = engine::make<ZelProgressBar>(background);
    widget->ZelProgressBar::resetProgessSprite(bar); // else GCC 16 takes it for a masked bar, and warns
    return widget;
}

ZelProgressBar::ZelProgressBar(Picture background) {
    setAnchor(Vec2(0.5f));
    add(pictures);
    resetBackgroundSprite(std::move(background));
}

// The value

void ZelProgressBar::setValue(float to) {
    if (std::isnan(to))
        return;
    value = std::clamp(to, minimum, maximum);
    valueWasSet();
}

void ZelProgressBar::valueWasSet() {
    if (snappingInterval > 0)
        value = std::floor(value / snappingInterval + 0.5f) * snappingInterval;
    showValue();
    ZelWidgetListener::get().touchedAt(worldAnchor());
    if (onValueChanged)
        onValueChanged(*this);
}

void ZelProgressBar::setMinimumValue(float to) {
    minimum = to;
    if (minimum >= maximum)
        maximum = minimum + 1;
    setValue(value);
}

void ZelProgressBar::setMaximumValue(float to) {
    maximum = to;
    if (maximum <= minimum)
        minimum = maximum - 1;
    setValue(value);
}

void ZelProgressBar::setReverseShow(bool on) {
    reverse = on;
    setValue(value);
}

void ZelProgressBar::showValue() {
    if (!bar)
        return;
    const float width = (value - minimum) / (maximum - minimum) * fullSize.x;
    const float left = reverse ? fullSize.x - width : 0;
    bar->setPart({{left, 0}, {width, fullSize.y}});
    bar->setPosition({(size().x - fullSize.x) / 2 + left, size().y / 2});
}

// The pictures. They stay below what else stands on the bar.

void ZelProgressBar::resetBackgroundSprite(Picture picture) {
    if (!picture)
        return;
    if (background)
        background->remove();
    background = std::move(picture);
    setSize(background->bounds().size);
    background->setAnchor(Vec2(0.5f));
    background->setPosition(size() / 2.0f);
    pictures->add(background, 0);
    showValue();
}

void ZelProgressBar::resetProgessSprite(Picture picture) {
    if (!picture)
        return;
    if (bar)
        bar->remove();
    bar = std::move(picture);
    fullSize = bar->frame().rect.size;
    bar->setAnchor({0, 0.5f});
    pictures->add(bar, 1);
    setValue(value);
}

// The movie

void ZelProgressBar::setMovie(float from, float to, float speed, bool wrapUnits) {
    if (from < 0 || to < 0)
        return;
    movie = Movie{from, to, speed, wrapUnits};
    setTicking(true);
}

void ZelProgressBar::tick(float seconds) {
    const float step = seconds * movie->speed, way = movie->target - movie->current;
    const bool done = std::abs(way) <= step;
    movie->current = done ? movie->target : movie->current + std::copysign(step, way);
    const float reached = movie->wrapUnits ? movie->current - std::trunc(movie->current) : movie->current;

    movie->sinceReport += seconds;
    const bool reports = reportInterval > 0 && (done || movie->sinceReport > reportInterval);
    if (reports)
        movie->sinceReport = 0;
    if (done) {
        movie.reset();
        setTicking(false);
    }
    const Ref<Node> self(this); // who hears of the value may remove the bar, or start another movie
    setValue(reached);
    if (reports && onMovieDistance)
        onMovieDistance(*this);
}

// Touches

bool ZelProgressBar::touchBegan(const engine::Touch& touch) {
    const Vec2 point = toLocal(touch.world);
    return point == glm::clamp(point, Vec2(0), size()) && g_GetNodeVisible(*this);
}

Vec2 ZelProgressBar::getTouchLocationInControl(const engine::Touch& touch) const {
    const Vec2 point = toLocal(touch.world);
    return {std::clamp(point.x, 0.0f, size().x), point.y};
}

float ZelProgressBar::valueForLocation(Vec2 location) const {
    return size().x > 0 ? minimum + location.x / size().x * (maximum - minimum) : minimum;
}

// The masked bar

std::optional<progressBarConfig> progressBarConfig::load(const std::string& name) {
    const std::string file = "ui/" + name + ".bconf", text = engine::Files::get().read(file);
    Kelm::ConfigLoader loader;
    if (!engine::Files::get().exists(file) || !loader.load(text.data(), text.size()))
        return {};
    const auto number = [&](const char* key) { // a minus sign counts, in two's complement
        const Kelm::ConfigItem item{Kelm::readFieldText(loader, nullptr, key, "SIZE32", {"0"}, false, nullptr)};
        return float(i32(item.getIntegerU()));
    };
    return progressBarConfig{{number("offset_x"), number("offset_y")}, number("length")};
}

Ref<ZelMaskedProgressBar> ZelMaskedProgressBar::create(Picture background, Picture bar, Picture mask,
                                                       const progressBarConfig& config) {
    if (!background || !bar || !mask)
        return {};
    const auto widget = engine::make<ZelMaskedProgressBar>(background, mask, config);
    widget->resetProgessSprite(bar);
    return widget;
}

ZelMaskedProgressBar::ZelMaskedProgressBar(Picture background, Picture maskPicture, const progressBarConfig& config)
    : ZelProgressBar(std::move(background)),
      mask(std::move(maskPicture)),
      config(config) {
    const float zoom = std::max(1.0f, engine::Screen::get().fitScale());
    pixelsPerPoint = PointToPixel(zoom);
    mask->blend = {engine::Factor::zero, engine::Factor::srcAlpha};
    place(*mask, 0);

    const Vec2 pixels = glm::max(mask->frame().rect.size * pixelsPerPoint, 1.0f);
    composed = engine::make<engine::RenderTexture>(truncateTo<int>(pixels.x), truncateTo<int>(pixels.y));
    const auto shown = engine::make<engine::Sprite>();
    shown->setTexture(composed);
    shown->setAnchor(Vec2(0));
    shown->setScale(Vec2(1 / zoom));
    shown->setPosition(config.offset);
    add(shown);
}

void ZelMaskedProgressBar::place(engine::Sprite& picture, float slide) const {
    picture.setAnchor(Vec2(0));
    picture.setScale(Vec2(pixelsPerPoint));
    picture.setPosition((Vec2(slide, 0) - config.offset) * pixelsPerPoint);
}

void ZelMaskedProgressBar::resetProgessSprite(Picture picture) {
    if (picture)
        bar = std::move(picture);
    showValue();
}

void ZelMaskedProgressBar::showValue() { changed = true; }

void ZelMaskedProgressBar::renderContent(engine::Canvas& canvas) {
    if (bar && (std::exchange(changed, false) || composed->lost())) {
        const float missing = config.length * (getMaximumValue() - getValue());
        place(*bar, reverse ? missing : -missing);
        const engine::Target target(canvas, composed, engine::Space::own);
        bar->render(canvas);
        mask->render(canvas);
    }
    Node::renderContent(canvas);
}
