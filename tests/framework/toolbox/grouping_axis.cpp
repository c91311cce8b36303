#include "framework/toolbox/grouping_axis.h"

#include "framework/toolbox/rb_node.h"

#include <gtest/gtest.h>
#include <string>

using namespace Kelm;
using Ordmere::RBNode;

namespace {

struct Element : RBNode {
    int key = 0;
    u64 count = 0;
};
int keyOf(const RBNode& node) { return static_cast<const Element&>(node).key; }

TEST(RBNode, staysBalancedAndRanked) {
    Ordmere::RBNodeRankingCounter ranks([](RBNode& node) -> u64& { return static_cast<Element&>(node).count; });
    std::vector<Element> elements(300);
    RBNode* root = nullptr;
    std::set<int> expected;
    unsigned random = 7;
    for (int step = 0; step < 4000; ++step) {
        random = random * 1103515245 + 12345;
        const int key = (random >> 16) % elements.size();
        Element& element = elements[key];
        if (expected.erase(key)) {
            root = RBNode::eraseNode(element, &ranks);
        } else {
            expected.insert(element.key = key);
            RBNode* parent = nullptr;
            for (RBNode* at = root; at; at = key < keyOf(*at) ? at->left : at->right)
                parent = at;
            ASSERT_TRUE(RBNode::insertNode(parent, element, parent && key < keyOf(*parent), &ranks));
            root = RBNode::getRoot(&element);
        }
        ASSERT_TRUE(RBNode::validate(root));
        if (step % 3 != 0)
            continue; // several changes between two repairs
        ranks.repairDirty(root);
        ASSERT_TRUE(ranks.validate(root));
        ASSERT_EQ(ranks.getRankOfNode(root, nullptr), expected.size());
        if (step % 30 != 0)
            continue;
        RBNode* node = RBNode::getMostLeft(root);
        u64 rank = 0;
        for (const int wanted : expected) {
            ASSERT_EQ(keyOf(*node), wanted);
            ASSERT_EQ(ranks.getRankOfNode(root, node), rank);
            ASSERT_EQ(ranks.getNodeOfRank(root, rank++), node);
            node = RBNode::getAfter(*node);
        }
        ASSERT_EQ(node, nullptr);
        ASSERT_EQ(ranks.getNodeOfRank(root, rank), nullptr);
    }
    EXPECT_FALSE(RBNode::insertNode(root, elements[0], true)) << "the place is taken";
}

std::string fired;
class Letter : public GroupingAxisTimer {
public:
    Letter(char name, GroupingAxisIndividual* individual) : name(name), individual(individual) {}
    GroupingAxisIndividual* getIndividual() override { return individual; }
    void onTime(i64 time) override { fired += name + std::to_string(time) + " "; }

private:
    char name;
    GroupingAxisIndividual* individual;
};

TEST(GroupingAxis, firesWhatIsDue) {
    fired.clear();
    GroupingAxisGroupControl control(2);
    GroupingAxisIndividual first{&control, 0}, second{&control, 1}, lost{&control, 2};
    Letter a('a', &first), b('b', &second), c('c', &first), d('d', &first), e('e', &lost), f('f', nullptr);
    EXPECT_TRUE(b.resetGroupingTimer(1));
    EXPECT_TRUE(c.resetGroupingTimer(5));
    EXPECT_TRUE(a.resetGroupingTimer(5));
    EXPECT_TRUE(d.resetGroupingTimer(6));
    EXPECT_FALSE(e.resetGroupingTimer(1));
    EXPECT_FALSE(f.resetGroupingTimer(1));
    {
        Letter gone('g', &first);
        gone.resetGroupingTimer(1);
    }
    EXPECT_EQ(control.routine(5), 3);
    EXPECT_EQ(std::exchange(fired, ""), "c5 a5 b1 ") << "by group, time and order of queuing";
    d.resetGroupingTimer(9);
    EXPECT_EQ(control.routine(8), 0);
    d.stopGroupingTimer();
    EXPECT_EQ(control.routine(9), 0);
}

TEST(GroupingAxis, isolatesWhoFiresTooOften) {
    const GroupRule rule{nullptr, [] { return 2; }, [] { return 0; }};
    GroupingAxisGroupControl control(1, {rule}, [] { return 1; });
    GroupingAxisIndividual busy{&control}, calm{&control};
    Letter a('a', &busy), b('b', &busy), c('c', &busy), d('d', &busy), e('e', &calm);
    for (Letter* timer : {&a, &b, &c, &d, &e})
        timer->resetGroupingTimer(1);
    EXPECT_EQ(control.routine(1), 4);
    EXPECT_EQ(std::exchange(fired, ""), "a1 b1 e1 c1 ") << "one isolated timer in each routine";
    EXPECT_EQ(busy.isolated, 1u);
    EXPECT_EQ(control.routine(1), 1);
    EXPECT_EQ(std::exchange(fired, ""), "d1 ");
    EXPECT_TRUE(control.getIsolateAxis().empty());
    for (const int time : {2, 3}) {
        a.resetGroupingTimer(time);
        EXPECT_EQ(control.routine(time), 1) << "from the isolation";
    }
    EXPECT_EQ(busy.weight, 5u) << "without recovery it stays too heavy, up to twice the limit and one";
}

}
