/*
 * Makes randomised table files out of the ones the engine has, and returns them as pairs of path
 * and encoded content. It goes over the tables twice: the first pass gives the dice the texts and
 * some integer keys of all tables, and only then does the second pass change rows and add new
 * ones. Both passes send a visitor through each record with walk; Collector only reads, while
 * Inventor overwrites what it is shown.
 */
#include "dice.h"
#include "engine/files/files.h"
#include "framework/bytes/codec.h"
#include "tables/reading/readers.h"

#include <set>

namespace {

using Kelm::detail::IsArray;

// Walks down to the numbers and texts of a record, and tells the visitor of its lists and choices too.
template<class T> void walk(T& value, auto& visitor) {
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        visitor.number(value);
    } else if constexpr (requires { typename T::TagType; }) {
        // The visitor comes first because it may switch to another alternative; std::visit then
        // enters the fields that are open by now.
        visitor.choice(value);
        std::visit([&](auto& fields) { walk(fields, visitor); }, value.fields);
    } else if constexpr (requires { typename T::Value; }) {
        if constexpr (std::is_class_v<typename T::Value>)
            walk(static_cast<typename T::Value&>(value), visitor);
        else
            walk(value.value, visitor);
    } else if constexpr (requires { T::flagBits; }) {
        walk(value.get(), visitor);
    } else if constexpr (std::is_base_of_v<std::string, T>) {
        // Texts have begin() too, so this branch must stand before the one for lists.
        visitor.text(value);
    } else if constexpr (requires { value.begin(); }) {
        // Arrays cannot be resized, so the visitor sees only their items. A list is shown before
        // the loop, so that items the visitor has just added are walked as well.
        if constexpr (!IsArray<T>::value)
            visitor.list(value);
        for (auto& item : value)
            walk(item, visitor);
    } else if constexpr (std::is_same_v<T, Kelm::TinyBinary>) {
        visitor.blob(value);
    } else {
        Kelm::forEachField(value, [&](auto& field) { walk(field, visitor); });
    }
}

// The set keeps a text once, however many rows repeat it.
struct Collector {
    std::set<std::string> words;

    void text(const std::string& text) { words.insert(text); }
    void number(auto&) {}
    void choice(auto&) {}
    void list(auto&) {}
    void blob(auto&) {}
};

struct Inventor {
    Dice& dice;
    int chance;      // percent, for each field
    int items = 100; // that the lists of this record may still get

    template<class T> void number(T& value) {
        if (dice.percent(chance))
            value = T(dice.number());
    }
    template<class T> void text(T& text) {
        if (!dice.percent(chance))
            return;
        // A textSize of 32 allows 31 characters, a bytesSize of 32 all 32.
        std::size_t longest = 255;
        if constexpr (requires { T::textSize; })
            longest = T::textSize - 1;
        if constexpr (requires { T::bytesSize; })
            longest = T::bytesSize;
        text.assign(dice.text().substr(0, longest));
    }
    void blob(Kelm::TinyBinary& blob) {
        if (dice.percent(chance))
            blob.setData(Kelm::encode(i32(dice.number())));
    }
    template<class T> void list(T& list) {
        // Nested lists draw on the same budget. Once it is used up the size is 0, which stops
        // lists within lists from growing on.
        std::size_t size = items > 0 ? dice.below(4) : 0;
        if constexpr (requires { T::capacityLimit; })
            size = std::min(size, T::capacityLimit);
        if constexpr (requires { T::exactlyOne; })
            list.resize(1);
        else if (dice.percent(chance))
            list.resize(size);
        items -= int(size);
    }
    template<class T> void choice(T& choice) {
        if (!dice.percent(chance))
            return;
        std::vector<int> codes{int(dice.below(8))}; // may be one without fields
        // Tries each code on the object itself to learn which ones have fields. This overwrites
        // the tag, so one must be picked afterwards, and openFields must follow before walk visits
        // the fields.
        for (int code = 0; code < 128; ++code) {
            choice.tag = typename T::TagType(code);
            choice.withFieldType([&](auto) { codes.push_back(code); });
        }
        choice.tag = typename T::TagType(dice.oneOf(codes));
        choice.openFields();
    }
};

template<class Row> std::string fileOf() { return "config/" + std::string(Row::file); }

// Not from the readers: some keep only what they have made of their rows.
template<class Row> std::vector<Row> rowsOf() {
    // A table without a file counts as empty, but invent still gives it 16 rows.
    if (!engine::Files::get().exists(fileOf<Row>()))
        return {};
    const std::string bytes = engine::Files::get().read(fileOf<Row>());
    Kelm::BufferStream stream(bytes);
    u32 count = 0;
    read(stream, count);
    std::vector<Row> rows;
    while (rows.size() < count)
        rows.push_back(*std::static_pointer_cast<const Row>(Kelm::TableCodec<Row>::read(stream).record));
    return rows;
}

template<class Row> void collect(Collector& collector, Dice& dice) {
    std::vector<i64> keys;
    for (Row& row : rowsOf<Row>()) {
        walk(row, collector);
        Kelm::withFields(row, [&]<class Key>(const Key& key, const auto&...) {
            if constexpr (std::is_integral_v<Key>)
                keys.push_back(key);
        });
    }
    // The same key may be drawn again: a table with one integer key adds it eight times.
    for (int i = 0; i < 8 && !keys.empty(); ++i) // or the long tables would crowd out the others
        dice.ids.push_back(dice.oneOf(keys));
}

template<class Row> std::pair<std::string, std::string> invent(Dice& dice) {
    std::vector<Row> rows = rowsOf<Row>();
    dice.pickFavourites();
    for (Row& row : rows) {
        // A wildness of 70 gives each field a chance of 10 percent; below 7 the division yields 0.
        // A new Inventor for each row renews the list budget.
        Inventor inventor{dice, dice.wildness / 7};
        walk(row, inventor);
    }
    const bool inFront = dice.percent(dice.wildness / 2); // of equal keys the first stays
    for (int i = 0; i < 16; ++i) {
        Inventor inventor{dice, 100};
        // The new row is filled where it stands. In front, each goes before the previous one, so
        // the sixteenth ends up first.
        walk(*rows.emplace(inFront ? rows.begin() : rows.end()), inventor);
    }
    return {fileOf<Row>(), Kelm::writeTable(rows)};
}

template<class... Readers>
std::vector<std::pair<std::string, std::string>> inventAll(Dice& dice, ReaderList<Readers...>) {
    Collector collector;
    (collect<typename Readers::Item>(collector, dice), ...);
    dice.words.insert(dice.words.end(), collector.words.begin(), collector.words.end());
    // Calls in a braced list run from left to right, so the tables use the dice in the order of
    // the readers.
    return {invent<typename Readers::Item>(dice)...};
}

}

std::vector<std::pair<std::string, std::string>> inventTables(Dice& dice) { return inventAll(dice, AllReaders()); }
