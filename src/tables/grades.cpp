/*
 * Explicitly instantiates the table codecs of the grade, race, attack type, rarity and guide
 * records, using the included codec header.
 */
#include "tables/grades.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::GradeInfo>;
template struct Kelm::TableCodec<Config::RaceInfo>;
template struct Kelm::TableCodec<Config::AttackType>;
template struct Kelm::TableCodec<Config::RareType>;
template struct Kelm::TableCodec<Config::CapsuleGongLue>;
template struct Kelm::TableCodec<Config::FundGongLue>;
