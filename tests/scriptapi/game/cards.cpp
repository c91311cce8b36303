/*
 * Checks the Lua functions that describe cards, both for cards the player owns and for mere config
 * rows. Each test loads the tables it needs, evaluates expressions, and in several cases then
 * changes the state with give, load or putRecord and asks again. The order of these steps
 * therefore matters: a later block of expectations builds on everything set up before it in the
 * same test.
 */
#include "card_test.h"
#include "tables/grades.h"
#include "tables/skills.h"
#include "tables/training.h"

using namespace Config;

namespace {

using CardFunctions = CardTest;

TEST_F(CardFunctions, TellHowACardLooks) {
    // Rarity 6 occurs twice on purpose. The owned card, of rarity 6, is expected to show "last",
    // so the later entry wins, while a card that is not owned takes the entry 8, "unknown".
    load<RaceInfoReader>({{5, 0, {}, "", "egg", "name", {{6, "first"}, {8, "unknown"}, {6, "last"}}}});
    // Here the first duplicate wins instead: GetRareResource(6, 2) gives "b", not "c".
    load<RareTypeInfoReader>({{6, 4, "", {{1, "a"}, {2, "b"}, {2, "c"}}}});
    // A missing row has no common answer: depending on the function it is -1, 0, 65535, nil or an
    // empty string. Generation 257 has the low byte 1 and gets the appearance of generation 1.
    // Phases 7 and -2^31 answer one less than the phase, which for the smallest 32-bit number
    // wraps round to 2147483647.
    expect({
        // Not owned.
        {"{GetCardGeneration(10), GetCardGrade(10), GetCardLv(10), GetCardCurExp(10)}", "{-1,8,-1,-1}"},
        {"{GetCardRare(10), GetCardUnitAppearance(10), GetCardModelId(10)}", "{0,0,0}"},
        {"GetCardName(10)", "nil"},
        {"{GetCardRace(10), GetRaceNormalAttack(10), GetCardEggResource(10), GetCardNameResource(10)}",
         "{5,4,egg,name}"},
        {"GetCardBackground(10)", "unknown"},
        // Of a generation.
        {"{GetCardGenerationUnitAppearance(10, 257), GetCardGenerationUnitAppearance(10, 3)}", "{101,65535}"},
        {"{GetCardGenerateModelId(10, 1), GetCardGenerateModelId(10, 2)}", "{1001,-1}"},
        {"{GetCardGenerationName(10, 1), GetCardGenerationName(10, 2)}", "{Knight,}"},
        {"{GetCardGenerateModelIDDetailed(10, 1, {501}), GetCardGenerateModelIDDetailed(10, 1, {502}), "
         "GetCardGenerateModelIDDetailed(10, 2, {})}",
         "{1002,1001,-1}"},
        {"{GetCardGenerationNameDetailed(10, 1, {501}), GetCardGenerationNameDetailed(10, 2, {})}", "{Paladin,}"},
        {"{GetCardGenerateRace(10, 1), GetCardGenerateNormalAttack(10, 1), GetCardGenerationRare(10, 1)}", "{5,4,6}"},
        {"{GetCardGenerateRace(10, 2), GetCardGenerateNormalAttack(10, 2), GetCardGenerationRare(10, 2)}",
         "{-1,-1,-1}"},
        {"{GetCardGenerationEggResource(10, 1), GetCardGenerationEggResource(10, 2)}", "{egg,}"},
        {"{GetRareName(6), GetRareName(7), GetRareResource(6, 2), GetRareResource(6, 3)}", "{Rare,,b,}"},
        {"{GetGradeFromPhase(0), GetGradeFromPhase(6), GetGradeFromPhase(7), GetGradeFromPhase(-2^31)}",
         "{7,1,6,2147483647}"},
    });
    // The model becomes 1002, as the detailed lookup gave for talent 501, yet the name stays
    // Knight and does not turn into Paladin.
    give({10, 1, {{5, 0, 1}}});
    expect({{"{GetCardName(10), GetCardModelId(10), GetCardRare(10), GetCardUnitAppearance(10), GetCardBackground(10)}",
             "{Knight,1002,6,101,last}"}});
    // Generation 2 of card 10 has no config. The owned card now decides, so the race turns from 5
    // to -1 although the card without an owner had one.
    give({10, 2});
    expect({{"GetCardName(10)", "nil"}, {"{GetCardModelId(10), GetCardRare(10), GetCardRace(10)}", "{0,-1,-1}"}});
}

TEST_F(CardFunctions, TellOfSkillsAndLevels) {
    // The first list is empty; skill 70 sits in the second and skill 71 in the third. Both skills
    // share description 1, so their texts differ only by the parameter loaded below.
    load<SkillGrowthTemplateInfoReader>({{501, 3, {{}, {{{70, 1}}}, {{{71, 1}}}}}});
    load<SkillInfoReader>(
        {{.skillId = 70, .parentSkillId = -1, .descId = 1}, {.skillId = 71, .parentSkillId = -1, .descId = 1}});
    // Wraps raw bytes as parameter 1004, which is declared an Int below. The bytes 41 42 00 00 are
    // 0x4241, or 16961, when read as a little-endian number, and "AB" when read as text.
    const auto parameter = [](const std::string& bytes) {
        return CompetitionLeveledParam{1004, {{0, {{0, Blob(bytes)}}}}};
    };
    load<SkillServerInfoReader>({{70, {parameter("41420000"_hex)}}, {71, {parameter("09000000"_hex)}}});
    load<BinaryParamConfigInfoReader>({{1004, BinaryParamType::Int}});
    load<SkillDescReader>({{1, 5, {{1004}}}});
    load<CapsuleFacultyTrainInfoReader>({{.trainId = 1, .trendChanges = {{{{6}}}}}});
    expect({
        {"{GetCardSkillDescription(10), GetCardMpConsume(10), GetCardSkillServerParam(10, 5, 1004)}", "{,0,}"},
        {"{GetCardSkillName(10), GetCardGenerateSkillName(10, 2), GetCardGenerateSkillName(11, 1)}", "{Slash,Slash,}"},
        {"{GetCardGenerateSkillID(10, 1), GetCardGenerateSkillID(11, 1)}", "{501,-1}"},
        {"{GetCardGenerateTalentIDEx(10, 1, 6, 3), GetCardGenerateTalentIDEx(10, 1, 6, 0)}", "{503,-1}"},
        {"GetCardGenerateTalentIDList(10, 1, 5, 0)", "{501,502}"},
        {"{GetCardGenerateTalentMaxLevel(10, 1), GetCardGenerateTalentMaxLevel(11, 1)}", "{1,-1}"},
        {"{GetCardGenerateLevelNeedExp(10, 9, 1, 3), GetCardGenerateLevelNeedExp(10, 9, 1, -2^31)}", "{200,-1}"},
        {"GetCardGenerateLevelNeedExpFromLevel(10, 9, 5, 1, 3)", "30"},
    });
    // Even with INT_MAX in the third place the card answers with skill 70, and with 71 as its next
    // level.
    give({10, 1, {{1, 0, INT_MAX}}});
    expect({
        {"{GetCardSkillDescription(10), GetCardSkilNextLvDescription(10)}", "{hits 16961,hits 9}"},
        {"{GetCardMpConsume(10), GetCardSkillServerParam(10, 5, 1004):sub(1, 2)}", "{16961,AB}"},
        {"{GetCurCardTalentCategoryTrend(10, 6), GetCardMaxExp(10)}", "{3,-1}"},
    });
    // Two bytes are too few for an Int, so the cost is 0 and not 16961, although the text begins
    // with the same bytes.
    load<SkillServerInfoReader>({{70, {parameter("AB")}}});
    expect({{"GetCardMpConsume(10)", "0"}});
}

TEST_F(CardFunctions, ReadEntriesOfResourceLists) {
    // Type 2 with 5 and 2 matches the row of card 11 exactly. With 5 and 3 no row matches, and the
    // expected card is 10, the first row with a 5.
    load<CardAchievementInfoReader>({{10, {5, 1}}, {11, {5, 2}}});
    putRecord<CapsulePhaseInfoReader>({.id = {11, 1}, .achievementIds = {5, 6}});
    // One entry of 5, 2 and 9. Card 11, whose row is {5, 2}, therefore counts 9; card 10 waits for
    // {5, 1}, which was not sent, and counts 0; card 12 has no row and gives -1.
    say(ZC_ACHIEVEMENTSTATUSUPDATED_NTF, "01 05000000 02000000 09000000"_hex);
    give({10, 2});
    giveFund(1, 50);
    // owned() passes the type twice, inside the struct and as the second argument. Where a row
    // below lets them differ, 4 against 3, the answer is 0 instead of 1.
    run(invoke, "function of(type, key1, key2, id) return {type = type, key1 = key1, key2 = key2 or 0, toplimit = 0, "
                "value = 0, contextid = {low = id or 0, high = 0}} end "
                "function card(...) return {GetCapsuleFromResourceStruct(of(...)), "
                "GetCardGenerateFromResourceStruct(of(...))} end "
                "function owned(type, ...) return GetOwnedValueAccordingResourceStruct(of(type, ...), type) end");
    expect({
        {"{card(4, 12, 3), card(2, 5, 2), card(2, 5, 3), card(0, 12, 3)}", "{{12,3},{11,0},{10,0},{0,0}}"},
        {"{card(10, 0, 0, 0x10a), card(13, 0, 0, 0x10b), card(14, 0, 0, 0x10a)}", "{{10,2},{-1,0},{0,0}}"},
        {"{owned(0, 1), owned(1, 1), owned(2, 5, 2), owned(3, 21), owned(4, 10), owned(4, 11), owned(6, 1), "
         "owned(14, 0, 0, 7)}",
         "{50,0,9,4,1,0,-1,7}"},
        {"GetOwnedValueAccordingResourceStruct(of(4, 10), 3)", "0"},
        {"{GetCardGetAchievementCount(11), GetCardGetAchievementCount(10), GetCardGetAchievementCount(12)}",
         "{9,0,-1}"},
        {"{GetCardGenerateAchievementValue(11, 1, 2), GetCardGenerateAchievementValue(10, 1, 2)}", "{9,-1}"},
    });
}

TEST_F(CardFunctions, KnowAbsorbedCardsAndEvolutionPoints) {
    // Without "local" the table stays a global that the later expressions can use.
    run(invoke, "squire = {id = 11, generate = 1}");
    expect({
        {"{GetAbsorbeCapsuleId(squire), GetAbsorbeCapsuleGenerate(squire), GetAbsorbedCapsuleUnitAppearance(squire), "
         "GetAbsorbedCapsuleEvolutionFundType(squire), GetAbsorbedCapsuleEvolutionPoint(squire)}",
         "{11,1,111,3,0}"},
        {"GetAbsorbedCapsuleUnitAppearance{id = 11, generate = 2}", "65535"},
        {"{GetEvolutionPointFromCapsule(11), GetEvolutionPointFromCapsule(10)}", "{3,-1}"},
        {"{getEvolutionPointFundToPhase(3), getEvolutionPointFundToPhase(1)}", "{0,-1}"},
    });
    // With a row for generation 0 of card 11, the phase for fund 3 rises from 0 to 1 while the
    // card is still not owned.
    putRecord<CapsulePhaseInfoReader>({.id = {11, 0}});
    expect({{"getEvolutionPointFundToPhase(3)", "1"}});
    // Once the card is owned, its generation 4 is the answer, although no row was added for it
    // here.
    give({11, 4});
    expect({{"getEvolutionPointFundToPhase(3)", "4"}});
}

}
