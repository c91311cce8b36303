/*
 * Answers which rules apply to a place in a formation and which tactics demand a given craft. The
 * formation lookups narrow from type to index to position and give null as soon as a step finds
 * nothing. The craft lookup reads a map that is built from the demand groups at first use and then
 * kept.
 */
#include "tables/formations.h"

#include "tables/groups.h"
#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::FormationTypeInfo>;
template struct Kelm::TableCodec<Config::FieldTacticsInfo>;
template struct Kelm::TableCodec<Config::FieldDeployIndexInfo>;
template struct Kelm::TableCodec<Config::FormationExpenseTypeInfo>;
template struct Kelm::TableCodec<Config::FormationExpenseGroupInfo>;

const Config::FormationIndexConfig* FormationTypeInfoReader::findConfig(u32 formationType, u8 index) const {
    // With two configurations, index 1 gives the second and index 2 gives null.
    const Record type = getItem(formationType);
    return type && index < type->indexConfigs.size() ? &type->indexConfigs[index] : nullptr;
}

const Config::FormationDeployConfig* FormationTypeInfoReader::findRule(u32 formationType, u8 index, u8 position) const {
    const Config::FormationIndexConfig* config = findConfig(formationType, index);
    if (!config)
        return nullptr;
    const auto found = std::ranges::find(config->positions, position, &Config::FormationDeployConfig::position);
    return found == config->positions.end() ? nullptr : &*found;
}

bool FormationTypeInfoReader::checkEffectActiveTag(const Config::FormationDeployConfig& rule, u32 tag) {
    return std::ranges::count(rule.effectActiveTags, tag) != 0;
}

const std::vector<u32>& FieldTacticsInfoReader::findDemandedByCraft(u16 craft) const {
    tryInitialForTacticsDemand();
    return Kelm::listOf(*demandingCrafts, craft);
}

void FieldTacticsInfoReader::tryInitialForTacticsDemand() const {
    if (demandingCrafts)
        return;
    // Set before the scan, so that the map exists even when no tactics demand a craft and later
    // calls return at once.
    demandingCrafts.emplace();
    for (const Record& tactics : *this)
        for (const auto& demand : DemandGroupInfoReader::getInstance().getDemandItemVec(tactics->demandGroupIds))
            if (const auto* craft = demand.get_if<Config::item::DemandCraft>())
                Kelm::addOnce(*demandingCrafts, u16(craft->craft), tactics->tacticsId);
}
