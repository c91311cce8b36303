/*
 * Instantiates the codecs of the two capsule tables and answers lookups in them: types by growth
 * tag through a map that index() fills, faculties by a search through a short list.
 */
#include "tables/capsules.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::CapsuleTypeInfo>;
template struct Kelm::TableCodec<Config::CapsulePhaseInfo>;

namespace {

// The first match wins when a faculty occurs twice. The pointer leads into the caller's list and
// is valid only as long as that is.
template<class T> const T* firstOf(const std::vector<T>& list, u8 faculty) {
    const auto found = std::ranges::find(list, faculty, &T::faculty);
    return found == list.end() ? nullptr : &*found;
}

}

// Appends without clearing, so a second run would list each type twice.
void CapsuleTypeInfoReader::index() {
    for (const Record& type : *this)
        byGrowthTag[type->growthTag].push_back(type);
}

const std::vector<CapsuleTypeInfoReader::Record>& CapsuleTypeInfoReader::findFromGrowthTag(u32 growthTag) const {
    return Kelm::listOf(byGrowthTag, growthTag);
}

const Config::CapsuleFacultyGrowth*
CapsuleTypeInfoReader::findFacultyGrowthConfig(const std::vector<Config::CapsuleFacultyGrowth>& growths, u8 faculty) {
    return firstOf(growths, faculty);
}

u16 CapsulePhaseInfoReader::getAppearance(u32 typeId, u8 phase) const {
    const Record found = findItem(typeId, phase);
    return found ? found->appearanceId : 65535;
}

const Config::CapsuleFacultyCategory*
CapsulePhaseInfoReader::findFacultyConfig(const std::vector<Config::CapsuleFacultyCategory>& categories, u8 faculty) {
    return firstOf(categories, faculty);
}
