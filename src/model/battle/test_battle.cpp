/*
 * Gathers units and masters for a trial battle in one request, over as many calls as needed, until
 * test() sends it.
 */
#include "model/battle/test_battle.h"

#include "model/exchange.h"

// An unknown template adds nothing. Otherwise the unit goes into both lists, by detail and by
// template, with the same storage.
void TestBattle::addTestUnit(int x, int y, int unitTemplateId, int side) {
    const auto unitTemplate = UnitTemplateInfoReader::getInstance().getItem(u32(unitTemplateId));
    if (!unitTemplate)
        return;

    const Proto::ObjectStorgeDetail storage{.kind = 1, .side = u8(side), .position = {i16(x), i16(y)}};
    Request::ObjectByDetail unit{storage, "123", unitTemplate->appearanceId};
    for (const auto& attribute : UnitAttributeInfoReader::getInstance())
        if (attribute->valueKind.tag < 2)
            unit.attributes.push_back({attribute->attributeId, 10'000});
    request.unitsByDetail.push_back(std::move(unit));
    request.unitsByTemplate.push_back({storage, u32(unitTemplateId)});
}

// A skill that is all of a level of its growth template goes as that faculty.
void TestBattle::addMasterSkill(int masterKey, int skillId, int level) {
    // Calls with the same key add to one master.
    auto master = std::ranges::find(request.masters, u8(masterKey), &Request::MasterByDetail::key);
    if (master == request.masters.end())
        master = request.masters.insert(master, {u8(masterKey)});

    const auto& templates = SkillGrowthTemplateInfoReader::getInstance();
    const auto growth = templates.getItem(templates.getSkillGrowthTemplateFromSkillId(skillId));
    // If the count has not grown after the loop, no level matched and the skill is sent plainly.
    const std::size_t before = master->faculties.size();
    for (std::size_t i = 0; growth && i < growth->levels.size(); ++i) {
        const auto& skills = growth->levels[i].skills;
        // Skill 7 with intensity 3, alone in levels[2], becomes the faculty {template, 2}.
        if (skills.size() == 1 && skills[0].skillId == u32(skillId) && skills[0].intensity == level)
            master->faculties.push_back({growth->skillTemplateId, i32(i)});
    }
    if (master->faculties.size() == before)
        master->skills.push_back({u32(skillId), level});
}

// The exchange leaves an empty request, so the next battle starts afresh.
void TestBattle::test() { sendRequest(Proto::CP_TESTCOMPETITION_REQ, std::exchange(request, {})); }
