// The screen: its size, the last touch, points, what the next loading screen does, and how labels are
// outlined.
#include "engine/base/screen.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "scriptapi/point2d.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/ui_game.h"
#include "ui/widgets/zel_label_ttf.h"

namespace {

// The touch is converted to the base layer's own coordinates before one axis is taken. Without a
// base layer the answer is -1, which is also a possible coordinate just beyond the origin, so it
// is no certain sign of failure.
int coordinateOfTouch(UIManager::Axis axis) {
    const engine::Node* base = UIGame::get().getBaseLayer();
    return base ? toMilli(base->toLocal(UIManager::getInstance().currentTouchPosition)[axis]) : -1;
}
int r_GetCurTouchPosX() { return coordinateOfTouch(UIManager::horizontal); }
int r_GetCurTouchPosY() { return coordinateOfTouch(UIManager::vertical); }

// Divides the scale out of the real frame size: a frame 1920 wide at a scale of 1.5 gives 1280,
// sent as thousandths.
int relativeFrameSize(UIManager::Axis axis) {
    return toMilli(engine::Screen::get().frameSize[axis] / UIManager::computeDemisionExceptScale());
}
int r_GetFrameRelativeWidth() { return relativeFrameSize(UIManager::horizontal); }
int r_GetFrameRelativeHeight() { return relativeFrameSize(UIManager::vertical); }
// Reads the design size, which takes no scale into account, unlike the frame sizes above.
int r_GetScreenHeightWide(UIManager::Axis axis) { return toMilli(engine::Screen::get().designSize[axis]); }
// Counts in ten-thousandths, not thousandths: 15000 means a ratio of 1.5.
void r_SetWorldScaleRatio(int ratio) { UIGame::get().setWorldScaleRatio(float(ratio) / 10'000); }

// Scripts pass coordinates as thousandths, so 1500 becomes 1.5.
Point2D r_CreatePoint2D(int x, int y) { return {float(x) / 1000, float(y) / 1000}; }
// Axis 0 is x; any other value gives y.
int r_GetPoint2DCoord(Point2D point, u8 axis) { return toMilli(axis == 0 ? point.x : point.y); }

void r_ReflushDatOnNextLoading() { UIManager::getInstance().setReflushDat(true); }

// Outlines of the labels that are made from now on

void r_SetLabelDefaultStrokeMode(int base, int factor) {
    // The two arguments have different scales: a base of 2000 becomes 2.0, a factor of 500 becomes
    // 0.05.
    setDefaultStrokeMode(float(base) * 0.001f, float(factor) * 0.0001f);
}
void r_SetLabelDefaultStrokeOffset(int x, int y) { setDefaultStrokeOffset({float(x) * 0.001f, float(y) * 0.001f}); }

}

const ScriptTable screenFunctions{
    everySpace,
    {
        SCRIPT_FN(GetCurTouchPosX),
        SCRIPT_FN(GetCurTouchPosY),
        SCRIPT_FN(GetFrameRelativeWidth),
        SCRIPT_FN(GetFrameRelativeHeight),
        SCRIPT_FN(GetScreenHeightWide),
        SCRIPT_FN(SetWorldScaleRatio),
        SCRIPT_FN(CreatePoint2D),
        SCRIPT_FN(GetPoint2DCoord),
        SCRIPT_FN(SetLabelDefaultStrokeMode),
        SCRIPT_FN(SetLabelDefaultStrokeOffset),
        script<"SetEnableHardwareEffect", &ZelLabelTTF::enableHardwareEffect>(),
        script<"GetOnlyStr", on<&UIManager::getOnlyStr>>(),
        SCRIPT_FN(ReflushDatOnNextLoading),
    },
};
