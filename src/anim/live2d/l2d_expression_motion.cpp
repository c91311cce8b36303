#include "anim/live2d/l2d_expression_motion.h"

#include "character/json.h"
#include "character/model.h"

using character::Json;
using Type = L2DExpressionParam::Type;

void QorMotion::setFadeIn(int ms) {
    playback.fadeIn = ms;
    defaultFadeIn = defaultFadeIn.value_or(ms);
}

void QorMotion::setFadeOut(int ms) {
    playback.fadeOut = ms;
    defaultFadeOut = defaultFadeOut.value_or(ms);
}

void QorMotion::useDefaultFadeInOut() {
    playback.fadeIn = defaultFadeIn.value_or(0);
    playback.fadeOut = defaultFadeOut.value_or(0);
}

namespace {

// The file has the value that is meant and the neutral one; the motion keeps what leads from one to the other.
L2DExpressionParam readParam(const Json& json) {
    const std::string id = json["id"].toString(), calc = json["calc"].toString();
    const float value = json["val"].toFloat(), neutral = json["def"].toFloat();
    if (calc == "set")
        return {id, Type::set, value};
    if (calc == "mult")
        return {id, Type::multiply, neutral == 0 ? value : value / neutral};
    return {id, Type::add, value - neutral};
}

}

std::shared_ptr<L2DExpressionMotion> L2DExpressionMotion::loadJson(std::string_view bytes, const std::string& file) {
    auto motion = std::make_shared<L2DExpressionMotion>();
    character::readDocument(bytes, file, "expression", [&](const Json& json) {
        motion->setFadeIn(json["fade_in"].toInt(1000));
        motion->setFadeOut(json["fade_out"].toInt(1000));
        for (const Json& param : json["params"].items())
            motion->params.push_back(readParam(param));
    });
    return motion;
}

void L2DExpressionMotion::updateParamExe(character::Model& model, character::Milliseconds, float weight) const {
    for (const auto& [id, type, value] : params)
        switch (type) {
        case Type::set:
            model.setParamFloat(id, value, weight);
            break;
        case Type::add:
            model.addToParamFloat(id, value, weight);
            break;
        case Type::multiply:
            model.multParamFloat(id, value, weight);
            break;
        }
}
