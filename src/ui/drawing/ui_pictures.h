// From the names that scripts and tables use to pictures and fonts. A resource tag is a row of the
// UI styles: a frame of a sheet, or a file. Sheets are loaded at their first use.
#pragma once

#include "engine/pictures/frame.h"
#include "engine/text/label.h"
#include "ui/missing.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Config {
struct UIListFrame;
}

class ZelButton;
class ZelGraySprite;
class ZelLabelTTF;
class ZelScale9Sprite;
class ZelSpriteNode;

std::optional<engine::Frame> findUIPicture(const std::string& tag); // nothing: no such tag or picture
std::optional<engine::Color> findUIColor(const std::string& colorName, IfMissing missing = IfMissing::tell);

// Widgets that nobody has registered; null when the tag has no picture. Here an additive tag counts only
// with a sheet.
engine::Ref<ZelGraySprite> CreateTempSprite(const std::string& tag, IfMissing missing = IfMissing::tell);
engine::Ref<ZelSpriteNode> createTempSpriteNode(const std::string& tag);
engine::Ref<engine::Texture> CreateTempTexture2D(const std::string& tag);
engine::Ref<ZelButton> CreateTempButton(const std::string& tag, const std::string& title = "",
                                        const std::string& font = "", float fontSize = 0); // points
engine::Ref<ZelScale9Sprite> CreateTempScale9Sprite(const std::string& tag);
engine::Ref<ZelSpriteNode> createTempListFrameNode(const std::string& listFrameName); // stands still
// Plays a list frame; 0 repeats: forever.
engine::Ref<ZelGraySprite> CreateTempListFrame(const std::string& listFrameName, int frameDelayMs, int repeatCount,
                                               IfMissing missing = IfMissing::tell);

int getPictureWideHeight(const std::string& tag, bool height); // thousandths of a pixel; 0: no picture

// Sheets.
std::vector<engine::Frame> findFrames(const Config::UIListFrame& list); // loads its sheet when that isn't there
bool addPlistSpritesForSharedCache(const std::string& plist);
bool loadUIListFrame(const std::string& sheet);
void preLoadListFramesByFrameName(const std::string& listFrameName);
void unloadUIListFrame(const std::string& sheet);
void removeAllListFrames();
// The frames of one character picture, named frameSetName + "_" + the frame's own name. Recoloured
// pictures share one property list.
void addSpriteFramesWithFile(const std::string& folder, const std::string& picture, const std::string& frameSetName);

// Fonts. A style without a row has the default font.
std::string getFontNameByStyle(const std::string& style, const std::string& defaultFont = "arial");
std::optional<std::string> findFontByStyle(const std::string& style, // nothing: no such style
                                           IfMissing missing = IfMissing::tell);
extern std::map<std::string, std::string> g_fontNameForceLinkMap; // fonts that stand in for others, from the settings

// The outline that labels get: its size is the font's times `factor`, plus `addend` points.
void setDefaultStrokeMode(float addend, float factor);
void setDefaultStrokeOffset(engine::Vec2 offset);
void setStrokeAsDefault(ZelLabelTTF& label); // texts of 300 bytes and more get none
