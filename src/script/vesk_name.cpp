/*
 * Fills fixed-size names and puts them in order.
 */
#include "script/vesk_name.h"

#include <algorithm>

void _VeskName::assign(std::string_view name) {
    name = name.substr(0, std::min(name.find('\0'), maximum));
    std::copy(name.begin(), name.end(), text.begin());
}

// Within a word the last differing byte decides, so "b" sorts before "ab": their second bytes,
// zero and 'b', are compared first.
std::strong_ordering _VeskName::operator<=>(const _VeskName& other) const {
    for (std::size_t word = 0; word < maximum; word += 4)
        for (std::size_t i = word + 4; i-- > word;) // the highest byte of the word comes last
            if (text[i] != other.text[i])
                return u8(text[i]) <=> u8(other.text[i]);
    return std::strong_ordering::equal;
}
