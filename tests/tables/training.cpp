/*
 * Loads small config tables into their readers and checks which trainings the training reader
 * finds for a phase, a faculty, a trend or a craft. The award, demand, filter and capsule tables
 * that a test needs are filled before the trainings that refer to their rows, and the queries then
 * go through the reference that load returns. The expected lists also pin down the order of the
 * results and that a training with several matches appears once.
 */
#include "tables/training.h"

#include "tables/capsules.h"
#include "tables/economy.h"
#include "tables/fixture.h"
#include "tables/groups.h"

namespace item = Config::item;

namespace {

using Record = CapsuleFacultyTrainInfoReader::Record;
using Ids = std::vector<u32>;

// Keeps the order of the records and any repeats, so comparing with a literal list also catches a
// wrong order or a duplicate.
Ids idsOf(const std::vector<Record>& trainings) {
    Ids ids;
    for (const Record& training : trainings)
        ids.push_back(training->trainId);
    return ids;
}

// Shared by trainings 1 to 4 of changesTrends, which are looked up by category 3. It names a
// trend, unlike the change of training 5.
const std::vector<Config::CapsuleFacultyTrendChangeConfig> changeOf3{{.ratioGroups = {{.category = 3, .trends = {1}}}}};

}

TEST(Training, evolvesCapsulesOfAGrowthTag) {
    auto& trainings = load<CapsuleFacultyTrainInfoReader>({{.trainId = 1, .growthTags = {50}, .fromPhases = {1}},
                                                           {.trainId = 2, .growthTags = {60, 70}, .fromPhases = {1, 2}},
                                                           {.trainId = 3, .growthTags = {70}, .fromPhases = {2}}});
    EXPECT_EQ(trainings.getEvolutionCapsuleFacultyTrainInfo(1, 70)->trainId, 2u);
    // Trainings 2 and 3 both fit tag 70 in phase 2, and the earlier row wins.
    EXPECT_EQ(trainings.getEvolutionCapsuleFacultyTrainInfo(2, 70)->trainId, 2u);
    // Training 1 has tag 50 but starts from phase 1; tag and phase must both fit.
    EXPECT_FALSE(trainings.getEvolutionCapsuleFacultyTrainInfo(2, 50));
    EXPECT_FALSE(trainings.getEvolutionCapsuleFacultyTrainInfo(3, 70));
}

TEST(Training, raisesFaculties) {
    load<AwardGroupInfoReader>({{.groupId = 1,
                                 .items = {{{22, item::AwardContextFaculty{3}}, 1},
                                           {{58, item::AwardContextFaculty{4}}, 1},
                                           {{22, item::AwardContextFaculty{6}}, 0}}}});
    load<DemandGroupInfoReader>({{.groupId = 1, .items = {{51, item::DemandContextFaculty{9, 8, 20}}}}});
    auto& trainings = load<CapsuleFacultyTrainInfoReader>(
        {{.trainId = 1, .basicDemands = {{3, 7}}, .basicAdjusts = {{3, 1}, {3, 2}, {5, 0}}, .awardGroupIds = {1}},
         {.trainId = 2, .basicAdjusts = {{3, 1}}, .demandGroupIds = {1}},
         {.trainId = 3, .basicDemands = {{5, 1}, {4, 2}}, .basicAdjusts = {{5, 1}}},
         {.trainId = 4, .basicDemands = {{5, 2}}, .basicAdjusts = {{5, 1}}}});
    // Training 1 raises faculty 3 through two adjusts and an award, yet is listed once.
    EXPECT_EQ(idsOf(trainings.findFromFacultyUp(3)), (Ids{1, 2}));
    // An award of group 1 is what raises faculty 4; that training 3 demands this faculty doesn't
    // count.
    EXPECT_EQ(idsOf(trainings.findFromFacultyUp(4)), (Ids{1}));
    // The award for faculty 6 carries a 0, so it isn't a raise.
    EXPECT_EQ(idsOf(trainings.findFromFacultyUp(6)), (Ids{}));
    EXPECT_EQ(idsOf(trainings.findFromFacultyUp(255)), (Ids{}));
    // Training 3 demands a 2 as well, but of faculty 4; training 4 demands it of faculty 5.
    EXPECT_EQ(trainings.getSkillCapsuleFacultyTrainInfo(2)->trainId, 4u);
    EXPECT_FALSE(trainings.getSkillCapsuleFacultyTrainInfo(3));
    EXPECT_EQ(idsOf(trainings.getFacultyUpTranInfo(3, 7)), (Ids{1}));
    // At 8 training 1 drops out, since its basic demand is 7, and training 2 comes in through the
    // 8 in its demand group.
    EXPECT_EQ(idsOf(trainings.getFacultyUpTranInfo(3, 8)), (Ids{2}));

    // A second load replaces the rows behind the same reference, and the index by faculty must
    // forget trainings 1 and 2.
    load<CapsuleFacultyTrainInfoReader>({{.trainId = 9, .basicAdjusts = {{3, 1}}}});
    EXPECT_EQ(idsOf(trainings.findFromFacultyUp(3)), (Ids{9}));
}

TEST(Training, changesTrends) {
    load<DemandGroupInfoReader>({{.groupId = 1, .items = {{60, item::DemandContextTag{11, 1}}}},
                                 {.groupId = 2, .items = {{50, item::DemandContextTagCount{0, 11, 1, 9}}}},
                                 {.groupId = 3, .items = {{50, item::DemandContextTagCount{1, 77, 1, 9}}}}});
    load<PropertyFilterInfoReader>({{77, {12}}});
    load<CapsuleTypeInfoReader>({{.typeId = 1, .growthTag = 50, .tags = {12, 11}}, {.typeId = 2, .growthTag = 60}});
    auto& trainings = load<CapsuleFacultyTrainInfoReader>({
        {.trainId = 1, .trendChanges = changeOf3, .demandGroupIds = {1}},
        {.trainId = 2, .trendChanges = changeOf3, .demandGroupIds = {2}},
        {.trainId = 3, .trendChanges = changeOf3, .demandGroupIds = {3}},
        {.trainId = 4, .growthTags = {50, 60}, .trendChanges = changeOf3, .demandGroupIds = {1}},
        {.trainId = 5, .growthTags = {50}, .trendChanges = {{.ratioGroups = {{.category = 4}}}}},
        {.trainId = 6, .growthTags = {50}},
    });
    // Training 4 names growth tag 50 itself and comes first, once, though its demand fits too. The
    // others follow the tags of capsule type 1, {12, 11}: training 3 by filter 77 on tag 12, then
    // 1 and 2 on tag 11.
    EXPECT_EQ(idsOf(trainings.getTrendCapsuleFacultyTrainInfo(50, 3)), (Ids{4, 3, 1, 2}));
    // Capsule type 2 has no tags, so no demand group leads to growth tag 60.
    EXPECT_EQ(idsOf(trainings.getTrendCapsuleFacultyTrainInfo(60, 3)), (Ids{4}));
    EXPECT_EQ(idsOf(trainings.getTrendCapsuleFacultyTrainInfo(50, 4)), (Ids{5}));
    EXPECT_EQ(trainings.getTrendCapsuleFacultyTrainInfo()->trainId, 5u); // demands nothing, names no trend
}

TEST(Training, isUnlockedByCrafts) {
    load<DemandGroupInfoReader>(
        {{.groupId = 1, .items = {{1, item::DemandCraft{7, 1, 9}}, {1, item::DemandCraft{7, 2, 9}}}},
         {.groupId = 2, .items = {{1, item::DemandCraft{7, 0, 0}}, {1, item::DemandCraft{8, 0, 1}}}}});
    // Training 1 names group 1 twice, and group 9 has no row; neither may add an entry or stop the
    // load.
    auto& trainings = load<CapsuleFacultyTrainInfoReader>({{.trainId = 1, .demandGroupIds = {1, 9, 1}},
                                                           {.trainId = 2, .demandGroupIds = {2}},
                                                           {.trainId = 3, .demandGroupIds = {1}}});
    // Training 2 also mentions craft 7, but with 0 and 0, which doesn't count; 0 and 1 for craft 8
    // does.
    EXPECT_EQ(trainings.getCapsuleFacultyTrainDemandByCraft(7), (Ids{1, 3}));
    EXPECT_EQ(trainings.getCapsuleFacultyTrainDemandByCraft(8), (Ids{2}));
    EXPECT_EQ(trainings.getCapsuleFacultyTrainDemandByCraft(65535), (Ids{}));
}
