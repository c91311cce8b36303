// Files of a character whose pixels tell its parameters. On a canvas of 200 x 200 each parameter has a row
// with a square of 10 x 10, which stands at x = 100 when the parameter is 0 and moves to the right with it.
#pragma once

#include <string>

namespace puppet {

inline constexpr struct Row {
    const char* id;
    int pointsPerUnit, start;
} rows[] = {{"A", 1, 0},
            {"B", 1, 0},
            {"HAIR", 1, 0},
            {"PARAM_EYE_L_OPEN", 50, 1},
            {"PARAM_EYE_R_OPEN", 50, 1},
            {"PARAM_BREATH", 50, 0},
            {"PARAM_ANGLE_X", 1, 0},
            {"PARAM_ANGLE_Y", 1, 0},
            {"PARAM_BODY_ANGLE_X", 1, 0},
            {"PARAM_EYE_BALL_X", 50, 0},
            {"PARAM_EYE_BALL_Y", 50, 0},
            {"PARAM_PHYSICAL_CONTROLLER_X", 10, 0},
            {"PARAM_PHYSICAL_CONTROLLER_Y", 10, 0}};

inline std::string model() {
    using std::to_string;
    std::string parameters, parts;
    for (const Row& row : rows) {
        const std::string comma = parts.empty() ? "" : ",", id = '"' + std::string(row.id) + '"';
        parameters += comma + id + R"(: {"min": -90, "max": 90, "default": )" + to_string(row.start) + "}";
        parts += comma + R"({"picture": {"texture": 0, "from": [0, 0, 10, 10], "to": [100, )" +
                 to_string((&row - rows) * 10) + R"(]}, "keys": {)" + id + R"(: [{"at": -90, "move": [)" +
                 to_string(-90 * row.pointsPerUnit) + R"(, 0]}, {"at": 90, "move": [)" +
                 to_string(90 * row.pointsPerUnit) + ", 0]}]}}";
    }
    return R"({"format": "model 1", "canvas": [200, 200], "textures": [[10, 10]], "parameters": {)" + parameters +
           R"(}, "parts": [)" + parts + "]}";
}

// motion(1000, "A", "[0, 0], [1000, 50]")
inline std::string motion(int length, const std::string& id, const std::string& keys) {
    return R"({"format": "motion 1", "length": )" + std::to_string(length) + R"(, "curves": {")" + id + R"(": [)" +
           keys + "]}}";
}

// The wind leans it by ten degrees for each unit, and a turn of the head moves its root.
inline const std::string physics = R"({"physics_hair": [{
    "setup": {"length": 0.2, "regist": 0.5, "mass": 0.14},
    "src": [{"id": "PARAM_ANGLE_X", "ptype": "x", "scale": 0.005, "weight": 1},
            {"id": "PARAM_PHYSICAL_CONTROLLER_X", "ptype": "angle", "scale": 10, "weight": 1}],
    "targets": [{"id": "HAIR", "ptype": "angle", "scale": 1, "weight": 1}]}]})";

}
