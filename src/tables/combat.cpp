/*
 * Instantiates the codecs of the combat tables and indexes the unit attributes by their code.
 */
#include "tables/combat.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::FeatureCalculateInfo>;
template struct Kelm::TableCodec<Config::AttributeGrowthRuleInfo>;
template struct Kelm::TableCodec<Config::UnitAttributeInfo>;
template struct Kelm::TableCodec<Config::HitEventInfo>;
template struct Kelm::TableCodec<Config::CompetitionModel>;
template struct Kelm::TableCodec<Config::UnitTemplateInfo>;
template struct Kelm::TableCodec<Config::DeployTemplateInfo>;

void UnitAttributeInfoReader::index() {
    for (const Record& attribute : *this)
        byCode[attribute->attributeCode] = attribute;
    // Both searches read byCode, so they must follow the loop that fills it.
    hp = findByCode("HP");
    mp = findByCode("MP");
}
