/*
 * Runs the model cache against real files in a scratch folder and a store in memory. A model id
 * leads through the role table to a config name, and the resource group or voice language
 * completes the file name. The tests follow a config from first read through caching to removal,
 * count the error boxes, and check which settings a new manager finds in the store. The last test
 * needs only the grid table.
 */
#include "tables/models.h"

#include "framework/bytes/protocol_version.h"
#include "tables/fixture.h"
#include "tables/language.h"

using namespace std::string_literals;

namespace {

// id 6, Live2D, "f", "a", "p", "png", 50 %, height 2, width 3, offsets -1 and 0, one parameter (9: -5)
const std::string modelFile = "\6\0\0\0\1\0\0\0f\0a\0p\0png\0\x32\0\0\0\2\0\0\0\3\0\0\0\xFF\xFF\xFF\xFF\0\0\0\0"
                              "\1\x09\0\0\0\xFB\xFF\xFF\xFF"s;
// id 5, "d", two lines: 1 with tag 7, texts "Hi" and "Hallo", no descriptions, "smile", "v", 0, "l"; and 2
const std::string lines[] = {"\1\0\0\0\1\7\0\0\0\2Hi\0Hallo\0"s, "smile\0v\0\0\0\0\0l\0"s, "\2\0\0\0\0\0"s,
                             "\0\0\0\0\0\0\0"s};
// Each line has one more zero byte between its texts and its expression than in the older layout
// below; the rest is the same.
const std::string dialogueFile = "\5\0\0\0d\0\2"s + lines[0] + "\0"s + lines[1] + lines[2] + "\0"s + lines[3];
const std::string oldDialogueFile = "\5\0\0\0d\0\2"s + lines[0] + lines[1] + lines[2] + lines[3];

struct Models : TablesTest {
    Models() {
        // Takes the place of a voice language for models without one of their own, so their
        // dialogue comes from the .ja.dc file.
        g_globalCVLanguageName = "ja";
        load<RoleModelInfoReader>({{.modelId = 7, .dialogueConfigName = "talk", .modelConfigName = "hero"}});
    }
};

}

TEST_F(Models, readTheirConfigurationAtFirstUse) {
    RoleModelCacheManager cache;
    put("modelConfig/hero.rmc", modelFile);
    // Swaps only the low byte of the id, 6 for 7, so the id tells which of the two files was read.
    put("modelConfig/hero_2.rmc", "\7"s + modelFile.substr(1));
    // With true the call only looks into the cache and returns an empty config, although the file
    // exists.
    EXPECT_EQ(cache.getRoleModelConfig(7, true)->id, 0u); // not cached
    const auto hero = cache.getRoleModelConfig(7);
    EXPECT_EQ(hero->id, 6u);
    EXPECT_EQ(hero->modelType, 1u);
    EXPECT_EQ(hero->fold + hero->armatureName + hero->plistName + hero->pngName, "fappng");
    EXPECT_EQ(hero->scale, 50);
    EXPECT_EQ(hero->wide, 3);
    EXPECT_EQ(hero->offsetx, -1);
    EXPECT_EQ(hero->customParam[0].value, -5);

    cache.clearAll();
    EXPECT_EQ(hero->id, 6u); // who holds it keeps it
    // Group 2 adds _2 to the file name, which leads to the file with id 7.
    cache.setRoleModelCustomGrpup(7, 2);
    EXPECT_EQ(cache.getRoleModelConfig(7)->id, 7u);
    // Drops the config read for group 2, so the next call has to read a file again.
    cache.removeRoleModelConfig(7);
    cache.setRoleModelCustomGrpup(7, 0);
    EXPECT_EQ(cache.getRoleModelConfig(7)->id, 6u); // no group of its own: the global one
    EXPECT_EQ(cache.getRoleModelConfig(8)->id, 0u);
    EXPECT_TRUE(boxes.empty());
}

TEST_F(Models, reportOnlyAMissingFile) {
    RoleModelCacheManager cache;
    EXPECT_EQ(cache.getRoleModelConfig(7)->id, 0u);
    EXPECT_EQ(boxes, std::vector<std::string>{"Error: can not file model config file: hero"});
    // One byte too many makes the load fail, as does a file cut after 20 bytes, but neither opens
    // a box.
    put("modelConfig/hero.rmc", modelFile + "x");
    EXPECT_FALSE(cache.loadRoleModelConfig(7));
    put("modelConfig/hero.rmc", modelFile.substr(0, 20));
    EXPECT_FALSE(cache.loadRoleModelConfig(7));
    cache.setGlobalModelResGroupId(-1);
    EXPECT_FALSE(cache.loadRoleModelConfig(7));
    EXPECT_EQ(boxes.size(), 1u);
    EXPECT_EQ(store.number("global_model_group"), -1);
    // A new manager takes the group from the store, so the setter must have written it there.
    EXPECT_EQ(RoleModelCacheManager().getGlobalModelResGroupId(), -1);
}

TEST_F(Models, talkInTheirVoiceLanguage) {
    RoleModelCacheManager cache;
    put("dialogueConfig/talk.ja.dc", dialogueFile);
    EXPECT_EQ(cache.getDialogueConfig(7)->lines.size(), 2u);
    // The key is model id * 1000 plus the line's index from 0, not its lineId: 7001 finds lineId
    // 2, and 7002 is past the end and gives an empty line.
    EXPECT_EQ(cache.getDialogueParamItem(7000)->texts[1], "Hallo");
    EXPECT_EQ(cache.getDialogueParamItem(7000)->lipSyncFile, "l");
    EXPECT_EQ(cache.getDialogueParamItem(7001)->lineId, 2u);
    EXPECT_EQ(cache.getDialogueParamItem(7002)->lineId, 0u);

    cache.modifyModelCVLanguage(7, "de"); // has no file
    cache.removeRoleDialogueConfig(7);
    EXPECT_EQ(cache.getDialogueConfig(7)->id, 0u);
    EXPECT_EQ(cache.getDialogueParamItem(7001)->lineId, 2u); // lines stay until the cache is cleared
    cache.clearDialogueCache();
    EXPECT_EQ(cache.getDialogueParamItem(7001)->lineId, 0u);
    EXPECT_TRUE(boxes.empty());

    cache.modifyModelCVLanguage(7, "");
    // With this code set, the loader expects the older layout: it refuses the file it read above
    // and accepts oldDialogueFile.
    Kelm::ProtocolVersion::create().addAssembleCode("DRAMASCRIPTADDITION");
    EXPECT_FALSE(cache.loadRoleDialogueConfig(7));
    put("dialogueConfig/talk.ja.dc", oldDialogueFile);
    EXPECT_TRUE(cache.loadRoleDialogueConfig(7));
    EXPECT_EQ(cache.getDialogueParamItem(7000)->expression, "smile");
    // The protocol version is shared by the whole process, so the code must be removed before
    // other tests load dialogues.
    Kelm::ProtocolVersion::getInstance().clearAssemblies();
}

TEST_F(Models, storeTheirVoiceLanguages) {
    // Reading stops at the first malformed entry and keeps those before it, while empty entries
    // are skipped. The result is sorted by model, and the later of two entries for one model wins.
    const struct {
        std::string stored, kept;
    } cases[] = {
        {"3:ja|x|5:en", "3:ja"},    {"3:ja||5:en|", "3:ja|5:en"}, {"7:ja:x", ""}, {"3:", ""}, {"", ""},
        {"5:a|5:b|2:c", "2:c|5:b"},
    };
    for (const auto& c : cases) {
        store.set("model_cv_language", c.stored);
        RoleModelCacheManager().modifyModelCVLanguage(99, ""); // changes nothing and writes all the same
        EXPECT_EQ(store.text("model_cv_language"), c.kept) << c.stored;
    }

    std::string many; // far beyond 5,000 characters
    for (int model = 10'000; model < 12'000; ++model)
        many += std::to_string(model) + ":ja|";
    store.set("model_cv_language", many);
    RoleModelCacheManager cache;
    // The bar separates stored entries, so this language is refused and model 5 is missing from
    // the text checked below.
    cache.modifyModelCVLanguage(5, "e|n"); // would hide the others
    cache.modifyModelCVLanguage(12'000, "en");
    EXPECT_EQ(store.text("model_cv_language"), many + "12000:en");
}

TEST_F(Models, standOnAGrid) {
    auto& grids = load<battleResolutionReader>(
        {{.layoutId = 2, .originX = 100, .originY = 400, .cellWidth = 50, .cellHeight = 30},
         {.layoutId = 1, .originX = 7}});
    // Column 2 lies at 100 + 2 * 50 = 200. Odd rows move half a cell to the left, giving 175, and
    // each row lowers y by 30, giving 370.
    const auto even = grids.getGridPos(2, 0, 0), odd = grids.getGridPos(2, 1, 0);
    ASSERT_TRUE(even && odd); // of two grids of one kind the larger id
    EXPECT_EQ(even->x, 200);
    EXPECT_EQ(even->y, 400);
    EXPECT_EQ(odd->x, 175);
    EXPECT_EQ(odd->y, 370);
    EXPECT_EQ(grids.getGridPos(0, 20, 0)->y, -200);
    EXPECT_FALSE(grids.getGridPos(0, 0, 1));
}
