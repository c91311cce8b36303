// Fonts by name, and text as a picture.
//
// A name is tried as a file, then with ".ttf" and ".otf", each also below "font/". An unknown
// one gets the font that is compiled in. A character that the font lacks comes from the first
// fallback file that has it.
//
// Lines break at "\n" and, when the box has a width, at blanks and between ideographs, or
// between any two characters of a word that is longer than a line. What doesn't fit the
// box's height is cut.
#pragma once

#include "engine/base/current.h"
#include "engine/base/types.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Image;

enum class Align { start, middle, end }; // left or top, centre, right or bottom: 0, 1, 2

struct TextStyle {
    std::string font{};
    float size = 20; // height of the em square in points
    Vec2 box{0};     // points; an axis of 0 takes its natural length
    Align across = Align::middle, down = Align::start;

    bool operator==(const TextStyle&) const = default;
};

class Fonts : public Current<Fonts> {
public:
    explicit Fonts(std::vector<std::string> fallbackFiles = {});
    ~Fonts();

    Vec2 measure(std::string_view text, const TextStyle& style); // points, as large as draw() makes it
    Image draw(std::string_view text, const TextStyle& style);   // white; empty text: 0 x 0
    void clear();                                                // closes what it has opened

private:
    class File;
    class Face;

    std::shared_ptr<File> file(const std::string& name);
    Face& face(const TextStyle& style);

    std::vector<std::string> fallbackFiles;
    std::map<std::string, std::shared_ptr<File>, std::less<>> files;    // by the names asked for; null: no such font
    std::map<std::pair<std::string, int>, std::unique_ptr<Face>> faces; // by font name and pixels
};

} // namespace engine
