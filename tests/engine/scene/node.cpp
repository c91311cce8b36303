/*
 * Pins down how nodes are placed, ordered, entered and left, and how actions and timers run on
 * them. Tests of geometry and order ask the nodes directly, while those of running work show a
 * scene on a Stage of their own and drive it with update(). A scene given to show() enters at the
 * next update, which is why so many tests begin with update(0). What happens is mostly written to
 * a Log of strings, so that one comparison checks both the events and their order. Several tests
 * change the tree from inside a callback, where the walk through it must cope with nodes that move
 * or go.
 */
#include "engine/base/log.h"
#include "engine/scene/stage.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

using namespace engine;

namespace {

using Log = std::vector<std::string>;

struct Named : Node { // writes down what happens to it
    Named(std::string name, Log& log) : name(std::move(name)), log(log) {}
    void entered() override { log.push_back(name + " enters"); }
    void leaving() override { log.push_back(name + " leaves"); }
    void tick(float) override { log.push_back(name + " ticks"); }

    std::string name;
    // Only a reference: tests declare the Log before the Stage and the nodes, so that it is
    // destroyed after them.
    Log& log;
};

// The outer function is called when the action starts and returns the step, which then gets the
// share done, from 0 to 1. Both keep a copy of the name, as they outlive this call; a share of
// 0.25 is written as "name 25".
Action noting(Log& log, std::string name, float seconds = 1) {
    return {.seconds = seconds, .start = [&log, name](Node&) {
                return [&log, name](float share) { log.push_back(name + " " + std::to_string(int(share * 100))); };
            }};
}

// Strings the tags together in the order of children(), so a tag has to be a printable letter
// here.
std::string order(const Node& parent) {
    std::string tags;
    for (const auto& child : parent.children())
        tags += char(child->tag());
    return tags;
}

Ref<Node> marked(char tag) {
    auto node = make<Node>();
    node->setTag(tag);
    return node;
}

// Allows for the rounding of sines and cosines, which an exact comparison would not.
void expectNear(Vec2 is, Vec2 wanted, const char* reason = "") {
    EXPECT_NEAR(is.x, wanted.x, 1e-3) << reason;
    EXPECT_NEAR(is.y, wanted.y, 1e-3) << reason;
}

} // namespace

TEST(Node, placesPointsInTheWorld) {
    struct Case {
        const char* reason;
        std::function<void(Node&)> place;
        Vec2 local, world;
    };
    // Each case starts from a node of 40 x 20 at (10, 20). A quarter turn clockwise takes (x, y)
    // to (y, -x): (3, 4) becomes (4, -3), and with the position added (14, 17).
    const Case cases[] = {
        {"turns clockwise", [](Node& n) { n.setRotation(90); }, {5, 0}, {10, 15}},
        {"turns clockwise", [](Node& n) { n.setRotation(90); }, {3, 4}, {14, 17}},
        {"the anchor point lies on the position",
         [](Node& n) {
             n.setAnchor({0.5f, 1});
         },
         {20, 20},
         {10, 20}},
        {"grows about the anchor",
         [](Node& n) {
             // The anchor point is (20, 10), so the corner lies (-20, -10) from it, (-40, -30)
             // when scaled, and at (-30, -10) in the world.
             n.setAnchor({0.5f, 0.5f}), n.setScale({2, 3});
         },
         {0, 0},
         {-30, -10}},
        {"by its corner, unscaled",
         [](Node& n) {
             n.setAnchor({0.5f, 0.5f}), n.setCornerPlaced(true);
         },
         {0, 0},
         {10, 20}},
        {"by its corner, it still grows about the anchor",
         [](Node& n) {
             // Unscaled, the corner would lie at (10, 20) and the anchor point at (30, 30). That
             // point stays where it is, and the corner moves out to (30 - 40, 30 - 20).
             n.setAnchor({0.5f, 0.5f}), n.setCornerPlaced(true), n.setScale({2, 2});
         },
         {0, 0},
         {-10, 10}},
        {"skew x leans along x",
         [](Node& n) {
             n.setSkew({45, 0});
         },
         {0, 10},
         {20, 30}},
        {"scale acts before skew",
         [](Node& n) {
             // Scaling takes (10, 0) to (20, 0) and the skew then lifts it to (20, 20). The other
             // way round the result would be (30, 30) in the world.
             n.setSkew({0, 45}), n.setScale({2, 1});
         },
         {10, 0},
         {30, 40}},
        {"rotation acts after skew",
         [](Node& n) {
             // The skew takes (0, 10) to (10, 10), which the turn takes to (10, -10). Turned
             // first, the point would end at (20, 20).
             n.setSkew({45, 0}), n.setRotation(90);
         },
         {0, 10},
         {20, 10}},
    };
    for (const Case& c : cases) {
        auto root = make<Node>(), node = make<Node>();
        root->add(node);
        node->setPosition({10, 20});
        node->setSize({40, 20});
        c.place(*node);
        expectNear(node->toWorld(c.local), c.world, c.reason);
        // The same pair read backwards, so the inverse has to undo the steps in reverse order.
        expectNear(node->toLocal(c.world), c.local, c.reason);
    }
}

TEST(Node, measuresThroughItsParents) {
    auto root = make<Node>(), node = make<Node>();
    root->add(node);
    root->setPosition({100, 0});
    root->setScale({2, 3});
    node->setSize({40, 20});
    node->setAnchor({0.5f, 0.5f});
    node->setRotation(90);
    node->setScale({2, 1});
    expectNear(node->worldAnchor(), {100, 0});
    // The scales are multiplied axis by axis, 2 * 2 and 3 * 1; the turn of the node doesn't swap
    // them.
    expectNear(node->worldScale(), {4, 3});
    // Measured in the parent's space, without the parent's own scale: 40 x 20 scaled to 80 x 20
    // and turned is 20 x 80, centred on (0, 0).
    expectNear(node->bounds().origin, {-10, -40}, "upright around the turned size");
    expectNear(node->bounds().size, {20, 80});

    // worldAnchor() has been asked before, so a result kept from then would still say (100, 0).
    root->setPosition({0, 0}); // a parent that moves takes the child along
    expectNear(node->worldAnchor(), {0, 0});

    node->setScale({0, 1});
    // A width scaled to 0 can't be inverted. The comparison also fails for NaN, so a plain
    // division by zero would not pass.
    EXPECT_LT(node->toLocal({0, 0}).x, -1e6f) << "a finger must not find a node without area";
    // The finite y is refused along with the x, or the position would become (0, 1).
    node->setPosition({NAN, 1});
    expectNear(node->position(), {0, 0}, "what isn't finite changes nothing");
}

TEST(Node, keepsChildrenInDrawingOrder) {
    auto parent = make<Node>();
    const auto a = marked('a'), b = marked('b'), c = marked('c'), d = marked('d');
    parent->add(a, 1);
    parent->add(b);
    parent->add(c, -1);
    parent->add(d);
    EXPECT_EQ(order(*parent), "cbda");
    // The z is the one it has already, but setting it still takes the node behind d.
    b->setZ(0);
    EXPECT_EQ(order(*parent), "cdba") << "last among its equals";
    // Goes before c too, although c has the lower z. This lasts only until the next change that
    // sorts by z.
    b->moveFirst();
    EXPECT_EQ(order(*parent), "bcda") << "first of all";
    // Sorting puts c in front again by its -1, while b keeps the lead over d that moveFirst() gave
    // it.
    a->setZ(1);
    EXPECT_EQ(order(*parent), "cbda") << "now first among its equals";
    parent->add(c, 1);
    EXPECT_EQ(order(*parent), "bdac") << "a child that is here only moves";
    // Now d and a share a tag: tagged() finds the first in drawing order, whereas removeTagged()
    // takes out both.
    a->setTag('d');
    EXPECT_EQ(parent->tagged('d'), d.get());
    parent->removeTagged('d');
    EXPECT_EQ(order(*parent), "bc");
    EXPECT_EQ(a->parent(), nullptr);
}

TEST(Node, refusesToStandBelowItself) {
    std::string heard;
    setLogSink([&](const std::string& line) { heard = line; });
    auto root = make<Node>(), child = make<Node>(), grandchild = make<Node>();
    root->add(child);
    child->add(grandchild);
    grandchild->add(root);
    // The sink refers to a local string, so it has to be taken away before the test returns.
    setLogSink(nullptr);
    EXPECT_NE(heard.find("below itself"), std::string::npos);
    EXPECT_TRUE(grandchild->children().empty());
    EXPECT_EQ(child->parent(), root.get());
}

TEST(Node, mayFindAnotherPlaceWhileItLeaves) {
    struct Calling : Node {
        std::function<void()> onEnter, onLeave;
        void entered() override {
            if (onEnter)
                onEnter();
        }
        void leaving() override {
            // The hook is emptied before it is called, because it moves nodes about and may bring
            // this node to leave again. Without that it could call itself without end.
            if (onLeave)
                std::exchange(onLeave, nullptr)();
        }
    };
    Stage stage;
    stage.show(make<Node>());
    stage.update(0);
    auto first = make<Calling>(), second = make<Calling>(), child = make<Calling>();
    stage.scene()->add(first);
    stage.scene()->add(second);
    first->add(child);

    // The node gets a new parent in the middle of remove(), which must not then take it out of
    // there.
    child->onLeave = [&] { second->add(child); };
    child->remove();
    EXPECT_EQ(child->parent(), second.get());
    EXPECT_EQ(second->children().size(), 1u);
    EXPECT_TRUE(child->running());

    // By the time first->add(child) goes on, first stands below child. Taking child in would close
    // a ring, so the add has to look at the tree again after the leaving.
    child->onLeave = [&] { child->add(first); }; // which is about to take it in
    first->add(child);
    EXPECT_EQ(first->parent(), child.get());
    EXPECT_TRUE(first->children().empty());

    std::string story;
    const auto mover = make<Calling>(), moved = make<Calling>();
    moved->onEnter = [&] { story += "enters "; };
    moved->onLeave = [&] { story += "leaves "; };
    mover->onLeave = [&] { second->add(moved); }; // which hasn't left itself yet
    moved->add(make<Node>());
    // Added last, mover leaves first. Its hook therefore moves a node that still counts as
    // running, with a sibling that hasn't left either.
    moved->add(mover);
    stage.scene()->add(moved);
    moved->remove();
    // One leave and one new entry, although the move came in the middle of leaving; a doubled or
    // lost call would show here.
    EXPECT_EQ(story, "enters leaves enters ");
    EXPECT_EQ(moved->parent(), second.get());
    for (const auto& node : moved->children())
        EXPECT_TRUE(node->running());

    const auto parent = make<Calling>(), late = make<Calling>();
    parent->add(late);
    // The parent is out of the scene again before its children have been entered, so the entry
    // must not go on to late.
    parent->onEnter = [&] { parent->remove(); };
    stage.scene()->add(parent);
    EXPECT_FALSE(late->running());
}

TEST(Node, sendsTreeCallsToItsContent) {
    // Passes children on to an inner node. addOwn() attaches parts to the widget itself, and after
    // setContent() the calls add(), children(), tagged() and clear() work on inner.
    struct Scroll : Node {
        Scroll() {
            auto inside = make<Node>();
            inner = inside.get();
            addOwn(inside, 0, 'i');
            setContent(inner);
            addOwn(marked('f'), 1, 'f');
        }
        // A plain pointer, as the tree holds the node once addOwn() has taken it in.
        Node* inner;
    };
    auto scroll = make<Scroll>();
    const auto child = marked('c');
    scroll->add(child);
    EXPECT_EQ(child->parent(), scroll->inner);
    EXPECT_EQ(order(*scroll), "c");
    EXPECT_EQ(scroll->tagged('f'), nullptr);
    scroll->clear();
    EXPECT_EQ(scroll->inner->parent(), scroll.get()) << "the widget's own parts stay";
    EXPECT_EQ(child->parent(), nullptr);
}

TEST(Node, entersParentFirstAndLeavesChildrenFirst) {
    Log log;
    Stage stage;
    auto root = make<Named>("root", log), a = make<Named>("a", log), b = make<Named>("b", log);
    root->add(a);
    root->add(b);
    EXPECT_EQ(log, Log{}) << "nothing runs yet";
    stage.show(root);
    stage.update(0);
    EXPECT_EQ(log, (Log{"root enters", "a enters", "b enters"}));
    EXPECT_TRUE(b->running());

    log.clear();
    // Exactly one leave and one entry, and neither a nor the root is disturbed.
    a->add(b); // from one running parent to another
    EXPECT_EQ(log, (Log{"b leaves", "b enters"}));

    log.clear();
    stage.show(nullptr);
    stage.update(0);
    EXPECT_EQ(log, (Log{"b leaves", "a leaves", "root leaves"}));
    EXPECT_EQ(stage.scene(), nullptr);

    log.clear();
    b->detach();
    // Entered by hand, b runs without a parent. The a it is then added to has left with its scene,
    // so b has to stop running as well.
    b->enter(); // by an owner, who then gives it away
    a->add(b);
    EXPECT_EQ(log, (Log{"b enters", "b leaves"}));
    EXPECT_FALSE(b->running());
}

TEST(Node, workWaitsWhileDetachedAndEndsWhenRemoved) {
    Log log;
    Stage stage;
    auto root = make<Node>();
    auto node = make<Named>("node", log);
    stage.show(root);
    stage.update(0);
    root->add(node);
    node->run(noting(log, "action"));
    node->setTicking(true);
    node->every("timer", 0.5f, [&](float elapsed) { log.push_back("timer " + std::to_string(int(elapsed * 100))); });
    stage.update(0.25f);

    // detach() keeps the action, the ticking and the timer, while remove() below ends all three.
    const Ref<Node> held = node->detach();
    // Passes without the node. Had it counted, the action would stand at 50 further down; so the
    // action goes on to 25, and the timer adds up 0.25 + 0.25 to its 0.5.
    stage.update(0.25f);
    log.clear();
    root->add(held);
    stage.update(0.25f);
    EXPECT_EQ(log, (Log{"node enters", "action 25", "node ticks", "timer 50"}));

    node->remove();
    log.clear();
    root->add(held);
    stage.update(0.25f);
    EXPECT_EQ(log, Log{"node enters"});
}

TEST(Node, playsPassesOfActions) {
    struct Case {
        const char* reason;
        float seconds;
        Repeat repeat;
        Log steps; // of frames of 0.25 s
    };
    // With 0.4 s twice, the frames give 0, then 0.25 / 0.4 = 63 rounded, then 100 with 0.1 s left
    // over. That makes the second pass go on with 25, without a step at 0, then 88 and 100.
    const Case cases[] = {
        {"begins with share 0, ends with 1", 0.5f, {}, {"0", "50", "100"}},
        {"left-over time goes into the next pass", 0.4f, {2}, {"0", "63", "100", "25", "88", "100"}},
        {"without length: one frame a pass", 0, {3}, {"100", "100", "100"}},
        {"no times", 0.5f, {0}, {}},
        {"several passes in a frame", 0.125f, {3}, {"0", "100", "100", "100"}},
    };
    for (const Case& c : cases) {
        Log log;
        Stage stage;
        stage.show(make<Node>());
        stage.update(0);
        stage.scene()->run(
            {.seconds = c.seconds,
             .start =
                 [&](Node&) { return [&](float share) { log.push_back(std::to_string(std::lround(share * 100))); }; }},
            noTag, c.repeat);
        // More frames than the longest case needs, so that a step after the end would show up.
        for (int i = 0; i < 8; ++i)
            stage.update(0.25f);
        EXPECT_EQ(log, c.steps) << c.reason;
    }
}

TEST(Node, survivesVeryShortPassesForever) {
    Stage stage;
    stage.show(make<Node>());
    stage.update(0);
    int steps = 0;
    // One second holds a thousand million such passes. The walk has to give up after a bounded
    // number, or the frame would hang.
    stage.scene()->run({.seconds = 1e-9f, .start = [&](Node&) { return [&](float) { ++steps; }; }}, noTag,
                       {.forever = true});
    stage.update(1);
    stage.update(1);
    EXPECT_GT(steps, 1);
    EXPECT_LT(steps, 1000);
    steps = 0;
    stage.update(0);
    EXPECT_LE(steps, 1) << "passes that found no room are not made up for";
}

// What a step holds is let go at the end of its action, and the node is still there.
TEST(Node, tidiesUpSteps) {
    // Its destructor leaves a mark on the node, so the node must still be alive when the step is
    // let go. The shared pointer makes copies of the step share one Guard, which acts when the
    // last copy goes.
    struct Guard {
        Node& node;
        ~Guard() { node.setPosition({7, 7}); }
    };
    const Action action{
        .seconds = 1, .start = [](Node& node) { return [guard = std::shared_ptr<Guard>(new Guard{node})](float) {}; }};
    struct Case {
        const char* reason;
        std::function<void(Node&)> end;
    };
    const Case cases[] = {
        {"stopped", [](Node& n) { n.stop(3); }},
        {"stopped with all", [](Node& n) { n.stopActions(); }},
        {"removed", [](Node& n) { n.remove(); }},
        {"parent cleared", [](Node& n) { n.parent()->clear(); }},
        {"at its end", [](Node&) { Stage::get().update(1), Stage::get().update(1); }},
    };
    for (const Case& c : cases) {
        Stage stage;
        stage.show(make<Node>());
        stage.update(0);
        auto node = make<Node>();
        stage.scene()->add(node);
        node->run(action, 3);
        c.end(*node);
        expectNear(node->position(), {7, 7}, c.reason);
    }

    // In the destructor of Node a virtual call no longer reaches the override here. The flag is
    // therefore set only if the actions are let go before the Widget part is gone.
    struct Widget : Node {
        explicit Widget(bool& tidied) : tidied(tidied) {}
        void setPosition(Vec2) override { tidied = true; }
        bool& tidied;
    };
    bool withItsParent = false, withItsScene = false;
    auto parent = make<Node>();
    parent->add(make<Widget>(withItsParent));
    parent->children()[0]->run(action);
    parent = nullptr;
    EXPECT_TRUE(withItsParent) << "while it is still a widget";

    Stage stage;
    stage.show(make<Widget>(withItsScene));
    stage.update(0);
    stage.scene()->run(action);
    stage.show(nullptr);
    stage.update(0);
    EXPECT_TRUE(withItsScene);
}

TEST(Node, mayRemoveItselfFromInside) {
    Stage stage;
    stage.show(make<Node>());
    stage.update(0);
    // Doesn't keep the node alive, so it can tell afterwards that the node is gone.
    Weak<Node> weak;
    int calls = 0;
    {
        auto node = make<Node>();
        weak = node.get();
        stage.scene()->add(node);
        // Holds a plain pointer, since a Ref kept in the node's own action would keep the node
        // alive. The lines after remove() still use the node, so it has to last until the step
        // returns.
        const auto removing = [&calls, self = node.get()] {
            self->remove(); // nobody else holds the node
            ++calls;
            EXPECT_FALSE(self->running());
        };
        node->run({.start = [removing](Node&) { return [removing](float) { removing(); }; }});
        // Due in the same update, after the action has taken the node out, so it must not be
        // called.
        node->every("t", 0, [&](float) { FAIL() << "its work has ended"; });
    }
    stage.update(0.1f);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(weak.get(), nullptr);
    EXPECT_TRUE(stage.scene()->children().empty());
}

TEST(Node, timersKeepCountAndNames) {
    Stage stage;
    stage.show(make<Node>());
    stage.update(0);
    Node& node = *stage.scene();
    Log log;
    const auto note = [&](const char* name) {
        return [&log, name](float elapsed) { log.push_back(name + std::to_string(int(elapsed * 100 + 0.5f))); };
    };
    node.every("a", 1, note("a"));
    stage.update(0.5f);
    // The same name replaces the interval and the function but keeps the 0.5 s counted, so 0.25 s
    // more reach the new 0.75.
    node.every("a", 0.75f, note("b")); // the count goes on
    stage.update(0.25f);
    EXPECT_EQ(log, Log{"b75"});
    stage.update(5);
    EXPECT_EQ(log, (Log{"b75", "b500"})) << "called once after a long frame";

    log.clear();
    node.cancel("a");
    node.once("a", 0.5f, [&] {
        log.push_back("once");
        // Takes the name of the timer that is being called. Clearing away the finished one must
        // not hit its successor, and the two spare frames below show that neither repeats.
        node.once("a", 0.5f, [&] { log.push_back("again"); });
    });
    for (int i = 0; i < 4; ++i)
        stage.update(0.5f);
    EXPECT_EQ(log, (Log{"once", "again"}));
}

// Plays random changes on the node and on a simple model of it. byZ holds the children sorted by
// z, and expected the order they should be drawn in, which differs from byZ after moveFirst().
TEST(Node, keepsItsOrderThroughManyChangesBetweenTwoWalks) {
    const auto parent = make<Node>();
    std::vector<Ref<Node>> all, byZ, expected;
    for (int i = 0; i < 40; ++i)
        all.push_back(make<Node>());
    unsigned seed = 1;
    // A fixed seed repeats the same changes on each run. The unsigned product may wrap, and the
    // division drops the low bits, which vary least in such a generator.
    const auto chance = [&](unsigned limit) { return (seed = seed * 1'664'525 + 1'013'904'223) / 65536 % limit; };
    for (int step = 0; step < 5000; ++step) {
        const Ref<Node> child = all[chance(40)];
        // A child without a parent can only be added; the others get one of four changes.
        const unsigned what = child->parent() ? chance(4) : 0;
        const int z = int(chance(4));
        what == 0   ? parent->add(child, z)
        : what == 1 ? child->setZ(z)
        : what == 2 ? child->moveFirst()
                    : child->remove();
        std::erase(byZ, child);
        std::erase(expected, child);
        // Goes before the first child with a greater z, so last among its equals. For moveFirst()
        // the added 1 makes an equal z count as greater, which puts it first among them.
        if (what != 3)
            byZ.insert(std::find_if(byZ.begin(), byZ.end(),
                                    [&](const auto& other) { return other->z() + (what == 2) > child->z(); }),
                       child);
        // Adding and setZ() sort the whole list. moveFirst() only puts one child in front, and a
        // removal leaves the rest as they stand.
        if (what < 2)
            expected = byZ;
        else if (what == 2)
            expected.insert(expected.begin(), child);
        // Looks about once in 15 changes, so that several pile up before children() has to be
        // right.
        if (chance(15) == 0) {
            ASSERT_TRUE(std::ranges::equal(parent->children(), expected)) << step;
        }
    }
}
