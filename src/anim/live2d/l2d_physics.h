// All strands of hair of one character, from its physics file.
#pragma once

#include "character/physics_hair.h"

class L2DPhysics {
public:
    static L2DPhysics load(std::string_view bytes, const std::string& file = ""); // broken: no hair, and a log line

    void updateParam(character::Model& model, character::Milliseconds now);
    // An update that calms the hair: it loses its swing, and for this once has only so much of its mass.
    void clamParam(character::Model& model, character::Milliseconds now, float massFactor);

private:
    std::vector<character::PhysicsHair> hairs;
};
