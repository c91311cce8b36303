/*
 * Carries the game through the stages of its life: start, background, return and end. At launch,
 * languages and screen size are settled first, then the system is prepared, and then the scene is
 * made and shown. Going to the background saves and flushes before anything is paused, and coming
 * back undoes the pauses.
 */
#include "app/application_shell.h"

#include "app/zadudazu_world.h"
#include "engine/audio/audio.h"
#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/scene/stage.h"
#include "framework/service/service.h"
#include "framework/text/config_loader.h"
#include "launch/launch_managers.h"
#include "model/session/client_customs_set.h"
#include "net/net_message.h"
#include "tables/language.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/input/keypad_adapter.h"

using engine::Audio;
using engine::Stage;

namespace {

struct DimensionConfig {
    u32 width = 0, height = 0; // 0: as usual
    u8 realDimension = 0, forceSystemLanguage = 0;
    std::string fontNameForceLinkList;
    std::string forceGlobalCVLanguage;
};

// Ties each name in the file to its member. A new option needs a member above and a row here.
const Kelm::ConfigField<DimensionConfig> dimensionFields[] = {
    {"DimensionWidth", &DimensionConfig::width, {"0"}},
    {"DimensionHeight", &DimensionConfig::height, {"0"}},
    {"RealDimension", &DimensionConfig::realDimension, {"0"}},
    {"ForceSystemLanguage", &DimensionConfig::forceSystemLanguage, {"0"}},
    {"FontNameForceLinkList", &DimensionConfig::fontNameForceLinkList, {""}},
    {"ForceGlobalCVLanguage", &DimensionConfig::forceGlobalCVLanguage, {""}},
};

// Removes one pair of quotes if there is something between them: "abc" in quotes becomes abc,
// while text with a quote at just one end stays as it is.
std::string withoutQuotes(const std::string& text) {
    const bool quoted = text.size() > 2 && text.starts_with('"') && text.ends_with('"');
    return quoted ? text.substr(1, text.size() - 2) : text;
}

// A broken file counts as a missing one.
void readDimensions() {
    const std::string text = engine::Files::get().read("dimension.conf");
    Kelm::ConfigLoader loader;
    DimensionConfig config;
    if (text.empty() || !loader.load(text.data(), text.size()) || !Kelm::readFields(loader, dimensionFields, config))
        return;

    // A reference to the screen's own size, so the values take effect directly. Width and height
    // are independent: a file that gives only the width keeps the usual height.
    engine::Vec2& design = engine::Screen::get().designSize;
    if (config.width != 0)
        design.x = float(config.width);
    if (config.height != 0)
        design.y = float(config.height);
    // launch() has already set the languages once without a wish, so they are in place even when
    // this function returned early.
    resetLanguages(config.forceGlobalCVLanguage);

    std::map<std::string, std::string> links;
    LaunchInitialManager::parseKeySourceToMap(config.fontNameForceLinkList, "|", ":", links);
    // A pair counts only if both sides still hold text without their quotes. A name that is
    // already in the global map gets the new replacement.
    for (const auto& [name, replacement] : links)
        if (!withoutQuotes(name).empty() && !withoutQuotes(replacement).empty())
            g_fontNameForceLinkMap[withoutQuotes(name)] = withoutQuotes(replacement);
}

std::string findResourceRoot() {
    const Kelm::Service& service = Kelm::Service::getInstance();
    // The first argument names the resource folder. With no arguments, or an empty first one, it
    // is "Resources".
    const std::string argument = service.getArgc() > 0 ? service.getArgv()[0] : "";
    return argument.empty() ? "Resources" : argument;
}

}

void ApplicationShell::Wheel::wheel(int delta) { KeypadAdapter::getSharedAdapter().onKeyPadWheel(delta); }

bool ApplicationShell::launch() {
    // Called before the file is read, because readDimensions() may return without touching the
    // languages.
    resetLanguages();
    readDimensions();

    engine::Keys::get().add(keys);
    engine::Keys::get().add(wheel);
    Stage::get().frameInterval = 1 / 30.0f;
    // The system has to be prepared before a scene is asked for, and the frame interval is set
    // before the first scene is shown.
    ZadudazuWorld::prepareSystem(findResourceRoot());
    const engine::Ref<engine::Node> scene = ZadudazuWorld::scene();
    // Nothing has been shown at this point, so a failed start leaves the stage as it was.
    if (!scene)
        return false;
    Stage::get().show(scene);
    return true;
}

void ApplicationShell::end() {
    // Saving stands first, while launch, sound and service are still up; the service itself stops
    // last.
    ClientCustoms_Set::getInstance().saveAll(); // the session sends it when it closes
    closeLaunch();
    Audio::get().end();
    Kelm::Service::getInstance().stop();
}

void ApplicationShell::toBackground() {
    ClientCustoms_Set::getInstance().saveAll(); // the phone may end the game without another frame
    // Flushed after saving, so that anything the saving gives to the network can still leave
    // before the pause.
    NetMessage::getInstance().flush();
    Stage::get().pause();
    Audio::get().pauseMusic(true);
    Audio::get().pauseEffects(true);
    ZadudazuWorld::onApplicationBackgroundEvent(true);
}

void ApplicationShell::toForeground() {
    Stage::get().resume();
    Audio::get().pauseMusic(false);
    Audio::get().pauseEffects(false);
    // The world may not exist yet when the player returns early. The event below is static and is
    // sent either way.
    if (ZadudazuWorld* world = ZadudazuWorld::getBase())
        world->setJustResumed();
    ZadudazuWorld::onApplicationBackgroundEvent(false);
}
