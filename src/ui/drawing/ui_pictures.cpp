/*
 * Resolves names to table rows and the rows to frames, textures, widgets and fonts. A resource tag
 * goes through makeFromTag, which loads the sheet and then calls a maker for a frame or for a
 * loose file; list frames have their own row and load their sheet likewise. Loaded frames lie in
 * the shared FrameCache under their names, so whoever loads or unloads a sheet affects all users
 * of that cache. Fonts and the default outline have shared state too: a map of substitutes and a
 * singleton.
 */
#include "ui/drawing/ui_pictures.h"

#include "engine/actions/actions.h"
#include "engine/files/files.h"
#include "engine/files/image.h"
#include "engine/gpu/texture_cache.h"
#include "engine/pictures/frame_cache.h"
#include "framework/service/service.h"
#include "tables/presentation.h"
#include "ui/manager/ui_manager.h"
#include "ui/widgets/zel_button.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_sprite_node.h"

using engine::Frame;
using engine::FrameCache;
using engine::Ref;
using engine::Texture;
using engine::TextureCache;

// Keyed by the font name in the table. A substitute is used as it is and not looked up again, so
// links don't chain.
std::map<std::string, std::string> g_fontNameForceLinkMap;

namespace {

// Tables keep scales as integers: 1500000 is 1.5.
constexpr double millionths = 1'000'000;
// Adds the picture's colours to what is already drawn, so black parts leave no trace.
constexpr engine::Blend additiveBlend{engine::Factor::one, engine::Factor::one};

// Loading and unloading both build the path here; they must agree, or a sheet could not be found
// again to unload it.
std::string sheetFile(const std::string& sheet) { return "ui/" + sheet + ".plist"; }

// The row of a tag, with its sheet loaded, goes to one of two makers: with the name of a frame, or with
// the file of a loose picture.
template<class FromFrame, class FromFile>
auto makeFromTag(const std::string& tag, FromFrame fromFrame, FromFile fromFile, IfMissing missing = IfMissing::tell)
    -> decltype(fromFile("")) {
    // `missing` decides about reporting the row; a frame missing from a loaded sheet is reported
    // in either case.
    const auto style = findNamed<UIStyleInfoReader>("picture", tag, missing);
    if (!style)
        return {};
    if (style->sheet.empty())
        return fromFile("ui/" + style->picture);
    // The frame is tried even if the sheet didn't load, since the cache may already hold that
    // name. Then a failure isn't reported as a missing frame.
    const bool hasSheet = loadUIListFrame(style->sheet);
    auto made = fromFrame(style->picture);
    if (!made && hasSheet)
        reportMissing("frame", style->picture);
    return made;
}

}

// Resource tags

std::optional<Frame> findUIPicture(const std::string& tag) {
    return makeFromTag(
        tag, [](const std::string& name) { return FrameCache::get().find(name); },
        [](const std::string& file) {
            // A loose file has no sheet to cut from, so its frame covers the whole texture.
            const Ref<Texture> texture = TextureCache::get().load(file);
            return texture ? std::optional(Frame::whole(texture)) : std::nullopt;
        });
}

std::optional<engine::Color> findUIColor(const std::string& colorName, IfMissing missing) {
    const auto row = findNamed<UIColorInfoReader>("colour", colorName, missing);
    if (!row)
        return {};
    return engine::Color{u8(row->red), u8(row->green), u8(row->blue), u8(row->alpha)};
}

Ref<ZelGraySprite> CreateTempSprite(const std::string& tag, IfMissing missing) {
    const Ref<ZelGraySprite> sprite =
        makeFromTag(tag, ZelGraySprite::createWithSpriteFrameName, ZelGraySprite::create, missing);
    if (!sprite)
        return {};
    // Never null here: without a row makeFromTag would have made no sprite.
    const auto style = UIStyleInfoReader::getInstance().getItemFromName(tag);
    if (style->additive && !style->sheet.empty())
        sprite->blend = additiveBlend;
    return sprite;
}

Ref<ZelSpriteNode> createTempSpriteNode(const std::string& tag) {
    const Ref<ZelGraySprite> sprite = CreateTempSprite(tag);
    if (!sprite)
        return {};
    // The sprite proves that the row exists. The scale goes to the node around it, while
    // CreateTempSprite alone ignores it.
    const u32 scale = UIStyleInfoReader::getInstance().getItemFromName(tag)->scale;
    return ZelSpriteNode::createWithGraySprite(sprite, float(scale / millionths));
}

Ref<Texture> CreateTempTexture2D(const std::string& tag) {
    const std::optional<Frame> frame = findUIPicture(tag);
    // For a frame of a sheet this is the texture of the whole sheet, not the part that the frame
    // shows.
    return frame ? frame->texture : nullptr;
}

Ref<ZelButton> CreateTempButton(const std::string& tag, const std::string& title, const std::string& font,
                                float fontSize) {
    return makeFromTag(
        tag,
        [&](const std::string& name) {
            // Without a title the font and its size are not used.
            return title.empty() ? ZelButton::createWithSpriteFrame(name)
                                 : ZelButton::createWithSpriteFrame(name, title, font, fontSize);
        },
        [&](const std::string& file) {
            return title.empty() ? ZelButton::create(file) : ZelButton::create(file, title, font, fontSize);
        });
}

Ref<ZelScale9Sprite> CreateTempScale9Sprite(const std::string& tag) {
    return makeFromTag(tag, ZelScale9Sprite::createWithSpriteFrame,
                       [](const std::string& file) { return ZelScale9Sprite::create(file); });
}

int getPictureWideHeight(const std::string& tag, bool height) {
    const std::optional<Frame> frame = findUIPicture(tag);
    if (!frame)
        return 0;
    // The result includes the scale of the style: 40 pixels at 1500000 come out as 60000.
    const double scale = UIStyleInfoReader::getInstance().getItemFromName(tag)->scale / millionths;
    return toMilli(PointToPixel(height ? frame->rect.size.y : frame->rect.size.x) * scale);
}

// List frames and sheets

std::vector<Frame> findFrames(const Config::UIListFrame& list) {
    // The result isn't checked, as the frames may be in the cache from elsewhere. Names that
    // aren't found are skipped, so there can be fewer frames than the list names, or none.
    loadUIListFrame(list.sheet);
    std::vector<Frame> frames;
    for (const std::string& name : list.frames)
        if (const std::optional<Frame> frame = FrameCache::get().find(name))
            frames.push_back(*frame);
    return frames;
}

Ref<ZelSpriteNode> createTempListFrameNode(const std::string& listFrameName) {
    const auto list = findNamed<UIListFrameInfoReader>("list frame", listFrameName);
    // Stricter than findFrames: the sheet must load and the very first frame must exist, as it is
    // the one shown.
    if (!list || list->frames.empty() || !loadUIListFrame(list->sheet))
        return {};
    const Ref<ZelGraySprite> sprite = ZelGraySprite::createWithSpriteFrameName(list->frames.front());
    if (!sprite)
        return {};
    if (list->additive)
        sprite->blend = additiveBlend;
    return ZelSpriteNode::createWithGraySprite(sprite, float(list->scale / millionths));
}

Ref<ZelGraySprite> CreateTempListFrame(const std::string& listFrameName, int frameDelayMs, int repeatCount,
                                       IfMissing missing) {
    const auto list = findNamed<UIListFrameInfoReader>("list frame", listFrameName, missing);
    if (!list)
        return {};
    std::vector<Frame> frames = findFrames(*list);
    if (frames.empty())
        return {};
    // The first frame that was found, which needn't be the first one in the list. It must be read
    // before the frames are moved into the action below.
    const Ref<ZelGraySprite> sprite = ZelGraySprite::createWithSpriteFrame(frames.front());
    if (!sprite)
        return {};
    if (list->additive)
        sprite->blend = additiveBlend;
    // The delay is taken as it is; unlike in playListFrame, the playback factor doesn't change it.
    sprite->run(engine::playFrames(std::move(frames), float(frameDelayMs) / 1000), engine::noTag,
                {.times = repeatCount, .forever = repeatCount == 0});
    return sprite;
}

bool addPlistSpritesForSharedCache(const std::string& plist) { return FrameCache::get().loadSheet(plist); }

bool loadUIListFrame(const std::string& sheet) { return addPlistSpritesForSharedCache(sheetFile(sheet)); }

void preLoadListFramesByFrameName(const std::string& listFrameName) {
    if (const auto list = UIListFrameInfoReader::getInstance().getItemFromName(listFrameName))
        loadUIListFrame(list->sheet);
}

void unloadUIListFrame(const std::string& sheet) { FrameCache::get().unloadSheet(sheetFile(sheet)); }

void removeAllListFrames() {
    // Goes by the rows of list frames: a sheet that only styles use stays loaded, and one that
    // several rows share is unloaded repeatedly.
    for (const auto& list : UIListFrameInfoReader::getInstance())
        unloadUIListFrame(list->sheet);
}

void addSpriteFramesWithFile(const std::string& folder, const std::string& picture, const std::string& frameSetName) {
    // "hero-red__120" is a recoloured "hero__120": both share the property list of that name.
    std::string base = picture;
    if (picture != frameSetName) {
        // In "hero-red__120" the dash is at 4 and "__" at 8, so "hero" and "__120" are joined. A
        // picture without the scale part gets the bare name before the dash.
        const std::size_t dash = frameSetName.find('-'), scale = frameSetName.find("__");
        base = dash == std::string::npos ? "" : frameSetName.substr(0, dash);
        if (scale != std::string::npos)
            base += frameSetName.substr(scale);
    }
    const std::string path = "char/" + folder + "/";
    const Ref<Texture> texture =
        TextureCache::get().load(path + frameSetName + engine::pictureExtension, engine::Decoding::atOnce);
    // Without the texture the property list isn't even read, and no frames are added.
    if (!texture)
        return;
    const auto sheet = engine::Plist::parse(engine::Files::get().read(path + base + ".plist"));
    // The set name in front keeps recoloured frames apart, though their keys come from the same
    // list: "walk" becomes "hero-red__120_walk".
    for (auto& [key, frame] : engine::readSheet(sheet, texture))
        FrameCache::get().add(frameSetName + "_" + key, frame);
}

// Fonts

std::optional<std::string> findFontByStyle(const std::string& style, IfMissing missing) {
    const auto row = findNamed<UIFontInfoReader>("font in this language", style, missing);
    if (!row)
        return {};
    // The substitute is applied after the style is resolved, so it holds for every style with that
    // font.
    const auto link = g_fontNameForceLinkMap.find(row->fontName);
    return link == g_fontNameForceLinkMap.end() ? row->fontName : link->second;
}

std::string getFontNameByStyle(const std::string& style, const std::string& defaultFont) {
    // A missing row is expected here and not reported, because the caller brought a default. That
    // default doesn't go through the substitutes.
    return findFontByStyle(style, IfMissing::fine).value_or(defaultFont);
}

// The default outline

namespace {

// Read when setStrokeAsDefault is called: labels outlined earlier keep what they have until it is
// called for them again. With these values a font of size 20 gets 0.07 * 20 + 0.4 = 1.8.
struct DefaultStroke : Kelm::Singleton<DefaultStroke> {
    float factor = 0.07f, addend = 0.4f;
    engine::Vec2 offset{0.6f, -0.8f};
};

}

// The addend comes first, the other way round than in the struct; both are floats, so a mix-up
// compiles.
void setDefaultStrokeMode(float addend, float factor) {
    DefaultStroke::getInstance().addend = addend;
    DefaultStroke::getInstance().factor = factor;
}

void setDefaultStrokeOffset(engine::Vec2 offset) { DefaultStroke::getInstance().offset = offset; }

void setStrokeAsDefault(ZelLabelTTF& label) {
    constexpr std::size_t longestWithStroke = 299; // bytes
    const DefaultStroke& stroke = DefaultStroke::getInstance();
    const float size = stroke.factor * label.style().size + stroke.addend;
    // The limit counts bytes: 100 characters of three bytes each in UTF-8 already get no outline.
    // Size 0 in the other branch takes away an outline that the label had before, but keeps its
    // colour. A factor and addend of 0 turn outlines off this way.
    if (label.getString().size() <= longestWithStroke && size > 0)
        label.setStroke(size, label.getStrokeColor(), stroke.offset);
    else
        label.setStroke(0, label.getStrokeColor(), engine::Vec2(0));
}
