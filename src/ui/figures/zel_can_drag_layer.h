// One building of the city: its pictures and armature on a footprint that is a diamond, and what shows
// while the player handles it. It begins as one that is being placed, with buttons to confirm and to
// cancel. Such a one and a selected one can be dragged; any other lets its touches through to the map.
// It doesn't move by itself: it tells its listener, who knows the grid. What is missing of pictures,
// fonts and armature is left out.
#pragma once

#include "ui/figures/building_working_state.h"
#include "ui/figures/kx_armature.h"
#include "ui/widgets/zel_drag_layer.h"

#include <optional>

class ZelButton;
class ZelLabelTTF;
class ZelProgressBar;

class ZelCanDragLayer : public ZelLayerColor, public KxArmatureHolder {
public:
    // Each of these may remove the building.
    struct Listener {
        virtual void notifyNodeMove(int craft, engine::Vec2 corner) = 0; // where the finger has taken it
        virtual void selectBuilding(int craft) = 0;                      // a tap
        virtual void onBuildingApparenceUpdated(int craft) = 0;
        virtual void confirmPressed() = 0;
        virtual void cancelPressed() = 0;

    protected:
        ~Listener() = default;
    };

    struct Look {
        engine::Vec2 size{0};
        int footprint = 1;       // cells on each side
        std::string basePicture; // empty: a lawn
        std::string buildingPicture;
        std::string name;
        int level = 1;
    };

    ZelCanDragLayer(Listener& listener, int craft, const Config::RoleModelConfig& model, const Look& look);

    void setSelected(bool on); // either way it is placed from now on
    void showDir(bool on);     // the four arrows
    void setBuildingCanBuild(bool can);
    void setBuildingWorkingState(BuildingWorkingState state) { requestedState = state; } // shows in the next frame
    void pointAtConfirmButton();                                                         // for the tutorial
    KxArmature* getArmature() const override { return armature.get(); }

    // What floats above it. Whoever knows the clock tells the time left in each frame.
    void showProgress(int secondsLeft, int totalSeconds);
    void endProgress();
    void showCountdown(int secondsLeft, bool on);
    bool showFundCallout(const std::string& picture, bool on); // false: there is no such picture
    void hideFundCallout();
    bool isFundCalloutShown() const;
    void showGathered(const std::string& listFrame); // once, in its place

    bool touchBegan(const engine::Touch& touch) override;
    void touchMoved(const engine::Touch& touch) override;
    void touchEnded(const engine::Touch& touch) override;
    void touchCancelled(const engine::Touch& touch) override;

protected:
    void tick(float seconds) override;

private:
    enum class State { beingPlaced, selected, placed };
    using Nodes = std::vector<engine::Ref<Node>>;

    engine::Ref<engine::Sprite> addStanding(const std::string& tag, float scale, int z);
    void addLawn();
    engine::Ref<ZelButton> addButton(const std::string& tag, float pixelsFromMiddle, void (Listener::*pressed)());
    void addArrows();
    void addLabel(const std::string& text, const char* fontStyle, float fontPixels, const char* colorName,
                  float pixelsAbove);
    void playWorkingState();
    void addProgressBar();
    engine::Ref<Node> addCallout(const std::string& tag);
    static engine::Ref<ZelLabelTTF> addTimeLabel(Node& parent, float fontPixels, float y);

    Listener& listener;
    const int craft, footprint;
    State state = State::beingPlaced;
    BuildingWorkingState workingState = BuildingWorkingState::idle, requestedState = workingState;

    engine::Ref<KxArmature> armature;
    engine::Ref<ZelButton> cancelButton, confirmButton;
    engine::Ref<engine::Sprite> grid; // green or red below it while it is moved
    bool gridIsGreen = false;
    Nodes arrows, labels;

    engine::Ref<ZelProgressBar> progressBar;
    engine::Ref<Node> countdownCallout, fundCallout;
    engine::Ref<ZelLabelTTF> progressLabel, countdownLabel;
    std::optional<int> progressSeconds, countdownSeconds; // on the labels
    std::string fundPicture;

    // Of the present touch. Further fingers are taken, so that nobody below feels them, and only end a tap.
    std::optional<int> finger;
    bool tap = false;
    engine::Vec2 touchStart{0}; // in the view
    engine::Vec2 lastTouch{0};  // in the world
    engine::Vec2 draggedTo{0};  // in the parent
};
