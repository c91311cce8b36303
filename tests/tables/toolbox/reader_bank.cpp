#include "tables/toolbox/reader_bank.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace {

using Names = std::vector<std::string>;

struct World {
    std::map<std::string, bool> loaded; // by name
    Names loads, told;
    std::string broken;
};

struct Entry : ReaderBankEntry {
    Entry(World& world, std::string name, Names needs, int version = 0)
        : world(world),
          name(std::move(name)),
          needs(std::move(needs)),
          version(version) {}

    bool canLoad() const override {
        return std::ranges::all_of(needs, [&](const std::string& other) { return world.loaded[other]; });
    }
    bool isLoaded() const override { return world.loaded[name]; }
    bool load(const Pause&) override {
        world.loads.push_back(name);
        return name != world.broken;
    }
    void markLoaded() override { world.loaded[name] = true; }
    void markUnloaded() override { world.loaded[name] = false; }
    std::shared_ptr<ReaderBankEntry> createCandidate() override {
        return std::make_shared<Entry>(world, name, needs, version + 1);
    }

    World& world;
    std::string name;
    Names needs;
    int version;
};

struct ReaderBankTest : testing::Test, ReaderNotify {

    ReaderBank& bank = ReaderBank::getInstance();
    World world;

    void add(const std::string& name, const Names& needs = {}) {
        auto entry = std::make_shared<Entry>(world, name, needs);
        entry->registNotify(this);
        bank.registOrignEntry(entry);
    }
    Entry& entry(std::size_t position) { return static_cast<Entry&>(*bank.getPublicEntries()[position]); }
    std::string versions() {
        std::string text;
        for (std::size_t i = 0; i < bank.getPublicEntries().size(); ++i)
            text += entry(i).name + std::to_string(entry(i).version) + " ";
        return text;
    }
    void onReaderReloaded(ReaderBankEntry& entry) override { world.told.push_back(static_cast<Entry&>(entry).name); }
};

}

TEST_F(ReaderBankTest, reloadsWhatDependsOnAnEntry) {
    add("B", {"A"});
    add("A");
    add("C");
    EXPECT_EQ(bank.getPublicReadVersion(), 0u);
    ASSERT_TRUE(bank.reload(nullptr));
    EXPECT_EQ(bank.getPublicReadVersion(), 1u);
    EXPECT_EQ(world.loads, (Names{"A", "C", "B"}));
    EXPECT_EQ(world.told, (Names{"A", "C", "B"}));
    EXPECT_EQ(versions(), "A1 C1 B1 ");
    EXPECT_EQ(entry(2).getLoadOrder(), 1);
    EXPECT_EQ(entry(2).getDependencies(), (std::vector<u32>{0}));
    EXPECT_EQ(entry(0).getDependents(), (std::vector<u32>{2}));

    world.told.clear();
    EXPECT_TRUE(entry(0).reload());
    EXPECT_EQ(versions(), "A2 C1 B2 ");
    EXPECT_EQ(world.told, (Names{"A", "B"}));
    EXPECT_TRUE(entry(2).reload());
    EXPECT_EQ(versions(), "A2 C1 B3 ");
    EXPECT_EQ(bank.getPublicReadVersion(), 3u);
}

TEST_F(ReaderBankTest, keepsTheOldVersionWhenAnythingFails) {
    add("A");
    add("B", {"A"});
    add("C");
    ASSERT_TRUE(bank.reload(nullptr));
    world.told.clear();
    world.broken = "B";
    EXPECT_FALSE(bank.reload(nullptr));
    EXPECT_FALSE(bank.reload(entry(0), nullptr));
    EXPECT_EQ(versions(), "A1 C1 B1 ");
    EXPECT_TRUE(world.told.empty());
    EXPECT_EQ(bank.getPublicReadVersion(), 1u);
}

TEST_F(ReaderBankTest, refusesACycle) {
    add("A", {"B"});
    add("B", {"A"});
    EXPECT_FALSE(bank.reload(nullptr));
    EXPECT_FALSE(bank.reload(entry(0), nullptr));
    EXPECT_TRUE(world.loads.empty());
}

TEST_F(ReaderBankTest, pausesAfterEvery20thEntry) {
    for (int i = 0; i < 45; ++i)
        add("entry" + std::to_string(i));
    int pauses = 0;
    bool nested = true;
    EXPECT_TRUE(bank.reload([&] {
        nested = bank.reload(nullptr);
        return ++pauses > 0;
    }));
    EXPECT_EQ(pauses, 2);
    EXPECT_FALSE(nested);
    EXPECT_FALSE(bank.reload([] { return false; }));
    EXPECT_FALSE(bank.reload()); // the service doesn't run
}
