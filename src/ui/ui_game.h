// What the interface asks of the game above it. The game derives from this and installs itself at
// start-up; until then every question has its neutral answer.
#pragma once

#include "engine/scene/node.h"

#include <string>
#include <vector>

class UIGame {
public:
    static UIGame& get();
    static void install(UIGame* game); // null: the neutral answers again

    virtual ~UIGame() = default;

    // The named layers of the newest scene, on which the scripts build their screens.
    virtual engine::Node* getRoot(const std::string& /*name*/) { return nullptr; }
    virtual std::vector<engine::Ref<engine::Node>> getRoots() { return {}; }
    // Makes a fresh scene and shows it instead of the running one. From here on getRoot() answers its
    // layers: they are filled before the scene runs.
    virtual void showNewScene() {}

    virtual engine::Node* getBaseLayer() { return nullptr; } // on which those layers stand
    virtual void setWorldScaleRatio(float /*ratio*/) {}      // on top of the scale that fits the window
    virtual bool hasJustResumed() { return false; }          // the game is back from the background for a few frames

    virtual void initCity(const std::string& /*viewName*/) {} // a city view has been made
    virtual void notifyCityTouch(bool /*moved*/) {} // the last finger has left its map: after a drag, or a tap
    virtual void clearCity() {}                     // forgets the city's buildings, whose nodes are about to go

    virtual std::string getPackageStatus() { return {}; } // the versions, as the loading screen shows them; "": not
    virtual bool isPatchShown() { return false; }         // a patch is running, and the launch screen shows it
};
