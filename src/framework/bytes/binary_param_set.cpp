#include "framework/bytes/binary_param_set.h"

#include "framework/bytes/blob.h"
#include "framework/log/log.h"

#include <algorithm>

using Kelm::TinyBinary;
using Proto::BinaryParam;

const BinaryParam* BinaryParamSet::findParam(u16 id) const {
    const auto place = std::ranges::lower_bound(params, id, {}, &BinaryParam::id);
    return place != params.end() && place->id == id ? &*place : nullptr;
}

void BinaryParamSet::replaceParam(const BinaryParam& param) {
    const auto place = std::ranges::lower_bound(params, param.id, {}, &BinaryParam::id);
    if (place != params.end() && place->id == param.id)
        place->values = param.values;
    else
        params.insert(place, param);
}

bool BinaryParamSet::eraseParam(u16 id) {
    return std::erase_if(params, [&](const BinaryParam& param) { return param.id == id; }) != 0;
}

namespace Kelm {

void read(BufferStream& stream, BinaryParamSet& set) {
    u32 count;
    read(stream, count);
    BinaryParamSet whole;
    for (u32 i = 0; i < count; ++i) {
        BinaryParam param;
        read(stream, param);
        if (whole.findParam(param.id))
            throwMessageOutOfBoundException("BinaryParamSet stream duplicate key %d !", param.id);
        whole.replaceParam(param);
    }
    set = std::move(whole);
}

void write(BufferStream& stream, const BinaryParamSet& set) {
    write(stream, static_cast<u32>(set.size()));
    for (const BinaryParam& param : set)
        write(stream, param);
}

void operator<<(TinyBinary& blob, const BinaryParamSet& set) { operator<< <BinaryParamSet>(blob, set); }
void operator>>(const TinyBinary& blob, BinaryParamSet& set) { operator>><BinaryParamSet>(blob, set); }
void operator<<(TinyBinary& blob, const int& value) { operator<< <int>(blob, value); }
void operator>>(const TinyBinary& blob, int& value) { operator>><int>(blob, value); }

}

namespace {

// Replaces each value that both lists have by combine(target, source), then appends the source's rest.
template<class T, class Combine> bool combineValues(const char* what, std::vector<TinyBinary>& target,
                                                    const std::vector<TinyBinary>& source, Combine combine) {
    const std::size_t both = std::min(target.size(), source.size());
    for (std::size_t i = 0; i < both; ++i) {
        const char* side = "Target";
        try {
            T sum{}, other{};
            target[i] >> sum;
            side = "Source";
            source[i] >> other;
            if (!combine(sum, other))
                return false;
            target[i] << sum;
        } catch (const Kelm::OutOfBoundException& error) {
            Kelm::Log::logerror_f("%s For index %lu, %s: %s", what, static_cast<unsigned long>(i), side, error.what());
            return false;
        }
    }
    target.insert(target.end(), source.begin() + both, source.end());
    return true;
}

}

bool Wrap::combineBinaryParams(BinaryParam& target, const BinaryParam& source, const CombineModeOf& modeOf) {
    if (target.id != source.id)
        return false;
    switch (modeOf(target.id, source)) {
    case COMBINE_KEEP:
        return true;
    case COMBINE_REPLACE:
        target.values = source.values;
        return true;
    case COMBINE_SETS:
        return combineValues<BinaryParamSet>("Combine BinaryParamSet", target.values, source.values,
                                             [&](BinaryParamSet& set, const BinaryParamSet& more) {
                                                 for (const BinaryParam& param : more) {
                                                     const BinaryParam* found = set.findParam(param.id);
                                                     BinaryParam combined = found ? *found : param;
                                                     if (found && !combineBinaryParams(combined, param, modeOf))
                                                         return false;
                                                     set.replaceParam(combined);
                                                 }
                                                 return true;
                                             });
    case COMBINE_APPEND: {
        const std::vector<TinyBinary> more = source.values; // source may be the target itself
        target.values.insert(target.values.end(), more.begin(), more.end());
        return true;
    }
    case COMBINE_SUM:
        return combineValues<int>("Sum Integer", target.values, source.values, [](int& sum, int more) {
            sum = static_cast<int>(static_cast<u32>(sum) + static_cast<u32>(more));
            return true;
        });
    default:
        return false;
    }
}
