/*
 * Answers which trainings fit a phase, growth tag, trend category, faculty or craft. The phase
 * lists and the default trend training are collected when the table is indexed. The other indexes
 * also read demand groups, or award groups for the faculties, so they are built at the first
 * question that needs them and then kept. Those tables must therefore be loaded before the first
 * such question.
 */
#include "tables/training.h"

#include "tables/capsules.h"
#include "tables/economy.h"
#include "tables/groups.h"
#include "tables/reading/data_reader_codec.h"

#include <set>

template struct Kelm::TableCodec<Config::CapsuleFacultyTrainInfo>;

using Kelm::addOnce;
using Kelm::listOf;
namespace item = Config::item;
using Record = CapsuleFacultyTrainInfoReader::Record;

namespace {

constexpr u8 skillFaculty = 5;

// The list is returned by value, so pointers taken from its items with get_if are good only while
// the caller holds the list, as the loops below do.
std::vector<Config::DemandGenerateItem> demandsOf(const Config::CapsuleFacultyTrainInfo& training) {
    return DemandGroupInfoReader::getInstance().getDemandItemVec(training.demandGroupIds);
}

// The level must be equal, not just reached: a demand for level 3 does not answer a question for
// level 4.
bool demandsLevel(const Config::CapsuleFacultyTrainInfo& training, u8 faculty, int level) {
    return std::ranges::any_of(training.basicDemands, [&](const Config::CapsuleBasicDemand& demand) {
        return demand.faculty == faculty && demand.level == level;
    });
}

// One group with a trend is enough. Without changes or groups the answer is false, which is why
// index() checks separately that there are changes.
bool namesTrends(const Config::CapsuleFacultyTrainInfo& training) {
    for (const auto& change : training.trendChanges)
        for (const auto& group : change.ratioGroups)
            if (!group.trends.empty())
                return true;
    return false;
}

}

bool isCategoryInAdjust(const std::vector<Config::CapsuleFacultyTrendChangeConfig>& changes, u8 category) {
    return std::ranges::any_of(changes, [&](const Config::CapsuleFacultyTrendChangeConfig& change) {
        return std::ranges::count(change.ratioGroups, category, &Config::CapsuleFacultyTrendRatioGroup::category) != 0;
    });
}

void CapsuleFacultyTrainInfoReader::index() {
    for (const Record& training : *this) {
        for (const u8 phase : training->fromPhases)
            fromPhase[phase].push_back(training);
        // The first training in the table that has no demand groups and changes trends without
        // naming one becomes the default; later ones that fit are ignored.
        if (!defaultTrend && training->demandGroupIds.empty() && !training->trendChanges.empty() &&
            !namesTrends(*training))
            defaultTrend = training;
    }
}

// When several trainings of the phase carry the growth tag, the first in the table wins; an empty
// record means none.
Record CapsuleFacultyTrainInfoReader::getEvolutionCapsuleFacultyTrainInfo(int phase, int growthTag) const {
    for (const Record& training : listOf(fromPhase, u32(phase)))
        if (std::ranges::count(training->growthTags, u32(growthTag)) != 0)
            return training;
    return {};
}

Record CapsuleFacultyTrainInfoReader::getTrendCapsuleFacultyTrainInfo() const { return defaultTrend; }

std::vector<Record> CapsuleFacultyTrainInfoReader::getTrendCapsuleFacultyTrainInfo(u32 growthTag, u8 category) const {
    if (!ofTrend)
        ofTrend = changingTrends();

    std::vector<Record> trainings;
    // A training can be reached by its growth tag, by a demanded tag and by a filter, so its id is
    // noted to list it once. Ids that fail the category test are noted too, which loses nothing,
    // as the test would give the same answer again.
    std::set<u32> seen;
    const auto take = [&](const std::vector<Record>& candidates) {
        for (const Record& training : candidates)
            if (seen.insert(training->trainId).second && isCategoryInAdjust(training->trendChanges, category))
                trainings.push_back(training);
    };
    // Trainings that name the growth tag come first. Then follow those that demand a tag of a
    // capsule type with this growth tag, either directly or through a property filter that the tag
    // leads to.
    take(listOf(ofTrend->ofGrowthTag, growthTag));
    for (const auto& type : CapsuleTypeInfoReader::getInstance().findFromGrowthTag(growthTag))
        for (const u32 tag : type->tags) {
            take(listOf(ofTrend->demandingTag, tag));
            for (const u32 filter : PropertyFilterInfoReader::getInstance().reverseFromPropertyTag(tag))
                take(listOf(ofTrend->demandingFilter, filter));
        }
    return trainings;
}

CapsuleFacultyTrainInfoReader::TrendIndexes CapsuleFacultyTrainInfoReader::changingTrends() const {
    TrendIndexes indexes;
    for (const Record& training : *this) {
        if (training->trendChanges.empty())
            continue;
        for (const auto& demand : demandsOf(*training)) {
            // A tag count holds either a tag, when filterKind is 0, or a filter, and is filed
            // accordingly. The same training may be filed repeatedly under one key; the query
            // sorts that out.
            if (const auto* tag = demand.get_if<item::DemandContextTag>())
                indexes.demandingTag[tag->tag].push_back(training);
            else if (const auto* count = demand.get_if<item::DemandContextTagCount>())
                (count->filterKind == 0 ? indexes.demandingTag : indexes.demandingFilter)[count->tagOrFilter].push_back(
                    training);
        }
        for (const u32 tag : training->growthTags)
            indexes.ofGrowthTag[tag].push_back(training);
    }
    return indexes;
}

const std::vector<Record>& CapsuleFacultyTrainInfoReader::findFromFacultyUp(u8 faculty) const {
    if (!ofFaculty)
        ofFaculty = raisingFaculties();
    return listOf(*ofFaculty, faculty);
}

CapsuleFacultyTrainInfoReader::ByNumber CapsuleFacultyTrainInfoReader::raisingFaculties() const {
    ByNumber trainings;
    for (const Record& training : *this) {
        // A faculty is raised either by a positive basic adjust or by a positive faculty award.
        // Amounts of 0 or less don't count, so a training that lowers a faculty isn't listed for
        // it.
        for (const auto& adjust : training->basicAdjusts)
            if (adjust.amount > 0)
                addOnce(trainings, u32(adjust.faculty), training);
        for (const auto& award : AwardGroupInfoReader::getInstance().getAwardItemVec(training->awardGroupIds))
            if (const auto* gain = award.key.get_if<item::AwardContextFaculty>(); gain && award.count > 0)
                addOnce(trainings, u32(gain->faculty), training);
    }
    return trainings;
}

Record CapsuleFacultyTrainInfoReader::getSkillCapsuleFacultyTrainInfo(int skillLevel) const {
    // The level is the one that the training starts from: for 3 it finds the first training that
    // raises the skill faculty and demands exactly level 3 of it.
    for (const Record& training : findFromFacultyUp(skillFaculty))
        if (demandsLevel(*training, skillFaculty, skillLevel))
            return training;
    return {};
}

std::vector<Record> CapsuleFacultyTrainInfoReader::getFacultyUpTranInfo(u8 faculty, int value) const {
    // A demand item counts whichever faculty it names.
    const auto isDemanded = [&](const Config::DemandGenerateItem& demand) {
        const auto* level = demand.get_if<item::DemandContextFaculty>();
        return level && level->min == value;
    };
    std::vector<Record> trainings;
    // Basic demands are tested first, so the demand groups are looked up only when those don't
    // fit. In a demand item the minimum has to equal the value.
    for (const Record& training : findFromFacultyUp(faculty))
        if (demandsLevel(*training, faculty, value) || std::ranges::any_of(demandsOf(*training), isDemanded))
            trainings.push_back(training);
    return trainings;
}

// Gives training ids, not records; they are copied out of the kept index, so the caller may change
// the list.
std::vector<u32> CapsuleFacultyTrainInfoReader::getCapsuleFacultyTrainDemandByCraft(u16 craft) const {
    if (!ofCraft)
        ofCraft = demandingCrafts();
    return listOf(*ofCraft, craft);
}

std::map<u16, std::vector<u32>> CapsuleFacultyTrainInfoReader::demandingCrafts() const {
    std::map<u16, std::vector<u32>> trainings;
    // A craft demand with a maximum of 0 is passed over, so it doesn't make its training appear
    // under that craft.
    for (const Record& training : *this)
        for (const auto& demand : demandsOf(*training))
            if (const auto* craft = demand.get_if<item::DemandCraft>(); craft && craft->max != 0)
                addOnce(trainings, u16(craft->craft), training->trainId);
    return trainings;
}
