#include "character/model.h"

#include "character/json.h"
#include "character/keys.h"

#include <glm/common.hpp>
#include <glm/mat3x3.hpp>
#include <glm/trigonometric.hpp>
#include <optional>

using engine::Vec2;

namespace character {

namespace {

// What one value of a parameter does to a part.
struct Key {
    float at = 0;
    Vec2 move{0}, scale{1};
    float turn = 0, opacity = 1;
    std::vector<Vec2> bend; // one for each point, or none

    Vec2 bendOf(std::size_t point) const { return bend.empty() ? Vec2(0) : bend[point]; }
};

struct Track {
    std::size_t parameter;
    std::vector<Key> keys;
};

Vec2 readPair(const Json& json, const char* what, std::size_t first = 0) {
    return {readNumber(json[first], what), readNumber(json[first + 1], what)};
}

Vec2 readSize(const Json& json, const char* what) {
    const Vec2 size = readPair(json, what);
    require(size.x >= 1 && size.y >= 1, "a size is less than 1");
    return size;
}

Key readKey(const Json& json, std::size_t points) {
    Key key{.at = readNumber(json["at"], "at")};
    if (!json["move"].isNull())
        key.move = readPair(json["move"], "move");
    if (!json["scale"].isNull())
        key.scale = readPair(json["scale"], "scale");
    if (!json["turn"].isNull())
        key.turn = readNumber(json["turn"], "turn");
    if (!json["opacity"].isNull())
        key.opacity = std::clamp(readNumber(json["opacity"], "opacity"), 0.0f, 1.0f);
    for (const Json& way : readList(json["bend"], "bend"))
        key.bend.push_back(readPair(way, "bend"));
    require(key.bend.empty() || key.bend.size() == points, "\"bend\" needs one pair for each point of the mesh");
    return key;
}

}

struct Model::Part {
    std::optional<std::size_t> parent;
    Vec2 pivot{0};
    float order = 0;
    std::vector<Track> tracks;
    std::size_t texture = 0;
    std::vector<Vec2> points; // at rest
    std::vector<std::uint16_t> triangles;

    // What the parameters make of it.
    glm::mat3 place{1};
    float opacity = 1;
    std::vector<engine::Vertex> vertices;
};

class Model::Reader {
public:
    explicit Reader(Model& model) : model(model) {}

    void read(const Json& json) {
        require(json["format"].toString() == "model 1", "its \"format\" isn't \"model 1\"");
        model.canvas = readSize(json["canvas"], "canvas");
        for (const Json& size : readList(json["textures"], "textures"))
            textureSizes.push_back(readSize(size, "textures"));
        model.paints.resize(textureSizes.size());
        for (const Json& parameter : readMembers(json["parameters"], "parameters"))
            readParameter(parameter);
        for (const Json& part : readList(json["parts"], "parts"))
            readPart(part, {});
        std::ranges::stable_sort(model.drawingOrder, {}, [&](std::size_t part) { return model.parts[part].order; });
    }

private:
    static constexpr std::size_t mostPoints = 65536; // of a whole model

    void readParameter(const Json& json) {
        const float min = readNumber(json["min"], "min"), max = readNumber(json["max"], "max");
        const float value = readNumber(json["default"], "default");
        require(min <= value && value <= max, "a \"default\" lies outside its range");
        require(model.indexOfId.emplace(json.key(), model.parameters.size()).second, "a parameter stands twice");
        model.parameters.push_back({min, max, value, value});
    }

    void readPart(const Json& json, std::optional<std::size_t> parent) {
        require(json.isObject(), "\"parts\" needs objects");
        Part part{.parent = parent};
        if (parent) {
            part.pivot = model.parts[*parent].pivot;
            part.order = model.parts[*parent].order;
        }
        if (!json["pivot"].isNull())
            part.pivot = readPair(json["pivot"], "pivot");
        if (!json["order"].isNull())
            part.order = readNumber(json["order"], "order");
        if (!json["picture"].isNull())
            readPicture(json["picture"], part);
        else if (!json["mesh"].isNull())
            readMesh(json["mesh"], part);
        for (const Json& keys : readMembers(json["keys"], "keys"))
            part.tracks.push_back(readTrack(keys, part.points.size()));

        const std::size_t index = model.parts.size();
        if (!part.triangles.empty())
            model.drawingOrder.push_back(index);
        model.parts.push_back(std::move(part));
        for (const Json& child : readList(json["parts"], "parts"))
            readPart(child, index);
    }

    void readTexture(const Json& json, Part& part) {
        part.texture = readIndex(json["texture"], textureSizes.size(), "texture");
    }

    void addPoint(Part& part, Vec2 onCanvas, Vec2 inTexture) {
        require(++points <= mostPoints, "it has more than 65536 points");
        part.points.push_back(onCanvas);
        part.vertices.push_back({onCanvas, inTexture / textureSizes[part.texture]});
    }

    void readPicture(const Json& json, Part& part) {
        readTexture(json, part);
        const Vec2 corner = readPair(json["from"], "from"), size = readPair(json["from"], "from", 2);
        const Vec2 place = readPair(json["to"], "to");
        const Json& grid = json["grid"];
        const std::size_t columns = grid.isNull() ? 1 : readIndex(grid[0], 65, "grid");
        const std::size_t rows = grid.isNull() ? 1 : readIndex(grid[1], 65, "grid");
        require(columns > 0 && rows > 0, "\"grid\" has no cells");

        for (std::size_t row = 0; row <= rows; ++row)
            for (std::size_t column = 0; column <= columns; ++column) {
                const Vec2 inside = size * Vec2(column, row) / Vec2(columns, rows);
                addPoint(part, place + inside, corner + inside);
                if (row == 0 || column == 0)
                    continue;
                const std::size_t here = part.points.size() - 1, above = here - columns - 1;
                for (const std::size_t point : {above - 1, above, here - 1, above, here, here - 1})
                    part.triangles.push_back(std::uint16_t(point));
            }
    }

    void readMesh(const Json& json, Part& part) {
        readTexture(json, part);
        for (const Json& point : readList(json["points"], "points"))
            addPoint(part, readPair(point, "points"), readPair(point, "points", 2));
        for (const Json& triangle : readList(json["triangles"], "triangles"))
            for (std::size_t corner = 0; corner < 3; ++corner)
                part.triangles.push_back(std::uint16_t(readIndex(triangle[corner], part.points.size(), "triangles")));
    }

    Track readTrack(const Json& json, std::size_t pointsOfPart) {
        const auto parameter = model.indexOfId.find(json.key());
        if (parameter == model.indexOfId.end())
            throw FormatError("\"keys\" names the unknown parameter \"" + json.key() + '"');
        Track track{parameter->second, {}};
        for (const Json& item : readList(json, "keys")) {
            Key key = readKey(item, pointsOfPart);
            require(track.keys.empty() || track.keys.back().at < key.at, "keys don't ascend");
            track.keys.push_back(std::move(key));
        }
        require(!track.keys.empty(), "a list of keys is empty");
        return track;
    }

    Model& model;
    std::vector<Vec2> textureSizes;
    std::size_t points = 0;
};

Model::Model() = default;
Model::~Model() = default;

std::unique_ptr<Model> Model::load(std::string_view bytes, const std::string& file) {
    auto model = std::make_unique<Model>();
    if (!readDocument(bytes, file, "model", [&](const Json& json) { Reader(*model).read(json); }))
        return nullptr;
    return model;
}

void Model::setTexture(std::size_t slot, engine::Ref<engine::Texture> texture) {
    if (slot < paints.size())
        paints[slot].texture = std::move(texture);
}

// Parameters

float Model::getParamFloat(std::string_view id) const {
    const auto found = indexOfId.find(id);
    return found == indexOfId.end() ? 0 : parameters[found->second].value;
}

template<class Change> void Model::change(std::string_view id, Change newValue) {
    const auto found = indexOfId.find(id);
    if (found == indexOfId.end())
        return;
    Parameter& parameter = parameters[found->second];
    if (const float value = newValue(parameter.value); std::isfinite(value))
        parameter.value = std::clamp(value, parameter.min, parameter.max);
}

void Model::setParamFloat(std::string_view id, float value, float weight) {
    change(id, [=](float old) { return old * (1 - weight) + value * weight; });
}

void Model::addToParamFloat(std::string_view id, float value, float weight) {
    change(id, [=](float old) { return old + value * weight; });
}

void Model::multParamFloat(std::string_view id, float value, float weight) {
    change(id, [=](float old) { return old * (1 + (value - 1) * weight); });
}

void Model::saveParam() {
    for (Parameter& parameter : parameters)
        parameter.saved = parameter.value;
}

void Model::loadParam() {
    for (Parameter& parameter : parameters)
        parameter.value = parameter.saved;
}

// Meshes

void Model::update() {
    for (Part& part : parts)
        shape(part);
}

void Model::shape(Part& part) {
    for (std::size_t i = 0; i < part.points.size(); ++i)
        part.vertices[i].position = part.points[i];
    Key pose;
    for (const Track& track : part.tracks) {
        const auto [from, to, share] = between(track.keys, parameters[track.parameter].value);
        pose.move += glm::mix(from.move, to.move, share);
        pose.turn += glm::mix(from.turn, to.turn, share);
        pose.scale *= glm::mix(from.scale, to.scale, share);
        pose.opacity *= glm::mix(from.opacity, to.opacity, share);
        for (std::size_t i = 0; i < std::max(from.bend.size(), to.bend.size()); ++i)
            part.vertices[i].position += glm::mix(from.bendOf(i), to.bendOf(i), share);
    }

    const float cos = std::cos(glm::radians(pose.turn)), sin = std::sin(glm::radians(pose.turn));
    const Vec2 x = Vec2(cos, sin) * pose.scale.x, y = Vec2(-sin, cos) * pose.scale.y;
    const Vec2 origin = part.pivot + pose.move - x * part.pivot.x - y * part.pivot.y;
    part.place = {glm::vec3(x, 0), glm::vec3(y, 0), glm::vec3(origin, 1)};
    part.opacity = pose.opacity;
    if (part.parent) {
        part.place = parts[*part.parent].place * part.place;
        part.opacity *= parts[*part.parent].opacity;
    }

    const auto alpha = std::uint8_t(part.opacity * 255 + 0.5f);
    for (engine::Vertex& vertex : part.vertices) {
        vertex.position = part.place * glm::vec3(vertex.position, 1);
        vertex.color.a = alpha;
    }
}

void Model::draw(engine::Canvas& target, const glm::mat4& toClip) const {
    const engine::Matrices own(target, toClip, glm::mat4(1));
    for (const std::size_t index : drawingOrder)
        if (const Part& part = parts[index]; part.opacity > 0 && paints[part.texture].texture)
            target.mesh(part.vertices, part.triangles, paints[part.texture]);
}

}
