// A character: a tree of textured meshes that named parameters move, turn, bend and fade.
// docs/characters.md describes its file.
//
// Its canvas counts from the top left, y goes down. It draws through engine::Canvas and keeps no state
// of GL, so there is nothing to start at the launch or after a lost context. No frame allocates.
#pragma once

#include "engine/gpu/canvas.h"

#include <map>
#include <string>
#include <string_view>

namespace character {

class Model {
public:
    // Null, and a log line with the name of the file: no model.
    static std::unique_ptr<Model> load(std::string_view bytes, const std::string& file = "");
    Model(); // an empty one
    ~Model();

    engine::Vec2 canvasSize() const { return canvas; }
    void setTexture(std::size_t slot, engine::Ref<engine::Texture> texture); // meshes without one don't show

    // Values stay within their parameter's range. Unknown ids and results that aren't finite are ignored.
    // A weight of 0 changes nothing, 1 has the whole effect.
    float getParamFloat(std::string_view id) const; // unknown: 0
    void setParamFloat(std::string_view id, float value, float weight = 1);
    void addToParamFloat(std::string_view id, float value, float weight = 1);
    void multParamFloat(std::string_view id, float value, float weight = 1);
    void saveParam(); // all of them
    void loadParam();

    void update();                                                    // shapes the meshes by the parameters
    void draw(engine::Canvas& target, const glm::mat4& toClip) const; // as the last update left them

private:
    struct Parameter {
        float min, max, value, saved;
    };
    struct Part;
    class Reader;

    template<class Change> void change(std::string_view id, Change newValue);
    void shape(Part& part);

    engine::Vec2 canvas{0};
    std::vector<Parameter> parameters;
    std::map<std::string, std::size_t, std::less<>> indexOfId;
    std::vector<engine::Paint> paints; // by texture slot
    std::vector<Part> parts;           // each after the one that it sits on
    std::vector<std::size_t> drawingOrder;
};

}
