// The parameters and results of script modules: each has a number and a list of blobs, and a set
// has each number at most once.
#pragma once

#include "framework/bytes/stream.h"
#include "framework/types.h"

#include <functional>
#include <vector>

namespace Proto {

struct BinaryParam {
    u16 id{};
    std::vector<Kelm::TinyBinary> values;
    bool operator==(const BinaryParam&) const = default;
};

}

class BinaryParamSet {
public:
    const Proto::BinaryParam* findParam(u16 id) const; // nullptr when there is none
    void replaceParam(const Proto::BinaryParam& param);
    bool eraseParam(u16 id); // whether there was one

    auto begin() const { return params.begin(); } // by ascending number
    auto end() const { return params.end(); }
    std::size_t size() const { return params.size(); }
    bool empty() const { return params.empty(); }
    void clear() { params.clear(); }
    bool operator==(const BinaryParamSet&) const = default;

private:
    std::vector<Proto::BinaryParam> params;
};

namespace Kelm {

// The codec finds these two, so a set may be a member of a record. A failed read changes nothing.
void read(BufferStream& stream, BinaryParamSet& set);
void write(BufferStream& stream, const BinaryParamSet& set);

void operator<<(TinyBinary& blob, const BinaryParamSet& set);
void operator>>(const TinyBinary& blob, BinaryParamSet& set);
void operator<<(TinyBinary& blob, const int& value);
void operator>>(const TinyBinary& blob, int& value); // from exactly 4 bytes

}

namespace Wrap {

enum CombineMode : u8 {
    COMBINE_KEEP,    // the target stays as it is
    COMBINE_REPLACE, // the source's values instead
    COMBINE_SETS,    // values are sets: their parameters are combined one by one
    COMBINE_APPEND,  // the source's values behind the target's
    COMBINE_SUM,     // values are ints: added up
};
using CombineModeOf = std::function<u8(u16 id, const Proto::BinaryParam& source)>;

// False for different numbers, unknown modes and values that don't unpack; what was changed before
// that stays changed.
bool combineBinaryParams(Proto::BinaryParam& target, const Proto::BinaryParam& source, const CombineModeOf& modeOf);

}
