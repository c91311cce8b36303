#include "tables/social.h"

#include "tables/data_reader_codec.h"

template class Kelm::DataReader<Config::LoudChatTypeInfo>;
template class Kelm::DataReader<Config::GuildGradationInfo>;
template class Kelm::DataReader<Config::PlayerRelationshipInfo>;
