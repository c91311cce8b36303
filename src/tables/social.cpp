/*
 * Instantiates the table codecs for loud chat, guild gradations and player relationships.
 */
#include "tables/social.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::LoudChatTypeInfo>;
template struct Kelm::TableCodec<Config::GuildGradationInfo>;
template struct Kelm::TableCodec<Config::PlayerRelationshipInfo>;
