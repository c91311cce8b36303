// bench: model
// An attribute of every card of a collection, each card with its own type and phase in the tables, beside the calls
// of the formula alone. Four times the cards may cost five times as much at most.
// limit: attributes/1000 attributes/250 5
#include "engine/files/files.h"
#include "framework/scratch_folder.h"
#include "model/cards/collection.h"
#include "model/cards/effects.h"
#include "model/economy/formulas.h"
#include "script/console/vesk_script_manager.h"
#include "script/spaces/lua_controller.h"
#include "script/vesk_game.h"
#include "script/vesk_service.h"
#include "tables/faculties.h"

#include <benchmark/benchmark.h>

using namespace Config;

namespace {

constexpr int level = 3, attribute = 2;
const AttributeFunction tripled{1, {{1, {}, 3}}};

struct Formulas : VeskGame {
    Formulas() {
        folder.write("VeskScripts/ComputeValue.lua", R"lua(
            function main() end
            function __attribute_functions_execute(id, value, parameters) return value * parameters[1] end)lua");
        files.setSearchPaths({folder.path});
        VeskService::create();
        VeskScriptManager::create();
        install(this);
        CLuaController::getGlobalControler().Initialize(0);
    }
    ~Formulas() override {
        CLuaController::getGlobalControler().closeAllSpaces();
        install(nullptr);
    }
    std::optional<ScriptLists> getScriptLists() override { return ScriptLists(); }

    ScratchFolder folder;
    engine::Files files{""};
};

template<class Reader> void load(const std::vector<typename Reader::Item>& records) {
    Reader::getInstance().initialFrom(Kelm::writeTable(records));
}

// The level of each card gives the attribute by one formula, and a second one converts it.
Collection collectionOf(u32 size) {
    FacultyAttributeConfig rules{.paramRuleIds = {1}};
    rules.attributeRuleIds.push_back(1);
    CapsuleFacultyCategory faculty{levelFaculty};
    faculty.limit.extendEffects.push_back({.adjustEffect = {{rules}}});

    Collection cards;
    std::vector<CapsuleTypeInfo> types;
    std::vector<CapsulePhaseInfo> phases;
    for (u32 type = 1; type <= size; ++type) {
        types.push_back({.typeId = type, .facultyGrowths = {{levelFaculty, 1}, {skillFaculty, 1}}});
        phases.push_back({.id = {type, 1}, .facultyCategories = {faculty, {skillFaculty}}});
        cards.put({type, {type, 1, {{levelFaculty, 0, level}}}});
    }
    load<CapsuleTypeInfoReader>(types);
    load<CapsulePhaseInfoReader>(phases);
    load<FacultyGrowthRuleInfoReader>({{1, {{0}, {0}, {100}, {200}}}});
    load<AttributeGrowthRuleInfoReader>({{{0, 1}, {{attribute, tripled}}}});
    load<AttributeGrowthTemplateInfoReader>({{1, {{attribute, {{{{0, 1}, attribute}}, 10000, 0}}}}});
    load<FacultyAttributeParamRuleInfoReader>({{1, {0, 1}}});
    return cards;
}

void measure(benchmark::State& state, auto attributeOfType) {
    static const Formulas formulas;
    for (auto _ : state)
        for (u32 type = 1; type <= state.range(); ++type)
            if (attributeOfType(type) != level * 9)
                return state.SkipWithError("a wrong attribute");
    state.SetItemsProcessed(state.iterations() * state.range());
}

void attributes(benchmark::State& state) {
    const Collection cards = collectionOf(u32(state.range()));
    measure(state,
            [&](u32 type) { return getCardCarryStatusLvAttribute(cards.byType(type)->card, attribute, Traits::with); });
}
BENCHMARK(attributes)->Arg(250)->Arg(1000);

void formulasAlone(benchmark::State& state) {
    measure(state,
            [](u32) { return computeAtrributeFromRule(tripled, computeAtrributeFromRule(tripled, level, {}), {}); });
}
BENCHMARK(formulasAlone)->Arg(1000);

}
