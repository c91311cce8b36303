// All that fills: progress bars and progress timers.
#include "engine/files/files.h"
#include "engine/pictures/progress_timer.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "tables/presentation.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/drawing/zel_gray_sprite.h"
#include "ui/widgets/zel_progress_bar.h"

using engine::ProgressTimer;
using engine::Ref;
using engine::Vec2;
using Name = const std::string&;

namespace {

UIManager& ui() { return UIManager::getInstance(); }

// Bars

void createBar(Name name, Name parent, const std::function<Ref<ZelProgressBar>()>& make) {
    // All the commands here that create a bar pass through this function, so each bar gets its
    // movie callback, whatever pictures it is made of.
    ui().create(name, parent, UINodeType::progressBar, [&] {
        const Ref<ZelProgressBar> bar = make();
        // The maker may return null, for instance when a style isn't found. Null is then passed on
        // to create as it is.
        if (bar)
            bar->onMovieDistance = [](ZelProgressBar& sender) {
                // The callback outlives this call, while name is just a reference to the caller's
                // string. So it captures nothing and asks the sender for its current name when the
                // event comes. A bar without node info reports nothing.
                if (const UINodeInfo* info = UINodeInfo::of(&sender))
                    ui().processProgressbarMovieDistance(info->name);
            };
        return bar;
    });
}

// The additive flag of a tag doesn't count for the pictures of a bar.
Ref<ZelGraySprite> pictureOf(Name tag) {
    // Null if no sprite could be made for the tag; callers have to reckon with that.
    const Ref<ZelGraySprite> picture = CreateTempSprite(tag);
    if (picture)
        picture->blend = {};
    return picture;
}

// Both pictures are given as files. They don't pass through pictureOf, which is for tags.
void r_CreateProgressBar(Name name, Name parent, Name backgroundFile, Name barFile) {
    createBar(name, parent, [&] {
        return ZelProgressBar::create(ZelGraySprite::create(backgroundFile), ZelGraySprite::create(barFile));
    });
}

void r_CreateProgressBarByResource(Name name, Name parent, Name backgroundTag, Name barTag) {
    createBar(name, parent, [&] { return ZelProgressBar::create(pictureOf(backgroundTag), pictureOf(barTag)); });
}

// The style's row names three pictures and a configuration. The pictures go in as background, bar
// and mask, the order that r_CreateProgressBarWithMask uses too.
void r_CreateMaskProgressBarWithStyleName(Name name, Name parent, Name styleName) {
    createBar(name, parent, [&]() -> Ref<ZelProgressBar> {
        const auto style = findNamed<MaskProgressBarInfoReader>("progress bar", styleName);
        // The configuration is loaded only if the style was found. If either is missing, config is
        // empty and no bar is made.
        const auto config = style ? progressBarConfig::load(style->configuration) : std::nullopt;
        if (!config)
            return {};
        return ZelMaskedProgressBar::create(pictureOf(style->firstStyle), pictureOf(style->secondStyle),
                                            pictureOf(style->thirdStyle), *config);
    });
}

// The bar slides over the mask's whole width. The cover lies on top, if there is one. Scripts count on
// getting a bar whatever they name: without the other three pictures it is the usual one.
void r_CreateProgressBarWithMask(Name name, Name parent, Name backgroundFile, Name barFile, Name maskFile,
                                 Name coverFile) {
    const engine::Files& files = engine::Files::get();
    // The cover isn't tested, since a bar can do without it. If any of the other three files is
    // missing, the whole bar comes from a named style, and the cover is dropped too.
    if (!files.exists(backgroundFile) || !files.exists(barFile) || !files.exists(maskFile))
        return r_CreateMaskProgressBarWithStyleName(name, parent, "HpBar1");
    createBar(name, parent, [&] {
        const auto mask = ZelGraySprite::create(maskFile), cover = ZelGraySprite::create(coverFile);
        // The length is the mask's width in its own units. A file that exists may still give no
        // sprite, so a null mask counts as length 0.
        const auto bar =
            ZelMaskedProgressBar::create(ZelGraySprite::create(backgroundFile), ZelGraySprite::create(barFile), mask,
                                         {.length = mask ? mask->size().x : 0});
        // The cover is a child of the bar, placed at its middle: for a bar of 200 by 20 that is
        // (100, 10). As a child it moves with the bar.
        if (bar && cover) {
            cover->setPosition(bar->size() / 2.0f);
            bar->add(cover);
        }
        return bar;
    });
}

void r_SetProcessBarValue(Name name, Percent value) { onWidget<&ZelProgressBar::setValue>(name, value); }

int r_getProgressBarValue(Name name) {
    constexpr double tolerance = 1e-3; // 0.53f lies a little below 0.53
    return truncateTo<int>(onWidget<&ZelProgressBar::getValue>(name) * 100.0 + tolerance);
}

void r_SetProgressBarHideBackGround(Name name, bool hide) {
    ui().with<ZelProgressBar>(name, [&](ZelProgressBar& bar) { bar.getBackgroundSprite().setVisible(!hide); });
}

// The template argument is the method of the bar that takes the new picture, so one function
// serves both the background and the progress sprite. The tag loses its additive flag here as
// well.
template<auto reset> void setPicture(Name name, Name tag) {
    ui().with<ZelProgressBar>(name, [&](ZelProgressBar& bar) { (bar.*reset)(pictureOf(tag)); });
}

// Their movies

void r_SetProgressBarMovieWithSetMod(Name name, Percent from, Percent to, Seconds duration, bool wrapUnits) {
    // The bar wants a speed, so the distance is divided by the duration: from 0.2 to 0.8 in 3
    // seconds is 0.2 a second. The distance is absolute, so a falling bar has a positive speed
    // too. Without a duration the division is avoided: the movie starts and ends at the target,
    // with speed 0. If from is negative as well, nothing happens.
    if (duration > 0)
        onWidget<&ZelProgressBar::setMovie>(name, from, to, std::abs(to - from) / duration, wrapUnits);
    else if (from >= 0)
        onWidget<&ZelProgressBar::setMovie>(name, to, to, 0, wrapUnits);
}

// The same movie with wrapUnits turned on.
void r_SetProgressBarMovie(Name name, Percent from, Percent to, Seconds duration) {
    r_SetProgressBarMovieWithSetMod(name, from, to, duration, true);
}

void r_SetProgressBarMovieDistanceEventId(Name name, int eventId, Seconds interval) {
    // The event id and the interval are set together, inside the lookup of the bar, so a widget of
    // another type doesn't get the event id alone. The event itself is reported by the callback
    // that createBar sets.
    ui().with<ZelProgressBar>(name, [&](ZelProgressBar& bar) {
        ui().setUINodeEventId(name, movieDistanceReached, eventId);
        bar.setMovieDistanceTimeProcess(interval);
    });
}

// Milliseconds between two percentages, at so many thousandths of the bar a second.
int r_GetProgressBarMovieTime(int from, int to, int speed) {
    // A percent is 10 thousandths and a second 1000 milliseconds, hence the factor. From 20 to 80
    // at a speed of 200 is 60 * 10000 / 200 = 3000. The difference is taken in 64 bits, and the
    // result is saturated to fit an int. Speed 0 gives 0 instead of a division by zero.
    return speed == 0 ? 0 : saturate(std::abs(i64(to) - from) * 10'000 / speed);
}

// Timers

void r_CreateProgressTimerObject(Name name, Name parent, Name tag) {
    // The picture keeps the blend of its tag, unlike those of bars. Without a picture there is no
    // timer.
    ui().create(name, parent, UINodeType::progressTimer, [&] {
        const auto picture = CreateTempSprite(tag);
        return picture ? engine::make<ProgressTimer>(picture) : nullptr;
    });
}

// Writes straight into a field of the timer. Rows of the table name Value explicitly, because the
// function's address is taken there and no argument is at hand to deduce it from.
template<auto member, class Value> void setOfTimer(Name name, Value value) {
    ui().with<ProgressTimer>(name, [&](ProgressTimer& timer) { timer.*member = value; });
}

// For the fields that are a pair, one share for each axis.
template<auto member> void setSharesOfTimer(Name name, Thousandths x, Thousandths y) {
    setOfTimer<member>(name, Vec2(x.value, y.value));
}

void r_SetProgressTimerType(Name name, int type) {
    // The number comes from a script, so it is compared with the known types before the cast. Any
    // other number leaves the timer's type as it was.
    if (type == int(ProgressTimer::Type::radial) || type == int(ProgressTimer::Type::bar))
        setOfTimer<&ProgressTimer::type>(name, ProgressTimer::Type(type));
}

}

// SetProgressTimerPercentage takes a plain float and stores it as given, while the values of bars
// arrive as Percent. r_getProgressBarValue and r_GetProgressBarMovieTime return numbers, so they
// are registered directly; the others are deferred.
const ScriptTable uiBars{
    spaces(0, 3, 10),
    {
        DEFERRED(CreateProgressBar),
        DEFERRED(CreateProgressBarByResource),
        DEFERRED(CreateMaskProgressBarWithStyleName),
        DEFERRED(CreateProgressBarWithMask),
        DEFERRED(SetProcessBarValue),
        SCRIPT_FN(getProgressBarValue),
        deferred<"SetProgressBarReverseShow", onWidget<&ZelProgressBar::setReverseShow>>(),
        DEFERRED(SetProgressBarHideBackGround),
        deferred<"SetProgressBarProgressSprite", &setPicture<&ZelProgressBar::resetProgessSprite>>(),
        deferred<"SetProgressBarBackgroundSprite", &setPicture<&ZelProgressBar::resetBackgroundSprite>>(),

        DEFERRED(SetProgressBarMovie),
        DEFERRED(SetProgressBarMovieWithSetMod),
        DEFERRED(SetProgressBarMovieDistanceEventId),
        SCRIPT_FN(GetProgressBarMovieTime),

        DEFERRED(CreateProgressTimerObject),
        DEFERRED(SetProgressTimerType),
        deferred<"SetProgressTimerPercentage", &setOfTimer<&ProgressTimer::percentage, float>>(),
        deferred<"SetProgressTimerReverseDirection", &setOfTimer<&ProgressTimer::reversed, bool>>(),
        deferred<"SetProgressTimerMidpoint", &setSharesOfTimer<&ProgressTimer::midpoint>>(),
        deferred<"SetProgressTimerBarChangeRate", &setSharesOfTimer<&ProgressTimer::barChangeRate>>(),
    },
};
