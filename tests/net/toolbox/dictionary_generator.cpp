#include "net/toolbox/dictionary_generator.h"

#include <gtest/gtest.h>
#include <set>

using namespace Fernholt;
using namespace std::string_literals;

namespace {

std::string everyWord(const CountingProcessor& side) {
    std::string words;
    for (int index = 0; index < side.getDictionary().getCount(); ++index)
        words += std::string(side.getDictionary().getLemma(index)) + "|";
    return words;
}

// Begins with the single bytes, and makes a candidate of whatever it can.
struct Eager : DictonaryGenerator_16bitCompress {
    Eager() {
        initialReset();
        setCollectionWeight(1);
    }
};

TEST(DictionaryGenerator, takesEverySideToTheSameWords) {
    Eager counting, generating, other;
    counting.evolvingCount("abab");
    const std::string report = counting.generateReport();
    EXPECT_EQ(report, "\1\0\0\0\0\1\0\0"s + std::string(256, 0) + "\1\0\0\0\xfa\2ab"s);

    EXPECT_EQ(generating.sumByReport(report), SUCCESS);
    const std::string next = generating.proceedGeneration();
    EXPECT_EQ(next, "\2\0\0\0\1\0\0\0\0\1\2ab\0\0\0\0"s);
    EXPECT_EQ(generating.getStableCount(), 257);

    other.evolvingOnly("xyz"); // its own candidates go
    for (Eager* side : {&counting, &other}) {
        EXPECT_EQ(side->proceedFromGenerationReport(next), SUCCESS);
        EXPECT_EQ(everyWord(*side), everyWord(generating));
        EXPECT_EQ(side->proceedFromGenerationReport(next), WRONG_GENERATION);
    }
    EXPECT_EQ(generating.sumByReport(report), WRONG_GENERATION);
}

TEST(DictionaryGenerator, refusesBrokenReportsWhole) {
    const std::string head = "\1\0\0\0\0\1\0\0"s + std::string(256, 1);
    struct Case {
        const char* reason;
        std::string report;
        Result result;
    };
    const Case cases[] = {
        {"cut short", head + "\2\0\0\0\1\2ab\1\2c"s, STREAM_FAILED},
        {"another size", "\1\0\0\0\1\0\0\0\1\0\0\0\0"s, WRONG_SIZE},
        {"a long word", head + "\2\0\0\0\1\2ab\1\x21"s + std::string(33, 'x'), BAD_CONTENT},
        {"bytes left over", head + "\0\0\0\0x"s, BAD_CONTENT},
    };
    Eager side;
    const std::string before = side.generateReport();
    for (const Case& c : cases) {
        EXPECT_EQ(side.sumByReport(c.report), c.result) << c.reason;
        EXPECT_EQ(side.generateReport(), before) << c.reason;
    }
    EXPECT_EQ(side.proceedFromGenerationReport("\2\0\0\0\2\0\0\0\0\1\2ab\1\1\2ab\0\0\0\0"s), WORD_REFUSED); // twice
    EXPECT_EQ(side.proceedFromGenerationReport("\2\0\0\0\1\0\0\0\0\1\2ab"s), STREAM_FAILED);
    EXPECT_EQ(side.getStableCount(), 256);
    EXPECT_EQ(side.getGeneration(), 1);
}

TEST(DictionaryGenerator, onlyCountsWhenItIsFull) {
    Eager side;
    ASSERT_TRUE(side.setEnvolingLemmaCountPerGeneration(1));
    side.evolvingCount("abcd");
    EXPECT_EQ(side.getDictionary().getCount(), 257);
    side.evolvingCount("cdcd");
    EXPECT_EQ(side.getDictionary().getCount(), 257);
    const std::vector<u8> ranks = side.generateRankList(); // the highest weight is 2, the average 0
    EXPECT_EQ(ranks['c'], 167);
    EXPECT_EQ(ranks['a'], 0);
    EXPECT_EQ(ranks[256], 83);
}

TEST(DictionaryGenerator, replacesTheLeastUsedWord) {
    BaseEntryDictionary full(65'536);
    std::string sample;
    for (int index = 0; index < 65'536; ++index) {
        std::string word{static_cast<char>(index), static_cast<char>((index >> 8) - 1)};
        if (index < 256)
            word.pop_back();
        else if (word != "no")
            sample += word;
        full.addLemma(index, word);
    }
    Eager side;
    ASSERT_EQ(side.reloadFromDictionary(full), SUCCESS);
    EXPECT_TRUE(side.countingOnly(sample));
    side.evolvingCount("yes");
    side.proceedGeneration();
    const int place = 'n' + (('o' + 1) << 8);
    EXPECT_EQ(full.getLemma(place), "no");
    EXPECT_EQ(side.getDictionary().getLemma(place), "yes");
    EXPECT_EQ(side.getStableCount(), 65'536);
}

TEST(DictionaryGenerator, givesShortCodesToTheMostUsedWords) {
    DictonaryGenerator_16With8bitHot64 generating, counting;
    generating.initialReset();
    counting.initialReset();
    EXPECT_TRUE(generating.countingOnly("zzz\1\1"));
    EXPECT_EQ(counting.proceedFromGenerationReport(generating.proceedGeneration()), SUCCESS);
    EXPECT_EQ(everyWord(counting), everyWord(generating));

    std::set<std::string_view> hot;
    for (int index = 0; index < 64; ++index)
        hot.insert(counting.getDictionary().getLemma(index));
    EXPECT_TRUE(hot.contains("z"));
    EXPECT_TRUE(hot.contains("\1"));
    EXPECT_EQ(hot.size(), 64u);
}

}
