// bench: tables
// A table of 100,000 records with texts and nested lists: loading beside hand-written code that reads
// the same bytes, finding beside std::unordered_map.
// limit: loadTable loadByHand 1.3
// limit: findInTable findInUnorderedMap 1.6
#include "tables/economy.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <random>
#include <unordered_map>

namespace {

constexpr u32 count = 100'000;

// The bytes are made at the first call and kept until the process ends, so the benchmarks share
// one table and may hold references into it.
const std::string& file() {
    static const std::string bytes = [] {
        std::vector<Config::FundTypeInfo> funds;
        // Ids are multiples of 3, so they ascend with gaps. Record 7 has the id 21, two tags (7 %
        // 5) that are both 7, and the resource "ui/fund_7".
        for (u32 i = 0; i < count; ++i)
            funds.push_back({.fundId = 3 * i,
                             .nameId = i,
                             .boundProperty = i % 50,
                             .tags = std::vector<u32>(i % 5, i),
                             .color = "ff80c0",
                             .resources = {{1, "ui/fund_" + std::to_string(i)}, {2, "fund"}}});
        return Kelm::writeTable(funds);
    }();
    return bytes;
}

std::vector<u32> shuffledKeys() {
    std::vector<u32> keys;
    for (u32 i = 0; i < count; ++i)
        keys.push_back(3 * i);
    // Shuffled, so that the searches don't simply walk along the table. The fixed seed gives both
    // find benchmarks the same order, and each key is present.
    std::ranges::shuffle(keys, std::mt19937(1));
    return keys;
}

// Reads by moving one pointer over the bytes. Each read leaves `at` on the first byte of the next
// value, so the order of the reads in fund() has to be that of the fields in the file.
struct PlainReader {
    const char* at;

    template<class T> T number() {
        T value;
        // Copied rather than read through a cast pointer, because after a text of any length a
        // number may lie at an unaligned address.
        std::memcpy(&value, at, sizeof value);
        at += sizeof value;
        return value;
    }
    std::string text() {
        // Texts end with a zero byte, which the step below skips as well: "fund" takes 5 bytes, an
        // empty text 1.
        std::string value(at);
        at += value.size() + 1;
        return value;
    }
    std::shared_ptr<const Config::FundTypeInfo> fund() {
        auto fund = std::make_shared<Config::FundTypeInfo>();
        fund->fundId = number<u32>();
        fund->nameId = number<u32>();
        fund->boundProperty = number<u32>();
        fund->carried1 = number<u8>();
        // A list is a count of one byte and then its elements, so it has to be sized before the
        // loop can fill it.
        fund->tags.resize(number<u8>());
        for (u32& tag : fund->tags)
            tag = number<u32>();
        fund->fundType = number<i32>();
        fund->color = text();
        fund->resources.resize(number<u8>());
        for (auto& resource : fund->resources) {
            resource.kind = number<u32>();
            resource.resource = text();
        }
        fund->gatherEffect = text();
        fund->moduleId = number<u32>();
        fund->evolutionCapsule = number<u32>();
        return fund;
    }
};

struct Funds : Kelm::DataReader<Config::FundTypeInfo> {};

void loadTable(benchmark::State& state) {
    const std::string& bytes = file(); // made before the clock runs
    for (auto _ : state) {
        // Made and destroyed within the measured time, as is the vector in loadByHand.
        Funds funds;
        if (!funds.load(bytes) || funds.size() != count)
            state.SkipWithError("not loaded");
    }
}
BENCHMARK(loadTable)->Unit(benchmark::kMillisecond);

void loadByHand(benchmark::State& state) {
    for (auto _ : state) {
        PlainReader reader{file().data()};
        // The file starts with the number of records, and the first record follows at once.
        std::vector<std::shared_ptr<const Config::FundTypeInfo>> funds(reader.number<u32>());
        for (auto& fund : funds)
            fund = reader.fund();
        benchmark::DoNotOptimize(funds.data());
    }
}
BENCHMARK(loadByHand)->Unit(benchmark::kMillisecond);

void findInTable(benchmark::State& state) {
    Funds funds;
    funds.load(file());
    const std::vector<u32> keys = shuffledKeys();
    for (auto _ : state)
        for (const u32 key : keys)
            benchmark::DoNotOptimize(funds.getItem(key));
    // Reports single searches per second, since one iteration looks up all 100,000 keys.
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(findInTable)->Unit(benchmark::kMillisecond);

void findInUnorderedMap(benchmark::State& state) {
    Funds table;
    table.load(file());
    // Filled from a loaded table, so both searches lead to the same records.
    std::unordered_map<u32, Funds::Record> funds;
    for (const auto& fund : table)
        funds.emplace(fund->fundId, fund);
    const std::vector<u32> keys = shuffledKeys();
    for (auto _ : state)
        for (const u32 key : keys) {
            const auto found = funds.find(key);
            // Both branches give a Record by value, so each hit also pays for a copy of it.
            benchmark::DoNotOptimize(found == funds.end() ? Funds::Record() : found->second);
        }
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(findInUnorderedMap)->Unit(benchmark::kMillisecond);

}
