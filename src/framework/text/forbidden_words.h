// Searches for forbidden words. A word counts when its flags and the mode share a bit. Each search
// answers whether it found any. With an output, all hits are masked in it with "*"; it may be the
// text itself. Without one the search ends at the first hit.
#pragma once

#include "framework/containers/byte_trie.h"
#include "framework/types.h"

#include <set>
#include <span>
#include <string>
#include <string_view>

// The root of a trie of forbidden words.
class StringTreeNode {
public:
    bool appendString(std::string_view word, int flags); // false when nothing is new
    void clearAllChild() { trie.clear(); }
    bool hasChild() const { return trie.hasChild(); }
    const Kelm::ByteTrie<int>& getTrie() const { return trie; }
    Kelm::ByteTrie<int>& getTrie() { return trie; } // to move or remove whole branches

private:
    Kelm::ByteTrie<int> trie;
};

struct StringValidator {
    struct ForbidStringItem {
        std::string word;
        u8 flags;
    };
    struct CmpForbidStatus { // ignores ASCII case
        using is_transparent = void;
        bool operator()(const ForbidStringItem& a, const ForbidStringItem& b) const;
        bool operator()(const ForbidStringItem& a, std::string_view b) const;
        bool operator()(std::string_view a, const ForbidStringItem& b) const;
    };
    using ForbidSet = std::multiset<ForbidStringItem, CmpForbidStatus>;

    // The longest word at each place, ignoring ASCII case.
    static bool checkForbiddenStringBySet(const std::string& text, const ForbidSet& set, u8 mode,
                                          std::string* output = nullptr);
    // Every occurrence of every word, exactly.
    static bool checkForbiddenStringExactFromList(const std::string& text, std::span<const ForbidStringItem> list,
                                                  u8 mode, std::string* output = nullptr);
    // Every occurrence of every word of the trie, ignoring ASCII case.
    static bool checkForbiddenStringByTree(const std::string& text, const StringTreeNode& root, u8 mode,
                                           std::string* output = nullptr);
    static void lowercaseString(std::string& text);
};
