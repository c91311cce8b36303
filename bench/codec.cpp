// bench: framework
// Records through the codec beside a reader and a writer that somebody wrote field by field.
// limit: readWithCodec<mixedRecords> readByHandOnly<mixedRecords> 1.2
// limit: readWithCodec<numberRecords> readByHandOnly<numberRecords> 1.2
#include "framework/bytes/codec.h"

#include <benchmark/benchmark.h>

namespace {
using namespace Kelm::fields;

struct Bonus {
    u8 attribute{};
    i32 value{};
};

// Of the size and mixture that most tables and messages have.
struct Mixed {
    u32 id{};
    u16 kind{};
    u8 phase{};
    i32 level{};
    Text<25> name;
    std::string picture;
    std::vector<u32> tags;
    std::vector<Bonus> bonuses;
    u64 owner{};
    float ratio{};
};

// Numbers only, like most records that servers send in masses.
struct Numbers {
    u32 id{};
    u16 kind{};
    u8 phase{};
    u8 flag{};
    i32 level{};
    i32 experience{};
    u64 owner{};
    u16 x{};
    u16 y{};
    float ratio{};
    u32 time{};
};

constexpr int count = 1000;

std::vector<Mixed> mixedRecords() {
    std::vector<Mixed> records;
    for (u32 i = 0; i < count; ++i) {
        Mixed& r = records.emplace_back();
        r = {.id = i, .kind = u16(i % 7), .phase = 1, .level = -5, .name = "Name " + std::to_string(i)};
        r.picture = "ui/pictures/" + std::to_string(i) + "_frame_of_the_sheet.png";
        r.tags.assign(i % 5, i);
        r.bonuses.assign(i % 4, {u8(i), 100});
        r.owner = ~u64(i);
        r.ratio = 0.5f;
    }
    return records;
}

std::vector<Numbers> numberRecords() {
    std::vector<Numbers> records;
    for (u32 i = 0; i < count; ++i)
        records.push_back({.id = i, .kind = 7, .level = -5, .owner = ~u64(i), .ratio = 0.5f, .time = i});
    return records;
}

// What a careful programmer writes: every read is checked, every type is named once more.
struct Cursor {
    const char* position;
    const char* end;

    template<class T> T number() {
        if (std::size_t(end - position) < sizeof(T))
            throw Kelm::OutOfBoundException("too short");
        T value;
        std::memcpy(&value, position, sizeof value);
        position += sizeof value;
        return value;
    }
    std::string_view text(std::size_t maximum) {
        const std::size_t there = std::min(maximum, std::size_t(end - position));
        const void* nul = std::memchr(position, 0, there);
        if (!nul)
            throw Kelm::OutOfBoundException("no end of text");
        const std::string_view found(position, std::size_t(static_cast<const char*>(nul) - position));
        position += found.size() + 1;
        return found;
    }
};

void readByHand(Cursor& in, Mixed& r) {
    r.id = in.number<u32>();
    r.kind = in.number<u16>();
    r.phase = in.number<u8>();
    r.level = in.number<i32>();
    r.name = in.text(25);
    r.picture = in.text(16'384);
    r.tags.resize(in.number<u8>());
    for (u32& tag : r.tags)
        tag = in.number<u32>();
    r.bonuses.resize(in.number<u8>());
    for (Bonus& bonus : r.bonuses) {
        bonus.attribute = in.number<u8>();
        bonus.value = in.number<i32>();
    }
    r.owner = in.number<u64>();
    r.ratio = in.number<float>();
}

void readByHand(Cursor& in, Numbers& r) {
    r.id = in.number<u32>();
    r.kind = in.number<u16>();
    r.phase = in.number<u8>();
    r.flag = in.number<u8>();
    r.level = in.number<i32>();
    r.experience = in.number<i32>();
    r.owner = in.number<u64>();
    r.x = in.number<u16>();
    r.y = in.number<u16>();
    r.ratio = in.number<float>();
    r.time = in.number<u32>();
}

template<class T> void put(std::string& out, const T& number) {
    out.append(reinterpret_cast<const char*>(&number), sizeof number);
}

void writeByHand(std::string& out, const Mixed& r) {
    put(out, r.id);
    put(out, r.kind);
    put(out, r.phase);
    put(out, r.level);
    out.append(r.name.c_str(), r.name.size() + 1);
    out.append(r.picture.c_str(), r.picture.size() + 1);
    put(out, u8(r.tags.size()));
    for (const u32 tag : r.tags)
        put(out, tag);
    put(out, u8(r.bonuses.size()));
    for (const Bonus& bonus : r.bonuses) {
        put(out, bonus.attribute);
        put(out, bonus.value);
    }
    put(out, r.owner);
    put(out, r.ratio);
}

void writeByHand(std::string& out, const Numbers& r) {
    put(out, r.id);
    put(out, r.kind);
    put(out, r.phase);
    put(out, r.flag);
    put(out, r.level);
    put(out, r.experience);
    put(out, r.owner);
    put(out, r.x);
    put(out, r.y);
    put(out, r.ratio);
    put(out, r.time);
}

template<auto makeRecords> void writeWithCodec(benchmark::State& state) {
    const auto records = makeRecords();
    for (auto _ : state) {
        Kelm::GrowingStream stream;
        for (const auto& record : records)
            Kelm::write(stream, record);
        benchmark::DoNotOptimize(stream.take());
    }
    state.SetItemsProcessed(state.iterations() * count);
}

template<auto makeRecords> std::string bytesOf() {
    std::string bytes;
    for (const auto& record : makeRecords())
        writeByHand(bytes, record);
    return bytes;
}

template<auto makeRecords> void writeByHandOnly(benchmark::State& state) {
    const auto records = makeRecords();
    for (auto _ : state) {
        std::string bytes;
        for (const auto& record : records)
            writeByHand(bytes, record);
        benchmark::DoNotOptimize(bytes);
    }
    state.SetItemsProcessed(state.iterations() * count);
}

template<auto makeRecords> void readWithCodec(benchmark::State& state) {
    const std::string bytes = bytesOf<makeRecords>();
    auto records = makeRecords();
    for (auto _ : state) {
        Kelm::BufferStream stream(bytes);
        for (auto& record : records)
            Kelm::read(stream, record);
        benchmark::DoNotOptimize(records.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * count);
}

template<auto makeRecords> void readByHandOnly(benchmark::State& state) {
    const std::string bytes = bytesOf<makeRecords>();
    auto records = makeRecords();
    for (auto _ : state) {
        Cursor cursor{bytes.data(), bytes.data() + bytes.size()};
        for (auto& record : records)
            readByHand(cursor, record);
        benchmark::DoNotOptimize(records.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * count);
}

BENCHMARK(readByHandOnly<mixedRecords>);
BENCHMARK(readWithCodec<mixedRecords>);
BENCHMARK(readByHandOnly<numberRecords>);
BENCHMARK(readWithCodec<numberRecords>);
BENCHMARK(writeByHandOnly<mixedRecords>);
BENCHMARK(writeWithCodec<mixedRecords>);
BENCHMARK(writeByHandOnly<numberRecords>);
BENCHMARK(writeWithCodec<numberRecords>);

}
