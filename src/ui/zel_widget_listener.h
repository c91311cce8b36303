// What widgets tell the interface above them, and the little that they ask of it. The UI manager
// derives from this and installs itself at start-up; until then nobody listens.
#pragma once

#include "engine/scene/node.h"

class ZelWidgetListener {
public:
    static ZelWidgetListener& get();
    static void install(ZelWidgetListener* listener); // null: nobody listens again

    virtual ~ZelWidgetListener() = default;

    // Buttons. Their clicks go to whoever asked the button itself, see ZelButton::addTarget.
    virtual void touchedAt(engine::Vec2 /*world*/) {} // before each event of a button
    virtual void buttonPressed() {}                   // any button; the scripts hear of it as event 1009
    virtual void touchUpInsideLongTime(engine::Node& /*button*/) {}

    // Text fields.
    virtual void editingBegan(engine::Node& /*field*/) {}
    virtual void editingEnded(engine::Node& /*field*/) {}

    // The picture that follows the finger.
    virtual void setDragUINode(const engine::Node* /*picture*/) {}
    virtual void dragMove(engine::Vec2 /*previous*/, engine::Vec2 /*current*/) {} // in the world
    virtual void dragMoveEnd(engine::Vec2 /*location*/) {}

    // A widget is about to drop the node: what is registered under it has to go.
    virtual void delNode(engine::Node* /*node*/, bool /*detach*/) {}
};
