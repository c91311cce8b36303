// The fields of a ResourceData, and the lists of those records that have no area of their own.
#include "model/economy/property_set.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/resource_rows.h"
#include "tables/chapters.h"
#include "tables/formations.h"
#include "tables/skills.h"
#include "tables/social.h"
#include "tables/system.h"

namespace {

using Type = ResourceDataType;
// Pointers to members, so that one template can serve either key as a compile-time argument in the
// table below.
constexpr auto key1 = &ResourceData::key1, key2 = &ResourceData::key2;

// Reads the field without looking at the entry's type, which suits type, value and toplimit. The
// keys go through keyIn instead.
template<auto member> int always(ResourceData entry) { return entry.*member; }

// A key has its meaning only in entries of certain types.
template<auto key, int otherwise, int... types> int keyIn(ResourceData entry) {
    // The fold compares the entry's type with each listed one. For craft and craftTrend, an entry
    // of type craftTrend gives its key, while one of type fund gives the fallback, even though its
    // key holds a number.
    return ((entry.type == types) || ...) ? entry.*key : otherwise;
}

// By the quest that counts how often the level was cleared: that is what awards and demands name.
int r_GetChapterLevelFromResourceStruct(ResourceData entry) {
    // -1 stands for an entry of another type and also for a quest that belongs to no level.
    if (entry.type != Type::achievement)
        return -1;
    // The outer conversion to int brings -1 back even if the level id is unsigned.
    return int(ChapterLevelInfoReader::getInstance().getLevelFromQuest(u32(entry.key1)).value_or(-1));
}

Resources r_GetCampaignPropertyResources(int campaignType) {
    // A campaign type without a record gives an empty list. Otherwise there is one entry per
    // property in the order of the record, with toplimit left at its default.
    Resources list;
    if (const auto info = recordOf<Config::CampaignTypeInfo>(campaignType))
        for (const Config::RolePropertyPair& pair : info->properties)
            list.push_back({.type = Type::property, .key1 = int(pair.property), .value = pair.amount});
    return list;
}

Resources r_GetSkillConsume(int skill, int additionMode, int type, bool failedOnly) {
    const auto info = recordOf<Config::SkillInfo>(skill);
    // The cost depends on the addition mode, which is narrowed to 8 bits. An unknown skill gives
    // an empty list, which looks the same as a skill that costs nothing.
    return info ? generateExpenseConsumeList(info->expenseGroupIds, u8(additionMode)).list(type, failedOnly)
                : Resources();
}

// A position that doesn't exist is a demand that nobody meets.
Resources r_GetFormationPosCanDeploy(int formationType, int number, int position, int type, bool failedOnly) {
    // Scripts count from 1 and the table from 0, so number 1 looks up index 0. The subtraction is
    // unsigned, so it wraps for 0 and gives index 255 instead of a negative one.
    const auto* formation = FormationTypeInfoReader::getInstance().findConfig(u32(formationType), u8(u32(number) - 1));
    // The search runs from the back, so the later of two entries for the same position counts. If
    // position 3 is listed with group 8 and then with group 9, the demands of group 9 are
    // returned.
    if (formation)
        for (auto place = formation->positions.rbegin(); place != formation->positions.rend(); ++place)
            if (place->position == position)
                return demands(place->demandGroupIds).list(type, failedOnly);
    // An empty list would read as a position without demands, so one placeholder entry is
    // returned, whether or not failedOnly is set. A script that asks for one particular type gets
    // nothing, as the placeholder belongs to none.
    return type == Type::every ? Resources{{.type = Type::every}} : Resources();
}

Resources r_GetCurrentMailAttachment(int type) {
    // There is no mail argument: the answer follows whichever mail Property_Set holds as the
    // current one.
    return Property_Set::getInstance().getCurrentMail().attachments.list(type);
}

}

// The number in a keyIn row is what scripts get for an entry of the wrong type. It is 0 in some
// rows and -1 in others, so a script has to test for the one of its function.
const ScriptTable resourceFunctions{
    everySpace,
    {
        script<"GetTypeFromResourceStruct", &always<&ResourceData::type>>(),
        script<"GetValueFromResourceStruct", &always<&ResourceData::value>>(),
        script<"GetToplimitFromResourceStruct", &always<&ResourceData::toplimit>>(),
        script<"GetFundFromResourceStruct", &keyIn<key1, 0, Type::fund>>(),
        script<"GetCraftFromResourceStruct", &keyIn<key1, 0, Type::craft, Type::craftTrend>>(),
        script<"GetCraftTrendFromResourceStruct", &keyIn<key2, 0, Type::craftTrend>>(),
        script<"GetPropertyFromResourceStruct", &keyIn<key1, 0, Type::property>>(),
        script<"GetAchievementTagResourceStruct", &keyIn<key2, 0, Type::achievement>>(),
        script<"GetCooldownFromResourceStruct", &keyIn<key1, 0, Type::cooldown>>(),
        script<"GetScopeInstanceFromResourceStruct", &keyIn<key1, -1, Type::scopeInstance>>(),
        script<"GetCampaignFromResourceStruct", &keyIn<key1, -1, Type::campaign>>(),
        script<"GetQuestIdFromResourceStruct", &keyIn<key1, -1, Type::achievement>>(),
        script<"GetPropertyTagFromResourceStruct",
               &keyIn<key1, -1, Type::capsuleTag, Type::achievementCount, Type::cooldownCount>>(),
        script<"GetFacultyCategoryFromResourceStruct",
               &keyIn<key1, -1, Type::capsuleFaculty, Type::capsuleFacultyTrend>>(),
        script<"GetFacultyTrendFromResourceStruct", &keyIn<key2, -1, Type::capsuleFacultyTrend>>(),
        script<"GetToneFromResourceStruct", &keyIn<key1, -1, Type::capsuleTone>>(),
        script<"GetSystemBroadcastFromResourceStruct", &keyIn<key1, -1, Type::systemBroadcast>>(),
        script<"GetDateTimeFromResourceStruct", &keyIn<key1, -1, Type::dateTime>>(),
        script<"GetTimeLengthFromResourceStruct", &keyIn<key2, -1, Type::dateTime>>(),
        SCRIPT_FN(GetChapterLevelFromResourceStruct),
        SCRIPT_FN(GetCampaignPropertyResources),
        script<"GetLoudDemandResources", &demandsOf<&Config::LoudChatTypeInfo::demandGroups>>(),
        script<"GetLoudConsumeResources", &costsOf<&Config::LoudChatTypeInfo::consumeGroups>>(),
        SCRIPT_FN(GetSkillConsume),
        SCRIPT_FN(GetFormationPosCanDeploy),
    }};

// Kept apart from the table above because its function reads the current mail, while the functions
// there work from their arguments.
const ScriptTable cityResourceFunctions{spaces(0, 6, 10), {SCRIPT_FN(GetCurrentMailAttachment)}};
