// Widgets, as the scripts make and remove them.
#include "scriptapi/commands.h"
#include "scriptapi/functions.h"
#include "tables/presentation.h"
#include "ui/drawing/ui_pictures.h"
#include "ui/widgets/zel_particle_system_node.h"
#include "ui/widgets/zel_rich_text.h"

using scriptapi::needsName;
using Name = const std::string&;

namespace {

UIManager& ui() { return UIManager::getInstance(); }

// CreateUINodeLabelByConfig in the table below binds the same UIManager method directly. There the
// script passes the last flag itself; here it is fixed to true and the whole-number font size is
// widened to a float.
void r_CreateUINodeLabelByResourceTag(Name name, Name parent, Name text, Name fontStyle, int fontSize) {
    ui().createUINodeLabelByResourceTag(name, parent, text, fontStyle, float(fontSize), true);
}

// The two numbers and the last name only hold their places in the script's argument list. They are
// not used.
void r_CreatePictureLabel(Name name, Name parent, Name text, Name fontFile, int, int, Name) {
    ui().createPictureLabel(name, parent, text, fontFile);
}

// fontName is a key of the font table, not a file. The row's own font is put under "font/", and
// without a row no label is made.
void r_CreatePictureLabelByResource(Name name, Name parent, Name text, Name fontName) {
    if (const auto font = findNamed<PictureFontInfoReader>("font", fontName))
        ui().createPictureLabel(name, parent, text, "font/" + font->font);
}

// The factory lambda borrows markup and width by reference, so it may run only while this call
// lasts. The last number is ignored.
void r_CreateRichText(Name name, Name parent, Name markup, Thousandths width, int) {
    ui().create(name, parent, UINodeType::richText, [&] { return engine::make<ZelRichText>(markup, width); });
}

void r_CreateParticleSystem(Name name, Name parent, Name file) {
    ui().create(name, parent, UINodeType::particles, [&] { return ZelParticleSystemNode::create(file); });
}

// A row whose effect is "rain" gives "Particles/rain.plist", which then takes the same way as a
// file that the script names itself. Without a row nothing is created.
void r_CreateParticlelByResourceTag(Name name, Name parent, Name particleName) {
    if (const auto row = findNamed<ParticlesInfoReader>("particle effect", particleName))
        r_CreateParticleSystem(name, parent, "Particles/" + row->effect + ".plist");
}

void r_CreateMaskedSpriteWithoutMask(Name name, Name parent) { ui().createMaskedSprite(name, parent, "", ""); }

// The units differ: a frameMs of 50 becomes 0.05 and a ratio of 75 becomes 0.75, while spread is
// divided as an integer, so that 2500 passes 2.
void r_CreateDifussionLineUINode(Name name, Name parent, int lineId, int frameMs, int spread, int ratio, int lowest,
                                 int range) {
    ui().createDiffusionLine(name, parent, lineId, spread / 1000, float(frameMs) / 1000, float(ratio) / 100,
                             float(lowest), float(range));
}

// The three loading commands share enterLoading. They differ in the picture tag and in the last
// flag, which only the ReflushDat form sets.
void r_EnterLoading(int id) { ui().enterLoading(id, "", false); }
void r_EnterLoadingWithResource(int id, Name pictureTag) { ui().enterLoading(id, pictureTag, false); }
void r_EnterLoadingWithReflushDat(int id) { ui().enterLoading(id, "", true); }

}

// DEFERRED(X) takes the function r_X from above, so a function and its entry must be renamed
// together. The entries with a quoted name bind a function directly under a script name that may
// differ from it, as SetMask does with createMask.
const ScriptTable uiCreators{
    spaces(0, 3, 10),
    {
        deferred<"CreateUINodeButton", &UIManager::createUINodeButton, needsName>(),
        deferred<"CreateUINodeButtonByResourceTag", &UIManager::createUINodeButtonByResourceTag, needsName>(),
        deferred<"CreateUINodeSprite", &UIManager::createUINodeSprite, needsName>(),
        deferred<"CreateUINodeSpriteByResourceTag", &UIManager::createUINodeSpriteByResourceTag, needsName>(),
        deferred<"CreateUINodeListFrameByResourceTag", &UIManager::createUINodeListFrameByResourceTag>(),
        deferred<"CreateUINodeLabel", &UIManager::createUINodeLabel, needsName>(),
        DEFERRED(CreateUINodeLabelByResourceTag, needsName),
        deferred<"CreateUINodeLabelByConfig", &UIManager::createUINodeLabelByResourceTag, needsName>(),
        DEFERRED(CreatePictureLabel, needsName),
        DEFERRED(CreatePictureLabelByResource, needsName),
        DEFERRED(CreateRichText, needsName),
        deferred<"CreateInputLabel", &UIManager::createInputLabel>(),
        deferred<"CreateLayer", &UIManager::createLayer>(),
        deferred<"CreateDrawNode", &UIManager::createDrawNode, needsName>(),
        deferred<"CreateMaskedSprite", &UIManager::createMaskedSprite>(),
        DEFERRED(CreateMaskedSpriteWithoutMask),
        deferred<"SetMask", &UIManager::createMask>(),
        DEFERRED(CreateDifussionLineUINode, needsName),
        DEFERRED(CreateParticleSystem),
        DEFERRED(CreateParticlelByResourceTag),

        deferred<"RemoveUINode", &UIManager::removeUINode>(),
        deferred<"RefatherUINode", &UIManager::refatherUINode>(),
        DEFERRED(EnterLoading),
        DEFERRED(EnterLoadingWithResource),
        DEFERRED(EnterLoadingWithReflushDat),
        deferred<"ClearAllSpriteFrames", &removeAllListFrames>(),
    },
};
