/*
 * Checks the counting of Ref and Weak in the moments when an object could die too early or twice:
 * in its constructor, in its destructor and while one of its own methods runs.
 */
#include "engine/base/object.h"

#include <gtest/gtest.h>
#include <optional>

using namespace engine;

namespace {

struct Thing : Object {
    // This Ref takes the count up and back down before make() has its own, which must not delete
    // the half-built object.
    explicit Thing(bool* gone = nullptr) : gone(gone) { const Ref<Thing> self(this); }
    ~Thing() override {
        const Ref<Thing> self(this); // whoever is called on the way out may hold it once more
        seenWhileDying = watcher && watcher->get();
        if (gone)
            *gone = true;
    }
    void leaveOwner() {
        // Once owner is null, this is the last Ref, so the object dies only when the method
        // returns.
        const Ref<Thing> self(this);
        owner = nullptr;
        EXPECT_FALSE(*gone);
        EXPECT_EQ(uses(), 1);
    }

    static inline bool seenWhileDying = false;
    static inline Ref<Thing> owner;
    const Weak<Thing>* watcher = nullptr;
    bool* gone;
};

} // namespace

TEST(Object, diesWithItsLastStrongPointer) {
    bool gone = false;
    auto first = make<Thing>(&gone);
    EXPECT_EQ(first->uses(), 1);
    Ref<Object> second = first;
    const Weak<Thing> weak(first.get());
    first->watcher = &weak;
    EXPECT_EQ(first->uses(), 2);
    first = nullptr;
    EXPECT_FALSE(gone);
    EXPECT_EQ(weak.get(), second.get());
    second = nullptr;
    EXPECT_TRUE(gone);
    EXPECT_EQ(weak.get(), nullptr);
    EXPECT_FALSE(Thing::seenWhileDying) << "weak pointers are empty before the destructor begins";
}

TEST(Object, survivesTheCallInWhichItLosesItsOwner) {
    bool gone = false;
    Thing::owner = make<Thing>(&gone);
    Thing::owner->leaveOwner();
    EXPECT_TRUE(gone);
}

TEST(Object, maySetItsOwnPointerFree) {
    struct Link : Object {
        Ref<Link> next;
    };
    auto first = make<Link>();
    first->next = make<Link>();
    first->next->next = make<Link>();
    // The new target must be held before the old one is let go, or it would die along with its
    // owner.
    first = first->next; // the old first one owns the new one
    EXPECT_EQ(first->uses(), 1);
    EXPECT_TRUE(first->next);
}
