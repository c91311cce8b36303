// The readers of all tables. Heavy for the compiler.
#pragma once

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

// An empty type that carries the readers as its parameters; rowsOf() in reader_manager.cpp deduces
// them from an AllReaders object. A reader in the list needs Item::file, getInstance() and
// initial(). One that is left out is neither loaded nor reloaded by ReaderManager, and getFiles()
// doesn't name it. The order below holds for the start alone, since reload() goes by file names
// after the two tables that choose the languages. ProduceRuleInfoReader can stand before the award
// and demand tables because it reads them in initData(), not while it loads.
template<class... Readers> struct ReaderList {};

// The order of the start. A table that needs others while it loads stands behind them.
using AllReaders = ReaderList<
    FeatureCalculateInfoReader, UnitAttributeInfoReader, AttributeGrowthRuleInfoReader, BuildingInfoReader,
    HitEventInfoReader, CompetitionModelReader, charActionReader, charExpressionReader, boneInfoReader,
    CombatEngageRuleInfoReader, RankingScrambleInfoReader, FieldImplementTypeReader, EngageDecisionOptionTypeInfoReader,
    UnitTemplateInfoReader, DeployTemplateInfoReader, ProduceLineTypeInfoReader, ProduceRuleInfoReader,
    AwardTableInfoReader, AwardGroupInfoReader, DemandGroupInfoReader, ProduceOccupyTypeInfoReader,
    ProduceAccelerateRuleInfoReader, FundChargingInfoReader, FundTypeInfoReader, FundConvertInfoReader, CraftInfoReader,
    BuildingTypeInfoReader, PropertyFilterInfoReader, RolePropertyInfoReader, CraftTrendCategoryInfoReader,
    CooldownGroupInfoReader, ChapterLevelInfoReader, ChapterInfoReader, AchievementListInfoReader,
    CardAchievementInfoReader, FundAchievementInfoReader, QuestAchievementInfoReader, RoleModelInfoReader,
    battleResolutionReader, shopInfoReader, commodityInfoReader, BinaryParamConfigInfoReader,
    StringTableParamModifyRuleReader, SkillInfoReader, StringTableInfoReader, SkillServerInfoReader,
    CompetitionModelImplementInfoReader, StatusInfoReader, SkillDescReader, LoudChatTypeInfoReader,
    GuildGradationInfoReader, PlayerRelationshipInfoReader, ClientShowInfoReader, ClientHintInfoReader,
    ForbiddenStringInfoReader, CampaignTypeInfoReader, CampaignScheduleInfoReader, GlobalConfigInfoReader,
    ClientCustomKeyInfoReader, SystemBroadcastInfoReader, LanguageConfigInfoReader, AwardPoolInfoReader,
    ConsumeGroupInfoReader, MeasureGroupInfoReader, OccupyChannelInfoReader, TownInfoReader, NoviceInfoReader,
    UIStyleInfoReader, UIColorInfoReader, UIFontInfoReader, UIListFrameInfoReader, ParticlesInfoReader,
    PictureFontInfoReader, MaskProgressBarInfoReader, MusicInfoReader, SoundEffectInfoReader, DefaultLayerInfoReader,
    LoadingInfoReader, DramaTemplateTypeReader, DramaHeadTemplateReader, DramaScriptReader, ArrangedStyleReader,
    dialogueStyleReader, diffusionLineInfoReader, CapsuleTypeInfoReader, CapsuleToneConvertInfoReader,
    FacultyTrendGroupReader, FieldTacticsInfoReader, CapsulePhaseInfoReader, CapsuleFacultyTrainInfoReader,
    FieldDeployIndexInfoReader, FormationTypeInfoReader, AttributeGrowthTemplateInfoReader,
    SkillGrowthTemplateInfoReader, FacultyGrowthRuleInfoReader, UnitAppearanceInfoReader, UnitTraitTypeInfoReader,
    UnitTraitGrowthRuleInfoReader, GradeInfoReader, RaceInfoReader, AttackTypeReader, CapsuleToneTypeInfoReader,
    RareTypeInfoReader, CapsuleGongLueReader, FundGongLueReader, FormationExpenseTypeReader,
    FormationExpenseGroupReader, CapsuleAbsorbRuleReader, FacultyTrendCategoryInfoReader, FacultyExtendLinkInfoReader,
    FacultyAttributeParamRuleInfoReader>;
