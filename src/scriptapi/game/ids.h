// Scripts know every id as an int, alone or in lists, where the game has unsigned numbers of several widths:
//
//     script<"RejectRelationship", withIds<&Relationship_Set::RejectRelationShip_Req>>(), // takes (u8, u32)
//
// A narrow id is the low bits of the int.
#pragma once

#include "scriptapi/commands.h"

namespace scriptapi {

template<class T> struct AsId {
    using Script = std::conditional_t<std::is_unsigned_v<T> && !std::is_same_v<T, bool>, int, T>;
};
template<> struct AsId<std::vector<u32>> { using Script = std::vector<int>; };
template<class T> using ScriptId = typename AsId<std::decay_t<T>>::Script;

template<class To, class From> To convertIds(const From& from) {
    if constexpr (Kelm::IsVector<To>::value)
        return To(from.begin(), from.end());
    else
        return To(from);
}

template<auto operation> struct WithIds;
template<class R, class... A, R (*operation)(A...)> struct WithIds<operation> {
    static ScriptId<R> call(ScriptId<A>... arguments) {
        if constexpr (std::is_void_v<R>)
            operation(convertIds<std::decay_t<A>>(arguments)...);
        else
            return convertIds<ScriptId<R>>(operation(convertIds<std::decay_t<A>>(arguments)...));
    }
};

}

template<auto operation> constexpr auto withIds = +scriptapi::WithIds<on<operation>>::call;
