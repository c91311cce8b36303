/*
 * Plays one recorded battle and asks the Lua functions of the competition space about its
 * progress. A moment is a pair: protoIndex counts the records from 1, like the numbered list in
 * battle_test.h, and innerIndex counts the effects inside a record from 0, so 6.1 is the second
 * effect of record 6. The fixture sends the records and defines Lua helpers that turn moments into
 * such text, which the tests then compare with what they expect.
 */
#include "scriptapi/game/battle_test.h"

namespace {

class BattleProgress : public BattleTest {
protected:
    BattleProgress() {
        playAll();
        // The helpers are Lua globals, so later expressions in this space can call them. where()
        // tries records 0 to 19, one beyond each end of the 18, and goes through effects 0 to 8
        // only for checks above 9. Numbers among the wanted values pass through IntDataToEncrypt
        // while strings stay as they are, so a test can hand over raw bytes. names() overwrites
        // the list it gets.
        run(competition, R"lua(
            function at(record, effect) return {protoIndex = record, innerIndex = effect or 0} end
            function names(list)
                for i, moment in ipairs(list) do list[i] = moment.protoIndex .. "." .. moment.innerIndex end
                return table.concat(list, " ")
            end
            function where(check, ...) -- the records and effects that pass it
                local wanted, list = {...}, {}
                for i, value in ipairs(wanted) do
                    if math.type(value) then wanted[i] = IntDataToEncrypt(value) end
                end
                for record = 0, 19 do
                    for effect = 0, check > 9 and 8 or 0 do
                        if GetCompetitionProgressCheck(at(record, effect), check, wanted) then
                            list[#list + 1] = at(record, effect)
                        end
                    end
                end
                return names(list)
            end
            function range(type, first, last)
                return names(GetCompetitionPrgressListInRange(first or at(0), last or at(99), type))
            end
            function values(moment)
                local list = {}
                for question = -1, 5 do list[#list + 1] = GetCompetitionProgressValue(moment, question) end
                return table.concat(list, " ")
            end)lua");
    }
};

// Effect 6.1 names skill 10 as its first source, then skill 11 and status 20. Check 30 finds it by
// tag 7 of skill 10 but not by tags 8 and 9, so only the first source counts there. Check 29 with
// tag 7 spans records 4 to 8, the whole action of skill 10.
TEST_F(BattleProgress, PassesEachCheckWhereItShould) {
    expectAnswers({
        {"where(0)", "1.0"},
        {"where(1)", "2.0"},
        {"where(2)", "4.0 12.0"},
        {"where(3)", "5.0 13.0"},
        {"where(4)", "6.0 10.0 14.0"},
        {"where(5)", "7.0 15.0"},
        {"where(6)", "8.0 16.0"},
        {"where(7)", "3.0 9.0 11.0"},
        {"where(8)", "17.0"},
        {"where(9)", "18.0"},
        {"where(10) .. where(11) .. where(12) .. where(13) .. where(14) .. where(16) .. where(31) .. where(-1)", ""},
        {"where(15)", "6.1 10.1 10.2 10.6"},
        {"where(17)", "6.2 14.2"},
        {"where(18)", "10.4"},
        {"where(19)", "10.3"},
        {"where(20)", "6.0 10.5"},
        {"where(21)", "6.3 10.0"},
        {"where(22)", "10.7"},
        {"where(23)", "14.0"},
        {"where(24, 3, 4)", "6.0 6.1 10.5"}, // the miss has no pair
        {"where(24) .. where(24, 9, 260)", ""},
        {R"(where(25, '\0', '\0\0\0\0\0', 1))", "10.5"}, // what is no number is passed over
        {"where(25, 0)", "6.0 6.1"},
        {"where(26, 258)", "6.0 6.1"},
        {"where(26, 1, 8, 32, -1)", ""},
        {R"(where(27, 'MP', 'hP\0'))", "6.0 6.1 10.1 10.6"},
        {"where(28, 9)", "6.2 10.3 10.4"},
        {"where(29, 7)", "4.0 5.0 6.0 7.0 8.0"},
        {"where(28, 7) .. where(29, 6) .. where(30, 6)", ""},
        {"where(30, 7)", "6.0 6.1"},
        {"where(30, 8, 9)", "6.2 6.3 10.5"},
    });
}

// The hit 6.0 and the HP change 6.1 answer alike because each completes the other: the hit carries
// the expected 65 (0x41), the change carries the amount 60 (0x3c) and the 40 (0x28) left, and 40 +
// 60 gives the 100 before. Unit 258 has the low byte 2 and answers with the HP of unit 2.
TEST_F(BattleProgress, TellsUnitsAndValues) {
    expectAnswers({
        {"{GetCompetitionProgressUnit(at(6, 1), 0), GetCompetitionProgressUnit(at(6, 1), 1)}", "{2,1}"},
        {"GetCompetitionProgressUnit(at(10, 0), 1)", "-1"},
        {"GetCompetitionProgressUnit(at(6, 1), 2)", "-1"},
        {"GetCompetitionProgressUnit(at(6, 4), 0)", "-1"},
        // Between two unknown questions: turn, value after, amount, value before, expected value.
        {"values(at(2))", "0 0 0 0 0 0 0"},
        {"values(at(9))", "0 2 0 0 0 0 0"},
        {"values(at(6, 0))", "0 1 40 60 100 65 0"},
        {"values(at(6, 1))", "0 1 40 60 100 65 0"},
        {"values(at(10, 5))", "0 2 0 0 70 9 0"},
        {"values(at(10, 6))", "0 2 0 70 70 0 0"},
        {"values(at(4294967295, 255))", "0 3 0 0 0 0 0"},

        {"GetCompetitionObjectAttributeAtProgress(at(1), 2, 'HP')", "0"},
        {"GetCompetitionObjectAttributeAtProgress(at(6, 0), 2, 'HP')", "100"},
        {"GetCompetitionObjectAttributeAtProgress(at(6, 1), 258, 'HP')", "40"},
        {"GetCompetitionObjectAttributeAtProgress(at(6, 1), 2, 'hp')", "0"},
        {"{GetCompetitionObjectAttributeRangeMin(1, 'MP'), GetCompetitionObjectAttributeRangeMax(1, 'MP')}", "{20,30}"},
        {"GetCompetitionObjectAttributeRangeMin(1, 'HP')", "100"},
        {"GetCompetitionObjectAttributeRangeMax(2, 'MP') + GetCompetitionObjectAttributeRangeMax(3, 'HP')", "0"},
        {"GetFullCompetitionOccuredSkills()", "{10,11}"},
    });
}

// A range includes its first moment and leaves out its last: from 6.2 to 10.2 the answer ends at
// 10.1. Equal or reversed ends give an empty list. Types 301 to 304 are joined without a space, so
// 1.02.017.018.0 reads 1.0, 2.0, 17.0, 18.0.
TEST_F(BattleProgress, ListsTheEntriesOfARange) {
    expectAnswers({
        {"range(0)", "5.0 13.0"},
        {"range(1)", "7.0 15.0"},
        {"range(2)", "10.1"},
        {"range(10)", "6.0 10.5"},
        {"range(13)", "14.0"},
        {"range(101)", "6.1"},
        {"range(110)", "10.7"},
        {"range(108) .. range(14) .. range(50) .. range(150) .. range(201) .. range(-1) .. range(308)", ""},
        {"range(200, at(6, 2), at(10, 2))", "6.2 6.3 10.0 10.1"},
        {"range(301) .. range(302) .. range(303) .. range(304)", "1.02.017.018.0"},
        {"range(305)", "3.0 9.0 11.0 18.0"},
        {"range(305, at(3, 1), at(18))", "9.0 11.0"},
        {"range(306)", "4.0 12.0"},
        {"range(307, at(8), at(16, 1))", "8.0 16.0"},
        {"range(200, at(6), at(6)) .. range(200, at(14), at(6)) .. range(305, at(19), at(1))", ""},
    });

    std::vector<std::string> lines;
    VeskSpaceBank::getInstance().setErrorFunc([&](const char* line) { lines.push_back(line); });
    // Type 50 yields no moments but does report an error, which names the function and the last
    // moment, with its index printed unsigned.
    run(competition, "range(50, at(1), at(4294967295, 3))");
    // The callback above refers to the local vector, so it has to be replaced before the test
    // ends.
    VeskSpaceBank::getInstance().setErrorFunc([](const char*) {});
    EXPECT_EQ(lines, std::vector<std::string>{"key:GetCompetitionPrgressListInRange 4294967295 3"});
}

TEST_F(BattleProgress, CountsTheActionsOfTheFirstTurnWithANumber) {
    // These arrive as records 19 to 21. The count of turn 1 stays at 1 despite two more action
    // records, while range(305) does gain 19.0. Turn 2 counts 0 because its effects come without
    // an action.
    sayRecords(3, 4); // turn 1 again, after the end
    sayRecords(4, 4);
    expectAnswers({
        {"GetCompetitionScaleAffairCount(1)", "1"},
        {"GetCompetitionScaleAffairCount(2)", "0"},
        {"GetCompetitionScaleAffairCount(3)", "1"},
        {"GetCompetitionScaleAffairCount(4)", "0"},
        {"range(305)", "3.0 9.0 11.0 18.0 19.0"},
    });
}

}
