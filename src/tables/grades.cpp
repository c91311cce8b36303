#include "tables/grades.h"

#include "tables/data_reader_codec.h"

template class Kelm::DataReader<Config::GradeInfo>;
template class Kelm::DataReader<Config::RaceInfo>;
template class Kelm::DataReader<Config::AttackType>;
template class Kelm::DataReader<Config::RareType>;
template class Kelm::DataReader<Config::CapsuleGongLue>;
template class Kelm::DataReader<Config::FundGongLue>;
