// The data tables: files of static game data below "config/". A table is a record and a reader:
//
//   struct FundConvertInfo {                       // in namespace Config; the members are the file format
//       static constexpr std::string_view file = "FundConvertInfo.dat";
//       u32 convertRuleId{};                       // the first member is the key
//       u32 sourceFund{};
//   };
//   struct FundConvertInfoReader : Kelm::DataReaderEx<Config::FundConvertInfo, FundConvertInfoReader> {
//       int getFundConvertRuleId(int fund) const;  // what the game asks this table for
//   };
//
//   auto rule = FundConvertInfoReader::getInstance().getItem(7); // empty when there is none
//
// One .cpp file of the theme brings the codec in, with one line for each record:
//
//   #include "tables/reading/data_reader_codec.h"
//   template struct Kelm::TableCodec<Config::FundConvertInfo>;
//
// A new table also joins the list in readers.h. Tables load and answer on the frame thread.
#pragma once

#include "framework/bytes/record.h"
#include "tables/reading/record_set.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kelm {

// Whole numbers of any width are looked up as u32. A record whose key is a record itself names it:
// using Key = FilterId.
template<class T> struct KeyOf { using Type = u32; };
template<class T>
requires requires { typename T::Key; }
struct KeyOf<T> {
    using Type = typename T::Key;
};

// What a table needs to know of its record type. Instantiated in the .cpp file of the theme.
template<class T> struct TableCodec {
    using Key = typename KeyOf<T>::Type;
    static u64 keyNumber(const Key& key); // of a number only the bits that the record's own key has
    static RecordSet::Item read(BufferStream& stream);
    static std::string write(const std::vector<T>& records);
};

// The records of one table in ascending order of their keys (numbers compare unsigned). Of several
// records with one key, the first in the file stays. Who holds a record keeps it over a reload.
template<class T> class DataReader {
public:
    using Key = typename KeyOf<T>::Type;
    using Item = T;
    using Record = std::shared_ptr<const T>;

    // Empty when there is none. Of a number only the bits count that the record's own key has.
    Record getItem(const Key& key) const {
        return std::static_pointer_cast<const T>(records.find(TableCodec<T>::keyNumber(key)));
    }

    // The first that meets the condition, or empty.
    template<class Condition> Record findFirst(Condition condition) const {
        for (const RecordSet::Item& item : records.getItems())
            if (condition(*static_cast<const T*>(item.record.get())))
                return std::static_pointer_cast<const T>(item.record);
        return {};
    }

    class Iterator {
    public:
        using value_type = Record;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;
        explicit Iterator(const RecordSet::Item* item) : item(item) {}
        Record operator*() const { return std::static_pointer_cast<const T>(item->record); }
        Iterator& operator++() { return ++item, *this; }
        Iterator operator++(int) { return Iterator(item++); }
        bool operator==(const Iterator&) const = default;

    private:
        const RecordSet::Item* item = nullptr;
    };
    Iterator begin() const { return Iterator(records.getItems().data()); }
    Iterator end() const { return Iterator(records.getItems().data() + size()); }
    std::size_t size() const { return records.getItems().size(); }
    bool empty() const { return size() == 0; }

    // From "config/" on the search paths, with the application package as a second source if allowed.
    // False when the table is missing or broken: a log line says why, the records before the fault
    // stay, and the failure report tells the player.
    bool loadFromFile(bool allowPackage) { return records.loadFromFile(T::file, allowPackage, &TableCodec<T>::read); }
    // The same from memory, without the report.
    bool load(std::string_view bytes) { return records.load(bytes, T::file, &TableCodec<T>::read); }
    // For a load in steps (table_file.h). It adds to the records; a reader's index() is the caller's to run.
    ReadRecord getLoadTarget() { return records.getLoadTarget(&TableCodec<T>::read); }

    void clear() { records.clear(); }
    template<class Condition> void eraseIf(Condition condition) {
        records.eraseIf([&](const void* record) { return condition(*static_cast<const T*>(record)); });
    }

protected:
    DataReader() = default;
    ~DataReader() = default;
    DataReader(const DataReader&) = delete;
    DataReader& operator=(DataReader&&) = default;

    static inline const DataReader* living = nullptr;
    template<class U> friend const DataReader<U>& table();

private:
    RecordSet records;
};

// The records of a table when only the record type is known: table<Config::shopInfo>().getItem(3).
template<class T> const DataReader<T>& table() {
    struct Empty : DataReader<T> {};
    static const Empty empty;
    return DataReader<T>::living ? *DataReader<T>::living : empty;
}

// The base of the reader R of records T. What a reader derives from its records it builds in
// `void index()`, which runs after every load, whole or broken. Each load fills a fresh reader and
// moves it over the old one, so nothing derived outlives its records. A reader that must not index
// a broken load declares `void indexFailed(R& old)`, which runs instead and may keep parts of the old.
template<class T, class R> class DataReaderEx : public DataReader<T> {
public:
    static R& getInstance() {
        static R& reader = create();
        return reader;
    }

    int initial() { // answers 0: a broken table never stops the start
        extendedInitial(false);
        return 0;
    }
    bool extendedInitial(bool allowPackage) {
        R fresh;
        const bool loaded = fresh.loadFromFile(allowPackage);
        return replaceBy(fresh, loaded);
    }
    // The same from bytes in memory; for tests and tools.
    bool initialFrom(std::string_view bytes) {
        R fresh;
        const bool loaded = fresh.load(bytes);
        return replaceBy(fresh, loaded);
    }

    void index() {}

private:
    static R& create() {
        static R reader;
        DataReader<T>::living = &reader;
        return reader;
    }
    bool replaceBy(R& fresh, bool loaded) {
        R& old = static_cast<R&>(*this);
        if constexpr (requires { fresh.indexFailed(old); }) {
            if (loaded)
                fresh.index();
            else
                fresh.indexFailed(old);
        } else {
            fresh.index();
        }
        old = std::move(fresh);
        return loaded;
    }
};

// The base of a reader whose records are asked for by their `name`. Of equal names the record with
// the larger key counts.
template<class T, class R> class NamedDataReader : public DataReaderEx<T, R> {
public:
    using Record = typename DataReader<T>::Record;

    Record getItemFromName(std::string_view name) const { // empty when there is none
        const auto found = byName.find(name);
        return found == byName.end() ? Record() : std::static_pointer_cast<const T>(found->second);
    }

    void index() {
        for (const Record& record : *this)
            byName[record->name] = record;
    }

protected:
    std::map<std::string, RecordSet::AnyRecord, std::less<>> byName;
};

// The bytes of a table file: writeTable<Config::UIColor>({{.id = 1, .name = "white", .red = 255}}).
template<class T> std::string writeTable(const std::vector<T>& records) { return TableCodec<T>::write(records); }

// For indexes. Appends the value to the key's list, unless it is already the last one there.
template<class K, class V> void addOnce(std::map<K, std::vector<V>>& index, std::type_identity_t<K> key, V value) {
    std::vector<V>& list = index[key];
    if (list.empty() || list.back() != value)
        list.push_back(std::move(value));
}
// The key's list, empty when there is none. It lives until the next load of its table.
template<class K, class V, class C>
const std::vector<V>& listOf(const std::map<K, std::vector<V>, C>& index, const std::type_identity_t<K>& key) {
    static const std::vector<V> none;
    const auto found = index.find(key);
    return found == index.end() ? none : found->second;
}
// The key's value, or the fallback.
template<class Map>
typename Map::mapped_type valueOf(const Map& index, const auto& key, typename Map::mapped_type fallback = {}) {
    const auto found = index.find(key);
    return found == index.end() ? fallback : found->second;
}

}
