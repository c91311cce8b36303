// A battle that a script puts together for the server to compute: an aid for those who write the scripts
// of battles. The answer is an ordinary battle.
#pragma once

#include "model/battle/records.h"

namespace Proto {

struct ObjectStorgeDetail {
    u8 kind{};
    u8 side{};
    T_POS2D position;
    std::vector<UnitAttributePair> attributes{};
    std::vector<Status> statuses{};
};

struct P_CP_TestCompetition_Req {
    struct ObjectByTemplate {
        ObjectStorgeDetail storage;
        u32 unitTemplateId{};
    };
    struct ObjectByDetail {
        ObjectStorgeDetail storage;
        Kelm::fields::Text<49> nickname;
        u32 appearanceId{};
        std::vector<Config::CarryingSkillDesc> skills{};
        std::vector<UnitAttributePair> attributes{};
    };
    struct Expense {
        u16 key{};
        i32 value{};
    };
    struct MasterByDetail {
        u8 key{};
        std::vector<Config::CarryingSkillDesc> skills{};
        std::vector<SkillFacultyPair> faculties{};
        std::vector<Expense> expenses{};
    };

    u16 fieldType{};
    std::vector<ObjectByTemplate> unitsByTemplate;
    std::vector<ObjectByDetail> unitsByDetail;
    std::vector<MasterByDetail> masters;
};

}

class TestBattle {
public:
    void addTestUnit(int x, int y, int unitTemplateId, int side); // nothing without the template
    void addMasterSkill(int masterKey, int skillId, int level);
    void test(); // sends it, and is empty afterwards even when that failed

private:
    using Request = Proto::P_CP_TestCompetition_Req;
    Request request;
};
