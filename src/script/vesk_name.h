// How script spaces, and what lives in them, are named and typed.
#pragma once

#include "framework/types.h"

#include <array>
#include <compare>
#include <concepts>
#include <string_view>

// Decides which functions the scripts of a space have and which events reach them.
enum class VESK_SPACETYPE : u8 {
    ui = 0,
    login = 1,
    competition = 2, // battle playback
    effects = 3,     // of the competition
    hints = 4,       // and the system
    cards = 5,       // and formations
    city = 6,        // and economy
    formulas = 7,
    scramble = 8, // and rankings
    social = 9,
    invoke = 10,
};

// Of spaces, triggers, events and timers. What goes beyond 56 characters is cut.
class _VeskName {
public:
    static constexpr std::size_t maximum = 56;

    _VeskName() = default;
    template<class T>
    requires std::convertible_to<const T&, std::string_view> _VeskName(const T& text) { assign(text); }
    const char* c_str() const { return text.data(); }
    bool empty() const { return !text[0]; }

    bool operator==(const _VeskName&) const = default;
    // By little-endian words of four bytes, the order in which the console lists spaces.
    std::strong_ordering operator<=>(const _VeskName& other) const;

private:
    void assign(std::string_view name);

    std::array<char, maximum + 1> text{};
};

// Names one life of a space: the place in the bank, and a serial that changes with each creation.
struct VeskSpaceHandle {
    u16 index = 0xFFFF;
    u32 serial = 0;
    bool operator==(const VeskSpaceHandle&) const = default;
};
