// An expression of the face: a motion that holds some parameters until the next one replaces it.
#pragma once

#include "character/motion.h"

// A motion that remembers the first fade times that it was given.
class QorMotion : public character::AMotion {
public:
    void setFadeIn(int ms);
    void setFadeOut(int ms);
    void useDefaultFadeInOut();

private:
    std::optional<int> defaultFadeIn, defaultFadeOut;
};

struct L2DExpressionParam {
    enum class Type { set, add, multiply };

    std::string id;
    Type type;
    float value;
};

class L2DExpressionMotion : public QorMotion {
public:
    // Broken: it changes nothing, and a log line names the file.
    static std::shared_ptr<L2DExpressionMotion> loadJson(std::string_view bytes, const std::string& file = "");

    void updateParamExe(character::Model& model, character::Milliseconds, float weight) const override;

private:
    std::vector<L2DExpressionParam> params;
};
