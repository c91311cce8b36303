// A red-black tree of nodes that live inside the elements they order. The caller finds the place of
// a new node itself; the tree keeps itself balanced. An element may carry the number of nodes in its
// subtree: then RBNodeRankingCounter finds elements by their rank.
#pragma once

#include "framework/types.h"

#include <functional>

namespace Ordmere {

enum RB_COLOR : u32 { RB_RED, RB_BLACK };

struct RBNode;

// Hears of every node whose subtree has changed, lower nodes first.
struct RBNodeHooker {
    virtual ~RBNodeHooker() = default;
    virtual void onSubTreeChanged(RBNode& node) = 0;
};

struct RBNode {
    RB_COLOR color = RB_RED;
    RBNode* parent = nullptr;
    RBNode* left = nullptr;
    RBNode* right = nullptr;

    static void initial(RBNode& node) { node = {}; }
    static RB_COLOR getColor(const RBNode* node) { return node ? node->color : RB_BLACK; }

    // Without a parent the node becomes the root. False when the parent has that child already.
    static bool insertNode(RBNode* parent, RBNode& node, bool asLeft, RBNodeHooker* hooker = nullptr);
    static RBNode* eraseNode(RBNode& node, RBNodeHooker* hooker = nullptr); // the new root, nullptr when all are gone

    static RBNode* getRoot(RBNode* node);
    static RBNode* getMostLeft(RBNode* node);
    static RBNode* getMostRight(RBNode* node);
    static RBNode* getBefore(RBNode& node); // the neighbours in order, or nullptr
    static RBNode* getAfter(RBNode& node);

    static void rotate(RBNode& node, RBNodeHooker* hooker = nullptr); // above its parent
    static void swapNode(RBNode& a, RBNode& b, RBNodeHooker* hooker = nullptr);
    static bool validate(const RBNode* root);
};

// A count of 0 marks a subtree that has changed; repairDirty() counts again. Ranks need clean counts.
class RBNodeRankingCounter : public RBNodeHooker {
public:
    using Counter = std::function<u64&(RBNode& node)>;
    explicit RBNodeRankingCounter(Counter counter) : counter(std::move(counter)) {}

    u64 getSubTreeNodeCount(RBNode* node) const { return node ? counter(*node) : 0; }
    u64 getRankOfNode(RBNode* root, RBNode* node) const; // how many are before it; nullptr is behind the last
    RBNode* getNodeOfRank(RBNode* root, u64 rank) const; // nullptr when there are fewer

    void onDirty(RBNode& node) const;
    void onSubTreeChanged(RBNode& node) override { onDirty(node); }
    void repairDirty(RBNode* root) const;
    bool validate(RBNode* root) const;

private:
    Counter counter;
};

}
