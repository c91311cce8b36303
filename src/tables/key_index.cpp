#include "tables/key_index.h"

template class Kelm::KeyIndex<u32>;
