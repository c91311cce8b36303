// What the scripts change on their widgets.
#include "scriptapi/commands.h"
#include "engine/pictures/draw_node.h"
#include "scriptapi/functions.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/widgets/yud_text_field_ttf_with_cursor.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_drag_layer.h"
#include "ui/widgets/zel_particle_system_node.h"

using engine::DrawNode;
using engine::Vec2;
using scriptapi::needsName;
using Name = const std::string&;

namespace {

UIManager& ui() { return UIManager::getInstance(); }

// Place and size

void r_SetUINodePos(Name name, Thousandths x, Thousandths y) { ui().setUINodePostion(name, x, y); }

// The sizes come in thousandths and the limit in percent, so a width of 250000 becomes 250 and a
// limit of 150 becomes 1.5. The type is passed on unchanged.
void r_SetScaleFitContentSizeWithType(Name name, int width, int height, int limit, int type) {
    ui().setScaleFitContentSize(name, fromMilli(width), fromMilli(height), float(limit) / 100, type);
}
// The short form, with a limit of 100 percent, that is 1.0, and type 1.
void r_SetScaleFitContentSize(Name name, int width, int height) {
    r_SetScaleFitContentSizeWithType(name, width, height, 100, 1);
}

// Look

void r_SetSpriteBlendFun(Name name, int mode, int) { ui().setSpriteBlendFunc(name, mode); }
// The division is done on ints, before the conversion, so the stroke is a whole number: 2500 gives
// 2 and 999 gives 0.
void r_SetLabelStrokeSize(Name name, int size) { ui().setLabelStrokeSize(name, float(size / 1000)); }

void r_DrawNodeDrawDot(Name name, int x, int y, int radius, Name colorName) {
    // The colour is looked up first; a name that isn't known draws nothing. The same holds for
    // segments and polygons.
    if (const auto color = findUIColor(colorName))
        ui().with<DrawNode>(name, [&](DrawNode& node) {
            node.dot({fromMilli(x), fromMilli(y)}, fromMilli(radius), *color);
        });
}

void r_DrawNodeDrawSegment(Name name, int x1, int y1, int x2, int y2, int width, Name colorName) {
    if (const auto color = findUIColor(colorName))
        ui().with<DrawNode>(name, [&](DrawNode& node) {
            node.segment({fromMilli(x1), fromMilli(y1)}, {fromMilli(x2), fromMilli(y2)}, fromMilli(width), *color);
        });
}

void r_DrawNodeDrawPolygon(Name name, const std::vector<int>& coordinates, int borderWidth, Name borderName,
                           Name fillName) {
    // Both colours must be known, even if the border's width is 0, or the polygon isn't drawn at
    // all.
    const auto border = findUIColor(borderName), fill = findUIColor(fillName);
    if (!border || !fill)
        return;
    std::vector<Vec2> points;
    // The numbers alternate between x and y, and i stands on the y of each pair. A last number
    // without a partner is left out: 1000, 2000, 3000, 4000, 5000 gives (1, 2) and (3, 4).
    // Starting at 1 also means that an empty list is passed over without computing size() - 1,
    // which would wrap around.
    for (std::size_t i = 1; i < coordinates.size(); i += 2)
        points.emplace_back(fromMilli(coordinates[i - 1]), fromMilli(coordinates[i]));
    // The node takes the fill before the border, the reverse of the script's order. Both are
    // colours, so mixing them up would still compile.
    ui().with<DrawNode>(name, [&](DrawNode& node) { node.polygon(points, *fill, fromMilli(borderWidth), *border); });
}

// Buttons

void r_SetButtonSuspendDragRange(Name name, MilliPixels x, MilliPixels y) {
    // The parameter types carry the unit of the script's numbers, here thousandths of a pixel.
    // That is why this button command has a function of its own, while others name the method in
    // the table.
    onWidget<&ZelButton::setSuspendDragRange>(name, x, y);
}
void r_SetButtonTouchHoldCallbackInterval(Name name, Seconds interval) {
    onWidget<&ZelButton::setTouchHoldCallbackInterval>(name, interval);
}

}

// There are three kinds of rows. DEFERRED names a function above, which converts units or looks up
// colours first. A row with a UIManager method takes that method's parameters as the script's, so
// changing its signature changes the command as well. A row with onWidget does the same for a
// method of one widget class, and SetLayerTouch also states the node type. Scripts call the names
// exactly as spelled, so the small first letter in setSkew or setAlignment has to stay.
const ScriptTable uiCommands{
    spaces(0, 3, 10),
    {
        DEFERRED(SetUINodePos),
        deferred<"SetAnchorPoint", &UIManager::setAnchorPoint>(),
        deferred<"SetPosZ", &UIManager::setPosZ>(),
        deferred<"SetRotate", &UIManager::setRotate>(),
        deferred<"setSkew", &UIManager::setSkew>(),
        deferred<"SetScale", &UIManager::setScale>(),
        deferred<"SetArmatureScale", &UIManager::setArmatureScale>(),
        DEFERRED(SetScaleFitContentSize),
        DEFERRED(SetScaleFitContentSizeWithType),
        deferred<"SetUIWideHeight", &UIManager::setUIWideHeight>(),
        deferred<"SetFlowArrange", &UIManager::flowArrange>(),
        deferred<"SetChildForeFront", &UIManager::setChildForeFront>(),

        deferred<"SetVisible", &UIManager::setVisible>(),
        deferred<"SetOpacity", &UIManager::setOpacity>(),
        deferred<"SetColor", &UIManager::setColor>(),
        deferred<"SetFlip", &UIManager::setFlip>(),
        deferred<"SetSpriteState", &UIManager::setSpriteState>(),
        DEFERRED(SetSpriteBlendFun),
        deferred<"SetButtonImage", &UIManager::setButtonImage>(),
        deferred<"AddButtonBackGround", &UIManager::addButtonBackGround>(),
        DEFERRED(DrawNodeDrawDot, needsName),
        DEFERRED(DrawNodeDrawSegment, needsName),
        DEFERRED(DrawNodeDrawPolygon, needsName),
        deferred<"SetParticlePositionType", onWidget<&ZelParticleSystemNode::setPositionType>>(),
        deferred<"SetParticleSystemStop", onWidget<&ZelParticleSystemNode::setStopped>>(),

        deferred<"SetLabelText", &UIManager::setULabelText>(),
        deferred<"SetLabelColor", &UIManager::setLabelColor>(),
        deferred<"SetLabelSize", &UIManager::setLabelSize>(),
        deferred<"setAlignment", &UIManager::setAlignment>(),
        deferred<"SetLabelStrokeColor", &UIManager::setLabelStrokeColor>(),
        DEFERRED(SetLabelStrokeSize),
        deferred<"SetPictureWaveShow", &UIManager::setPictureWaveShow>(),
        deferred<"SetInputLabelLimit", onWidget<&YudTextFieldTTFWithCursor::setLimitFontCount>>(),
        deferred<"SetInputLabelPassword", onWidget<&YudTextFieldTTFWithCursor::setPassword>>(),
        deferred<"SetInputLabelRule", onWidget<&YudTextFieldTTFWithCursor::setInputRule>>(),

        deferred<"SetButtonAnswerPriority", &UIManager::setButtonAnswerPriority>(),
        deferred<"AddAnswerPriority", &UIManager::addAnswerPriority>(),
        deferred<"SetButtonClickDelay", &UIManager::setButtonClickDelay>(),
        DEFERRED(SetButtonSuspendDragRange),
        DEFERRED(SetButtonTouchHoldCallbackInterval),
        deferred<"SetButtonMoveNotProcessRelease", onWidget<&ZelButton::setMoveNotProcessRelease>>(),
        deferred<"SetButtonCancelTouchWhenLongTouch", onWidget<&ZelButton::setCancelTouchWhenLongTouch>>(),
        deferred<"setButtonTouchDownNotStopTransfer", onWidget<&ZelButton::setNotStopTransfer>>(),
        deferred<"setButtonCancelCurrentTouch", onWidget<&ZelButton::setCancelCurrentTouch>>(),
        deferred<"SetUIObjectTouchEnable", onWidget<&ZelButton::setTouchEnabled>>(),
        deferred<"SetLayerTouch", onWidget<&ZelLayerColor::setTouchEnabled, UINodeType::layer>>(),

        deferred<"SetUINodeEventId", &UIManager::setUINodeEventId, needsName>(),
        deferred<"ForbitControlEvent", &UIManager::forbitControlEvent>(),
        deferred<"ProcessUIObjectCustomEvent", &UIManager::processUIObjectCustomEvent>(),
        deferred<"SetUINodeCustomData", &UIManager::setUINodeCustom>(),
        deferred<"SetUINodeStringCustomData", &UIManager::setUINodeStringCustomData>(),
        deferred<"SetUIObjectFunction", &UIManager::setUIObjectFunction>(),
        deferred<"AddUIObjectFunction", &UIManager::addUIObjectFunction>(),
        deferred<"ReduceUIFunction", &UIManager::delUIObjectFunction>(),
        deferred<"SetDragConnectionUIFunction", &UIManager::setDragConnectionUIFunction>(),
        deferred<"BindTimerToUINode", &UIManager::bindTimerToUINode>(),
    },
};
