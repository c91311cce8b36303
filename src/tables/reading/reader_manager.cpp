#include "tables/reading/reader_manager.h"

#include "tables/animation.h"
#include "tables/capsules.h"
#include "tables/chapters.h"
#include "tables/combat.h"
#include "tables/drama.h"
#include "tables/economy.h"
#include "tables/faculties.h"
#include "tables/formations.h"
#include "tables/grades.h"
#include "tables/groups.h"
#include "tables/growth.h"
#include "tables/models.h"
#include "tables/presentation.h"
#include "tables/production.h"
#include "tables/ranking.h"
#include "tables/shops.h"
#include "tables/skills.h"
#include "tables/social.h"
#include "tables/system.h"
#include "tables/texts.h"
#include "tables/tones.h"
#include "tables/training.h"

#include <algorithm>
#include <vector>

namespace {

struct Table {
    std::string_view file;
    int (*initial)();
};

template<class Reader> constexpr Table row() {
    return {Reader::Record::element_type::file, [] { return Reader::getInstance().initial(); }};
}

// The order of the start. A table that needs others while it loads stands behind them.
const Table tables[] = {
    row<FeatureCalculateInfoReader>(),
    row<UnitAttributeInfoReader>(),
    row<AttributeGrowthRuleInfoReader>(),
    row<BuildingInfoReader>(),
    row<HitEventInfoReader>(),
    row<CompetitionModelReader>(),
    row<charActionReader>(),
    row<charExpressionReader>(),
    row<boneInfoReader>(),
    row<CombatEngageRuleInfoReader>(),
    row<RankingScrambleInfoReader>(),
    row<FieldImplementTypeReader>(),
    row<EngageDecisionOptionTypeInfoReader>(),
    row<UnitTemplateInfoReader>(),
    row<DeployTemplateInfoReader>(),
    row<ProduceLineTypeInfoReader>(),
    row<ProduceRuleInfoReader>(),
    row<AwardTableInfoReader>(),
    row<AwardGroupInfoReader>(),
    row<DemandGroupInfoReader>(),
    row<ProduceOccupyTypeInfoReader>(),
    row<ProduceAccelerateRuleInfoReader>(),
    row<FundChargingInfoReader>(),
    row<FundTypeInfoReader>(),
    row<FundConvertInfoReader>(),
    row<CraftInfoReader>(),
    row<BuildingTypeInfoReader>(),
    row<PropertyFilterInfoReader>(),
    row<RolePropertyInfoReader>(),
    row<CraftTrendCategoryInfoReader>(),
    row<CooldownGroupInfoReader>(),
    row<ChapterLevelInfoReader>(),
    row<ChapterInfoReader>(),
    row<AchievementListInfoReader>(),
    row<CardAchievementInfoReader>(),
    row<FundAchievementInfoReader>(),
    row<QuestAchievementInfoReader>(),
    row<RoleModelInfoReader>(),
    row<battleResolutionReader>(),
    row<shopInfoReader>(),
    row<commodityInfoReader>(),
    row<BinaryParamConfigInfoReader>(),
    row<StringTableParamModifyRuleReader>(),
    row<SkillInfoReader>(),
    row<StringTableInfoReader>(),
    row<SkillServerInfoReader>(),
    row<CompetitionModelImplementInfoReader>(),
    row<StatusInfoReader>(),
    row<SkillDescReader>(),
    row<LoudChatTypeInfoReader>(),
    row<GuildGradationInfoReader>(),
    row<PlayerRelationshipInfoReader>(),
    row<ClientShowInfoReader>(),
    row<ClientHintInfoReader>(),
    row<ForbiddenStringInfoReader>(),
    row<CampaignTypeInfoReader>(),
    row<CampaignScheduleInfoReader>(),
    row<GlobalConfigInfoReader>(),
    row<ClientCustomKeyInfoReader>(),
    row<SystemBroadcastInfoReader>(),
    row<LanguageConfigInfoReader>(),
    row<AwardPoolInfoReader>(),
    row<ConsumeGroupInfoReader>(),
    row<MeasureGroupInfoReader>(),
    row<OccupyChannelInfoReader>(),
    row<TownInfoReader>(),
    row<NoviceInfoReader>(),
    row<UIStyleInfoReader>(),
    row<UIColorInfoReader>(),
    row<UIFontInfoReader>(),
    row<UIListFrameInfoReader>(),
    row<ParticlesInfoReader>(),
    row<PictureFontInfoReader>(),
    row<MaskProgressBarInfoReader>(),
    row<MusicInfoReader>(),
    row<SoundEffectInfoReader>(),
    row<DefaultLayerInfoReader>(),
    row<LoadingInfoReader>(),
    row<DramaTemplateTypeReader>(),
    row<DramaHeadTemplateReader>(),
    row<DramaScriptReader>(),
    row<ArrangedStyleReader>(),
    row<dialogueStyleReader>(),
    row<diffusionLineInfoReader>(),
    row<CapsuleTypeInfoReader>(),
    row<CapsuleToneConvertInfoReader>(),
    row<FacultyTrendGroupReader>(),
    row<FieldTacticsInfoReader>(),
    row<CapsulePhaseInfoReader>(),
    row<CapsuleFacultyTrainInfoReader>(),
    row<FieldDeployIndexInfoReader>(),
    row<FormationTypeInfoReader>(),
    row<AttributeGrowthTemplateInfoReader>(),
    row<SkillGrowthTemplateInfoReader>(),
    row<FacultyGrowthRuleInfoReader>(),
    row<UnitAppearanceInfoReader>(),
    row<UnitTraitTypeInfoReader>(),
    row<UnitTraitGrowthRuleInfoReader>(),
    row<GradeInfoReader>(),
    row<RaceInfoReader>(),
    row<AttackTypeReader>(),
    row<CapsuleToneTypeInfoReader>(),
    row<RareTypeInfoReader>(),
    row<CapsuleGongLueReader>(),
    row<FundGongLueReader>(),
    row<FormationExpenseTypeReader>(),
    row<FormationExpenseGroupReader>(),
    row<CapsuleAbsorbRuleReader>(),
    row<FacultyTrendCategoryInfoReader>(),
    row<FacultyExtendLinkInfoReader>(),
    row<FacultyAttributeParamRuleInfoReader>(),
};

}

std::size_t ReaderManager::getSize() { return std::size(tables); }

std::vector<std::string_view> ReaderManager::getFiles() {
    std::vector<std::string_view> files;
    for (const Table& table : tables)
        files.push_back(table.file);
    return files;
}

int ReaderManager::initial() {
    for (const Table& table : tables)
        table.initial();
    return 0;
}

void ReaderManager::reload() {
    std::vector<Table> byName(std::begin(tables), std::end(tables));
    std::ranges::sort(byName, {}, &Table::file);
    for (const Table& table : byName)
        table.initial();
    ProduceRuleInfoReader::getInstance().initData(); // the game may be in full swing
}

int ReaderManager::reloadOneDat(std::string_view name) {
    const auto found = std::ranges::find(tables, name, &Table::file);
    if (found == std::end(tables))
        return 1;
    const int result = found->initial();
    if (name == Config::ProduceRuleInfo::file)
        ProduceRuleInfoReader::getInstance().initData();
    return result;
}
