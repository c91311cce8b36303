/*
 * Turns the server's reports into the player's funds, crafts, cooldowns and mail, and derives the
 * role properties from them. A report of funds, crafts or cooldowns first changes the state here,
 * then reaches areas such as the city, and ends by letting production be tried again. Changed
 * properties and funds gather in two sets, which the frame update empties to tell the scripts.
 * Crafts and cooldowns add their effects to running sums when they begin and subtract them when
 * they end, so each addition needs one removal made with the same data.
 */
#include "model/economy/property_set.h"

#include "framework/numbers.h"
#include "framework/scoped_value.h"
#include "model/cards/quest_set.h"
#include "model/cards/unit_set.h"
#include "model/city/city_set.h"
#include "model/economy/produce_set.h"
#include "model/exchange.h"
#include "model/session/login_set.h"
#include "model/social/social_set.h"
#include "script/triggers/events.h"
#include "tables/economy.h"
#include "ui/manager/ui_manager.h"

namespace Proto {

struct P_ZC_ConvertFundByRule_Ack {
    u32 rule{};
    u16 code{};
};

struct MailBaseBrief {
    u32 mail{};
    u8 carried1{};
};

struct P_MC_MailBaseBreif_Ntf {
    u16 mailType{};
    std::vector<MailBaseBrief> briefs;
};

struct P_MC_FetchMailContent_Ack {
    static constexpr std::size_t onFailure = 1;
    u16 code{};
    u32 mail{};
    std::vector<ChatDataUnit> content;
    std::vector<AwardItem> attachments;
    std::vector<ConsumeItem> price;
};

}

namespace {

using Effects = std::vector<Config::CraftPropertyEffect>;

const FundTypeInfoReader& fundTypes() { return FundTypeInfoReader::getInstance(); }

// The rows of crafts begin at level 0, those of a trend at its base level. These answer nothing for a level without
// a row; what they answer is valid until the tables are loaded again.
template<class Row> const Effects& effectsAt(const std::vector<Row>* rows, int level) {
    static const Effects none;
    // A negative level turns into a huge unsigned number, so this one comparison rejects it along
    // with levels past the last row.
    return rows && std::size_t(level) < rows->size() ? (*rows)[std::size_t(level)].effects : none;
}
const Effects& craftEffects(int craft, int level) {
    const auto info = CraftInfoReader::getInstance().getItem(u32(craft));
    return effectsAt(info ? &info->levels : nullptr, level);
}
const Effects& trendEffects(u16 trend, int level) {
    const auto info = CraftTrendCategoryInfoReader::getInstance().getItem(trend);
    // With a base level of 5, level 7 reads row 2, and level 4 becomes -1, which has no row.
    return effectsAt(info ? &info->bonusEffects : nullptr, info ? level - info->baseLevel : level);
}

// Experience counts from the start of the current level, so the amounts of the levels passed are
// added to the difference. From level 2 with 80 to level 4 with 10, where rows 3 and 4 hold 100
// and 150, it is 10 - 80 + 250 = 180.
int experienceBetween(const Proto::RoleCraftStatus& before, const Proto::RoleCraftStatus& after) {
    i64 gained = i64(after.experience) - before.experience;
    if (const auto info = CraftInfoReader::getInstance().getItem(after.craft)) {
        // A level beyond the table counts only up to the last row, so the loop never reads past
        // the end.
        const int last = std::min<int>(after.level, int(info->levels.size()) - 1);
        for (int level = std::max(before.level + 1, 0); level <= last; ++level)
            gained += info->levels[std::size_t(level)].experience;
    }
    return saturate(gained);
}

void recheckProduction() { Produce_Set::getInstance().onServerPropertyChangedForProduce(); }

}

void Property_Set::update(float) {
    // The set is emptied before the scripts are told, so a property that changes while they are
    // being told goes into the fresh set and waits for the next frame instead of disturbing this
    // loop.
    for (const int id : std::exchange(state.changedProperties, {})) {
        state.currentProperty = id;
        tellScripts(EvRolePropertryUpdateMsg(id));
    }
    for (const int fund : std::exchange(state.changedFunds, {})) {
        state.currentFund = fund;
        tellScripts(EvFundUpdateMsg(fund));
        if (const auto info = fundTypes().getItem(u32(fund))) {
            // Tag 0 goes out for each changed fund that the tables know, ahead of the fund's own
            // tags.
            tellScripts(EvFundUpdateWithTagMsg(0));
            for (const u32 tag : info->tags)
                tellScripts(EvFundUpdateWithTagMsg(i32(tag)));
        }
    }
}

// Funds

int Property_Set::getRoleFund(int fund) const { return Kelm::valueOf(state.funds, fund); }

// The capacity is itself a role property, named by the fund's row, so crafts and cooldowns can
// change it without any report of the fund.
int Property_Set::getFundBoundValue(int fund) const {
    const auto info = fundTypes().getItem(u32(fund));
    return info ? getRoleProperty(int(info->boundProperty)) : 0;
}

int Property_Set::getFundAddSpeed(int fund) const {
    const auto info = FundChargingInfoReader::getInstance().getItem(u32(fund));
    if (!info)
        return 0;
    i64 speed = 0;
    // Rules that involve fund pairs are left out. Of the others, mode 1 counts only positive
    // values, mode 2 only negative ones, and other modes count both: 30 in mode 1 and -10 in mode
    // 2 make 20, while -10 in mode 1 adds nothing.
    for (const Config::FundChargeRule& rule : info->chargeRules) {
        if (!rule.fundPairs.empty())
            continue;
        const int value = getRoleProperty(int(rule.property));
        speed += rule.signMode == 1 ? std::max(value, 0) : rule.signMode == 2 ? std::min(value, 0) : value;
    }
    return saturate(speed);
}

bool Property_Set::isFundFull(int fund, int& room) const {
    const auto rule = FundConvertInfoReader::getInstance().getFundConvertItemFromSourceFund(fund);
    if (!rule)
        return false;
    // The difference is negative when the target holds more than its capacity, which also counts
    // as full. With a capacity of 1000, 900 held and 250 waiting in the source, `room` becomes
    // 100; with 1000 held the answer is true and `room` is not written.
    const i64 free = i64(getFundBoundValue(int(rule->targetFund))) - getRoleFund(int(rule->targetFund));
    if (free <= 0)
        return true;
    room = std::min(getRoleFund(fund), saturate(free));
    return false;
}

// Crafts

const Proto::RoleCraftStatus* Property_Set::getCraftStatus(u16 craft) const {
    const auto found = state.crafts.find(craft);
    return found == state.crafts.end() ? nullptr : &found->second;
}

int Property_Set::getCraftLv(int craft) const { return Kelm::valueOf(state.crafts, craft).level; }
int Property_Set::getCraftExp(int craft) const { return Kelm::valueOf(state.crafts, craft).experience; }

int Property_Set::getCraftBuildingToFund(int craft) const {
    // Reads level 1 rather than the current level, so that a craft that isn't built yet has an
    // answer too. Only the first effect of that row decides.
    const Effects& effects = craftEffects(craft, 1);
    return effects.empty() ? -1 : FundChargingInfoReader::getInstance().getFund(int(effects.front().property));
}

std::vector<int> Property_Set::getCraftBuildingToStorkFund(int craft) const {
    std::vector<int> funds;
    // An effect stores a fund when its property is the capacity of that fund; other effects give a
    // negative fund and are skipped.
    for (const Config::CraftPropertyEffect& effect : craftEffects(craft, getCraftLv(craft)))
        if (const int fund = fundTypes().getFundFromBound(int(effect.property)); fund >= 0)
            funds.push_back(fund);
    return funds;
}

int Property_Set::getCraftBuildingToStorkFundValue(int craft, int fund, bool nextLevel) const {
    const u16 stored = u16(fund);
    // `nextLevel` adds 1 to the level: at level 3 it reads row 4. At the last level there is no
    // such row, and the answer is 0. The first matching effect wins.
    for (const Config::CraftPropertyEffect& effect : craftEffects(craft, getCraftLv(craft) + nextLevel))
        if (fundTypes().isLimit(int(effect.property), &stored))
            return effect.value;
    return 0;
}

// Role properties

int Property_Set::getRoleProperty(int id) const {
    // Summed in 64 bits and clamped only at the end, so large amounts of opposite sign cancel out
    // before the limit applies.
    i64 value = Social_Set::getInstance().getCampaginEffectedProperty(u32(id)) + Kelm::valueOf(state.properties, id);
    if (const auto info = RolePropertyInfoReader::getInstance().getItem(u32(id)))
        value += info->defaultValue;
    // Measuring a group may read role properties through this same method. The flag keeps two
    // properties whose measures read each other from recursing without end, and it is reset when
    // the block is left.
    if (const auto groups = state.volatileProperties.find(id); groups != state.volatileProperties.end() && !measuring) {
        const Kelm::ScopedValue inside(measuring, true);
        value += truncateTo<i32>(caculateMeasureVec(groups->second).value);
    }
    return saturate(value);
}

int Property_Set::getRoleProperty(const std::vector<u32>& ids) const {
    i64 sum = 0;
    for (const u32 id : ids)
        sum += getRoleProperty(int(id));
    return saturate(sum);
}

// Sums are kept unclamped. If the property is the capacity of a fund, that fund is marked as
// changed too, although its amount stays the same.
void Property_Set::addRoleProperty(int id, i64 delta) {
    state.properties[id] += delta;
    state.changedProperties.insert(id);
    if (const int fund = fundTypes().getFundFromBound(id); fund >= 0)
        state.changedFunds.insert(fund);
}

// The effects are looked up by level and trend, so a removal must pass the very status that was
// added, not the new one.
void Property_Set::addCraftRoleProperty(const Proto::RoleCraftStatus& status, int sign) {
    for (const Effects* effects :
         {&craftEffects(status.craft, status.level), &trendEffects(status.trend, status.level)})
        for (const Config::CraftPropertyEffect& effect : *effects)
            addRoleProperty(int(effect.property), i64(effect.value) * sign);
}

void Property_Set::addCooldownRoleProperty(u32 cooldown, int sign) {
    const auto info = CooldownGroupInfoReader::getInstance().getItem(cooldown);
    if (!info)
        return;
    // Fixed amounts go into the sums at once. Volatile groups are only registered, as their value
    // is measured anew at each reading.
    for (const Config::RolePropertyPair& pair : info->propertyChanges)
        addRoleProperty(int(pair.property), i64(pair.amount) * sign);
    if (sign > 0)
        addValotilePropertyFromList(info->volatileProperties);
    else
        removeValotilePropertyFromList(info->volatileProperties);
}

void Property_Set::addValotilePropertyFromList(const std::vector<Config::VolatileProperty>& list) {
    for (const auto& [property, groups] : list)
        for (const u32 group : groups)
            state.volatileProperties[int(property)].push_back(group);
}

void Property_Set::removeValotilePropertyFromList(const std::vector<Config::VolatileProperty>& list) {
    for (const auto& [property, groups] : list) {
        Groups& counting = state.volatileProperties[int(property)];
        // Removes one occurrence per listed group, since another running cooldown may have added
        // the same group. The last entry fills the gap, so the order of the groups is not kept.
        for (const u32 group : groups) {
            if (const auto found = std::ranges::find(counting, group); found != counting.end()) {
                *found = counting.back();
                counting.pop_back();
            }
        }
        // The lookup above may just have created this entry. Erasing it when empty spares later
        // readings a pointless measurement; `counting` dangles afterwards.
        if (counting.empty())
            state.volatileProperties.erase(int(property));
    }
}

// Cooldowns

int Property_Set::getCoolDownLeftTime(int id) const {
    const auto end = state.cooldownEnds.find(u32(id));
    // A cooldown that is past its end but not yet cleared gives zero or less: an end of 1000 at
    // time 1005 gives -5.
    return end == state.cooldownEnds.end() ? -1 : saturate(i64(end->second) - Login_Set::getInstance().getCurTime());
}

std::vector<int> Property_Set::listCooldownGroupByTag(u32 tag) const {
    std::vector<int> tagged;
    for (const int id : state.cooldownOrder) {
        const auto info = CooldownGroupInfoReader::getInstance().getItem(u32(id));
        if (info && std::ranges::count(info->tags, tag) > 0)
            tagged.push_back(id);
    }
    return tagged;
}

// Mail

std::optional<int> Property_Set::getMailCount(u16 type) const {
    // No value means that neither a count nor a brief of this type has come yet, which differs
    // from a count of 0.
    const auto count = state.mailCounts.find(type);
    return count == state.mailCounts.end() ? std::nullopt : std::optional(count->second);
}

// Requests

void Property_Set::loadPlayerFund_Req() { sendRequest(Proto::CZ_LOADPLAYERFUND_REQ); }
void Property_Set::loadCraftStatus_Req() { sendRequest(Proto::CZ_LOADCRAFTSTATUS_REQ); }
void Property_Set::LoadCooldownStatus_Req() { sendRequest(Proto::CZ_LOADCOOLDOWNSTATUS_REQ); }

void Property_Set::convertFundByRule_Req(int rule, int amount, int value, bool flag) {
    sendRequest(Proto::CZ_CONVERTFUNDBYRULE_REQ, rule, amount, value, flag);
}

void Property_Set::queryMailCount_Req() { sendRequest(Proto::CM_QUERYMAILCOUNT_REQ); }

void Property_Set::listMailBaseBreif_Req(u16 type) {
    // Looking first keeps a type without a count unknown; indexing alone would create an entry of
    // 0.
    if (state.mailCounts.contains(type))
        state.mailCounts[type] = 0; // the briefs that come are counted
    sendRequest(Proto::CM_LISTMAILBASEBREIF_REQ, type);
}

void Property_Set::fetchMailContent_Req(u32 mail) { sendRequest(Proto::CM_FETCHMAILCONTENT_REQ, mail); }
void Property_Set::markMailAsRead_Req(u32 mail) { sendRequest(Proto::CM_MARKMAILASREAD_REQ, mail); }
void Property_Set::markMailAsDeleted_Req(u32 mail) { sendRequest(Proto::CM_MARKMAILASDELETED_REQ, mail); }

// Messages

void Property_Set::ZC_PlayerFund_Ntf(const std::vector<Proto::FundPair>& funds) {
    if (!Login_Set::getInstance().isPreparedForCollectUpdate())
        return;
    Resources gains;
    std::vector<int> changed;
    for (const auto& [fund, amount] : funds) {
        // Both this question and the gain below need the old state, so they come before the new
        // amount is stored. A change from 100 to 150 is a gain of 50, spending gives a negative
        // one, and a first report counts in full.
        if (!hasFund(fund))
            state.fundOrder.push_back(fund);
        addResourceAsFundValue(gains, fund, saturate(i64(amount) - getRoleFund(fund)));
        state.funds[fund] = amount;
        state.changedFunds.insert(fund);
        changed.push_back(fund);
    }
    Quest_Set::getInstance().addAwardItem(gains);
    City_Set::getInstance().updateFund(changed, false);
    // Waits until the whole report is stored, so that a rule needing several funds is judged by
    // all the new amounts.
    startWaitingRules();
    recheckProduction();
}

void Property_Set::startWaitingRules() {
    std::vector<int> staying;
    // The list is taken out first, because starting a rule can reach scripts that add others. A
    // rule that is met leaves the list whatever comes of its request. If 4, 7 and 9 wait, 7 is met
    // and a script adds 12, the list becomes 4, 9, 12.
    for (const int rule : std::exchange(state.waitingRules, {})) {
        if (getProduceDemandIsSatisfaction(rule, false) && getProduceConsumeIsSatisfaction(rule))
            Produce_Set::getInstance().createProduceProcess_Req(rule);
        else
            staying.push_back(rule);
    }
    // Before those that the scripts have added meanwhile.
    state.waitingRules.insert(state.waitingRules.begin(), staying.begin(), staying.end());
}

void Property_Set::ZC_PlayerCraftStatus_Ntf(const std::vector<Proto::RoleCraftStatus>& crafts) {
    if (!Login_Set::getInstance().isPreparedForCollectUpdate())
        return;
    Resources gains;
    std::vector<int> changed;
    for (const Proto::RoleCraftStatus& status : crafts) {
        // The effects of the old status must go before it is overwritten below, as `known` points
        // into the map. Erasing the craft from the order lets it move to the end.
        if (const Proto::RoleCraftStatus* known = getCraftStatus(status.craft)) {
            addCraftRoleProperty(*known, -1);
            std::erase(state.craftOrder, status.craft);
        }
        // A craft that is new here compares against an empty status: level 0 without experience. A
        // drop in level adds no entry to the gains.
        const Proto::RoleCraftStatus before = std::exchange(state.crafts[status.craft], status);
        if (before.level <= status.level)
            addResourceAsCraftExperience(gains, status.craft, experienceBetween(before, status));
        addCraftRoleProperty(status, 1);
        state.craftOrder.push_back(status.craft);
        changed.push_back(status.craft);
    }
    Quest_Set::getInstance().addAwardItem(gains);
    City_Set::getInstance().updateCraftBuilding(changed);
    // A second loop, so that the scripts hear of a craft only after all the reported ones are
    // stored and their buildings updated.
    for (const int craft : changed) {
        tellScripts(EvCraftUpdateMsg(craft));
        if (const auto info = CraftInfoReader::getInstance().getItem(u32(craft)); info && info->capsuleId != 0)
            Unit_Set::getInstance().tryEvolutionCapsule(info->capsuleId);
    }
    recheckProduction();
}

// The amounts come with a report of the funds.
void Property_Set::convertFundOver(const Proto::P_ZC_ConvertFundByRule_Ack& ack) {
    const auto rule = FundConvertInfoReader::getInstance().getItem(ack.rule);
    const auto target = rule ? fundTypes().getItem(rule->targetFund) : nullptr;
    // Without a known rule and target fund, neither the last error nor the scripts learn of the
    // answer.
    if (!target)
        return;
    state.currentFund = int(rule->targetFund);
    // Set before the events, so that their listeners can already ask for the reason of a failure.
    Login_Set::getInstance().setLastError(ack.code);
    const bool succeeded = ack.code == Proto::ERROR_OK;
    tellScripts(EvConvertForFundOverWithTagMsg(0, succeeded));
    for (const u32 tag : target->tags)
        tellScripts(EvConvertForFundOverWithTagMsg(i32(tag), succeeded));
}

void Property_Set::PlayerCooldownStatus_Ntf(const std::vector<Proto::CooldownPair>& cooldowns) {
    for (const auto& [id, endTime] : cooldowns) {
        // True only for a cooldown that wasn't running. A repeated report just moves the end;
        // adding the effects again would leave a surplus after the single removal.
        if (state.cooldownEnds.insert_or_assign(id, endTime).second) {
            state.cooldownOrder.push_back(int(id));
            addCooldownRoleProperty(id, 1);
        }
        UIManager::getInstance().coolDownUpdate(int(id));
    }
    City_Set::getInstance().updateCallouts();
    recheckProduction();
}

void Property_Set::PlayerCooldownCleared_Ntf(const std::vector<u32>& cooldowns) {
    for (const u32 id : cooldowns) {
        // The effects of a cooldown that isn't running were never added, so there is nothing to
        // take away.
        if (!state.cooldownEnds.erase(id))
            continue;
        std::erase(state.cooldownOrder, int(id));
        addCooldownRoleProperty(id, -1);
    }
    City_Set::getInstance().updateCallouts();
    recheckProduction();
}

void Property_Set::LoadCooldownStatus_Ack() {
    // Comes first, so that the recheck and the scripts find the loading already complete.
    Login_Set::getInstance().setLoading(Login_Set::Loading::complete);
    recheckProduction();
    tellScripts(EvSucceedLoadDataMsg());
}

void Property_Set::MC_QueryMailCount_Ntf(const std::vector<Proto::MailCountPair>& counts) {
    for (const auto& [type, count] : counts)
        state.mailCounts[type] = count;
}

void Property_Set::MC_MailBaseBreif_Ntf(const Proto::P_MC_MailBaseBreif_Ntf& ntf) {
    i32& count = state.mailCounts[ntf.mailType];
    // Adds to the count, whereas a count message replaces it. After a list request has set it to
    // 0, messages with 20 and 5 briefs make 25.
    count = saturatedSum(count, i64(ntf.briefs.size()));
}

void Property_Set::MC_FetchMailContent_Ack(const Proto::P_MC_FetchMailContent_Ack& ack) {
    if (ack.attachments.empty()) // so it is after a failure, too
        return;
    state.mail = {ack.content, {ack.attachments}, {ack.price}};
    tellScripts(EvMailUpdateMsg(0)); // no mail has another label
}

Handlers Property_Set::handlers() {
    using namespace Proto;
    using P = Property_Set;
    // Entries made with `notice` call no method of this class; the fund amounts and craft levels
    // themselves come with the two notifications at the top.
    static const Kelm::SessionCommand list[] = {
        answer<&P::ZC_PlayerFund_Ntf>(ZC_PLAYERFUND_NTF),
        answer<&P::ZC_PlayerCraftStatus_Ntf>(ZC_PLAYERCRAFTSTATUS_NTF),
        notice(ZC_LOADPLAYERFUND_ACK, "P_ZC_LoadPlayerFund_Ack over"),
        notice(ZC_LOADCRAFTSTATUS_ACK, "P_ZC_LoadCraftStatus_Ack over"),
        answer<&P::convertFundOver>(ZC_CONVERTFUNDBYRULE_ACK),
        answer<&P::PlayerCooldownStatus_Ntf>(ZC_PLAYERCOOLDOWNSTATUS_NTF, "P_ZC_PlayerCooldownStatus_Ntf"),
        answer<&P::PlayerCooldownCleared_Ntf>(ZC_PLAYERCOOLDOWNCLEARED_NTF, "P_ZC_PlayerCooldownCleared_Ntf="),
        answer<&P::LoadCooldownStatus_Ack>(ZC_LOADCOOLDOWNSTATUS_ACK, "P_ZC_LoadCooldownStatus_Ack"),
        answer<&P::MC_QueryMailCount_Ntf>(MC_QUERYMAILCOUNT_NTF),
        notice<u16>(MC_QUERYMAILCOUNT_ACK),
        answer<&P::MC_MailBaseBreif_Ntf>(MC_MAILBASEBREIF_NTF),
        answer<&P::MC_FetchMailContent_Ack>(MC_FETCHMAILCONTENT_ACK),
        notice<std::vector<u32>>(MC_MAILREMOVED_NTF),
    };
    return list;
}
