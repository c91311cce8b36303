// The markup of rich texts. Names are read without regard to case, values may stand in double quotes.
//
//     <font color=FF0000 size=24 face=BaseFont_1> ... </font>    what isn't given is inherited
//     <p align=center> ... </p>                                  left, center or right
//     <img src=TAG width=50% height=20>
//     </br>
//
// Whatever else stands in brackets is text, and so are tags between double quotes. A line feed is a blank.
// A face is a font style, or a font below the search paths; any other is the font that is compiled in.
#pragma once

#include "engine/text/fonts.h"

#include <string>
#include <variant>
#include <vector>

struct Markup {
    // What follows is not read. An open font tag counts as an element.
    static constexpr std::size_t mostBytes = 256 << 10, mostElements = 4096;

    struct Font {
        std::string color = "FFFFFF"; // the name of a colour, or RRGGBB
        int size = 20;
        std::string face = "BaseFont_1"; // a font style, or a font
        bool operator==(const Font&) const = default;
    };
    struct Text {
        std::string text;
        Font font;
        bool operator==(const Text&) const = default;
    };
    struct Image {
        std::string tag;
        int width = 0, height = 0;   // not above 0: it follows from the other one
        bool widthInPercent = false; // of the text's width
        bool operator==(const Image&) const = default;
    };
    struct NewLine {
        engine::Align align;
        bool operator==(const NewLine&) const = default;
    };
    using Element = std::variant<Text, Image, NewLine>;

    std::vector<Element> elements;
    engine::Align openAlign = engine::Align::start; // of the paragraph that is open at the end
};

Markup readMarkup(std::string_view markup);
std::string plainTextOf(std::string_view markup); // without its tags
