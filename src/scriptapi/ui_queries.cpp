// What the scripts ask about their widgets, and the events that they send to each other.
#include "bindings/records.h"
#include "engine/base/screen.h"
#include "script/VeskMessageParamManager_Set.h"
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "tables/presentation.h"
#include "ui/UIGame.h"
#include "ui/UIPictures.h"
#include "ui/ZelButton.h"

using Name = const std::string&;
using Kelm::TinyBinary;

namespace {

UIManager& ui() { return UIManager::getInstance(); }

// An absent text becomes an empty string, so the script always receives a string.
std::string r_GetLabelText(Name name) { return ui().getLabelText(name).value_or(""); }
// The cast cuts the fraction off: a width of 12.9 gives 12. Label sizes are whole units here,
// whereas the touch and screen functions below answer in thousandths.
int r_GetLabelWidth(Name name) { return int(ui().getLabelSize(name).x); }
int r_GetLabelHeight(Name name) { return int(ui().getLabelSize(name).y); }
// Turns the script's number into a flag: 0 is one axis, anything else the other.
int r_GetPictureWideHeight(Name tag, int axis) { return getPictureWideHeight(tag, axis != 0); }

// The count is written from inside the callback. If the callback doesn't run, the initial 0 is
// what the script gets.
int r_GetButtonTouchHoldCount(Name name) {
    int count = 0;
    ui().with<ZelButton>(name, [&](ZelButton& button) { count = button.getTouchHoldCount(); });
    return count;
}

// Tests whether the pointer is set and not what it points to, so an empty value still counts as
// custom data.
bool r_CheckUINodeStringHasCustomData(Name name, Name key) { return ui().getUINodeStringCustomData(name, key); }

// Gives the script a copy of the stored value. For a missing key it traces the widget and the key,
// then returns an empty value, so a script that expects gaps should ask
// CheckUINodeStringHasCustomData first.
TinyBinary r_GetUINodeStringCustomData(Name name, Name key) {
    if (const TinyBinary* value = ui().getUINodeStringCustomData(name, key))
        return *value;
    VeskGame::get().traceLog(name + " has not custom data, key = " + key);
    return {};
}

// 0 stands both for an unknown name and for a row that lists no frames.
int r_GetUIListframeNumber(Name name) {
    const auto row = UIListFrameInfoReader::getInstance().getItemFromName(name);
    return row ? int(row->frames.size()) : 0;
}

// The screen. World points are those of the design, which the base layer fits into the frame.

int coordinateOfTouch(UIManager::Axis axis) {
    // There may be no base layer to convert to, and then -1 is returned. Otherwise the local
    // coordinate is multiplied before the cast, so 12.5 gives 12500 and not 12000.
    const engine::Node* base = UIGame::get().getBaseLayer();
    return base ? int(base->toLocal(ui().currentTouchPosition)[axis] * 1000) : -1;
}
int r_GetCurTouchPosX() { return coordinateOfTouch(UIManager::horizontal); }
int r_GetCurTouchPosY() { return coordinateOfTouch(UIManager::vertical); }

// Multiplies by 1000 while the value is still a float and casts last, so that the division loses
// as little as possible. A frame of 1920 at a scale of 1.5 gives 1280000.
int relativeFrameSize(UIManager::Axis axis) {
    return int(engine::Screen::get().frameSize[axis] * 1000 / UIManager::computeDemisionExceptScale());
}
int r_GetFrameRelativeWidth() { return relativeFrameSize(UIManager::horizontal); }
int r_GetFrameRelativeHeight() { return relativeFrameSize(UIManager::vertical); }
// Takes the design size as it is, with no scale divided out.
int r_GetScreenHeightWide(UIManager::Axis axis) { return int(engine::Screen::get().designSize[axis] * 1000); }
// One whole is 10000 here, so 12500 sets a ratio of 1.25.
void r_SetWorldScaleRatio(int ratio) { UIGame::get().setWorldScaleRatio(float(ratio) / 10'000); }

// The script has only whole numbers for coordinates: 1500 and -250 become the point 1.5, -0.25.
Point2D r_CreatePoint2D(int x, int y) { return {float(x) / 1000, float(y) / 1000}; }
// The 1000.0 makes the product a double before it is cut to an integer. A coordinate of 1.5 comes
// back as 1500; every axis but 0 reads y.
int r_GetPoint2DCoord(Point2D point, u8 axis) { return truncateTo<int>((axis == 0 ? point.x : point.y) * 1000.0); }

// Outlines of the labels that are made from now on

void r_SetLabelDefaultStrokeMode(int base, int factor) {
    // The base counts in thousandths and the factor in ten-thousandths, so 1000 and 1000 arrive as
    // 1.0 and 0.1.
    setDefaultStrokeMode(float(base) * 0.001f, float(factor) * 0.0001f);
}
void r_SetLabelDefaultStrokeOffset(int x, int y) { setDefaultStrokeOffset({float(x) * 0.001f, float(y) * 0.001f}); }

// Only sets a flag on the manager; nothing is reloaded by this call itself.
void r_ReflushDatOnNextLoading() { ui().setReflushDat(true); }

// An event has two loads: the values that the script passes here and the named parameters that it
// has put into the current back list beforehand. The parameters must therefore be filled in before
// this call.
void r_SendMessageToUI(int id, std::vector<TinyBinary> list) {
    ui().processCustomEvent(id, std::move(list), VeskMessageParamManager_Set::getInstance().getCurBackList());
}

void r_SendMessageForUIDelay(int delayMs, int id, std::vector<TinyBinary> list) {
    // The current back list is copied into the command now, not when the delay is over, because
    // later messages may have changed it by then. The values are moved in, so the command owns all
    // that it needs after the script's call has returned.
    queueCommand("SendMessageForUIDelay", delayMs,
                 [id, list = std::move(list), params = VeskMessageParamManager_Set::getInstance().getCurBackList()] {
                     // The lambda isn't mutable, so its captures are const here and can't be moved
                     // out; the handler gets them from a command that stays intact.
                     ui().processCustomEvent(id, list, params);
                 });
}

}

// The cast in the GetIsHasUIFunction entry picks one overload, the one by name and number, since
// the address of an overloaded method is ambiguous without it.
const ScriptTable uiQueries{
    spaces(0, 3, 10),
    {
        script<"GetUIObjectIsExist", on<&UIManager::getUIObjectIsExist>>(),
        script<"GetUIObjectIsVisiable", on<&UIManager::getUIObjectIsVisiable>>(),
        script<"GetUIObjectFather", on<&UIManager::getUIObjectFather>>(),
        script<"GetNodeAllChildren", on<&UIManager::getNodeAllChildren>>(),
        script<"GetNodeZ", on<&UIManager::getNodeZ>>(),
        script<"GetUIPos", on<&UIManager::getUIPos>>(),
        script<"GetControlHeightWide", on<&UIManager::getControlHeightWide>>(),
        SCRIPT_FN(GetPictureWideHeight),
        SCRIPT_FN(GetUIListframeNumber),
        SCRIPT_FN(GetLabelText),
        SCRIPT_FN(GetLabelWidth),
        SCRIPT_FN(GetLabelHeight),
        SCRIPT_FN(GetButtonTouchHoldCount),

        script<"GetUIFunction", on<&UIManager::getUIFunction>>(),
        script<"GetIsHasUIFunction", on<static_cast<bool (UIManager::*)(Name, int)>(&UIManager::getIsHasUIFunction)>>(),
        script<"GetUINodeCustomData", on<&UIManager::getUINodeCustomData>>(),
        SCRIPT_FN(GetUINodeStringCustomData),
        SCRIPT_FN(CheckUINodeStringHasCustomData),
        script<"GetUICustomEventData", on<&UIManager::getCurCustomData>>(),
        script<"GetCurCustomMouseUINode", on<&UIManager::getCurCustomMouseUINode>>(),
        script<"GetDragUINode", on<&UIManager::getDragUINode>>(),
    },
};

// The senders are listed apart from the queries because they are open to more spaces, and the list
// of spaces holds for a whole table.
const ScriptTable uiEventSenders{spaces(0, 1, 2, 3, 4, 5, 6, 8, 10),
                                 {SCRIPT_FN(SendMessageToUI), SCRIPT_FN(SendMessageForUIDelay)}};

// These functions concern the screen and defaults and not a particular widget, and they are
// registered for every space.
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
        script<"SetEnableHardwareEffect", on<&UIManager::enableHardwareEffect>>(),
        script<"GetOnlyStr", on<&UIManager::getOnlyStr>>(),
        SCRIPT_FN(ReflushDatOnNextLoading),
    },
};
