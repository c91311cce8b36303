// Names of animations, expressions and bones for the character display.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {

struct charAction {
    static constexpr std::string_view file = "charAction.dat";
    u32 actionId{};
    std::string actionName; // an animation of an armature, or a motion group of a Live2D character
};

struct charExpression {
    static constexpr std::string_view file = "charExpression.dat";
    u32 expressionId{};
    std::string expressionName;
};

struct boneInfo {
    static constexpr std::string_view file = "boneInfo.dat";
    u32 boneSetId{};
    std::vector<std::string> boneNames; // the first one that an armature has counts
};

}

struct charActionReader : Kelm::DataReaderEx<Config::charAction, charActionReader> {};
struct charExpressionReader : Kelm::DataReaderEx<Config::charExpression, charExpressionReader> {};
struct boneInfoReader : Kelm::DataReaderEx<Config::boneInfo, boneInfoReader> {};
