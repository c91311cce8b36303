#include "framework/toolbox/ordmere.h"

#include "framework/containers/byte_trie.h"

#include <gtest/gtest.h>
#include <string>

using namespace Ordmere;

namespace {

struct Row {
    int order;
};
struct ByOrder {
    bool operator()(const Row* a, const Row* b) const { return a->order < b->order; }
};

TEST(MultiSet, keepsEachPointerOnce) {
    const Row first{1}, second{1}, low{0};
    MultiSet<const Row*, ByOrder> set;
    EXPECT_TRUE(set.insert(&first).second);
    EXPECT_TRUE(set.insert(&second).second);
    EXPECT_TRUE(set.insert(&low).second);
    EXPECT_FALSE(set.insert(&first).second);
    EXPECT_EQ(*set.insert(&first).first, &first);
    EXPECT_EQ(std::vector<const Row*>(set.begin(), set.end()), (std::vector<const Row*>{&low, &first, &second}));
    EXPECT_EQ(set.erase(&first), 1u);
    EXPECT_EQ(set.erase(&first), 0u);
    EXPECT_EQ(std::vector<const Row*>(set.begin(), set.end()), (std::vector<const Row*>{&low, &second}));
}

TEST(BinaryHeap, refusesBeyondItsMaximum) {
    BinaryHeap<int, std::greater<int>> smallest(0, 0), three(1, 3);
    EXPECT_TRUE(smallest.insert(1));
    EXPECT_FALSE(smallest.insert(2));
    for (const int value : {1, 2, 3})
        EXPECT_TRUE(three.insert(value));
    EXPECT_FALSE(three.insert(4));
    EXPECT_EQ(three.top(), 3);
}

TEST(BinaryHeap, removesThroughHandles) {
    BinaryHeapWithIterator<int, std::less<int>> heap(1, 200);
    std::multiset<int> expected;
    std::map<std::size_t, int> handles;
    unsigned random = 1;
    for (int i = 0; i < 5000; ++i) {
        random = random * 1103515245 + 12345;
        const int value = random >> 16 & 63;
        if (random >> 24 & 1 || handles.empty()) {
            const auto [handle, isInserted] = heap.insert(value);
            EXPECT_EQ(isInserted, expected.size() < 200);
            if (isInserted) {
                expected.insert(value);
                EXPECT_TRUE(handles.emplace(handle, value).second) << "a handle in use";
            }
        } else {
            const auto any = std::next(handles.begin(), random >> 8 & 0xFF ? value % handles.size() : 0);
            heap.erase(any->first);
            expected.erase(expected.find(any->second));
            handles.erase(any);
        }
        ASSERT_EQ(heap.size(), expected.size());
        if (!heap.empty()) {
            ASSERT_EQ(heap.top(), *expected.begin());
        }
    }
}

TEST(MaskArray, packsWhatExists) {
    Kelm::MaskArray<int> array;
    for (const int place : {9, 2, 5})
        EXPECT_TRUE(array.setData(place, std::make_unique<int>(place)));
    EXPECT_FALSE(array.setData(16, std::make_unique<int>(16)));
    EXPECT_EQ(array.getMask(), 0x0224);
    EXPECT_EQ(*array[0], 2);
    EXPECT_EQ(*array[1], 5);
    EXPECT_EQ(*array[2], 9);
    EXPECT_TRUE(array.eraseData(5));
    EXPECT_FALSE(array.eraseData(5));
    EXPECT_EQ(array.size(), 2u);
    EXPECT_EQ(*array.getData(9), 9);
    EXPECT_EQ(array.getData(5), nullptr);
}

TEST(ByteTrie, findsWordsOfAnyBytes) {
    Kelm::ByteTrie<int> root;
    int value = 0;
    for (const char* word : {"\xFF", "ab", "a", "", "b\x01"})
        root.append(word).value = ++value;
    EXPECT_EQ(root.find("\xFF")->value, 1);
    EXPECT_EQ(root.find("ab")->value, 2);
    EXPECT_EQ(root.find("a")->value, 3);
    EXPECT_EQ(root.find("b")->value, 0);
    EXPECT_EQ(root.find("abc"), nullptr);
    std::string order;
    root.forEachChild([&](u8 byte, const auto&) { order += static_cast<char>(byte); });
    EXPECT_EQ(order, "ab\xFF");
    bool isCreated = false;
    root.append("ab", &isCreated);
    EXPECT_FALSE(isCreated);
    root.append("ac", &isCreated);
    EXPECT_TRUE(isCreated);
}

}
