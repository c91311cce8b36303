#include "net/toolbox/dictionary.h"

#include "framework/scratch_folder.h"

#include <gtest/gtest.h>

using namespace Fernholt;
using namespace std::string_literals;

static const Strategy_WordCompress wordCode;
static const Strategy_WordWithByteHot64 hotCode;

TEST(Dictionary, writesTheLongestWords) {
    BaseTreeDictionary tree;
    tree.reconstructBase();
    EXPECT_TRUE(tree.addLemma("ab", 300));
    EXPECT_FALSE(tree.addLemma("ab", 301));
    EXPECT_TRUE(tree.addLemma("abcde", 301));
    char room[100];
    ASSERT_EQ(BaseProcessor(wordCode).encode(tree, "abcdabcde", room), 8);
    EXPECT_EQ(std::string(room, 8), "\x2c\1c\0d\0\x2d\1"s);

    EXPECT_TRUE(tree.removeLemma("ab"));
    EXPECT_FALSE(tree.removeLemma("abc"));
    ASSERT_EQ(BaseProcessor(wordCode).encode(tree, "ababcde", room), 6);
    EXPECT_EQ(std::string(room, 6), "a\0b\0\x2d\1"s);

    EXPECT_EQ(BaseProcessor(wordCode).encode(tree, "abc", std::span(room).first(5)), -1);
    tree.removeLemma("x");
    EXPECT_EQ(BaseProcessor(wordCode).encode(tree, "axb", room), -1);
    tree.clear();
    EXPECT_EQ(tree.findMaxMatchLemmaLength("abc").index, -1);
}

TEST(Dictionary, readsIndexesOfBothCodes) {
    BaseEntryDictionary entry(49'216);
    entry.addLemma(63, "A");
    entry.addLemma(64, "BB");
    entry.addLemma(255, "C");
    entry.addLemma(256, "D");
    entry.addLemma(49'215, "E");
    struct Case {
        const char* reason;
        const BaseProcessStrategy& code;
        std::string bytes, text;
        int length;
    };
    const Case cases[] = {
        {"one byte below 64", hotCode, "\x3f\x40\0\xff\0\x40\1\xff\xff"s, "ABBCDE", 6},
        {"half an index", hotCode, "\x3f\x40"s, "", -1},
        {"no such word", hotCode, "\1", "", -1},
        {"two bytes for all", wordCode, "\x3f\0\x3f\xc0"s, "AE", 2},
        {"an odd length", wordCode, "\x3f\0\x3f"s, "", -1},
    };
    for (const Case& c : cases) {
        char room[100];
        ASSERT_EQ(BaseProcessor(c.code).decode(entry, c.bytes, room), c.length) << c.reason;
        if (c.length < 0)
            continue;
        EXPECT_EQ(std::string(room, c.length), c.text) << c.reason;

        BaseTreeDictionary tree;
        ASSERT_TRUE(BaseProcessor(c.code).convertToTree(entry, tree));
        ASSERT_EQ(BaseProcessor(c.code).encode(tree, c.text, room), int(c.bytes.size())) << c.reason;
        EXPECT_EQ(std::string(room, c.bytes.size()), c.bytes) << c.reason;
    }
    char small[2];
    EXPECT_EQ(BaseProcessor(hotCode).decode(entry, "\x40\0"s, small), -1); // must stay below the room
}

TEST(Dictionary, livesInAFile) {
    const ScratchFolder folder;
    const BaseProcessor processor(wordCode);
    BaseEntryDictionary saved(10);
    saved.addLemma(0, "Hey");
    saved.addLemma(2, "\xff");
    ASSERT_EQ(processor.saveToFile(folder / "words", saved), SUCCESS);
    EXPECT_EQ(folder.read("words"), "\3\0\0\0\3Hey\0\1\xff"s);

    struct Case {
        const char* reason;
        std::string bytes;
        Result result;
        int count;
    };
    const Case cases[] = {
        {"as saved", folder.read("words"), SUCCESS, 3},
        {"empty", "\0\0\0\0"s, SUCCESS, 0},
        {"too many for the dictionary", "\x0b\0\0\0"s, BAD_COUNT, 0},
        {"a negative count", "\xff\xff\xff\xff"s, BAD_COUNT, 0},
        {"a long word, after a good one", "\2\0\0\0\1a\x21"s + std::string(33, 'x'), BAD_WORD_LENGTH, 1},
        {"cut short", "\2\0\0\0\1a\2b"s, BAD_CONTENT, 1},
    };
    for (const Case& c : cases) {
        folder.write("case", c.bytes);
        BaseEntryDictionary loaded(10);
        EXPECT_EQ(processor.loadFromFile(folder / "case", loaded), c.result) << c.reason;
        EXPECT_EQ(loaded.getCount(), c.count) << c.reason;
    }
    BaseEntryDictionary taken(10);
    taken.addLemma(0, "x");
    EXPECT_EQ(processor.loadFromFile(folder / "words", taken), WORD_REFUSED);
    EXPECT_EQ(processor.loadFromFile(folder / "missing", taken), STREAM_FAILED);
    EXPECT_EQ(processor.saveToFile(folder / "no/such/folder", saved), STREAM_FAILED);
}

TEST(Dictionary, goesAwayInPieces) {
    BaseTreeDictionary tree;
    for (const char* word : {"a", "abc", "b"})
        tree.addLemma(word, 1);
    EXPECT_EQ(tree.destoryDictionaryOfInstallment(2), 2);
    EXPECT_EQ(tree.findLemma("a"), 1); // the parents go last
    EXPECT_EQ(tree.destoryDictionaryOfInstallment(10), 2);

    BaseEntryDictionary entry(10);
    entry.addLemma(0, "a");
    entry.addLemma(5, "b");
    EXPECT_EQ(entry.destoryDictionaryOfInstallment(1), 1);
    EXPECT_EQ(entry.getCount(), 1);
    EXPECT_EQ(entry.destoryDictionaryOfInstallment(10), 1);
}
