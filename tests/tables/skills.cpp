#include "tables/skills.h"

#include "tables/fixture.h"
#include "tables/formula.h"
#include "tables/language.h"
#include "tables/texts.h"

using namespace std::string_literals;
using Config::BinaryParamType;
using Config::Blob;

namespace {

struct SkillTables : TablesTest {
    SkillTables() {
        g_systemLanguageType = 0;
        load<BinaryParamConfigInfoReader>({{3, BinaryParamType::Int},
                                           {5, BinaryParamType::Text},
                                           {7, BinaryParamType::UInt},
                                           {10, BinaryParamType::UShort},
                                           {4, BinaryParamType(4)}});
    }
};

}

TEST_F(SkillTables, showParametersByTheirType) {
    const struct {
        u32 paramId;
        std::string bytes, shown;
        double value;
    } cases[] = {
        {3, "\xFE\xFF\xFF\xFF"s, "-2", -2},
        {7, "\xFE\xFF\0\0"s, "65534", 65534},
        {7, "\1\0\0\0\0"s, "??", 0}, // five bytes
        {10, "\2\1"s, "258", 258},
        {5, "abc", "abc", 0},
        {5, "abc\0"s, "abc", 0},
        {7, "\0\x5E\xD0\xB2"s, "3000000000", 3e9},
        {4, "\1\0\0\0"s, "??", 0},
        {99, "\1\0\0\0"s, "--", 0},
    };
    const auto& parameters = BinaryParamConfigInfoReader::getInstance();
    for (const auto& c : cases) {
        EXPECT_EQ(parameters.convertBinaryParamContent(c.paramId, Blob(c.bytes)), c.shown);
        EXPECT_EQ(parameters.convertBinaryParamValue(c.paramId, Blob(c.bytes)), c.value);
        EXPECT_EQ(SkillDescReader::computeBinaryParamValue({c.paramId, 0}, 1, Blob(c.bytes), false), c.shown);
    }
}

TEST_F(SkillTables, chooseTheEntryOfALevel) {
    const Config::CompetitionLeveledParam param{.levels = {{.level = 10}, {.level = 5}, {.level = 1}}};
    EXPECT_EQ(param.entryOfLevel(6)->level, 10u);
    EXPECT_EQ(param.entryOfLevel(5)->level, 5u);
    EXPECT_EQ(param.entryOfLevel(3)->level, 5u);
    EXPECT_EQ(param.entryOfLevel(0)->level, 1u);
    EXPECT_EQ(param.entryOfLevel(11)->level, 1u);
    EXPECT_FALSE(Config::CompetitionLeveledParam().entryOfLevel(1));
}

TEST_F(SkillTables, findValuesBehindFormulasAndInParents) {
    const auto param = [](u32 id, u32 kind, const std::string& value) {
        return Config::CompetitionLeveledParam{id, {{.level = 1, .contents = {{kind, Blob(value)}}}}};
    };
    const auto shown = [](const Blob* value) { return value ? value->bytes() : "none"; };
    const std::vector params{param(1, 1, "formula"), param(1, 0, "later"), param(2, 1, "formula")};
    auto& skills = load<SkillInfoReader>({{.skillId = 1, .parentSkillId = 2, .modelParams = params},
                                          {.skillId = 2, .parentSkillId = 1, .modelParams = {param(2, 0, "parent")}}});
    EXPECT_EQ(shown(skills.getParamValue(1, 1, 1)), "later");
    EXPECT_EQ(shown(skills.getParamValue(1, 2, 1)), "parent");
    EXPECT_EQ(shown(skills.getParamValue(1, 3, 1)), "none"); // the parents form a circle
    EXPECT_TRUE(skills.hasParam(2, 1));
    EXPECT_FALSE(skills.hasParam(2, 3));
    EXPECT_FALSE(skills.hasParam(9, 1));

    auto& server = load<SkillServerInfoReader>({{1, params}, {9, params}});
    EXPECT_EQ(shown(server.getParamValue(1, 1, 1)), "later");
    EXPECT_EQ(shown(server.getParamValue(1, 2, 1)), "none");
    EXPECT_EQ(shown(server.getParamValue(9, 1, 1)), "none"); // no such skill
}

TEST_F(SkillTables, describeASkill) {
    std::string chunk;
    Config::evaluateFormula = [&](const std::string& code) {
        chunk = code;
        return Config::FormulaValue(6.9);
    };
    load<StringTableInfoReader>({{40, {"Hits #$1 times for #$2, #$3"}}});
    load<SkillInfoReader>({{.skillId = 1, .descId = 30}, {.skillId = 2, .descId = 0}});
    load<SkillServerInfoReader>(
        {{.skillId = 1,
          .serverParams = {{3, {}},
                           {3, {{.level = 1, .contents = {{0, Blob("\4\0\0\0"s)}}}}},
                           {7, {{.level = 1, .contents = {{1, Blob("return level*2\0"s)}}}}}}}});
    auto& descriptions = load<SkillDescReader>({{30, 40, {{3, 0}, {7, 0}, {10, 0}}}});
    EXPECT_EQ(descriptions.getSkillDesc(1, 3), "Hits 4 times for 6, *");
    EXPECT_EQ(chunk, "local level=3;return level*2");
    EXPECT_EQ(descriptions.getSkillDesc(2, 3), "");
    EXPECT_EQ(descriptions.getSkillDesc(3, 3), "");

    Config::evaluateFormula = [](const std::string&) { return Config::FormulaValue(Config::NoFormulaValue()); };
    EXPECT_EQ(descriptions.getSkillDesc(1, 3), "Hits 4 times for --, *");
    Config::evaluateFormula = [](const std::string&) { return Config::FormulaValue(Config::NoFormulaSpace()); };
    EXPECT_EQ(descriptions.getSkillDesc(1, 3), "Hits 4 times for 0, *");
}

TEST_F(SkillTables, readTheValueOfAStatusOnlyForKind0) {
    auto& statuses = StatusInfoReader::getInstance();
    const std::string head = std::string(7, 0) + "icon\0"s + std::string(13, 0);
    ASSERT_TRUE(statuses.initialFrom("\2\0\0\0\1"s + head + "\0\0\5\0\2"s + head + "\1\0"s));
    EXPECT_EQ(statuses.getItem(1)->statusValueKind.get_if<Config::StatusValue>()->value, 5);
    EXPECT_FALSE(statuses.getItem(2)->statusValueKind.get_if<Config::StatusValue>());
}
