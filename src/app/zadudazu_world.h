// The root layer of the game's scene, whose frames are the main loop. It installs the game, shows the
// launch screen, checks for patches before every connection, and from then on drives the service, the
// deferred commands of the scripts and the game areas.
//
//   zadudazu_world.cpp          life cycle, main loop, the layers of the interface
//   zadudazu_world_launch.cpp   from the installation to the first patch check, and the way out when
//                              something fails
//   zadudazu_world_patch.cpp    what scripts and player see of patches, packages and downloads
//
// The interface may replace the whole scene (UIManager::clearAll). The new layer then carries on where
// the old one stood.
#pragma once

#include "app/patch_watch.h"
#include "engine/pictures/layer.h"

#include <map>
#include <string>
#include <vector>

class ZelLabelTTF;

class ZadudazuWorld : public engine::Layer {
public:
    ZadudazuWorld() = default;
    ~ZadudazuWorld() override;

    static engine::Ref<engine::Node> scene(); // with a new world; null: the game can't start
    static ZadudazuWorld* getBase();          // of the newest scene; null: none
    static bool prepareSystem(const std::string& resourceRoot);
    static void onApplicationBackgroundEvent(bool background);

    engine::Node* getRoot(const std::string& name) const; // null: unknown
    std::vector<engine::Ref<engine::Node>> getRoots() const;

    // For five frames after the first return from the background, and for one after each later one.
    bool hasJustResumed() const { return justResumed; }
    void setJustResumed() { justResumed = true; }
    static void setGlobalScaleRatio(float ratio); // of this world and of all later ones

protected:
    void tick(float dt) override;
    void render(engine::Canvas& canvas) override;

private:
    using Vec2 = engine::Vec2;

    // What hangs on the layer beside the interface.
    static constexpr int textOrder = 10'000; // z
    enum Tag { statusTag = 1000, promptTag = 1001, networkTag = 1100, launchTag = 5000 };

    bool init();
    void rescale();
    bool doCommonLaunch();
    void placeLayers(); // as the table says; those that exist keep what is on them
    void updateGame(float dt);

    void showInitialStatus();
    void showLaunchLayer();
    void skipCurrentLaunchLayer();
    void doCompletePrelaunch();
    static void resetAssembleCodes();
    static void reloadLoginConfig();

    void setTouchExit();
    void showExitingAndQuit();
    void tryRepatchFromTouchExit();
    void startPatchCheck();

    void watchDataPackageStatus();
    void watchDownloadStatus();
    void showPatchStatus();
    void showNetwork();
    void finishPatch();
    void startGame();

    // Offsets are pixels from the middle of the window.
    static engine::Ref<ZelLabelTTF> makeLabel(const std::string& text, float pixels, engine::Color stroke);
    void showText(const std::string& text, Vec2 offset = Vec2(0), int tag = statusTag,
                  engine::Color stroke = {0, 0, 0});
    void showStatus(const std::string& text); // instead of the one before; "": none
    void showClientText(const std::string& name, Vec2 offset, int tag);
    void showFailure(const std::string& text);

    bool justResumed = false;
    double worldTime = 0; // seconds
    u32 frameSerial = 0;
    std::map<std::string, engine::Ref<engine::Node>> roots;
    bool launchPending = true;
    bool touchExitShown = false;
    int exitCountdown = -1; // frames; -1: no exit is under way

    inline static PatchWatch patchWatch;
};
