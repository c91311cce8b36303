// The map of the player's city, to drag and to zoom. It brings its own ground, starts on the map's middle,
// and tells the game of each touch on it (UIGame::notifyCityTouch). Pictures that are missing are left out.
#pragma once

#include "ui/views/zel_scroll_view.h"

class ZelCityView : public ZelScrollView {
public:
    static constexpr int cityPriority = 100; // whatever it is given: it is asked after ordinary widgets

    explicit ZelCityView(Vec2 viewSize);

    void directAddChild(engine::Ref<Node> child, int z, int tag); // to the view itself: it doesn't scroll

    void registerWithTouchDispatcher() override;

protected:
    void released(const Release& release) override;

private:
    void addGround();
    void addVeil();
};
