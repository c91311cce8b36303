/*
 * Instantiates the codecs of the three tables declared in animation.h.
 */
#include "tables/animation.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::charAction>;
template struct Kelm::TableCodec<Config::charExpression>;
template struct Kelm::TableCodec<Config::boneInfo>;
