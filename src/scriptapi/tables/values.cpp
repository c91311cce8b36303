// Names, pictures, limits and lists of the data tables: what scripts ask of one record.
#include "framework/numbers.h"
#include "model/economy/produce_rules.h"
#include "scriptapi/tables/model_size.h"
#include "scriptapi/tables/rows.h"
#include "tables/animation.h"
#include "tables/capsules.h"
#include "tables/grades.h"
#include "tables/growth.h"
#include "tables/models.h"
#include "tables/production.h"
#include "tables/ranking.h"
#include "tables/shops.h"
#include "tables/social.h"
#include "tables/system.h"

using namespace Config;
using Ints = std::vector<int>;

namespace {

template<class Record> u32 firstStyle(const Record& record) {
    return record.arrangedStyleIds.empty() ? 0 : record.arrangedStyleIds.front();
}

// Funds

int evolutionCapsule(const FundTypeInfo& fund) { return fund.evolutionCapsule ? int(fund.evolutionCapsule) : -1; }
Ints evolutionCapsules(const FundTypeInfo& fund) {
    return fund.evolutionCapsule ? Ints{int(fund.evolutionCapsule)} : Ints();
}

u32 speedProperty(const FundChargingInfo& fund) {
    for (const FundChargeRule& rule : fund.chargeRules)
        if (rule.fundPairs.empty())
            return rule.property;
    return 0;
}

// Shops, and the guides to them

Ints r_GetShopByCommodity(int commodity) {
    return intList(shopInfoReader::getInstance().getShopsByCommodity(u32(commodity)));
}
Ints r_GetCommodityToProduceLineID(int commodity) {
    return intList(commodityInfoReader::getInstance().getProduceLineId(commodity));
}
int r_GetCommodityIDByProduceLineID(int rule) {
    return commodityInfoReader::getInstance().getFromProduceLineId(u32(rule));
}

template<class Guide> Ints shopsOf(const Guide& guide) {
    return intList(guide.guideItems, &CapsuleGongLueItem::shopId);
}
template<class Guide> int guideType(int id, int shop) {
    if (const auto guide = recordOf<Guide>(id))
        for (const CapsuleGongLueItem& item : guide->guideItems)
            if (item.shopId == u32(shop))
                return int(item.guideType);
    return 0;
}

// Production

const ProduceRuleInfoReader& produceRules() { return ProduceRuleInfoReader::getInstance(); }
Ints idOf(const ProduceRuleInfoReader::Record& rule) { return rule ? Ints{int(rule->produceRuleId)} : Ints(); }

std::string r_countdown_timer_formater(int seconds) { return formatLeftTime(seconds); }
int multipleLimit(const ProduceRuleInfo& rule) { return std::max(rule.multipleLimit, 1); }

std::vector<u32> r_GetProduceInputChannels(int id) {
    std::vector<u32> channels;
    if (const auto rule = recordOf<ProduceRuleInfo>(id))
        for (const ProduceOccupyInputLimit& input : rule->inputLimits)
            channels.push_back(input.channel);
    return channels;
}

Ints r_GetCraftTrendChangeProduce(int craft, int trend) {
    return idOf(produceRules().getProduceByCraftTrend(u16(craft), u16(trend)));
}
Ints r_GetCraftBuildingLvUpProduceRuleEx(int craft, int level) {
    return idOf(produceRules().getCraftProduceRule(craft, level));
}
Ints r_GetProduceDependedCraft(int craft) { return intList(produceRules().getProduceDependedCraft(u16(craft))); }
Ints r_GetProduceDependedCooldownGroup(int group) {
    return intList(produceRules().getProduceDependedCooldownGroup(u32(group)));
}
Ints r_GetCraftEffectingProduceRuleList(int craft, int from, int to) {
    return intList(listProducesDemandByCraft(u16(craft), i16(from), i16(to)));
}

// Models

Ints r_GetDialogueGroupWithModelPorpertyTag(int modelId, int tag) {
    const auto dialogue = RoleModelCacheManager::sharedManager().getDialogueConfig(modelId);
    Ints lines;
    for (std::size_t i = 0; dialogue->id != 0 && i < dialogue->lines.size(); ++i)
        if (std::ranges::count(dialogue->lines[i].propertyTags, u32(tag)) != 0)
            lines.push_back(saturate(i64(modelId) * 1000 + i64(i)));
    return lines;
}

// Others

int r_GetCardAttributePotential(int type, int, int attribute) {
    return paired<&CapsuleTypeInfo::attributePotentials, -1>(type, attribute);
}

Ints r_GetCampaignListForProperty(int property) {
    return intList(CampaignTypeInfoReader::getInstance().listCampaignByProperty(u32(property)));
}

bool r_CheckScramblePhaseRevengeAssess(int assess) {
    const auto rule = recordOf<RankingScrambleInfo>(1);
    const auto* first = rule ? itemAt(rule->sequences, 0) : nullptr;
    return !first || (first->assessLow <= assess && assess <= first->assessHigh);
}

}

extern const ScriptTable tableValues{
    everySpace,
    {
        script<"GetDefaultProperty", &field<&RolePropertyInfo::defaultValue>>(),
        script<"GetPropertyIcon", &field<&RolePropertyInfo::icon>>(),
        script<"GetPropertyName", &text<&RolePropertyInfo::nameId>>(),

        script<"getFundBoundProperty", &field<&FundTypeInfo::boundProperty>>(),
        script<"GetFundResource", &paired<&FundTypeInfo::resources>>(),
        script<"GetFundModuleID", &field<&FundTypeInfo::moduleId, -1>>(),
        script<"GetFundName", &text<&FundTypeInfo::nameId>>(),
        script<"GetFundType", &field<&FundTypeInfo::fundType>>(),
        script<"GetFundColor", &field<&FundTypeInfo::color>>(),
        script<"getEvolutionPointFundToCapsule", &field<&evolutionCapsule, -1>>(),
        script<"getEvolutionPointFundToCapsuleList", &field<&evolutionCapsules>>(),
        script<"GetFundSpeedProperty", &field<&speedProperty>>(),

        script<"GetAllShop", &ids<shopInfo>>(),
        script<"GetShopName", &text<&shopInfo::nameId>>(),
        script<"GetShopIcon", &field<&shopInfo::icon>>(),
        script<"GetShopType", &field<&shopInfo::shopType>>(),
        script<"GetAllCommodity", &field<&shopInfo::commodities>>(),
        script<"GetCommodityName", &text<&commodityInfo::nameId>>(),
        script<"GetCommodityDescription", &text<&commodityInfo::descriptionId>>(),
        script<"GetCommodityComment", &text<&commodityInfo::commentId>>(),
        script<"GetCommodityIcon", &field<&commodityInfo::icon>>(),
        script<"GetCommodityType", &field<&commodityInfo::commodityType, -1>>(),
        script<"GetCommodityRatio", &field<&commodityInfo::ratio, -1>>(),
        SCRIPT_FN(GetShopByCommodity),
        SCRIPT_FN(GetCommodityToProduceLineID),
        SCRIPT_FN(GetCommodityIDByProduceLineID),
        script<"GetCapsuleGonglueType", &guideType<CapsuleGongLue>>(),
        script<"GetCapsuleGonglueText", &text<&CapsuleGongLue::textId>>(),
        script<"GetCapsuleGonglueShop", &field<&shopsOf<CapsuleGongLue>>>(),
        script<"GetFundGonglueType", &guideType<FundGongLue>>(),
        script<"GetFundGonglueText", &text<&FundGongLue::textId>>(),
        script<"GetFundGonglueShop", &field<&shopsOf<FundGongLue>>>(),

        SCRIPT_FN(countdown_timer_formater),
        script<"GetProduceLineTime", &produceTimeText>(),
        script<"GetProduceMultipleLimit", &field<&multipleLimit>>(),
        SCRIPT_FN(GetProduceInputChannels),
        SCRIPT_FN(GetCraftBuildingLvUpProduceRuleEx),
        SCRIPT_FN(GetProduceDependedCraft),
        SCRIPT_FN(GetProduceDependedCooldownGroup),
        SCRIPT_FN(GetCraftEffectingProduceRuleList),

        script<"GetCampaignName", &text<&CampaignTypeInfo::nameStringId>>(),
        script<"GetCampaignDesc", &text<&CampaignTypeInfo::descriptionStringId>>(),
        script<"GetCampaignCode", &field<&CampaignTypeInfo::code>>(),
        SCRIPT_FN(GetCampaignListForProperty),

        script<"GetGradeName", &text<&GradeInfo::nameTextId>>(),
        script<"GetGradeResource", &paired<&GradeInfo::resources>>(),
        script<"GetAttackTypeName", &text<&AttackType::nameTextId>>(),
        script<"GetAttackTypeResource", &field<&AttackType::resource>>(),
        script<"GetAttackTypeBattleResource", &field<&AttackType::battleResource>>(),
        script<"GetRareColor", &field<&RareType::color>>(),
        script<"GetRaceName", &text<&RaceInfo::nameTextId>>(),
        script<"GetRaceResource", &field<&RaceInfo::resource>>(),
        script<"GetRaceArrangedStyleId", &field<&firstStyle<RaceInfo>>>(),
        script<"GetRaceArrangedStyleList", &field<&RaceInfo::arrangedStyleIds>>(),
        script<"GetAppearaceArrangedStyleId", &field<&firstStyle<UnitAppearanceInfo>>>(),
        script<"GetAppearaceArrangedStyleList", &field<&UnitAppearanceInfo::arrangedStyleIds>>(),
        SCRIPT_FN(GetCardAttributePotential),

        script<"GetModelHeadPic", &field<&roleModelInfo::headPicture>>(),
        script<"GetModelWide", &modelSize<&RoleModelConfig::wide, &RoleModelConfig::armatureName>>(),
        script<"GetModelHeight", &modelSize<&RoleModelConfig::height, &RoleModelConfig::armatureName>>(),
        SCRIPT_FN(GetDialogueGroupWithModelPorpertyTag),
        script<"GetKeyFromActionId", &field<&charAction::actionName>>(),
    }};

extern const ScriptTable cityTableValues{
    spaces(0, 6, 10),
    {
        script<"ListAchievementedCardList", &ids<CardAchievementInfo>>(),
        script<"GetCardAchievementDescription", &text<&CardAchievementInfo::descriptionId>>(),
        script<"GetCardAchievementArrangedStyles", &field<&CardAchievementInfo::arrangedStyles>>(),
        script<"ListAchievementedFundList", &ids<FundAchievementInfo>>(),
        script<"GetFundAchievementDescription", &text<&FundAchievementInfo::descriptionId>>(),
        script<"GetFundAchievementArrangedStyles", &field<&FundAchievementInfo::arrangedStyles>>(),
        SCRIPT_FN(GetCraftTrendChangeProduce),
    }};

extern const ScriptTable modelStyleValues{
    spaces(0, 3, 5, 6, 8, 10),
    {
        script<"GetArrangeStyleIdWithModelId", &field<&firstStyle<roleModelInfo>>>(),
        script<"GetArrangeStyleListWithModelId", &field<&roleModelInfo::arrangedStyleIds>>(),
    }};

extern const ScriptTable loudTableValues{
    spaces(0, 4, 10),
    {
        script<"GetLoudBrdPeriodMSEL", &field<&LoudChatTypeInfo::broadcastPeriodMs>>(),
        script<"GetLoudLengthLimit", &field<&LoudChatTypeInfo::lengthLimit>>(),
    }};

extern const ScriptTable scrambleTableValues{spaces(0, 8, 10),
                                             {
                                                 SCRIPT_FN(CheckScramblePhaseRevengeAssess),
                                                 script<"GetCardGenerateTalentLevel", &constant<-1, int>>(),
                                             }};
