// The parameters that tune a model come from the skill or status that runs it, or from their parents.
// One that is missing is empty, and a trace line names it.
#pragma once

#include "framework/bytes/stream.h"

struct CompetitionEvent;

// Of the event's skill, at its level and under the id that its implement gives them, or of its status.
bool getCompetitionModelIsHasParam(const CompetitionEvent& event, int paramId);
Kelm::TinyBinary getCompetitionModelParam(const CompetitionEvent& event, int paramId);

bool getStatusModelIsHasParam(int status, int paramId);
Kelm::TinyBinary getStatusModelParam(int status, int paramId);
Kelm::TinyBinary getCompetitionStatusModelParam(const CompetitionEvent& event, int paramId); // whatever its kind

// What the server computes a skill with.
Kelm::TinyBinary getCompetitionSkillServerParam(int skill, int paramId, int level);
