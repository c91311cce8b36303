// The movements that scripts describe, and play on widgets by name. An unknown name does nothing. In the
// effects of a battle all times follow its speed.
#pragma once

#include "engine/scene/action.h"
#include "ui/manager/ui_manager.h"

// One step of a widget's movement.
struct UIActionVeskData {
    static constexpr const char* scriptKind = "UIActionVeskData";
    static constexpr std::array fieldNames{"type", "time", "targetType", "p1", "p2", "p3", "reverse"};
    i32 type{}, time{}, targetType{}, p1{}, p2{}, p3{}, reverse{};
};

// UIActionVeskData::type, with what p1, p2 and p3 mean. Lengths, tensions and speeds are thousandths. "Points"
// is the number of a list that UIManager keeps, in pixels: it serves one action.
enum class UIActionType {
    delay = 0,
    move = 1,   // x, y
    rotate = 2, // degrees
    skew = 3,   // degrees in x, y
    scale = 4,  // percent in x, y
    fadeIn = 5,
    fadeOut = 6,
    fadeTo = 7,                 // opacity
    tint = 8,                   // red, green, blue
    repeat = 9,                 // count, 1 for forever: repeats what stands before it, and ends the list
    acceleratedMove = 10,       // x, y, speed at the start
    bezier = 11,                // three points
    cardinalSpline = 12,        // points, tension
    catmullRom = 13,            // points
    acceleratedBezier = 14,     // three points, speed
    acceleratedSpline = 15,     // points, tension, speed
    acceleratedCatmullRom = 16, // points, speed
    shake = 17,                 // range, columns, rows
    progressBar = 18,           // percent from, to
    scroll = 19,                // not 0 for up and down, distance
    progressTimer = 20,         // percent from, to
    orbit = 21,                 // angle z, its change, angle x; `reverse` is the change of that
    ease = 22,                  // has no effect
    chordSpline = 23,           // points, tension
};

// For a widget of that kind. Empty when the descriptor gives no action there.
engine::Action turnUIActionVeskDataToKxActionInterval(const UIActionVeskData& descriptor, UINodeType kind);

// One after the other. A list without a repeat takes the tag only from 1 on.
void setUINodeAction(UIManager::Name name, const std::vector<UIActionVeskData>& descriptors, int tag);

// Of a sprite that was made from a list frame, in place of what it has played so far.
void playListFrame(UIManager::Name name, int frameDelayMs, int repeatCount, bool forever);
