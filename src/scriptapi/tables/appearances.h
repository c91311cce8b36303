// The model and the name of an appearance: its own, or those that a unit with certain skills shows.
#pragma once

#include "scriptapi/tables/rows.h"
#include "tables/growth.h"

inline u32 ownModel(const Config::UnitAppearanceInfo& appearance) { return appearance.detail.modelId; }
inline u32 ownName(const Config::UnitAppearanceInfo& appearance) { return appearance.detail.nameTextId; }

inline int modelWith(int appearance, const std::vector<Proto::SkillFacultyPair>& skills, int missing = 0) {
    const auto info = recordOf<Config::UnitAppearanceInfo>(appearance);
    return info ? int(UnitAppearanceInfoReader::matchUnitAppearanceDetail(*info, skills).modelId) : missing;
}

inline std::string nameWith(int appearance, const std::vector<Proto::SkillFacultyPair>& skills) {
    const auto info = recordOf<Config::UnitAppearanceInfo>(appearance);
    return info ? textOf(int(UnitAppearanceInfoReader::matchUnitAppearanceDetail(*info, skills).nameTextId)) : "";
}

// Scripts name skills by their templates alone.
inline std::vector<Proto::SkillFacultyPair> atLevelOne(const std::vector<int>& skillTemplates) {
    std::vector<Proto::SkillFacultyPair> skills;
    for (const int id : skillTemplates)
        skills.push_back({u32(id), 1});
    return skills;
}
