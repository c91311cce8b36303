#include "model/battle/parameters.h"

#include "model/battle/playback.h"
#include "model/trace_log.h"
#include "tables/skills.h"

namespace {

using Kind = CompetitionEvent::Kind;
using std::to_string;

Kelm::TinyBinary missing(const std::string& line, int paramId) {
    doTraceLog(line + to_string(paramId));
    return {};
}

u32 skillParamIdOf(const CompetitionEvent& event, int paramId) {
    u32 mapped = u32(paramId);
    const auto implement = CompetitionModelImplementInfoReader::getInstance().getItem(u32(event.context.implement));
    if (implement && int(implement->templateModelId) == event.context.model)
        for (const Config::CompetitionParamRemap& pair : implement->paramRemaps)
            if (pair.fromParamId == u32(paramId))
                mapped = pair.toParamId;
    return mapped;
}

const Kelm::TinyBinary* findStatusParam(int statusId, int paramId) {
    for (std::set<int> seen; statusId >= 0 && seen.insert(statusId).second;) {
        const auto status = StatusInfoReader::getInstance().getItem(u32(statusId));
        if (!status)
            break;
        for (const Config::CompetitionBinaryParam& param : status->modelParams)
            if (param.paramId == u32(paramId) && !param.contents.empty())
                return &param.contents[0].value;
        statusId = status->parentStatusId;
    }
    return nullptr;
}

Kelm::TinyBinary getCompetitionSkillModelParam(const CompetitionEvent& event, int paramId) {
    const int skill = event.context.skill;
    const u32 mapped = skillParamIdOf(event, paramId);
    const auto* value = SkillInfoReader::getInstance().getParamValue(skill, mapped, u32(event.context.level));
    return value ? *value : missing("skill id = " + to_string(skill) + ",  has not Param Id = ", int(mapped));
}

}

bool getCompetitionModelIsHasParam(const CompetitionEvent& event, int paramId) {
    if (event.context.kind == Kind::skill)
        return SkillInfoReader::getInstance().hasParam(event.context.skill, skillParamIdOf(event, paramId));
    return event.context.kind == Kind::status && getStatusModelIsHasParam(event.context.status, paramId);
}

Kelm::TinyBinary getCompetitionModelParam(const CompetitionEvent& event, int paramId) {
    if (event.context.kind == Kind::skill)
        return getCompetitionSkillModelParam(event, paramId);
    if (event.context.kind == Kind::status)
        return getCompetitionStatusModelParam(event, paramId);
    return missing("not skill and status  ,Param Id = ", paramId);
}

bool getStatusModelIsHasParam(int status, int paramId) { return findStatusParam(status, paramId); }

Kelm::TinyBinary getStatusModelParam(int status, int paramId) {
    const auto* value = findStatusParam(status, paramId);
    return value ? *value : missing("Status id = " + to_string(status) + ",  has not Param Id = ", paramId);
}

Kelm::TinyBinary getCompetitionStatusModelParam(const CompetitionEvent& event, int paramId) {
    return getStatusModelParam(event.context.status, paramId);
}

Kelm::TinyBinary getCompetitionSkillServerParam(int skill, int paramId, int level) {
    if (skill < 0)
        return missing("not has skill and status, has not Param Id = ", paramId);
    const auto* value = SkillServerInfoReader::getInstance().getParamValue(skill, u32(paramId), u32(level));
    return value ? *value : missing("skill id = " + to_string(skill) + ",  has not server Param Id = ", paramId);
}
