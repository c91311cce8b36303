// What every widget has beside its node: it may clip what its descendants show, and it may have states.
#pragma once

#include "engine/scene/node.h"

class ZelNodeCommonAttr {
public:
    virtual engine::Vec2 getClipSize() const { return engine::Vec2(0); } // points of the node's own space
    void setClipped(bool clipped) { this->clipped = clipped; }           // it hides what lies beyond getClipSize()
    bool isClipped() const { return clipped; }
    virtual bool masksAway(engine::Vec2 /*world*/) const { return false; } // likewise where a mask hides them

    virtual void showState(int /*state*/) {} // as scripts ask for it: 0 plain, 1 gray, 2 highlighted, 3 both

protected:
    ~ZelNodeCommonAttr() = default;

private:
    bool clipped = false;
};

bool g_NodeCliped(const engine::Node& node, engine::Vec2 world); // some ancestor clips the point away
bool g_GetNodeVisible(const engine::Node& node);                 // it and all its ancestors are
