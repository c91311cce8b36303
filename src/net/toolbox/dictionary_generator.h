// For whoever makes dictionaries; the game only reads finished ones. Learns them from traffic, one
// generation after the other. Counting sides feed samples and send count reports; the generating side
// sums these up and proceeds to the next generation, in which the most used new words replace the
// least used old ones; its report brings the counting sides to the same dictionary.
//
//     counting:   evolvingCount(sample) …; report = generateReport()
//     generating: sumByReport(report) …;   next = proceedGeneration()
//     counting:   proceedFromGenerationReport(next)
#pragma once

#include "net/toolbox/dictionary.h"

namespace Fernholt {

struct CountReport;
struct GenerationReport;

class CountingProcessor : public BaseProcessor {
public:
    virtual ~CountingProcessor() = default;

    void initialReset(); // begins with the 256 single bytes
    Result reloadFromFile(const std::string& path);
    Result reloadFromDictionary(const BaseEntryDictionary& dictionary);
    void outputLastGenerationDictionary(BaseEntryDictionary& dictionary) const;
    void clear();
    void resetAllCount();
    bool setEnvolingLemmaCountPerGeneration(int count);

    int getGeneration() const { return generation; }
    int getStableCount() const { return stableCount; } // the words of this generation; the rest are candidates
    const BaseEntryDictionary& getDictionary() const { return entry; }

    // A sample's words are counted (countingOnly), become longer candidates (evolvingOnly), or both.
    bool countingOnly(std::string_view sample); // false, and nothing counted, when words are missing
    void evolvingCount(std::string_view sample) { evolve(sample, true); }
    void evolvingOnly(std::string_view sample) { evolve(sample, false); }

    int addNewLemma(std::string_view word); // its index, or -1
    bool removeLemma(int index);            // single bytes stay
    bool replaceLemma(int index, std::string_view word);
    bool swapLemma(int first, int second);
    void clearEnvolingLemmas();

    std::vector<u8> generateRankList() const; // how strongly each word is used, 0 to 250
    std::string generateReport() const;
    Result sumByReport(std::string_view report); // a refused report changes nothing
    std::string proceedGeneration();             // answers the generation report
    Result proceedFromGenerationReport(std::string_view report);

protected:
    // The limit is that of the code; as many candidates may be added. The first `hot` indexes have
    // shorter codes and go to the most used words.
    CountingProcessor(const BaseProcessStrategy& strategy, int limit, int hot);
    int collectionWeight; // the higher, the rarer a word becomes a candidate

private:
    struct Counter {
        i64 count = 0;
        int generation = 0; // in which the counting started
    };

    i64 weight(int index) const;
    void evolve(std::string_view sample, bool counting);
    bool wouldBeAddToLemma(std::size_t length) const;
    bool canBeReplacedThisGeneration(int index) const;
    GenerationReport getGenerationArrangeMethod() const;
    Result proceed(const GenerationReport& report);

    const int limit, hot;
    int evolvingLimit; // candidates per generation
    BaseEntryDictionary entry;
    BaseTreeDictionary tree;
    std::vector<Counter> counters; // by index
    int stableCount = 0;
    int generation = 1;
};

class DictonaryGenerator_16bitCompress : public CountingProcessor {
public:
    DictonaryGenerator_16bitCompress();
    void setCollectionWeight(int weight) { collectionWeight = weight ? weight : collectionWeight; }
};

class DictonaryGenerator_16With8bitHot64 : public CountingProcessor {
public:
    DictonaryGenerator_16With8bitHot64();
};

}
