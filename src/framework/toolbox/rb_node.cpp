#include "framework/toolbox/rb_node.h"

#include <utility>

namespace Ordmere {
namespace {

void notifyUpwards(RBNode* node, RBNodeHooker* hooker) {
    for (; hooker && node; node = node->parent)
        hooker->onSubTreeChanged(*node);
}

// The pointer of the tree that leads to the node; nullptr for the root.
RBNode** linkOf(RBNode& node) {
    if (!node.parent)
        return nullptr;
    return node.parent->left == &node ? &node.parent->left : &node.parent->right;
}

RBNode* siblingOf(const RBNode& node) { return node.parent->left == &node ? node.parent->right : node.parent->left; }

// Black nodes on each path below, or -1 when the rules are broken.
int blackHeight(const RBNode* node) {
    if (!node)
        return 0;
    for (const RBNode* child : {node->left, node->right})
        if (child && (child->parent != node || (node->color == RB_RED && child->color == RB_RED)))
            return -1;
    const int left = blackHeight(node->left), right = blackHeight(node->right);
    return left < 0 || left != right ? -1 : left + (node->color == RB_BLACK);
}

}

bool RBNode::insertNode(RBNode* parent, RBNode& node, bool asLeft, RBNodeHooker* hooker) {
    if (parent) {
        RBNode*& place = asLeft ? parent->left : parent->right;
        if (place)
            return false;
        place = &node;
    }
    node = {RB_RED, parent, nullptr, nullptr};
    notifyUpwards(&node, hooker);

    RBNode* red = &node;
    while (getColor(red->parent) == RB_RED) {
        RBNode* father = red->parent;
        RBNode* grandfather = father->parent; // there is one: a red node is never the root
        RBNode* uncle = siblingOf(*father);
        if (getColor(uncle) == RB_RED) {
            father->color = uncle->color = RB_BLACK;
            grandfather->color = RB_RED;
            red = grandfather;
            continue;
        }
        if ((father->left == red) != (grandfather->left == father)) {
            rotate(*red, hooker);
            father = red;
        }
        father->color = RB_BLACK;
        grandfather->color = RB_RED;
        rotate(*father, hooker);
        break;
    }
    if (!red->parent)
        red->color = RB_BLACK;
    return true;
}

RBNode* RBNode::eraseNode(RBNode& node, RBNodeHooker* hooker) {
    if (node.left && node.right)
        swapNode(node, *getMostRight(node.left), hooker);

    // A black leaf leaves its path one short. Balance first, while it still marks the place.
    if (RBNode* child = node.left ? node.left : node.right) {
        child->color = RB_BLACK; // an only child is red, and its parent black
    } else if (node.color == RB_BLACK) {
        for (RBNode* low = &node; low->parent;) {
            RBNode* sibling = siblingOf(*low);
            if (sibling->color == RB_RED) {
                sibling->color = RB_BLACK;
                low->parent->color = RB_RED;
                rotate(*sibling, hooker);
                sibling = siblingOf(*low);
            }
            const bool isLeft = low->parent->left == low;
            RBNode* far = isLeft ? sibling->right : sibling->left;
            RBNode* near = isLeft ? sibling->left : sibling->right;
            if (getColor(far) == RB_BLACK && getColor(near) == RB_BLACK) {
                sibling->color = RB_RED;
                low = low->parent;
                if (low->color == RB_RED) {
                    low->color = RB_BLACK;
                    break;
                }
                continue;
            }
            if (getColor(far) == RB_BLACK) {
                near->color = RB_BLACK;
                sibling->color = RB_RED;
                rotate(*near, hooker);
                far = std::exchange(sibling, near);
            }
            sibling->color = low->parent->color;
            low->parent->color = far->color = RB_BLACK;
            rotate(*sibling, hooker);
            break;
        }
    }

    RBNode* const parent = node.parent;
    RBNode* const child = node.left ? node.left : node.right;
    if (RBNode** link = linkOf(node))
        *link = child;
    if (child)
        child->parent = parent;
    initial(node);
    notifyUpwards(parent, hooker);
    return getRoot(parent ? parent : child);
}

RBNode* RBNode::getRoot(RBNode* node) {
    while (node && node->parent)
        node = node->parent;
    return node;
}

RBNode* RBNode::getMostLeft(RBNode* node) {
    while (node && node->left)
        node = node->left;
    return node;
}

RBNode* RBNode::getMostRight(RBNode* node) {
    while (node && node->right)
        node = node->right;
    return node;
}

RBNode* RBNode::getBefore(RBNode& node) {
    if (node.left)
        return getMostRight(node.left);
    RBNode* low = &node;
    while (low->parent && low->parent->left == low)
        low = low->parent;
    return low->parent;
}

RBNode* RBNode::getAfter(RBNode& node) {
    if (node.right)
        return getMostLeft(node.right);
    RBNode* low = &node;
    while (low->parent && low->parent->right == low)
        low = low->parent;
    return low->parent;
}

void RBNode::rotate(RBNode& node, RBNodeHooker* hooker) {
    RBNode* const parent = node.parent;
    if (!parent)
        return;
    if (RBNode** link = linkOf(*parent))
        *link = &node;
    node.parent = parent->parent;
    parent->parent = &node;
    const bool wasLeft = parent->left == &node;
    RBNode*& inner = wasLeft ? node.right : node.left; // the subtree between the two changes sides
    (wasLeft ? parent->left : parent->right) = inner;
    if (inner)
        inner->parent = parent;
    inner = parent;
    if (hooker) {
        hooker->onSubTreeChanged(*parent);
        hooker->onSubTreeChanged(node);
    }
}

void RBNode::swapNode(RBNode& a, RBNode& b, RBNodeHooker* hooker) {
    if (&a == &b)
        return;
    RBNode** const linkA = linkOf(a);
    RBNode** const linkB = linkOf(b);
    if (linkA)
        *linkA = &b;
    if (linkB)
        *linkB = &a;
    std::swap(a, b);
    for (RBNode* node : {&a, &b}) { // neighbours now point to themselves: that is where the other one is
        RBNode* const other = node == &a ? &b : &a;
        for (RBNode** link : {&node->parent, &node->left, &node->right})
            if (*link == node)
                *link = other;
    }
    for (RBNode* node : {&a, &b})
        for (RBNode* child : {node->left, node->right})
            if (child)
                child->parent = node;
    notifyUpwards(&a, hooker);
    notifyUpwards(&b, hooker);
}

bool RBNode::validate(const RBNode* root) {
    return getColor(root) == RB_BLACK && (!root || !root->parent) && blackHeight(root) >= 0;
}

u64 RBNodeRankingCounter::getRankOfNode(RBNode* root, RBNode* node) const {
    if (!node)
        return getSubTreeNodeCount(root);
    u64 rank = getSubTreeNodeCount(node->left);
    for (; node != root && node->parent; node = node->parent)
        if (node->parent->right == node)
            rank += getSubTreeNodeCount(node->parent->left) + 1;
    return rank;
}

RBNode* RBNodeRankingCounter::getNodeOfRank(RBNode* root, u64 rank) const {
    while (root) {
        const u64 before = getSubTreeNodeCount(root->left);
        if (rank == before)
            return root;
        if (rank < before) {
            root = root->left;
        } else {
            rank -= before + 1;
            root = root->right;
        }
    }
    return nullptr;
}

void RBNodeRankingCounter::onDirty(RBNode& node) const {
    for (RBNode* dirty = &node; dirty && counter(*dirty) != 0; dirty = dirty->parent)
        counter(*dirty) = 0;
}

void RBNodeRankingCounter::repairDirty(RBNode* root) const {
    if (!root || counter(*root) != 0)
        return;
    repairDirty(root->left);
    repairDirty(root->right);
    counter(*root) = getSubTreeNodeCount(root->left) + getSubTreeNodeCount(root->right) + 1;
}

bool RBNodeRankingCounter::validate(RBNode* root) const {
    return !root || (counter(*root) != 0 && validate(root->left) && validate(root->right));
}

}
