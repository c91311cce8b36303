#include "tables/combat.h"

#include "tables/data_reader_codec.h"

template class Kelm::DataReader<Config::FeatureCalculateInfo>;
template class Kelm::DataReader<Config::AttributeGrowthRuleInfo>;
template class Kelm::DataReader<Config::UnitAttributeInfo>;
template class Kelm::DataReader<Config::buildingInfo>;
template class Kelm::DataReader<Config::HitEventInfo>;
template class Kelm::DataReader<Config::CompetitionModel>;
template class Kelm::DataReader<Config::UnitTemplateInfo>;
template class Kelm::DataReader<Config::DeployTemplateInfo>;

void UnitAttributeInfoReader::index() {
    for (const Record& attribute : *this)
        byCode[attribute->attributeCode] = attribute;
    hp = findByCode("HP");
    mp = findByCode("MP");
}
