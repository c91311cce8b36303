// Names, pictures, limits and lists of the data tables: what scripts ask of one record.
#include "framework/numbers.h"
#include "model/economy/produce_rules.h"
#include "scriptapi/functions.h"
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

// Calling front() on an empty list is undefined, so the empty case is split off. 0 thus stands for
// "none" in the functions that pick a first style.
int firstOf(const Ints& ids) { return ids.empty() ? 0 : ids.front(); }

// Funds

int evolutionCapsule(const FundTypeInfo& fund) { return fund.evolutionCapsule ? int(fund.evolutionCapsule) : -1; }
// The same member as in evolutionCapsule, in the form of a list. A 0 in the record means that
// there is no capsule: -1 there, an empty list here.
Ints evolutionCapsules(const FundTypeInfo& fund) {
    return fund.evolutionCapsule ? Ints{int(fund.evolutionCapsule)} : Ints();
}

// The first rule without fund pairs gives the property; rules with pairs are passed over wherever
// they stand. If each rule has pairs, or there are none, the result is 0, the same as for an
// unknown fund.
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

// The two guides are different records with the same kind of items. Each needs its own function
// because `field` works out the table from the parameter type.
Ints shopsOfCard(const CapsuleGongLue& guide) { return intList(guide.guideItems, &CapsuleGongLueItem::shopId); }
Ints shopsOfFund(const FundGongLue& guide) { return intList(guide.guideItems, &CapsuleGongLueItem::shopId); }

int guideType(const std::vector<CapsuleGongLueItem>& items, int shop) {
    // The search compares the shopId of each item, and the first item for the shop wins. The
    // result is 0 if the guide does not mention the shop.
    const auto found = std::ranges::find(items, u32(shop), &CapsuleGongLueItem::shopId);
    return found == items.end() ? 0 : int(found->guideType);
}
// 0 has two causes that scripts cannot tell apart here: no guide for the card, or a guide without
// that shop.
int r_GetCapsuleGonglueType(int card, int shop) {
    const auto guide = recordOf<CapsuleGongLue>(card);
    return guide ? guideType(guide->guideItems, shop) : 0;
}
int r_GetFundGonglueType(int fund, int shop) {
    const auto guide = recordOf<FundGongLue>(fund);
    return guide ? guideType(guide->guideItems, shop) : 0;
}

// Production

const ProduceRuleInfoReader& produceRules() { return ProduceRuleInfoReader::getInstance(); }
// Turns a rule that may be null into a list of one id or none, so scripts see an empty list and
// not an id of 0.
Ints idOf(const ProduceRuleInfoReader::Record& rule) { return rule ? Ints{int(rule->produceRuleId)} : Ints(); }

std::string r_countdown_timer_formater(int seconds) { return formatLeftTime(seconds); }
// A limit of 0 or less in the table counts as 1. An unknown rule does not come here and gets 0
// from `field`.
int multipleLimit(const ProduceRuleInfo& rule) { return std::max(rule.multipleLimit, 1); }

// One channel for each input limit, in the order of the record. Limits on the same channel repeat
// it, so positions in the answer match those of the limits.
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
// Unlike its neighbours, this passes craft and level as they are, without narrowing. The list has
// one rule at most.
Ints r_GetCraftBuildingLvUpProduceRuleEx(int craft, int level) {
    return idOf(produceRules().getCraftProduceRule(craft, level));
}
Ints r_GetProduceDependedCraft(int craft) { return intList(produceRules().getProduceDependedCraft(u16(craft))); }
Ints r_GetProduceDependedCooldownGroup(int group) {
    return intList(produceRules().getProduceDependedCooldownGroup(u32(group)));
}
// The levels are narrowed to i16 on the way, so only values from -32768 to 32767 arrive unchanged.
Ints r_GetCraftEffectingProduceRuleList(int craft, int from, int to) {
    return intList(listProducesDemandByCraft(u16(craft), i16(from), i16(to)));
}

// Looks

int r_GetRaceArrangedStyleId(int race) { return firstOf(field<&RaceInfo::arrangedStyleIds>(race)); }
int r_GetAppearaceArrangedStyleId(int appearance) {
    return firstOf(field<&UnitAppearanceInfo::arrangedStyleIds>(appearance));
}
// The whole list that this takes the first from is open to scripts as
// GetArrangeStyleListWithModelId.
int r_GetArrangeStyleIdWithModelId(int model) { return firstOf(field<&roleModelInfo::arrangedStyleIds>(model)); }

Ints r_GetDialogueGroupWithModelPorpertyTag(int modelId, int tag) {
    // The manager marks a missing dialogue by id 0 and not by a null pointer. The loop tests this
    // in its condition, so without a dialogue no line is read.
    const auto dialogue = RoleModelCacheManager::sharedManager().getDialogueConfig(modelId);
    Ints lines;
    for (std::size_t i = 0; dialogue->id != 0 && i < dialogue->lines.size(); ++i)
        if (std::ranges::count(dialogue->lines[i].propertyTags, u32(tag)) != 0)
            lines.push_back(saturate(i64(modelId) * 1000 + i64(i)));
    return lines;
}

// Others

int r_GetCardAttributePotential(int type, int, int attribute) {
    // The unnamed second argument does not affect the answer. -1 stands for an unknown type as
    // well as for an attribute that the type does not list; among repeated attributes the first
    // pair counts.
    return paired<&CapsuleTypeInfo::attributePotentials, -1>(type, attribute);
}

// The property goes in as u32 with the same bits, and the campaign ids come back in the reader's
// order.
Ints r_GetCampaignListForProperty(int property) {
    return intList(CampaignTypeInfoReader::getInstance().listCampaignByProperty(u32(property)));
}

bool r_CheckScramblePhaseRevengeAssess(int assess) {
    // Only record 1 matters, and only its first sequence. `rule` must stay in scope until the end,
    // as `first` points into the record that it holds.
    const auto rule = recordOf<RankingScrambleInfo>(1);
    const auto* first = rule ? itemAt(rule->sequences, 0) : nullptr;
    // Both bounds belong to the range: with 10 and 20, an assess of 10 or 20 passes and 21 does
    // not. Without the record or its sequences there is no limit and each assess passes.
    return !first || (first->assessLow <= assess && assess <= first->assessHigh);
}

}

// A missing record gives -1 where the entry says so and otherwise 0 or empty.
// getEvolutionPointFundToCapsule sets -1 to match evolutionCapsule, so an unknown fund and one
// without a capsule look alike. The model sizes go by armatureName, so a "__150" in the picture's
// name has no effect on them here.
const ScriptTable tableValues{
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
        SCRIPT_FN(GetCapsuleGonglueType),
        script<"GetCapsuleGonglueText", &text<&CapsuleGongLue::textId>>(),
        script<"GetCapsuleGonglueShop", &field<&shopsOfCard>>(),
        SCRIPT_FN(GetFundGonglueType),
        script<"GetFundGonglueText", &text<&FundGongLue::textId>>(),
        script<"GetFundGonglueShop", &field<&shopsOfFund>>(),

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
        SCRIPT_FN(GetRaceArrangedStyleId),
        script<"GetRaceArrangedStyleList", &field<&RaceInfo::arrangedStyleIds>>(),
        SCRIPT_FN(GetAppearaceArrangedStyleId),
        script<"GetAppearaceArrangedStyleList", &field<&UnitAppearanceInfo::arrangedStyleIds>>(),
        SCRIPT_FN(GetCardAttributePotential),

        script<"GetModelHeadPic", &field<&roleModelInfo::headPicture>>(),
        script<"GetModelWide", &modelSize<&RoleModelConfig::wide, &RoleModelConfig::armatureName>>(),
        script<"GetModelHeight", &modelSize<&RoleModelConfig::height, &RoleModelConfig::armatureName>>(),
        SCRIPT_FN(GetDialogueGroupWithModelPorpertyTag),
        script<"GetKeyFromActionId", &field<&charAction::actionName>>(),
    }};

// The two List functions take no argument and answer the keys of all records ascending. Those keys
// are the ids that the description and style functions next to them expect.
const ScriptTable cityTableValues{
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

// Both read the same member: one gives its first style or 0, the other the whole list. Use the
// list where 0 must not be mistaken for a style.
const ScriptTable modelStyleValues{
    spaces(0, 3, 5, 6, 8, 10),
    {
        SCRIPT_FN(GetArrangeStyleIdWithModelId),
        script<"GetArrangeStyleListWithModelId", &field<&roleModelInfo::arrangedStyleIds>>(),
    }};

// An unknown type of chat gives 0 for both the period and the length.
const ScriptTable loudTableValues{
    spaces(0, 4, 10),
    {
        script<"GetLoudBrdPeriodMSEL", &field<&LoudChatTypeInfo::broadcastPeriodMs>>(),
        script<"GetLoudLengthLimit", &field<&LoudChatTypeInfo::lengthLimit>>(),
    },
};

// The talent level is -1 whatever is asked. The int in constant<-1, int> is there only so that the
// function accepts the one argument that scripts pass.
const ScriptTable scrambleTableValues{
    spaces(0, 8, 10),
    {
        SCRIPT_FN(CheckScramblePhaseRevengeAssess),
        script<"GetCardGenerateTalentLevel", &constant<-1, int>>(),
    },
};
