// Fonts by name, and text as a picture.
//
// A name is tried as a file, then with ".ttf" and ".otf", each also below "font/". An unknown
// one gets the font that is compiled in. A character that the font lacks comes from the first
// fallback file that has it.
//
// Lines break at "\n" and, when the box has a width, at blanks and between ideographs, or
// between any two characters of a word that is longer than a line. What doesn't fit the
// box's height is cut. Empty text is one line high and has no width, except that of its box.
//
// A picture has at most 8192 pixels on a side and 6 million in all; beyond that it loses height. Letters
// that are heaped on each other end when they would have covered it four times.
#pragma once

#include "engine/base/current.h"
#include "engine/base/object.h"
#include "engine/base/types.h"
#include "engine/text/letter_sheet.h"
#include "engine/text/outline.h"

#include <SDL_ttf.h>
#include <list>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class Align { start, middle, end }; // left or top, centre, right or bottom: 0, 1, 2

struct TextStyle {
    std::string font{};
    float size = 20; // height of the em square in points
    Vec2 box{0};     // points; an axis of 0 takes its natural length
    Align across = Align::middle, down = Align::start;
    bool hidesLast = false; // the last character isn't drawn, but keeps its room

    bool operator==(const TextStyle&) const = default;
};

// A text as pieces of the sheet that all texts share. The outlines lie below all letters.
struct Lettering {
    struct Piece {
        Rect place;   // points, from the lower left of the text's picture
        Rect inSheet; // shares of the sheet, from its upper left
    };
    Weak<LetterSheet> sheet; // null: the text can't be put together from it, or no longer
    std::vector<Piece> outline, letters;
};

class Fonts : public Current<Fonts> {
public:
    explicit Fonts(std::vector<std::string> fallbackFiles = {});
    ~Fonts();

    Vec2 measure(std::string_view text, const TextStyle& style); // points; the size of what draw() gives
    Image draw(std::string_view text, const TextStyle& style);   // white, alpha is the coverage; "": 0 x 0
    // What draw() gives, without a picture of its own. Only for small text that its box doesn't cut, with an
    // outline thinner than half a letter. Answers what measure() does.
    Vec2 compose(std::string_view text, const TextStyle& style, const Outline& outline, Lettering& lettering);
    void clear(); // closes what it has opened

    // The first file of a font's name that is there and ends like a font's; "": none. Nothing is read.
    static std::string findFile(const std::string& name);

private:
    class Face; // one font in one size, with all that it falls back on
    struct Layout;
    using Font = std::shared_ptr<TTF_Font>;

    Face& face(const TextStyle& style);
    Font open(const std::string& name, int pixels); // null: no such file, or no font
    Layout layOut(std::string_view text, const TextStyle& style);

    std::vector<std::string> fallbackFiles;
    std::map<std::string, std::weak_ptr<const std::string>> sources; // by file: the bytes that its open fonts share
    Ref<LetterSheet> sheet;                                          // null until it is needed
    std::size_t kept = 0;                                            // bytes that the faces remember
    std::list<Face> faces;                                           // the one that was used last comes first
};

} // namespace engine
