#include "script/table_formulas.h"

#include "engine/files/store.h"
#include "script/console/vesk_script_manager.h"
#include "script/script_test.h"
#include "script/spaces/lua_controller.h"
#include "script/vesk_service.h"
#include "tables/skills.h"
#include "tables/texts.h"

using namespace std::string_literals;

namespace {

class TableFormulas : public ScriptTest, public VeskGame {
protected:
    TableFormulas() {
        VeskGame::install(this);
        VeskService::create();
        VeskScriptManager::create();
        files.setSearchPaths({folder.path});
        connectTableFormulas();
    }
    ~TableFormulas() override {
        CLuaController::getGlobalControler().closeAllSpaces();
        VeskGame::install(nullptr);
    }
    std::optional<ScriptLists> getScriptLists() override { return std::optional<ScriptLists>(std::in_place); }

    engine::Files files{""};
};

}

TEST_F(TableFormulas, RunInLua) {
    auto& rules = StringTableParamModifyRuleReader::getInstance();
    ASSERT_TRUE(rules.initialFrom(Kelm::writeTable<Config::StringTableParamModifyRuleInfo>(
        {{1, "return paramValue / 100"}, {2, "return paramValue .. '%'"}, {3, "return nothing()"}, {4, "return {}"}})));
    ASSERT_TRUE(BinaryParamConfigInfoReader::getInstance().initialFrom(
        Kelm::writeTable<Config::BinaryParamConfigInfo>({{7, Config::BinaryParamType::UInt}})));
    EXPECT_EQ(rules.computeParamValue(1, 270), "<>"); // no scripts yet

    write("VeskScripts/ComputeValue.lua",
          "function main() end function evaluate__value(chunk) return load(chunk)() end");
    CLuaController::getGlobalControler().Initialize(0);
    EXPECT_EQ(rules.computeParamValue(1, 270), "2");
    EXPECT_EQ(rules.computeParamValue(2, 270), "270%");
    EXPECT_EQ(rules.computeParamValue(3, 270), "<>");
    EXPECT_EQ(rules.computeParamValue(4, 270), "<>");

    const auto shown = [](const std::string& formula, u32 rule) {
        return SkillDescReader::computeBinaryParamValue({7, rule}, 3, Config::Blob(formula), true);
    };
    EXPECT_EQ(shown("return level*2", 0), "6");
    EXPECT_EQ(shown("return level*2", 2), "6%");
    EXPECT_EQ(shown("return level*", 0), "--");
}
