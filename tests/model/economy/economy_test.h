// A player in the game, and short ways to fill the tables of items and to let the server report.
#pragma once

#include "game_test.h"
#include "model/economy/property_set.h"
#include "tables/economy.h"
#include "tables/groups.h"
#include "tables/production.h"

#include <cctype>
#include <functional>

// There only under the address checker.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, std::size_t),
                                                                       void (*)(const volatile void*));

class EconomyTest : public GameTest {
protected:
    explicit EconomyTest(bool drawing = false) : GameTest(drawing) { enterGame(); }

    template<class Number> static std::string bytes(Number value) { // little-endian, like every machine that we know
        return {reinterpret_cast<const char*>(&value), sizeof value};
    }

    void setFund(u16 fund, i32 amount) { say(ZC_PLAYERFUND_NTF, "01"_hex + bytes(fund) + bytes(amount)); }
    void setCraft(u16 craft, i16 level, i32 experience = 0, u16 trend = 0) {
        say(ZC_PLAYERCRAFTSTATUS_NTF,
            "01"_hex + bytes(craft) + bytes(trend) + bytes(level) + bytes(experience) + "00000000"_hex);
    }
    void setCooldown(u32 id, i32 secondsLeft) {
        say(ZC_PLAYERCOOLDOWNSTATUS_NTF, "01"_hex + bytes(id) + bytes(startTime + secondsLeft));
    }
    void setLine(u32 rule, u32 occupyType, i32 startedAgo = 0) {
        say(ZC_PRODUCELINEUPDATED_NTF, "01"_hex + bytes(rule) + bytes(occupyType) + "00"_hex +
                                           bytes(startTime - startedAgo) +
                                           "00000000 01000000 01000000 00000000 00"_hex);
    }

    static Config::DemandGenerateItem craftDemand(u32 craft, u32 min, u32 max = 999) {
        return {1, Config::item::DemandCraft{craft, min, max}};
    }
    static Config::ConsumeGenerateItem pay(u16 fund, i32 amount) { return {{0, Config::item::Fund{fund}}, amount}; }
    static Config::AwardGenerateItem gainFund(u16 fund, i32 count) { return {{1, Config::item::Fund{fund}}, count}; }
    static Config::AwardGenerateItem gainCraft(u16 craft, i32 count) {
        return {{0, Config::item::Craft{craft}}, count};
    }

    // Each group also gets an award table of the same id that gives it.
    static void loadAwards(const std::vector<Config::AwardGroupInfo>& groups) {
        std::vector<Config::AwardPoolInfo> pools;
        std::vector<Config::AwardTableInfo> tables;
        for (const Config::AwardGroupInfo& group : groups) {
            pools.push_back({.poolId = group.groupId, .groups = {{{{.share = 1, .awardGroup = group.groupId}}}}});
            tables.push_back({.tableId = group.groupId, .items = {{.awardPool = group.groupId}}});
        }
        load<AwardGroupInfoReader>(groups);
        load<AwardPoolInfoReader>(pools);
        load<AwardTableInfoReader>(tables);
    }

    // A list of ResourceData in the city's scripts, as "type:key1=value ".
    std::string listed(const std::string& expression) {
        return value(city, "(function(list) local text = '' for _, e in ipairs(list) do "
                           "text = text .. e.type .. ':' .. e.key1 .. '=' .. e.value .. ' ' end return text end)(" +
                               expression + ")");
    }

    using Cases = std::initializer_list<std::pair<const char*, const char*>>; // an expression, and what it gives
    void expectValues(Cases cases) {
        for (const auto& [expression, expected] : cases)
            EXPECT_EQ(value(city, expression), expected) << expression;
    }
    void expectLists(Cases cases) {
        for (const auto& [expression, expected] : cases)
            EXPECT_EQ(listed(expression), expected) << expression;
    }
    void expectRequests(Cases cases) { // blanks in the expected requests don't count
        for (const auto& [chunk, expected] : cases) {
            run(city, chunk);
            EXPECT_EQ(squeezed(asked()), squeezed(expected)) << chunk;
        }
    }
    static void expectNoAllocations(const std::function<void()>& work) {
        if (!__sanitizer_install_malloc_and_free_hooks)
            GTEST_SKIP() << "nobody counts";
        static thread_local int allocations = 0;
        [[maybe_unused]] static const int installed = __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void*, std::size_t) { ++allocations; }, [](const volatile void*) {});
        const int before = allocations;
        work();
        const int after = allocations;
        Property_Set::getInstance().rolePropertyUpdate(-1);
        EXPECT_GT(allocations, after) << "they are counted";
        EXPECT_EQ(after, before);
    }
    static std::string squeezed(std::string text) {
        std::erase(text, ' ');
        for (char& digit : text)
            digit = char(std::toupper(digit));
        return text;
    }
};
