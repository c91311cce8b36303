// A node with one picture. Its size is that of the untrimmed picture, or of the part shown.
#pragma once

#include "engine/gpu/canvas.h"
#include "engine/pictures/frame.h"
#include "engine/pictures/tinted.h"

namespace engine {

class Sprite : public Tinted<Node> {
public:
    Sprite(); // shows nothing

    bool setFile(std::string_view name);  // false: no such picture, nothing changes
    bool setFrame(std::string_view name); // from the frame cache; likewise
    void setFrame(Frame frame);
    void setTexture(Ref<Texture> texture); // all of it; null: shows nothing, keeps its size
    void setPart(const Rect& picture);     // of what was set last, as Frame::part; may reach beyond the picture
    const Frame& frame() const { return shown; }
    std::array<Vertex, 4> corners() const; // as Canvas::quad takes them

    Blend blend;
    bool flipX = false, flipY = false;
    Ref<Program> program; // null: texture times colour
    Uniforms uniforms{};

protected:
    void paint(Canvas& canvas) override;

private:
    void show(Frame frame);

    Frame complete, shown;       // before and after setPart
    std::array<Vec2, 4> inSheet; // the corners of what is shown, as shares of the sheet
};

} // namespace engine
