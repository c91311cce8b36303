// The records of one table, whatever their type, in ascending order of their keys. DataReader wraps it
// for each record type, with as little code of its own as possible: there are more than a hundred.
#pragma once

#include "tables/reading/table_file.h"

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

namespace Kelm {

class RecordSet {
public:
    using AnyRecord = std::shared_ptr<const void>;
    struct Item {
        u64 key;
        AnyRecord record;
    };
    using ReadItem = Item (*)(BufferStream&);

    RecordSet();
    ~RecordSet();
    RecordSet(RecordSet&&) noexcept;
    RecordSet& operator=(RecordSet&&) noexcept;

    const AnyRecord& find(u64 key) const; // empty when there is none
    const std::vector<Item>& getItems() const {
        if (!arranged)
            arrange();
        return items;
    }

    // See table_file.h. Of several records with one key, the first stays.
    bool load(std::string_view bytes, std::string_view name, ReadItem readItem);
    bool loadFromFile(std::string_view name, bool allowPackage, ReadItem readItem);
    ReadRecord getLoadTarget(ReadItem readItem); // adds to this set, which must outlive it

    void clear();
    void eraseIf(const std::function<bool(const void*)>& condition);

private:
    void arrange() const;
    void fillBuckets() const;

    // Between the steps of a load, the new records are put in order only when somebody looks.
    mutable std::vector<Item> items;
    mutable bool arranged = true;
    mutable std::size_t last = 0; // the last one found, often asked for again
    // Up to four times as many buckets of equal width as there are keys, so a search begins among very few.
    mutable std::vector<u32> buckets; // where each begins
    mutable unsigned shift = 0;
};

}
