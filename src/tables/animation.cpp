#include "tables/animation.h"

#include "tables/data_reader_codec.h"

template class Kelm::DataReader<Config::charAction>;
template class Kelm::DataReader<Config::charExpression>;
template class Kelm::DataReader<Config::boneInfo>;
