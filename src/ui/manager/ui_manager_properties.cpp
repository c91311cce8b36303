// Place and look of widgets. Kinds that a command doesn't fit ignore it.
#include "engine/base/screen.h"
#include "framework/numbers.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/manager/ui_manager.h"
#include "ui/missing.h"
#include "ui/time_checker.h"
#include "ui/widgets/yud_text_field_ttf_with_cursor.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_bm_font.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_sprite_node.h"

#include <algorithm>

using engine::Color;
using engine::Node;
using engine::Ref;
using engine::Vec2;

namespace {

// Clamps before the cast, which would wrap: 300 gives 255 and not 44, and -5 gives 0.
u8 channel(int value) { return u8(std::clamp(value, 0, 255)); }

// Works on a copy and changes one component, so a command for one axis leaves the other as it was.
Vec2 replaced(Vec2 value, UIManager::Axis axis, float component) {
    value[axis] = component;
    return value;
}

void scaleAxis(Node& node, UIManager::Axis axis, int percent) {
    node.setScale(replaced(node.scale(), axis, float(percent) / 100));
}

}

// Any node, root layers included

void UIManager::setUINodePostion(AnyName name, float x, float y) {
    if (Node* node = getNode(name))
        node->setPosition({PixelToPoint(x), PixelToPoint(y)});
}

void UIManager::setAnchorPoint(AnyName name, int x, int y) {
    if (Node* node = getNode(name))
        node->setAnchor(Vec2(x, y) / 100.0f);
}

void UIManager::setScale(AnyName name, Axis axis, int percent) {
    if (Node* node = getNode(name))
        scaleAxis(*node, axis, percent);
}

void UIManager::setArmatureScale(Name name, Axis axis, int percent) {
    if (const UINodeInfo* info = getNodeInfoFromName(name))
        scaleAxis(*info->node.get(), axis, percent);
}

void UIManager::setRotate(AnyName name, int degrees) {
    if (Node* node = getNode(name))
        node->setRotation(float(degrees));
}

void UIManager::setSkew(AnyName name, Axis axis, int degrees) {
    if (Node* node = getNode(name))
        node->setSkew(replaced(node->skew(), axis, float(degrees)));
}

void UIManager::setVisible(AnyName name, bool visible) {
    if (Node* node = getNode(name))
        node->setVisible(visible);
}

void UIManager::setPosZ(AnyName name, int z) {
    if (Node* node = getNode(name))
        node->setZ(z);
}

void UIManager::setChildForeFront(AnyName name) {
    if (Node* node = getNode(name))
        node->moveFirst();
}

void UIManager::setScaleFitContentSize(AnyName name, float boxWidth, float boxHeight, float limit, int kind) {
    Node* node = getNode(name);
    // Either length is a divisor below, so a node without a size keeps its scale.
    if (!node || node->size().x == 0 || node->size().y == 0)
        return;
    float scale = std::min(boxWidth / node->size().x, boxHeight / node->size().y);
    if (kind == 1)
        scale = std::min(scale, limit);
    else if (kind == 2)
        scale = std::max(scale, limit);
    node->setScale(Vec2(scale));
}

void UIManager::removeUIActionByTag(AnyName name, int tag) {
    if (Node* node = getNode(name))
        node->stop(tag);
}

void UIManager::stopUINodeAction(Name name, int tag) {
    if (const UINodeInfo* info = getNodeInfoFromName(name))
        info->node.get()->stop(tag);
}

// An unknown name gives 0, which the caller can't tell from a widget that stands at 0.
int UIManager::getUIPos(Name name, Axis axis, bool inWorld) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    if (!info)
        return 0;
    const Node& node = *info->node.get();
    return milliPixelsOf((inWorld ? node.worldAnchor() : node.position())[axis]);
}

Vec2 UIManager::nodePosConvertToWorldSpaceAR(AnyName name) {
    const Node* node = getNode(name);
    return node ? node->worldAnchor() : Vec2(0);
}

int UIManager::getControlHeightWide(Name name, Axis axis) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info ? milliPixelsOf(info->node.get()->bounds().size[axis]) : 0;
}

// Labels get a new text box on this axis and keep their scale; other widgets are scaled instead,
// as far as they have a size.
void UIManager::setUIWideHeight(Name name, Axis axis, int size) {
    const float points = pointsOf(size);
    const bool isLabel = with<ZelLabelTTF>(name, [&](ZelLabelTTF& label) {
        engine::TextStyle style = label.style();
        style.box[axis] = points;
        label.setStyle(style);
    });
    const UINodeInfo* info = getNodeInfoFromName(name);
    if (isLabel || !info)
        return;
    Node& node = *info->node.get();
    if (node.size()[axis] != 0)
        node.setScale(replaced(node.scale(), axis, points / node.size()[axis] * node.scale()[axis]));
}

// Colours

// For these kinds alone; a new one joins the lists below. The command tells of any other.
template<UINodeType... kinds, class Call>
static void colour(const char* command, const std::string& name, const Call& call) {
    // withKind() runs the call only for a widget of the listed kinds and says whether it did.
    // Otherwise a widget that exists gets a warning; a name without an entry gets none from here.
    UIManager& ui = UIManager::getInstance();
    if (ui.withKind<Node, kinds...>(name, call))
        return;
    // The text holds command and kind but not the name, so reportOnce() tells of each such pair
    // once, however many widgets meet it.
    if (const UINodeInfo* info = ui.getNodeInfoFromName(name))
        reportOnce(std::string(command) + " does nothing for widgets of kind " + std::to_string(int(info->type)));
}

void UIManager::setOpacity(Name name, int opacity) {
    using enum UINodeType;
    colour<button, layer, sprite, label, maskedSprite, pictureLabel, armature, roleHead, diffusionLine>(
        "SetOpacity", name, [&](Node& node) { node.setOpacity(opacity); });
}

void UIManager::setColor(Name name, int red, int green, int blue) {
    using enum UINodeType;
    colour<label, sprite, armature>("SetColor", name, [&](Node& node) {
        node.setColor({channel(red), channel(green), channel(blue)});
    });
}

void UIManager::setLabelColor(Name name, const std::string& colorName) {
    using enum UINodeType;
    if (const std::optional<Color> color = findUIColor(colorName))
        colour<label, sprite, armature, inputLabel, diffusionLine>("SetLabelColor", name, [&](Node& node) {
            // The colour's alpha becomes the opacity of the whole node, so this replaces what an
            // earlier setOpacity() set, and a later one replaces this.
            node.setColor({color->r, color->g, color->b});
            node.setOpacity(color->a);
        });
}

// Texts

void UIManager::setLabelStrokeColor(Name name, const std::string& colorName) {
    const std::optional<Color> color = findUIColor(colorName);
    if (!color)
        return;
    with<ZelLabelTTF>(name, [&](ZelLabelTTF& label) {
        label.setStroke(label.getStrokeSize(), {color->r, color->g, color->b});
        // Acts on the whole label, not on the stroke alone.
        label.setOpacity(color->a);
    });
}

void UIManager::setLabelStrokeSize(Name name, float size) {
    with<ZelLabelTTF>(name, [&](ZelLabelTTF& label) { label.setStroke(size); });
}

void UIManager::setULabelText(Name name, const std::string& text) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    const bool secret = info && info->type == UINodeType::inputLabel; // may hold a password
    const TimeChecker check("SetUILabelText", name, 0, 3, secret ? "" : text);
    with<ZelLabelTTF, YudTextFieldTTFWithCursor, ZelLabelBMFont>(name, [&](auto& label) { label.setString(text); });
}

std::optional<std::string> UIManager::getLabelText(Name name) {
    // Stays without a value when the name has no text widget, so an empty text can be told from
    // none.
    std::optional<std::string> text;
    with<ZelLabelTTF, YudTextFieldTTFWithCursor, ZelLabelBMFont>(name, [&](auto& label) { text = label.getString(); });
    return text;
}

void UIManager::setLabelSize(Name name, int width, int height) {
    with<ZelLabelTTF>(name, [&](ZelLabelTTF& label) {
        engine::TextStyle style = label.style();
        // Thousandths of a point: 250000 and 40000 make a box of 250 x 40. getLabelSize() gives
        // back 250 and 40, not the thousandths.
        style.box = Vec2(width, height) / 1000.0f;
        label.setStyle(style);
    });
}

Vec2 UIManager::getLabelSize(Name name) {
    Vec2 size(0);
    with<ZelLabelTTF>(name, [&](ZelLabelTTF& label) { size = label.style().box; });
    return size;
}

void UIManager::setAlignment(Name name, Axis axis, int alignment) {
    // The value is cast to engine::Align below, so anything but 0, 1 and 2 is refused first.
    if (alignment < 0 || alignment > 2)
        return;
    with<ZelLabelTTF, YudTextFieldTTFWithCursor>(name, [&](auto& label) {
        engine::TextStyle style = label.style();
        (axis == vertical ? style.down : style.across) = engine::Align(alignment);
        label.setStyle(style);
    });
}

void UIManager::setPictureWaveShow(Name name, int firstGlyphPercent, int waveHeight, int spacing) {
    with<ZelLabelBMFont>(name, [&](ZelLabelBMFont& label) {
        label.setWaveShow(firstGlyphPercent, int(pointsOf(waveHeight)), int(pointsOf(spacing)));
    });
}

// Pictures

void UIManager::setFlip(Name name, Axis axis, bool flip) {
    with<ZelSpriteNode>(name,
                        [&](ZelSpriteNode& node) { axis == vertical ? node.setFlipY(flip) : node.setFlipX(flip); });
}

void UIManager::setSpriteState(Name name, int state) {
    with<ZelNodeCommonAttr>(name, [&](ZelNodeCommonAttr& widget) { widget.showState(state); });
}

void UIManager::setSpriteBlendFunc(Name name, int mode) {
    using engine::Factor;
    // Indexed by `mode`. Numbers outside 0 to 4 use the entry of mode 0, so the index stays within
    // the table.
    static constexpr engine::Blend modes[] = {{Factor::zero, Factor::zero},
                                              {Factor::one, Factor::one},
                                              {Factor::srcColor, Factor::dstColor},
                                              {Factor::oneMinusSrcColor, Factor::oneMinusDstColor},
                                              {Factor::srcAlpha, Factor::dstAlpha}};
    const bool known = mode >= 0 && mode < int(std::size(modes));
    with<ZelSpriteNode>(name, [&](ZelSpriteNode& node) { node.getGraySprite()->blend = modes[known ? mode : 0]; });
}

void UIManager::setButtonImage(Name name, const std::string& tag) {
    const std::optional<engine::Frame> picture = findUIPicture(tag);
    if (!picture)
        return;
    with<ZelButton>(name, [&](ZelButton& button) { button.changeSpriteFrame(*picture); });
    with<ZelSpriteNode>(name, [&](ZelSpriteNode& node) { node.setPicture(*picture); });
}

// Rows and columns

void UIManager::flowArrange(Name name, int function, int kind, int gap) {
    // Lines up the children that have `function`, in a row for kinds up to 2 and in a column above
    // that. Kinds 0 and 3 centre the line, 1 begins at 0 and 2 ends at the far end; 4 runs down
    // from the far end and 5 from the length of the line itself. Children without the function
    // stay where they are and take no room.
    const UINodeInfo* info = getNodeInfoFromName(name);
    if (!info)
        return;
    const Node& container = *info->node.get();
    const Axis axis = kind > 2 ? vertical : horizontal;
    const float space = pointsOf(gap);
    // The scale has to be multiplied in, as size() leaves it out.
    const auto extent = [&](const Node& node) { return node.size()[axis] * node.scale()[axis]; };

    std::vector<Ref<Node>> nodes;
    float total = 0;
    for (const Ref<Node>& child : container.children())
        if (getIsHasUIFunction(child.get(), function)) {
            // The gap counts from the second node on: lengths 100 and 50 with a gap of 10 make
            // 160.
            total += extent(*child) + (nodes.empty() ? 0 : space);
            nodes.push_back(child);
        }
    if (nodes.empty())
        return;
    // Kind 2 places its nodes from the far end backwards; thanks to the reversal the first child
    // still ends up leftmost. In kind 5 it puts the last child at the start of the run.
    if (kind == 2 || kind == 5)
        std::reverse(nodes.begin(), nodes.end());

    const float size = nodes.front()->parent()->size()[axis]; // of a view: that of its content
    // In a parent 300 long, a line of 100, a gap of 10 and 50 starts at 150 - 80 = 70 for kind 0,
    // and the nodes cover 70 to 170 and 180 to 230. For kind 2 it starts at 300: the second node
    // covers 250 to 300, the first 140 to 240.
    const float starts[] = {size / 2 - total / 2, 0, size, size / 2 + total / 2, size, total};
    float edge = kind >= 0 && kind < int(std::size(starts)) ? starts[kind] : 0;
    for (const Ref<Node>& node : nodes) {
        const float length = extent(*node), anchor = node->anchor()[axis];
        const bool forward = axis == horizontal && kind != 2;
        // A position is that of the anchor. In a forward row a node 100 long with its left end at
        // 70 and an anchor of 0.5 goes to 120. Kind 2 has the node's right end at the edge, so it
        // takes off the part behind the anchor.
        const float place = forward              ? edge + length * anchor
                            : axis == horizontal ? edge - (1 - anchor) * length
                                                 : edge - length * anchor;
        node->setPosition(replaced(node->position(), axis, place));
        edge += forward ? length + space : -(length + space);
    }
}
