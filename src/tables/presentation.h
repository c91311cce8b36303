// Look and sound of the interface. Widgets and scripts ask for these records by name.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {

// The key of tables that hold one row for each language.
struct FilterId {
    u32 id{};
    u8 language{};
    auto operator<=>(const FilterId&) const = default;
};

struct UIStyle {
    static constexpr std::string_view file = "UIStyle.dat";
    using Key = FilterId;
    FilterId id;
    std::string name;
    std::string picture; // a frame of the sheet, or without a sheet a file below "ui/"
    std::string sheet;   // "ui/" + sheet + ".plist"
    u32 scale{};         // in millionths
    u8 additive{};       // not 0: both blend factors are one
};

struct UIColor {
    static constexpr std::string_view file = "UIColor.dat";
    u32 id{};
    std::string name;
    u16 red{}; // 0 to 255, like the others
    u16 green{};
    u16 blue{};
    u16 alpha{};
};

struct UIFont {
    static constexpr std::string_view file = "UIFont.dat";
    using Key = FilterId;
    FilterId id;
    std::string name;
    std::string fontName;
};

struct UIListFrame {
    static constexpr std::string_view file = "UIListFrame.dat";
    using Key = FilterId;
    FilterId id;
    std::string name;
    std::string sheet; // "ui/" + sheet + ".plist"
    u32 scale{};       // in millionths
    u8 additive{};
    std::vector<std::string> frames; // in the order of play
};

struct ParticlesInfo {
    static constexpr std::string_view file = "ParticlesInfo.dat";
    u32 id{};
    std::string name;
    std::string effect; // "Particles/" + effect + ".plist"
};

struct PictureFontInfo {
    static constexpr std::string_view file = "PictureFontInfo.dat";
    u32 id{};
    std::string name;
    std::string font; // "font/" + font
    u8 carried1{};
};

struct MaskProgressBarInfo {
    static constexpr std::string_view file = "MaskProgressBarInfo.dat";
    u32 id{};
    std::string name;
    std::string firstStyle; // UI styles of the three sprites, in the order of the widget
    std::string secondStyle;
    std::string thirdStyle;
    std::string configuration; // "ui/" + configuration + ".bconf"
};

struct MusicInfo {
    static constexpr std::string_view file = "MusicInfo.dat";
    u32 id{};
    std::string name;
    std::string sound; // "music/" + sound, played when it exists
};

struct SoundEffectInfo {
    static constexpr std::string_view file = "SoundEffectInfo.dat";
    u32 id{};
    std::string name;
    std::string sound; // "music/" + sound, played when it exists
};

// The layers below the root of the game.
struct defaultLayer {
    static constexpr std::string_view file = "defaultLayer.dat";
    u32 order{}; // also the z order
    std::string name;
    u32 kind{}; // 1: the picture on it follows the finger, else a plain layer
};

struct loadingInfo {
    static constexpr std::string_view file = "loadingInfo.dat";
    u32 loadingId{};
    std::string style; // the UI style of the picture
};

}

// Knows the rows of the player's and of the default language, by name only. Of two rows with one
// name the one with the larger language id counts, whichever language that is.
struct UIStyleInfoReader : Kelm::NamedDataReader<Config::UIStyle, UIStyleInfoReader> {
    void index();
    void indexFailed(UIStyleInfoReader& old);
};

// Keeps the rows of the player's language.
struct UIFontInfoReader : Kelm::NamedDataReader<Config::UIFont, UIFontInfoReader> {
    void index();
    void indexFailed(UIFontInfoReader& old);
};

// Keeps the rows of the player's language, and rows of language 0 where an id has no other.
struct UIListFrameInfoReader : Kelm::NamedDataReader<Config::UIListFrame, UIListFrameInfoReader> {
    void index();
};

struct UIColorInfoReader : Kelm::NamedDataReader<Config::UIColor, UIColorInfoReader> {};
struct ParticlesInfoReader : Kelm::NamedDataReader<Config::ParticlesInfo, ParticlesInfoReader> {};
struct PictureFontInfoReader : Kelm::NamedDataReader<Config::PictureFontInfo, PictureFontInfoReader> {};
struct MaskProgressBarInfoReader : Kelm::NamedDataReader<Config::MaskProgressBarInfo, MaskProgressBarInfoReader> {};
struct MusicInfoReader : Kelm::NamedDataReader<Config::MusicInfo, MusicInfoReader> {};
struct SoundEffectInfoReader : Kelm::NamedDataReader<Config::SoundEffectInfo, SoundEffectInfoReader> {};
struct DefaultLayerInfoReader : Kelm::NamedDataReader<Config::defaultLayer, DefaultLayerInfoReader> {};
struct LoadingInfoReader : Kelm::DataReaderEx<Config::loadingInfo, LoadingInfoReader> {};
