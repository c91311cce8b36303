/*
 * Learns a word list from samples and keeps it in two views, entry by index and tree by word, with
 * a use counter for each index. Indexes below stableCount hold the words of the current
 * generation; candidates are appended from there on. Samples raise the counters and add
 * candidates, generateReport condenses the counters to ranks, and sumByReport adds such ranks to
 * another instance. A change of words must reach entry, tree and counters together.
 */
#include "net/toolbox/dictionary_generator.h"

#include "framework/bytes/codec.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace Fernholt {

using namespace Kelm::fields;

static constexpr std::size_t anyCount = 0xffff'ffff;
using Word = Bytes<255>; // as long as its length byte can say: checked where it is used

struct CandidateRank {
    u8 rank;
    Word word;
};
struct CountReport {
    u32 generation;
    Bounded<u8, anyCount, u32> ranks; // of the words of this generation
    Bounded<CandidateRank, anyCount, u32> candidates;
};

struct PlacedWord {
    u16 index;
    Word word;
};
struct IndexPair {
    u16 first, second;
};
struct GenerationReport {
    u32 generation;
    Bounded<PlacedWord, anyCount, u32> words;
    Bounded<IndexPair, anyCount, u32> swaps; // after the words, in this order
};

static constexpr int rankMax = 250;

// Entry and counters have twice the limit: stable words stay below the limit, and candidates need
// room behind them. With 65,536 indexes, evolvingLimit starts at 6,554.
CountingProcessor::CountingProcessor(const BaseProcessStrategy& strategy, int limit, int hot)
    : BaseProcessor(strategy),
      collectionWeight(limit),
      limit(limit),
      hot(hot),
      evolvingLimit(limit / 10 + 1),
      entry(2 * limit),
      counters(2 * limit) {}

static const Strategy_WordCompress wordCode;
static const Strategy_WordWithByteHot64 hotCode;

DictonaryGenerator_16bitCompress::DictonaryGenerator_16bitCompress()
    : CountingProcessor(wordCode, wordCode.getLemmaIndexCountLimit(), 0) {}

DictonaryGenerator_16With8bitHot64::DictonaryGenerator_16With8bitHot64()
    : CountingProcessor(hotCode, hotCode.getLemmaIndexCountLimit(), Strategy_WordWithByteHot64::hot) {}

void CountingProcessor::clear() {
    entry.clear();
    tree.clear();
    stableCount = 0;
}

void CountingProcessor::initialReset() {
    clear();
    tree.reconstructBase();
    convertToEntry(tree, entry);
    stableCount = entry.getCount();
    resetAllCount();
}

// Counting is dated one generation back, so that weight divides by 1 and sumByReport multiplies by
// 1. With the current generation that factor would be 0, and the reported use of stable words
// would be lost.
void CountingProcessor::resetAllCount() { std::fill(counters.begin(), counters.end(), Counter{0, generation - 1}); }

Result CountingProcessor::reloadFromFile(const std::string& path) {
    // Loading keeps what came before a fault, so it goes to a separate dictionary and a bad file
    // leaves the current one alone.
    BaseEntryDictionary loaded(entry.getCapacity());
    const Result result = loadFromFile(path, loaded);
    return result == SUCCESS ? reloadFromDictionary(loaded) : result;
}

Result CountingProcessor::reloadFromDictionary(const BaseEntryDictionary& dictionary) {
    if (dictionary.getCount() > limit)
        return BAD_COUNT;
    BaseTreeDictionary newTree;
    if (!convertToTree(dictionary, newTree))
        return WORD_REFUSED;

    dump(dictionary, entry);
    tree = std::move(newTree);
    stableCount = entry.getCount();
    resetAllCount();
    return SUCCESS;
}

void CountingProcessor::outputLastGenerationDictionary(BaseEntryDictionary& dictionary) const {
    dictionary.clear();
    for (int index = 0; index < stableCount; ++index)
        dictionary.addLemma(index, entry.getLemma(index));
}

bool CountingProcessor::setEnvolingLemmaCountPerGeneration(int count) {
    if (count < 0 || count > entry.getCapacity() - limit)
        return false;
    evolvingLimit = count;
    return true;
}

// Indexes are counted only after the whole sample has been cut, so an unknown piece leaves no
// partial counts.
bool CountingProcessor::countingOnly(std::string_view sample) {
    std::vector<int> used;
    while (!sample.empty()) {
        const auto match = tree.findMaxMatchLemmaLength(sample);
        if (match.length == 0)
            return false;
        used.push_back(match.index);
        sample.remove_prefix(match.length);
    }
    for (const int index : used)
        ++counters[index].count;
    return true;
}

void CountingProcessor::evolve(std::string_view sample, bool counting) {
    if (entry.getCount() >= stableCount + evolvingLimit) { // no room for candidates
        if (counting)
            countingOnly(sample);
        return;
    }

    while (!sample.empty() && entry.getCount() < stableCount + evolvingLimit) {
        const auto match = tree.findMaxMatchLemmaLength(sample);
        std::size_t used = match.length;
        int index = match.index;
        // A candidate is the longest known word plus the next byte: with "ab" known, "abcd" may
        // give "abc", and the loop goes on at "d". The match is the longest, so the extension
        // isn't in the tree yet.
        if (used < sample.size() && used < wordSizeMax && wouldBeAddToLemma(used + 1))
            index = addNewLemma(sample.substr(0, ++used));
        if (counting && index >= 0)
            ++counters[index].count;
        sample.remove_prefix(std::max<std::size_t>(used, 1));
    }
}

// Chance decides; the fuller the dictionary, the rarer.
bool CountingProcessor::wouldBeAddToLemma(std::size_t length) const {
    const u32 chance = static_cast<u32>(lrand48()) * 0x7fff'ffffu + static_cast<u32>(lrand48());
    // The bound shrinks only when the count passes the limit: with limit 65,536 and evolvingLimit
    // 6,554 it is 4,322 at a count of 70,000. Length 1 means a byte that the tree doesn't know.
    const int bound = evolvingLimit - std::max(entry.getCount() - limit, 0) / 2;
    return static_cast<i32>(chance) % collectionWeight < (length == 1 ? 2 * bound : bound);
}

int CountingProcessor::addNewLemma(std::string_view word) {
    // Removing the last stable words lowers the count below stableCount; a candidate placed there
    // would pass for a stable word.
    const int index = std::max(entry.getCount(), stableCount);
    if (tree.findLemma(word) >= 0 || !entry.addLemma(index, word))
        return -1;
    tree.addLemma(word, index);
    counters[index] = {0, generation};
    return index;
}

bool CountingProcessor::removeLemma(int index) {
    const std::string_view word = entry.getLemma(index);
    // The word is a view into entry, so the tree must let go of it first. The size test also turns
    // away an index without a word.
    return word.size() > 1 && tree.removeLemma(word) && entry.removeLemma(index);
}

bool CountingProcessor::replaceLemma(int index, std::string_view word) {
    if (word.empty() || word.size() > wordSizeMax || tree.findLemma(word) >= 0 || !removeLemma(index))
        return false;
    entry.addLemma(index, word);
    tree.addLemma(word, index);
    counters[index] = {0, generation};
    return true;
}

bool CountingProcessor::swapLemma(int first, int second) {
    if (!entry.swapLemma(first, second))
        return false;
    std::swap(counters[first], counters[second]);
    for (const int index : {first, second})
        tree.changeNodeLemmaIndex(entry.getLemma(index), index);
    return true;
}

void CountingProcessor::clearEnvolingLemmas() {
    // Works on tree and entry directly, because the member removeLemma refuses single bytes and a
    // one-byte candidate at the end would keep the loop running forever.
    while (entry.getCount() > stableCount) {
        const int last = entry.getCount() - 1;
        tree.removeLemma(entry.getLemma(last));
        entry.removeLemma(last);
    }
}

// Use per generation.
i64 CountingProcessor::weight(int index) const {
    const Counter& counter = counters[index];
    // Counts pile up over generations: 900 uses since generation 3 give 300 in generation 6. A
    // counter begun in this generation has nothing to divide by and gets a fixed value.
    const int generations = generation - counter.generation;
    if (generations == 0)
        return counter.count < 0 ? 1 : -1;
    return counter.count / generations;
}

std::vector<u8> CountingProcessor::generateRankList() const {
    i64 highest = 0, sum = 0;
    for (int index = 0; index < stableCount; ++index) {
        highest = std::max(highest, weight(index));
        sum += weight(index);
    }
    // The scale is the highest weight plus the average plus 1. Weights 10, 4 and 1 give 10 + 5 + 1
    // = 16 and the ranks 157, 63 and 16. Weights of -1 throughout would make it 0, hence the lower
    // bound.
    const i64 full = std::max<i64>(highest + (stableCount ? sum / stableCount : 0) + 1, 1);

    std::vector<u8> ranks(std::max(entry.getCount(), stableCount));
    for (int index = 0; index < entry.getCount(); ++index) {
        if (entry.getLemma(index).empty())
            continue;
        const i64 used = index < stableCount ? weight(index) : counters[index].count;
        const i64 rounding = index < stableCount ? full - 1 : 0; // up for words of this generation, else down
        // Candidates aren't part of the scale, so a busy one can exceed it: 40 uses at scale 16
        // would give 625 and become 250.
        ranks[index] = static_cast<u8>(std::clamp<i64>((rankMax * used + rounding) / full, 0, rankMax));
    }
    return ranks;
}

std::string CountingProcessor::generateReport() const {
    const std::vector<u8> ranks = generateRankList();
    CountReport report{static_cast<u32>(generation)};
    report.ranks.assign(ranks.begin(), ranks.begin() + stableCount);
    for (int index = stableCount; index < entry.getCount(); ++index)
        if (const std::string_view word = entry.getLemma(index); !word.empty())
            report.candidates.push_back({ranks[index], Word(word)});
    return Kelm::encode(report);
}

Result CountingProcessor::sumByReport(std::string_view bytes) {
    CountReport report;
    Kelm::BufferStream stream(bytes);
    try {
        read(stream, report);
    } catch (const Kelm::OutOfBoundException&) {
        return STREAM_FAILED;
    }
    if (report.generation != static_cast<u32>(generation))
        return WRONG_GENERATION;
    if (report.ranks.size() != static_cast<std::size_t>(stableCount) ||
        report.candidates.size() > static_cast<std::size_t>(evolvingLimit))
        return WRONG_SIZE;
    for (int index = 0; index < stableCount; ++index)
        if (report.ranks[index] != 0 && entry.getLemma(index).empty())
            return STREAM_FAILED;
    const bool badWord = std::any_of(report.candidates.begin(), report.candidates.end(), [](const CandidateRank& item) {
        return item.word.empty() || item.word.size() > wordSizeMax;
    });
    if (badWord || stream.getRemainingReadSize() > 0)
        return BAD_CONTENT;

    std::vector<int> sums(entry.getCapacity());
    std::copy(report.ranks.begin(), report.ranks.end(), sums.begin());
    for (const CandidateRank& item : report.candidates) {
        int index = tree.findLemma(item.word);
        if (index < 0)
            index = addNewLemma(item.word);
        if (index < 0) // no room: its beginning gets the use
            index = tree.findMaxMatchLemmaLength(item.word).index;
        // A candidate's rank was rounded down and may be 0, but it counts as at least 1. Several
        // candidates can fall back to one index, hence the cap.
        if (index >= 0)
            sums[index] = std::min(sums[index] + std::max<int>(item.rank, 1), rankMax);
    }
    for (int index = 0; index < entry.getCount(); ++index) {
        // Stable ranks are averages per generation, so they are multiplied by the counter's age,
        // by which weight divides again. With 256 stable words, rank 157 and age 2, the count
        // grows by 80,384 and the weight by 40,192.
        const i64 generations = index < stableCount ? generation - counters[index].generation : 1;
        counters[index].count += i64{stableCount} * sums[index] * generations;
    }
    return SUCCESS;
}

// Places below hot change hands only by swaps. Gaps count as replaceable.
bool CountingProcessor::canBeReplacedThisGeneration(int index) const {
    return index >= hot && entry.getLemma(index).size() != 1;
}

GenerationReport CountingProcessor::getGenerationArrangeMethod() const {
    const auto stableWeight = [&](int index) { return counters[index].generation == generation ? 0 : weight(index); };

    std::vector<int> candidates;
    for (int index = stableCount; index < entry.getCount(); ++index)
        if (!entry.getLemma(index).empty())
            candidates.push_back(index);
    const auto chosen = candidates.begin() + std::min<std::ptrdiff_t>(candidates.size(), evolvingLimit);
    std::partial_sort(candidates.begin(), chosen, candidates.end(),
                      [&](int a, int b) { return counters[a].count > counters[b].count; });
    candidates.erase(chosen, candidates.end());

    std::vector<int> stable(stableCount);
    std::iota(stable.begin(), stable.end(), 0);
    std::stable_sort(stable.begin(), stable.end(), [&](int a, int b) { return stableWeight(a) < stableWeight(b); });

    // What doesn't fit behind the stable words takes the places of the least used ones.
    GenerationReport report{static_cast<u32>(generation + 1)};
    // With limit 65,536, 65,000 stable words and 1,000 candidates, 536 fit behind and 464 replace
    // others.
    const int placesLeft = limit - stableCount;
    std::size_t replacing = std::max<int>(static_cast<int>(candidates.size()) - placesLeft, 0);
    std::vector<bool> replaced(stableCount);
    std::size_t next = 0;
    for (std::size_t i = 0; i < stable.size() && next < replacing; ++i) {
        if (!canBeReplacedThisGeneration(stable[i]))
            continue;
        replaced[stable[i]] = true;
        report.words.push_back({static_cast<u16>(stable[i]), Word(entry.getLemma(candidates[next++]))});
    }
    for (int index = stableCount; index < limit && next < candidates.size(); ++index)
        report.words.push_back({static_cast<u16>(index), Word(entry.getLemma(candidates[next++]))});

    // The most used stable words move to the short codes, each in exchange for one that isn't among them.
    std::vector<int> hottest;
    for (auto index = stable.rbegin(); index != stable.rend() && hottest.size() < static_cast<std::size_t>(hot);
         ++index)
        if (!replaced[*index])
            hottest.push_back(*index);
    int place = 0;
    for (const int index : hottest) {
        if (index < hot)
            continue;
        // A free place below hot is certain, since hottest has at most that many members. With hot
        // 64 and hottest holding 0 to 62 and 500, the swap is 63 with 500.
        while (std::find(hottest.begin(), hottest.end(), place) != hottest.end())
            ++place;
        report.swaps.push_back({static_cast<u16>(place++), static_cast<u16>(index)});
    }
    return report;
}

std::string CountingProcessor::proceedGeneration() {
    const GenerationReport report = getGenerationArrangeMethod();
    return proceed(report) == SUCCESS ? Kelm::encode(report) : std::string();
}

Result CountingProcessor::proceedFromGenerationReport(std::string_view bytes) {
    GenerationReport report;
    try {
        report = Kelm::decode<GenerationReport>(bytes);
    } catch (const Kelm::OutOfBoundException&) {
        return STREAM_FAILED;
    }
    return report.generation == static_cast<u32>(generation + 1) ? proceed(report) : WRONG_GENERATION;
}

// Both sides come here, so both end with the same words. The new dictionary is built beside the old.
Result CountingProcessor::proceed(const GenerationReport& report) {
    // Only stable words are copied, so candidates that the report doesn't place are dropped. The
    // members change only after the last check.
    BaseEntryDictionary newEntry(entry.getCapacity());
    outputLastGenerationDictionary(newEntry);
    std::vector<Counter> newCounters = counters;
    for (const PlacedWord& item : report.words) {
        if (newEntry.getLemma(item.index).size() == 1) // single bytes stay, or some bodies couldn't be written
            continue;
        // addLemma refuses a taken index, so the old word goes first. The limit needs its own
        // test: entry has twice the room, and a u16 can exceed the 49,216 indexes of the hot code.
        newEntry.removeLemma(item.index);
        if (item.index >= limit || !newEntry.addLemma(item.index, item.word))
            return WORD_REFUSED;
        // The old tree still knows the candidates, so a count moves along with its word. A counter
        // dated with the generation that ends has age 1 after the increment below.
        const int known = tree.findLemma(item.word);
        newCounters[item.index] = known >= 0 ? counters[known] : Counter{0, generation};
    }
    for (const IndexPair& swap : report.swaps) {
        if (!newEntry.swapLemma(swap.first, swap.second))
            return WORD_REFUSED;
        std::swap(newCounters[swap.first], newCounters[swap.second]);
    }
    BaseTreeDictionary newTree;
    if (!convertToTree(newEntry, newTree))
        return WORD_REFUSED;

    entry = std::move(newEntry);
    tree = std::move(newTree);
    counters = std::move(newCounters);
    stableCount = entry.getCount();
    ++generation;
    return SUCCESS;
}

}
