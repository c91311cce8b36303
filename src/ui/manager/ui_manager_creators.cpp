// Widgets by kind.
#include "engine/pictures/draw_node.h"
#include "tables/drama.h"
#include "tables/presentation.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/drawing/zel_render_sprite.h"
#include "ui/manager/ui_manager.h"
#include "ui/time_checker.h"
#include "ui/widgets/yud_text_field_ttf_with_cursor.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_diffusion_line.h"
#include "ui/widgets/zel_drag_layer.h"
#include "ui/widgets/zel_label_bm_font.h"
#include "ui/widgets/zel_label_ttf.h"

using engine::Ref;

namespace {

// Brings what happens to the button to the scripts.
Ref<ZelButton> reporting(Ref<ZelButton> button) {
    // A factory that finds no picture answers null. That null is passed on as it is, because
    // create() accepts a `make` without a result.
    if (!button)
        return button;
    // The button counts its events by numbers of its own, so they are paired here with the types
    // the scripts know. A long touch is not in the list: it arrives through touchUpInsideLongTime.
    constexpr std::pair<int, UIEventType> events[] = {{ZelButton::touchUpInside, touchUpInside},
                                                      {ZelButton::touchDown, touchDown},
                                                      {ZelButton::touchUpOutside, touchUpOutside}};
    // The type is copied into the handler, since the array it comes from ends with this call while
    // the handler stays with the button. The handler works on the sender it is given and holds no
    // reference to the button, which would otherwise keep itself alive.
    for (const auto& [event, type] : events)
        button->addTarget(
            event, [type = type](ZelButton& sender) { UIManager::getInstance().processUIKeyEvent(sender, type); });
    return button;
}

}

void UIManager::createUINodeButton(Name name, Name parent, const std::string& picture, const std::string& title,
                                   const std::string& font, float fontSize) {
    // With an empty title the font and its size are not used at all, so they may then hold
    // anything.
    create(name, parent, UINodeType::button, [&] {
        return reporting(title.empty() ? ZelButton::create(picture)
                                       : ZelButton::create(picture, title, font, PixelToPoint(fontSize)));
    });
}

void UIManager::createUINodeButtonByResourceTag(Name name, Name parent, const std::string& tag,
                                                const std::string& title, const std::string& fontStyle,
                                                float fontSize) {
    // A named local, so that it lives until the method returns and spans the removal of an older
    // widget as well as the making of the new one.
    const TimeChecker check("UINodeButtonByResource", name, truncateTo<int>(fontSize), 5);
    create(name, parent, UINodeType::button, [&]() -> Ref<Node> {
        if (title.empty())
            return reporting(CreateTempButton(tag));
        // The style is looked up only for a button with a title. One without a title is made even
        // when its style is unknown.
        const auto font = findFontByStyle(fontStyle);
        return font ? reporting(CreateTempButton(tag, title, *font, PixelToPoint(fontSize))) : nullptr;
    });
}

void UIManager::createUINodeSprite(Name name, Name parent, const std::string& picture) {
    // Made in two steps: the picture is loaded as a sprite that can turn gray, then wrapped in the
    // node that is registered. If the first step fails, the second is not tried.
    create(name, parent, UINodeType::sprite, [&]() -> Ref<Node> {
        const auto sprite = ZelGraySprite::create(picture);
        return sprite ? ZelSpriteNode::createWithGraySprite(sprite, 1) : nullptr;
    });
}

void UIManager::createUINodeSpriteByResourceTag(Name name, Name parent, const std::string& tag) {
    // The blend mode is set by name, so it has to wait until create() has registered the sprite.
    // When nothing was made there is nothing to blend, and the method ends here.
    if (!create(name, parent, UINodeType::sprite, [&] { return createTempSpriteNode(tag); }))
        return;
    if (const auto style = UIStyleInfoReader::getInstance().getItemFromName(tag); style && style->additive)
        setSpriteBlendFunc(name, 1);
}

void UIManager::createUINodeListFrameByResourceTag(Name name, Name parent, const std::string& listFrameName) {
    // Counts the calls for all names together over the whole run, including those that make
    // nothing.
    static int calls = 0;
    const TimeChecker check("ListFrameByResourceTag", name, ++calls, 10);
    // Registered under the same kind as a plain sprite. What marks it as a list frame is the name
    // stored in its entry below, which is possible only when create() answers one.
    UINodeInfo* info = create(name, parent, UINodeType::sprite, [&] { return createTempListFrameNode(listFrameName); });
    if (info)
        info->listFrameName = listFrameName;
}

void UIManager::createUINodeLabel(Name name, Name parent, const std::string& text, const std::string& font,
                                  float fontSize) {
    // Takes the font as given, without a style look-up, and sets the default stroke without
    // asking. The variant by resource tag leaves the stroke to its caller.
    create(name, parent, UINodeType::label, [&] {
        const auto label = ZelLabelTTF::create(text, font, PixelToPoint(fontSize));
        setStrokeAsDefault(*label);
        return label;
    });
}

void UIManager::createUINodeLabelByResourceTag(Name name, Name parent, const std::string& text,
                                               const std::string& fontStyle, float fontSize, bool stroke) {
    const TimeChecker check("TextNodeLabel", name, truncateTo<int>(fontSize), 3, text);
    create(name, parent, UINodeType::label, [&]() -> Ref<Node> {
        const auto font = findFontByStyle(fontStyle);
        // Leaves before the label is counted, so an unknown style does not use up a place among
        // the labels of this frame.
        if (!font)
            return {};
        const auto label = ZelLabelTTF::create(text, *font, PixelToPoint(fontSize));
        pushZelLabelTTF(*label);
        if (stroke)
            setStrokeAsDefault(*label);
        return label;
    });
}

void UIManager::createPictureLabel(Name name, Name parent, const std::string& text, const std::string& fontFile) {
    create(name, parent, UINodeType::pictureLabel, [&] { return ZelLabelBMFont::create(text, fontFile); });
}

void UIManager::createInputLabel(Name name, Name parent, const std::string& fontStyle, float fontSize, int width,
                                 int height) {
    create(name, parent, UINodeType::inputLabel, [&]() -> Ref<Node> {
        const auto font = findFontByStyle(fontStyle);
        if (!font)
            return {};
        // Two units meet here: the box comes in thousandths of a pixel, the font size in pixels. A
        // field 200 pixels wide with 24 pixel letters is asked for with width 200000 and fontSize
        // 24, hence the two different conversions.
        const auto field = YudTextFieldTTFWithCursor::textFieldWithWidthAndHeight(
            pointsOf(width), pointsOf(height), engine::Align::start, *font, PixelToPoint(fontSize), {});
        if (field)
            field->setTouchEnabled(true);
        return field;
    });
}

void UIManager::createLayer(Name name, Name parent, const std::string& colorName, int width, int height) {
    create(name, parent, UINodeType::layer, [&]() -> Ref<Node> {
        // An unknown colour name makes no layer; there is no default colour.
        const auto color = findUIColor(colorName);
        return color ? ZelLayerColor::create(*color, pointsOf(width), pointsOf(height)) : nullptr;
    });
}

void UIManager::createDrawNode(Name name, Name parent) {
    create(name, parent, UINodeType::drawNode, [] { return engine::make<engine::DrawNode>(); });
}

void UIManager::createMaskedSprite(Name name, Name parent, const std::string& tag, Name maskName) {
    // The sprite has to be registered first, because createMask finds it by name and checks its
    // kind. If the mask can't be made, the sprite stays, without a mask.
    if (create(name, parent, UINodeType::maskedSprite, [] { return ZelRenderSprite::create(); }))
        createMask(maskName, name, tag);
}

void UIManager::createMask(Name maskName, Name maskedSprite, const std::string& tag) {
    const UINodeInfo* masked = getNodeInfoFromName(maskedSprite);
    // Checked before create(), which would already have removed an older widget called maskName.
    if (!masked || masked->type != UINodeType::maskedSprite)
        return;
    // The mask is tied to its sprite twice: as a registered child, so that scripts can name it,
    // and through setMaskSprite. The sprite is looked up again inside `make`, since removing an
    // older widget of that name takes along all that stands on it, and `masked` may no longer
    // hold.
    UINodeInfo* info = create(maskName, maskedSprite, UINodeType::sprite, [&] {
        const auto mask = createTempSpriteNode(tag);
        if (mask)
            with<ZelRenderSprite>(maskedSprite, [&](ZelRenderSprite& sprite) { sprite.setMaskSprite(mask); });
        return mask;
    });
    // Whatever priority the registration left, a mask ends with 0, the initial value of an entry.
    if (info)
        info->answerPriority = 0;
}

void UIManager::createDiffusionLine(Name name, Name parent, int lineId, int length, float interval, float perspective,
                                    float startAngle, float angleRange) {
    create(name, parent, UINodeType::diffusionLine, [&]() -> Ref<Node> {
        // The id is converted to unsigned, so a negative one is looked up as a very large number:
        // -1 becomes 4294967295.
        const auto row = diffusionLineInfoReader::getInstance().getItem(u32(lineId));
        if (!row)
            return {};
        std::vector<ZelDiffusionLine::Group> groups;
        // Each band of the row becomes one group, in the order of the table.
        for (const Config::DiffusionLineItem& band : row->bands)
            groups.push_back({int(band.lineCount), band.frames});
        return ZelDiffusionLine::create(interval, length, perspective, "ui/" + row->sheet, groups, startAngle,
                                        angleRange);
    });
}

void UIManager::addButtonBackGround(Name button, const std::string& tag, int x, int y) {
    // Goes by class, not by registered kind, so widgets derived from ZelButton are served too. The
    // background gets no entry of its own, and no later command can name it.
    with<ZelButton>(button, [&](ZelButton& widget) {
        if (const auto picture = CreateTempScale9Sprite(tag))
            widget.addExtreaBackgroundSprite(picture, pointsOf(x), pointsOf(y));
    });
}
