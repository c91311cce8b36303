// A node with text. Its size is right directly after each change. Its picture is made when the
// label is first drawn in sight, so one that was dropped comes back by itself. A label whose text
// has changed since then, like a countdown, is put together from shared letters where it can be.
// When their sheet goes, it has a picture again until its next change.
#pragma once

#include "engine/gpu/texture.h"
#include "engine/pictures/sprite.h"
#include "engine/text/fonts.h"

namespace engine {

class Label : public Sprite {
public:
    Label(std::string text, TextStyle style);

    const std::string& text() const { return string; }
    virtual void setText(std::string_view text);
    const TextStyle& style() const { return look; }
    void setStyle(TextStyle style);

    bool hasPicture() const { return bool(frame().texture); }
    void makePicture(); // now, instead of when it comes into sight
    void dropPicture(); // text and size stay

protected:
    void paint(Canvas& canvas) override;

    void setOutline(const Outline& outline, Color color); // of shared letters; a picture has none
    bool hasLettering();                                  // shared letters will show

private:
    void changed();
    void paintPieces(Canvas& canvas, const std::vector<Lettering::Piece>& pieces, Color color, Blend blend);

    std::string string;
    TextStyle look;
    bool isRestless = false;
    Lettering lettering; // of the present text, once it is restless
    Outline outline;
    Color outlineColor;
};

} // namespace engine
