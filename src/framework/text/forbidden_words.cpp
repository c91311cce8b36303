/*
 * Finds forbidden words in a text by three routes: an ordered set, a plain list and a trie. Each
 * route collects its hits as offsets and lengths within the text, then hands them to one masking
 * step. Nothing is written before the search is over, which is why the output may be the searched
 * text. Set and trie fold ASCII case, the list compares bytes as they are.
 */
#include "framework/text/forbidden_words.h"

#include "framework/text/text.h"

#include <algorithm>
#include <vector>

namespace {

struct Hit {
    std::size_t offset, length;
};

u8 lower(char c) { return static_cast<u8>(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c); }

// Folded bytes compare as u8, so those above 127 sort behind ASCII. commonPrefix has to fold the
// same way, or longestWord would misread its neighbours in this order.
bool isBefore(std::string_view a, std::string_view b) {
    return std::ranges::lexicographical_compare(a, b, {}, lower, lower);
}

std::size_t commonPrefix(std::string_view a, std::string_view b) {
    return std::ranges::mismatch(a, b, {}, lower, lower).in1 - a.begin();
}

bool mask(const std::vector<Hit>& hits, std::size_t textSize, std::string* output) {
    if (hits.empty())
        return false;
    if (output) {
        // A shorter output grows first so that each hit fits. Only the hits are written: the other
        // characters aren't copied from the text.
        output->resize(std::max(output->size(), textSize));
        for (const Hit& hit : hits)
            std::fill_n(output->begin() + hit.offset, hit.length, '*');
    }
    return true;
}

// Length of the longest word at the start of the text, 0 for none.
std::size_t longestWord(const StringValidator::ForbidSet& set, std::string_view text, u8 mode) {
    // The word before the upper bound is the greatest one not behind the text. If it is no prefix
    // of the text, a word that is one can't be longer than their common part. For "abd" with the
    // words "ab" and "abc", the candidate "abc" shares 2 characters; the search repeats with "ab"
    // and answers 2.
    auto next = set.upper_bound(text);
    while (!text.empty() && next != set.begin()) {
        const auto candidate = std::prev(next);
        const std::size_t common = commonPrefix(text, candidate->word);
        if (common < candidate->word.size()) { // a shorter word may still be there
            text = text.substr(0, common);
            next = set.upper_bound(text);
        } else if (candidate->flags & mode) {
            return common;
        } else {
            // The word fits but not the mode, so step back: an equal word with other flags or a
            // shorter one may come before it.
            next = candidate;
        }
    }
    return 0;
}

}

bool StringTreeNode::appendString(std::string_view word, int flags) {
    bool isNew = false;
    int& all = trie.append(word, &isNew).value;
    isNew |= (flags & ~all) != 0;
    all |= flags;
    return isNew;
}

bool StringValidator::CmpForbidStatus::operator()(const ForbidStringItem& a, const ForbidStringItem& b) const {
    return isBefore(a.word, b.word);
}
bool StringValidator::CmpForbidStatus::operator()(const ForbidStringItem& a, std::string_view b) const {
    return isBefore(a.word, b);
}
bool StringValidator::CmpForbidStatus::operator()(std::string_view a, const ForbidStringItem& b) const {
    return isBefore(a, b.word);
}

bool StringValidator::checkForbiddenStringBySet(const std::string& text, const ForbidSet& set, u8 mode,
                                                std::string* output) {
    std::vector<Hit> hits;
    for (std::size_t i = 0; i < text.size() && (output || hits.empty()); ++i)
        if (const std::size_t length = longestWord(set, std::string_view(text).substr(i), mode))
            hits.push_back({i, length});
    return mask(hits, text.size(), output);
}

bool StringValidator::checkForbiddenStringExactFromList(const std::string& text, std::span<const ForbidStringItem> list,
                                                        u8 mode, std::string* output) {
    std::vector<Hit> hits;
    for (const auto& [word, flags] : list) {
        // An empty word would be found at each place and make the answer true without masking
        // anything.
        if (word.empty() || !(flags & mode))
            continue;
        for (std::size_t at = 0; (at = text.find(word, at)) != std::string::npos; ++at)
            hits.push_back({at, word.size()});
    }
    return mask(hits, text.size(), output);
}

bool StringValidator::checkForbiddenStringByTree(const std::string& text, const StringTreeNode& root, u8 mode,
                                                 std::string* output) {
    struct Partial {
        std::size_t offset;
        const Kelm::ByteTrie<int>* node;
    };
    std::vector<Hit> hits;
    std::vector<Partial> partials, next;
    for (std::size_t i = 0; i < text.size() && (output || hits.empty()); ++i) {
        const u8 small = lower(text[i]);
        const u8 big = small >= 'a' && small <= 'z' ? small - 'a' + 'A' : small;
        // Each byte opens a new start before the step, so words of one byte count as well. Starts
        // without a matching child drop out.
        partials.push_back({i, &root.getTrie()});
        next.clear();
        for (const Partial& partial : partials) {
            const auto follow = [&](u8 byte) {
                const auto* node = partial.node->child(byte);
                if (!node)
                    return;
                next.push_back({partial.offset, node});
                if (node->value & mode)
                    hits.push_back({partial.offset, i + 1 - partial.offset});
            };
            // Words stay in the trie in the case they were added in, so both cases are followed,
            // and one start may go on as two branches.
            follow(small);
            if (big != small)
                follow(big);
        }
        partials.swap(next);
    }
    return mask(hits, text.size(), output);
}

void StringValidator::lowercaseString(std::string& text) { Common::strTolower(text); }
