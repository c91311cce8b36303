/*
 * Keeps the records of one table sorted by a 64-bit key and finds them through an index of
 * buckets. Loading appends records in file order and marks the set as unarranged; arrange() then
 * sorts, drops repeated keys and has fillBuckets() rebuild the index. find() arranges by itself
 * when records came in since, so a load in steps needs no closing call. Whatever changes the items
 * must end in one of these two, or the buckets and `last` point at wrong places.
 */
#include "tables/reading/record_set.h"

#include <algorithm>

namespace Kelm {

RecordSet::RecordSet() = default;
RecordSet::~RecordSet() = default;
// The buckets and `last` hold positions, not pointers, so they stay right when the items move
// along.
RecordSet::RecordSet(RecordSet&&) noexcept = default;
RecordSet& RecordSet::operator=(RecordSet&&) noexcept = default;

const RecordSet::AnyRecord& RecordSet::find(u64 key) const {
    static const AnyRecord none;
    if (!arranged)
        arrange();
    if (last < items.size() && items[last].key == key)
        return items[last].record;
    // Also keeps the subtraction below from wrapping and the bucket number within the index.
    if (items.empty() || key < items.front().key || key > items.back().key)
        return none;
    // A bucket holds the place of its first item, or of the next item after it when it is empty.
    // The following bucket's place ends the search, so an empty bucket gives an empty range and
    // the key check below fails.
    const std::size_t bucket = (key - items.front().key) >> shift;
    std::size_t place = buckets[bucket];
    if (place < items.size() && items[place].key != key) // seldom: most buckets hold one at most
        place = std::size_t(
            std::ranges::lower_bound(items.begin() + place, items.begin() + buckets[bucket + 1], key, {}, &Item::key) -
            items.begin());
    if (place == items.size() || items[place].key != key)
        return none;
    return items[last = place].record;
}

bool RecordSet::load(std::string_view bytes, std::string_view name, ReadItem readItem) {
    const bool whole = loadTableBytes(bytes, name, getLoadTarget(readItem));
    arrange();
    return whole;
}

bool RecordSet::loadFromFile(std::string_view name, bool allowPackage, ReadItem readItem) {
    // The callback leaves the buckets stale; arrange() below rebuilds them.
    const bool whole = loadTableFile(name, allowPackage, getLoadTarget(readItem), [&] { items.clear(); });
    arrange();
    return whole;
}

ReadRecord RecordSet::getLoadTarget(ReadItem readItem) {
    // Holds a pointer to this set, which must neither move nor go away while the target is in use.
    return [this, readItem](BufferStream& stream) {
        items.push_back(readItem(stream));
        arranged = false;
    };
}

void RecordSet::clear() {
    items.clear();
    fillBuckets();
}

void RecordSet::eraseIf(const std::function<bool(const void*)>& condition) {
    // Drops repeated keys first; otherwise a later duplicate could take the place of an erased
    // record.
    arrange();
    std::erase_if(items, [&](const Item& item) { return condition(item.record.get()); });
    fillBuckets();
}

void RecordSet::arrange() const {
    arranged = true;
    // Finds the first pair that isn't strictly ascending, so a file already in order skips the
    // sort. The sort must be stable: unique() keeps the first of equal keys, which is then the
    // first in the file.
    if (std::ranges::adjacent_find(items, std::greater_equal(), &Item::key) != items.end()) {
        std::ranges::stable_sort(items, {}, &Item::key);
        const auto isRepeated = [](const Item& a, const Item& b) { return a.key == b.key; };
        items.erase(std::unique(items.begin(), items.end(), isRepeated), items.end());
    }
    fillBuckets();
}

void RecordSet::fillBuckets() const {
    last = 0;
    buckets.clear();
    if (items.empty())
        return;
    const u64 first = items.front().key, width = items.back().key - first;
    // Widens the buckets until their number is in proportion to the items. Keys 10, 12 and 500
    // have a width of 490, and the shift stops at 6, where 490 >> 6 = 7 is below 12.
    for (shift = 0; (width >> shift) >= 4 * items.size();)
        ++shift;
    // One more than the greatest key needs, so that find() can read the bucket after it; that last
    // one keeps the item count.
    buckets.assign((width >> shift) + 2, u32(items.size()));
    // Runs backwards so that the smallest place in a bucket is written last and stays.
    for (std::size_t i = items.size(); i-- > 0;)
        buckets[(items[i].key - first) >> shift] = u32(i);
    // Empty buckets take the place of the next filled one: with the keys above, buckets 1 to 6 get
    // place 2, that of key 500.
    for (std::size_t i = buckets.size() - 1; i-- > 0;)
        buckets[i] = std::min(buckets[i], buckets[i + 1]);
}

}
