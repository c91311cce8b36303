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

namespace Wrap {

// Appends the text as units of at most 450 bytes, cut between characters.
void convertChatTextToContent(std::string_view text, Proto::ChatContent& content);

// False for a unit that is no text, and when the text has reached 16,384 bytes.
bool appendChatUnitStringText(const Proto::ChatDataUnit& unit, std::string& text);
// The units in order, until one of them answers false; that is the answer then.
bool convertChatContentToText(const Proto::ChatContent& content, std::string& text);
std::string convertChatContentToText(const Proto::ChatContent& content); // for those who take what there is

}
