// A battle of three turns between the units 1 and 2, with the tables that it needs.
#pragma once

#include "game_test.h"
#include "tables/growth.h"
#include "tables/skills.h"

// The constructor only loads the tables; a derived test sends the battle itself through playAll()
// or sayRecords(). The tags, parents and models that tests ask for come from these tables, while
// the stream carries nothing but ids, so both have to agree.
class BattleTest : public GameTest {
protected:
    explicit BattleTest(bool drawing = false) : GameTest(drawing) {
        // Builds the value of a composite attribute from the ids of its parts. Taking the type
        // from the field keeps this in step with the config struct.
        const auto made = [](std::vector<u8> parts) {
            return decltype(Config::UnitAttributeInfo::valueKind){2, Config::CompositeAttribute{0, parts}};
        };
        // Rows 2 and 5 differ only in the case of their names, which shows whether a lookup minds
        // case: check 27 with 'MP' is not expected to find 10.2, although that effect changes MP.
        // Part 9 of MP has no row here.
        load<UnitAttributeInfoReader>(
            {{1, "HP", made({3, 4})}, {2, "MP", made({4, 9})}, {3, "PHYATK"}, {4, "PHYDEF", {1}}, {5, "mp"}});
        load<HitEventInfoReader>({{.hitEventId = 4, .attributeId = 1}});
        // Both vectors are declared further down but already filled, since member initialisers run
        // before the constructor body.
        load<SkillInfoReader>(skills);
        load<StatusInfoReader>(statuses);
        // Skill 10 lists 999 before 100. There is no row 999, so finding model 1 means passing
        // over the unknown id.
        load<CompetitionModelImplementInfoReader>({{100, 1, {{5, 7}, {5, 6}}}, {101, 2}, {102, 3}});
    }

    // Skill 10 runs model 1, skill 11 model 2, status 20 model 3. The parents go in circles.
    std::vector<Config::SkillInfo> skills{
        {.skillId = 10, .skillTags = {6}, .competitionTags = {7}, .parentSkillId = 12, .modelImplementIds = {999, 100}},
        {.skillId = 11, .competitionTags = {8}, .parentSkillId = -1, .modelImplementIds = {101}},
        {.skillId = 12, .parentSkillId = 10},
    };
    // A walk up the parents never meets a row without one (20, 21, 20 and so on), so it needs a
    // stop of its own.
    std::vector<Config::StatusInfo> statuses{
        {.statusId = 20, .statusTags = {9}, .parentStatusId = 21, .modelImplementIds = {102}},
        {.statusId = 21, .parentStatusId = 20},
    };

    // Integers are little-endian: 0a000000 is 10. The position in the list, counted from 1, is the
    // protoIndex that tests use, so inserting a record shifts the expected moments after it.
    static std::vector<std::pair<int, std::string>> stream() {
        const std::string cast = "02 0a000000 06000000 02 02"_hex; // skill 10 at level 6, on unit 2
        // An effect ends with its source, then a count of further sources and those sources
        // themselves; "alone" is a count of zero. Effect 6.1 has the count 02 followed by skill 11
        // and status 20.
        const std::string bySkill10 = "02 01 0a000000 06000000"_hex, bySkill11 = "02 02 0b000000 01000000"_hex,
                          byStatus20 = "03 02 14000000 01000000"_hex, byNothing = "00 ff"_hex, alone = "00"_hex;
        // An effects record begins with the number of its effects, 04, 08 and 03 here, which must
        // match the entries that follow. HP of unit 2 runs 100, 40, 70, 0 through effects 6.1,
        // 10.1 and 10.6.
        return {
            /* 1 */ {PC_COMPETITIONBEGIN_NTF, ""},
            /* 2 */
            {PC_COMPETITIONSITUATION_NTF,
             "0300 00000000 02"
             "01 00 0100 0200  03 015a000000 0307000000 0405000000  01 15000000 01000000 02 03000000"
             "28000000 01 32000000 02000000  6100  02 0164000000 021e000000" // starts with 100 HP, not 90
             "02 01 fdff 0400  01 0164000000  00  29000000 00  00  00"
             "03  08 00 01 0a000000 01000000  09 01 00  07 02 00"_hex},
            /* 3 */ {PC_COMPETITIONTIMESCALE_NTF, "01000000"_hex},
            /* 4 */ {PC_COMPETITIONACTIONBEGIN_NTF, "01 0100 0200"_hex + cast},
            /* 5 */ {PC_COMPETITIONAFFAIR_NTF, "01 0100 0200 00000000"_hex + cast},
            /* 6 */
            {PC_COMPETITIONEFFECTS_NTF, "04"_hex +                                                 //
                                            "02 08 09 04 00 05 41000000"_hex + bySkill10 + alone + // a hit
                                            "02 01 01 3c000000 28000000"_hex + bySkill10 + "02"_hex + bySkill11 +
                                            byStatus20 +                                                    // 40 HP
                                            "02 04 14000000 01000000 00 02000000"_hex + bySkill11 + alone + // status 20
                                            "02 09 0500 0600 00000000"_hex + byStatus20 + alone},           // pushed
            /* 7 */ {PC_COMPETITIONAFFAIREND_NTF, "02"_hex + byNothing + bySkill10},
            /* 8 */ {PC_COMPETITIONACTIONEND_NTF, ""},
            /* 9 */ {PC_COMPETITIONTIMESCALE_NTF, "02000000"_hex},
            /* 10 */
            {PC_COMPETITIONEFFECTS_NTF, "08"_hex +                                                  //
                                            "01 09 0700 0800 00000000"_hex + byNothing + alone +    // walks
                                            "02 00 01 1e000000 46000000"_hex + byNothing + alone +  // 70 HP
                                            "01 01 02 0a000000 14000000"_hex + byNothing + alone +  // 20 MP
                                            "01 07 14000000 00"_hex + byNothing + alone +           // resists
                                            "02 05 14000000 00"_hex + byNothing + alone +           // status 20 ends
                                            "02 08 00 04 01 00 09000000"_hex + byStatus20 + alone + // a miss
                                            "02 01 01 46000000 00000000"_hex + byNothing + alone +  // 0 HP
                                            "02 0a"_hex + byNothing + "01"_hex + byNothing},        // dies
            /* 11 */ {PC_COMPETITIONTIMESCALE_NTF, "03000000"_hex},
            /* 12 */ {PC_COMPETITIONACTIONBEGIN_NTF, "02 0000 0000 01 01"_hex}, // a plain attack
            /* 13 */ {PC_COMPETITIONAFFAIR_NTF, "02 0000 0000 00000000 01 01"_hex},
            /* 14 */
            {PC_COMPETITIONEFFECTS_NTF, "03"_hex + "02 0b"_hex + byNothing + alone + // comes back
                                            "01 02 01 0200"_hex + byNothing + alone +
                                            "01 06 00000000 00000000 00 00000000"_hex + byNothing + alone},
            /* 15 */ {PC_COMPETITIONAFFAIREND_NTF, "00"_hex},
            /* 16 */ {PC_COMPETITIONACTIONEND_NTF, ""},
            /* 17 */ {PC_COMPETITIONRESULT_NTF, "00 00"_hex},
            /* 18 */ {PC_COMPETITIONEND_NTF, ""},
        };
    }

    // The records with these indexes, both included.
    void sayRecords(int first = 1, int last = 18) {
        const auto records = stream();
        // Indexes are 1-based while the vector starts at 0. Callers must stay within 1 to 18, as
        // operator[] does not check; a first above last sends nothing.
        for (int index = first; index <= last; ++index)
            say(records[index - 1].first, records[index - 1].second);
    }

    // The replay is started from the scramble space, once the whole stream has been sent.
    void playAll() {
        sayRecords();
        run(scramble, "StartBattleReplay()");
        frames();
    }

    // The expression is Lua source and the value its expected text, in which a table reads like
    // {2,1}.
    struct Answer {
        std::string expression, value;
    };
    // Rows run in order in one space, and EXPECT_EQ lets the later ones run after a mismatch. The
    // expression is added to the message, since the line number is the same for every row.
    void expectAnswers(const std::vector<Answer>& answers, VESK_SPACETYPE space = competition) {
        for (const Answer& answer : answers)
            EXPECT_EQ(value(space, answer.expression), answer.value) << answer.expression;
    }
};
