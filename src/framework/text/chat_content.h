// The texts of mail and loud chat: pieces of text, some of which carry values.
#pragma once

#include "framework/bytes/record.h"

namespace Proto {

struct ChatDataUnit {
    struct Number {
        u32 value{};
    };
    struct Pair {
        u16 key{};
        i32 value{};
    };
    Kelm::fields::Text<451> text;
    Kelm::fields::Choice<u8, Kelm::fields::On<Number, 1>, Kelm::fields::On<Pair, 2>> kind;

    bool isText() const { return kind.tag == 0; }
};

struct ChatContent {
    std::vector<ChatDataUnit> units;
};

}
