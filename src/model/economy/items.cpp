#include "model/economy/items.h"

#include "framework/containers/cycle_guard.h"
#include "framework/numbers.h"
#include "framework/scoped_value.h"
#include "framework/service/clock.h"
#include "model/cards/effects.h"
#include "model/cards/growth.h"
#include "model/cards/quest_set.h"
#include "model/cards/unit_set.h"
#include "model/economy/property_set.h"
#include "model/messages.h"
#include "model/social/social_set.h"
#include "tables/economy.h"
#include "tables/formations.h"
#include "tables/groups.h"
#include "tables/ranking.h"

#include <cmath>

using namespace Config::item;
using namespace Proto;
using Type = ResourceDataType;

namespace {

constexpr u64 unnamedCard = ~u64(0);

const Property_Set& player() { return Property_Set::getInstance(); }
Unit_Set& cards() { return Unit_Set::getInstance(); }
const Quest_Set& quests() { return Quest_Set::getInstance(); }

template<class Number> u16 within(Number value, Number min, Number max) {
    return value < min ? ERROR_INSUFFICIENCY : value > max ? ERROR_OVERFLOW : ERROR_OK;
}
u16 countWithin(std::size_t count, i32 min, i32 max) { // a negative max is none; a negative min is never reached
    return within<u64>(count, u64(i64(min)), u64(i64(max)));
}
u16 asFlagged(bool holds, u8 flag) { return holds == (flag == 1) ? ERROR_OK : ERROR_MATCHING; }

// An entry shows what is demanded as its value and top limit.
ResourceData entry(i32 type, u32 key1, u32 key2, i64 value, i64 toplimit, u64 contextid = 0) {
    return {type, i32(key1), i32(key2), i32(toplimit), contextid, i32(value)};
}

// Demands and measures name each other's groups, so one walk serves both.
class Judge {
public:
    using Result = ResourceDataWithErrorCode;

    Judge(Kelm::CycleGuard& guard, TellerContext card) : guard(guard), card(card) {}

    void checkItems(const std::vector<Config::DemandGenerateItem>& items, Demands& out) {
        for (const Config::DemandGenerateItem& item : items) {
            if (const auto* ofCard = item.get_if<DemandCardGroup>())
                checkCardGroup(*ofCard, out);
            else
                out.results.push_back(std::visit([this](const auto& fields) { return check(fields); }, item.fields));
        }
    }

    void measureGroup(u32 id, Measured& sum) {
        constexpr u64 ofMeasures = u64(1) << 32; // their ids are not those of the demand groups
        const auto group = MeasureGroupInfoReader::getInstance().getItem(id);
        if (!group)
            return;
        if (Kelm::CycleGuard::isSpent()) {
            sum.code = ERROR_CONFIG;
            return;
        }
        const auto step = guard.enter(ofMeasures | id, int(group->items.size()));
        if (!step)
            return;
        for (const Config::MeasureGenerateItem& item : group->items) {
            const Measured part = measureItem(item);
            if (part.code != ERROR_OK)
                sum.code = part.code;
            else if (std::isnan(sum.value + part.value)) // it would lie within any bounds
                sum.code = ERROR_OVERFLOW;
            else
                sum.value += part.value;
        }
    }

private:
    Judge with(TellerContext other) const { return {guard, other}; }

    // False when the group is unknown, inside itself, or beyond the budget.
    bool checkGroup(u32 id, Demands& out) {
        const auto group = DemandGroupInfoReader::getInstance().getItem(id);
        if (!group)
            return false;
        const auto step = guard.enter(id, int(group->items.size()));
        if (step)
            checkItems(group->items, out);
        return bool(step);
    }

    std::optional<bool> meets(u32 group) { // nothing: the group can't be judged
        Demands checked;
        return checkGroup(group, checked) ? std::optional(checked.areMet()) : std::nullopt;
    }
    std::optional<bool> meetsIfKnown(u32 group) { // an unknown group asks nothing of a formation's cards
        return DemandGroupInfoReader::getInstance().getItem(group) ? meets(group) : true;
    }

    // Demands

    Result check(const auto&) { return {ERROR_FAIL, {.type = Type::every}}; } // only the server can tell

    Result check(const DemandProperty& d) {
        const bool met = within(u32(player().getRoleProperty(int(d.property))), d.min, d.max) == ERROR_OK;
        return {met ? ERROR_OK : ERROR_INSUFFICIENCY, entry(Type::property, d.property, 0, d.min, d.max)};
    }
    Result check(const DemandCraft& d) {
        return {within(u32(player().getCraftLv(int(d.craft))), d.min, d.max),
                entry(Type::craft, d.craft, 0, d.min, d.max)};
    }
    Result check(const DemandCapsule& d) {
        return {within<int>(cards().bHasCard(d.capsuleType, d.phase), d.flag == 1, d.flag == 1),
                entry(Type::capsuleType, d.capsuleType, d.phase, d.flag, d.flag)};
    }
    Result check(const DemandQuest& d) {
        return {within(u32(quests().getQuestAchievementValue(d.key.quest, d.key.index)), d.min, d.max),
                entry(Type::achievement, d.key.quest, d.key.index, d.min, d.max)};
    }
    Result check(const DemandFund& d) {
        return {within(player().getRoleFund(d.fund), d.min, d.max), entry(Type::fund, d.fund, 0, d.min, d.max)};
    }
    Result check(const DemandCooldown& d) { // the scripts expect its bounds the other way round
        return {within(std::max(0, player().getCoolDownLeftTime(int(d.cooldown))), d.min, d.max),
                entry(Type::cooldown, d.cooldown, 0, d.max, d.min)};
    }
    Result check(const DemandCampaign& d) {
        return {asFlagged(bool(Social_Set::getInstance().findActivingCampaign(d.campaign)), d.flag),
                entry(Type::campaign, d.campaign, 0, d.flag, d.flag)};
    }
    Result check(const DemandCraftTrend& d) {
        const RoleCraftStatus* craft = player().getCraftStatus(d.craft);
        return {asFlagged(craft && craft->trend == d.trend, d.flag),
                entry(Type::craftTrend, d.craft, d.trend, d.flag, d.flag)};
    }
    Result check(const DemandTime& d) {
        const i64 since = Kelm::Clock::getTime() - d.start;
        Result result{ERROR_OK, entry(Type::dateTime, u32(d.start), u32(d.length), d.flag, d.flag)};
        if (d.flag != 0 && since < 0)
            result.code = ERROR_PHASE;
        else if (d.flag != 0 && d.length >= 0 && since >= d.length)
            result.code = ERROR_EXPIRED;
        return result;
    }
    Result check(const DemandFormation& d) {
        const auto* deployed = cards().formations().findFormation(d.formation);
        return {within(deployed ? int(deployed->size()) : 0, d.min, d.max), {.type = Type::every}};
    }
    Result check(const DemandQuestCount& d) {
        const std::size_t count = quests().listAchievementByTag(d.index, d.tag, d.valueLow, d.valueHigh).size();
        return {countWithin(count, d.min, d.max), entry(Type::achievementCount, d.tag, d.index, d.min, d.max, count)};
    }
    Result check(const DemandCooldownCount& d) {
        const std::size_t count = player().listCooldownGroupByTag(d.tag).size();
        return {countWithin(count, d.min, d.max), entry(Type::cooldownCount, d.tag, 0, d.min, d.max, count)};
    }
    Result check(const DemandMeasure& d) {
        const auto [values, code] = measureAll(std::array{d.value, d.min, d.max});
        if (code != ERROR_OK)
            return {code, {.type = Type::measuredRange}};
        const auto [value, min, max] = values;
        return {
            d.whole ? within(std::trunc(value), std::trunc(min), std::trunc(max)) : within(value, min, max),
            entry(Type::measuredRange, 0, 0, truncateTo<i32>(min), truncateTo<i32>(max), u64(truncateTo<i64>(value)))};
    }
    Result check(const DemandFormationGroup& d) {
        Result result{ERROR_COUNT, entry(Type::every, 0, 0, d.min, d.max)};
        const auto deployed = cards().getCardsInFormation(d.formation);
        if (!deployed)
            return result;
        int count = 0;
        for (const CapsuleCarryStatus* each : *deployed) {
            const std::optional<bool> met = with(each).meetsIfKnown(d.demandGroup);
            if (!met)
                return {ERROR_CONFIG, result.data};
            count += *met == (d.flag == 1);
        }
        result.data.contextid = u64(count);
        return {within(count, d.min, d.max), result.data};
    }

    // The items of its group stand in its place.
    void checkCardGroup(const DemandCardGroup& d, Demands& out) {
        const CapsuleCarryStatus* named = cards().getCapsuleCarryStatusByType(d.capsuleType);
        if (!named || !with(named).checkGroup(d.demandGroup, out))
            out.results.push_back(
                {named ? ERROR_CONFIG : ERROR_CAPSULE, entry(Type::capsuleType, d.capsuleType, u32(-1), 1, 0)});
    }

    // Demands on the card of the context

    Result ofCard(ResourceData data, auto judge) const {
        data.contextid = card ? card->serverId : unnamedCard;
        return {card ? u16(judge()) : u16(ERROR_FAIL), data};
    }
    std::optional<int> countTags(const std::vector<u32>& tags) const { // nothing: its type is unknown
        const auto type = CapsuleTypeInfoReader::getInstance().getItem(card->card.type);
        if (!type)
            return std::nullopt;
        return int(std::ranges::count_if(tags, [&](u32 tag) { return std::ranges::count(type->tags, tag) > 0; }));
    }

    Result check(const DemandContextTag& d) {
        return ofCard(entry(Type::capsuleTag, d.tag, 0, d.flag, d.flag),
                      [&] { return countTags({d.tag}) == int(d.flag == 1) ? ERROR_OK : ERROR_FAIL; });
    }
    Result check(const DemandContextTagCount& d) {
        return ofCard(entry(Type::capsuleTag, d.tagOrFilter, d.filterKind, d.min, d.max), [&] {
            std::vector<u32> tags;
            if (d.filterKind == 0)
                tags = {d.tagOrFilter};
            else if (const auto filter = PropertyFilterInfoReader::getInstance().getItem(d.tagOrFilter))
                tags = filter->propertyTags;
            const std::optional<int> count = countTags(tags);
            return count ? within(*count, d.min, d.max) : u16(ERROR_FAIL);
        });
    }
    Result check(const DemandContextFaculty& d) {
        return ofCard(entry(Type::capsuleFaculty, d.faculty, 0, d.min, d.max),
                      [&] { return within(storeCarryStatus(card->card, d.faculty).level, d.min, d.max); });
    }
    Result check(const DemandContextTrend& d) {
        return ofCard(entry(Type::capsuleFacultyTrend, d.faculty, d.trend, d.flag, d.flag),
                      [&] { return asFlagged(storeCarryStatus(card->card, d.faculty).trend == d.trend, d.flag); });
    }
    Result check(const DemandContextTone& d) {
        return ofCard(entry(Type::capsuleTone, d.tone, 0, d.min, d.max),
                      [&] { return within(cards().getToneValue(card->serverId, d.tone), d.min, d.max); });
    }

    // Measures

    Measured measureItem(const Config::MeasureGenerateItem& item) {
        if (const auto* three = item.get_if<MeasureThree>())
            return measureThree(*three, item.tag == 12 || item.tag == 52);
        return std::visit([this](const auto& fields) { return measure(fields); }, item.fields);
    }

    Measured measurePair(const Config::MeasureGroupPair& pair) {
        Measured group;
        if (pair.multiplier != 0)
            measureGroup(pair.measureGroup, group);
        return {pair.constant + pair.multiplier * group.value, group.code};
    }
    // Their values, and the code of the first that fails.
    template<std::size_t n>
    std::pair<std::array<double, n>, u16> measureAll(const std::array<Config::MeasureGroupPair, n>& pairs) {
        std::array<double, n> values{};
        for (std::size_t i = 0; i < n; ++i) {
            const Measured one = measurePair(pairs[i]);
            if (one.code != ERROR_OK)
                return {values, one.code};
            values[i] = one.value;
        }
        return {values, ERROR_OK};
    }

    Measured measure(const auto&) { return {0, ERROR_FAIL}; } // only the server can tell

    Measured measure(const MeasureConstant& m) { return {double(m.value)}; }
    Measured measure(const RoleProperty& m) { return {double(player().getRoleProperty(int(m.property)))}; }
    Measured measure(const Craft& m) { return {double(player().getCraftLv(m.craft))}; }
    Measured measure(const Quest& m) { return {double(quests().getQuestAchievementValue(m.key.quest, m.key.index))}; }
    Measured measure(const Fund& m) { return {double(player().getRoleFund(m.fund))}; }
    Measured measure(const Cooldown& m) { return {double(player().getCoolDownLeftTime(int(m.cooldown)))}; }

    Measured measureThree(const MeasureThree& m, bool isPower) {
        const auto [values, code] = measureAll(std::array{m.a, m.b, m.c});
        if (code != ERROR_OK)
            return {0, code};
        const auto [a, b, c] = values;
        if (c == 0 || (isPower && c > 1 && a < 0))
            return {0, ERROR_OVERFLOW};
        const double value = isPower ? std::pow(a, b / c) : a * b / c;
        return {m.rounding == 1 ? std::floor(value) : m.rounding == 2 ? std::ceil(value) : value};
    }
    Measured measure(const MeasureRemainder& m) {
        const auto [values, code] = measureAll(std::array{m.a, m.b});
        return {code != ERROR_OK || values[1] == 0 ? 0 : std::fmod(values[0], values[1]), code};
    }
    Measured measure(const MeasureIfGroup& m) {
        const std::optional<bool> met = meets(m.demandGroup);
        return met ? Measured{measurePair(*met ? m.a : m.b).value} : Measured{0, ERROR_CONFIG};
    }
    Measured measure(const MeasureFormation& m) {
        const auto deployed = cards().getCardsInFormation(m.formation);
        if (!deployed)
            return {};
        Measured sum;
        for (const CapsuleCarryStatus* each : *deployed) {
            Judge judge = with(each);
            const std::optional<bool> met = judge.meetsIfKnown(m.demandGroup);
            if (!met)
                return {0, ERROR_CONFIG};
            if (const Measured part = judge.measurePair(*met ? m.a : m.b); part.code == ERROR_OK)
                sum.value += part.value;
        }
        return sum;
    }
    Measured measure(const MeasureContextTrait& m) {
        if (!card)
            return {0, ERROR_FAIL};
        return {double(getTraitValueFromFacultyList(storeTraitPairCareDefault(card->card), m.trait))};
    }
    Measured measure(const MeasureQuestSum& m) {
        Measured sum;
        for (const u32 quest : quests().listAchievementByTag(m.index, m.tag, m.valueLow, m.valueHigh))
            sum.value += quests().getQuestAchievementValue(quest, m.index);
        return sum;
    }

    Kelm::CycleGuard& guard;
    const TellerContext card;
};

// Costs

bool canPay(const ConsumeItem& cost) {
    if (const auto* fund = cost.key.get_if<Fund>())
        return player().getRoleFund(fund->fund) >= cost.amount;
    if (const auto* cooldown = cost.key.get_if<Cooldown>())
        return player().getCoolDownLeftTime(int(cooldown->cooldown)) < 1;
    const auto* tone = cost.key.get_if<CardTone>();
    return tone && cards().getToneValue(tone->card, tone->tone) >= cost.amount;
}

Costs expenses(const Groups& expenseGroups, u8 additionMode, TellerContext card, auto ratioOf) {
    Costs all;
    for (const u32 id : expenseGroups) {
        const auto group = FormationExpenseGroupReader::getInstance().getItem(id);
        if (!group)
            continue;
        for (const Config::FormationExpenseItem& item : group->items) {
            const auto type = FormationExpenseTypeReader::getInstance().getItem(item.expenseType);
            const i64 ratio = type ? ratioOf(type->multiplyKeys) : 0;
            if (ratio <= 0)
                continue;
            const i64 extra = additionMode == 1 ? item.modeOneExtra : additionMode == 2 ? item.modeTwoExtra : 0;
            all += costs(type->consumeGroupIds, card).times(saturatedProduct<i64>(ratio, item.baseAmount + extra));
        }
    }
    return all;
}

// Awards

// What one row gives.
struct Giver {
    void give(AwardItemKey key) const { given.items.push_back({std::move(key), row.count}); }

    void operator()(const auto&) const {} // only the server can tell

    void operator()(const Craft& a) const { give({0, a}); }
    void operator()(const Fund& a) const {
        if (player().getFundBoundValue(a.fund) > 0)
            give({1, a});
    }
    void operator()(const AwardCapsule& a) const {
        static bool absorbing = false; // what absorbing yields may hold cards again
        if (absorbing || !cards().getCapsuleCarryStatusByType(a.capsuleType))
            return give(capsuleAward(a.capsuleType, a.phase).key);
        const Kelm::ScopedValue inside(absorbing, true);
        const Awards instead = getCapsuleAbsorbMappingResult(a.capsuleType, a.phase);
        for (const AwardItem& award : instead.items)
            given.items.push_back({award.key, saturatedProduct(award.count, row.count)});
    }
    void operator()(const AwardQuest& a) const { give({3, AwardQuest{a.key}}); }
    void operator()(const AwardCooldown& a) const { give({4, AwardCooldown{a.cooldown}}); }
    void operator()(const AwardCustomInstance& a) const { give({5, CustomInstanceAward{a.instance, {}}}); }
    void operator()(const AwardBroadcast& a) const { give({row.key.tag, BroadcastAward{a.broadcast, {}}}); }
    void operator()(const AwardLaunchProduce& a) const { give({7, a}); }
    void operator()(const AwardMailRelationship& a) const { give({10, a}); }
    void operator()(const AwardContextFaculty& a) const { give({12, AwardCardFaculty{unnamedCard, a.faculty}}); }
    void operator()(const ContextTone& a) const { give({13, CardTone{unnamedCard, a.tone}}); }
    void operator()(const AwardContextTrend& a) const { give({14, AwardCardTrend{unnamedCard, a.faculty, a.trend}}); }

    const Config::AwardGenerateItem& row;
    Awards& given;
};

// How an award or a cost is shown. Type -1: not at all.
struct Shown {
    ResourceData as(i32 type, u32 key1, u32 key2 = 0, u64 card = 0) const {
        return entry(type, key1, key2, amount, 0, card);
    }

    ResourceData operator()(const auto&) const { return {}; }
    ResourceData operator()(const Craft& k) const { return as(Type::craft, k.craft); }
    ResourceData operator()(const Fund& k) const { return as(Type::fund, k.fund); }
    ResourceData operator()(const CapsuleAward& k) const { return as(Type::capsuleType, k.capsuleType, k.phase); }
    ResourceData operator()(const AwardQuest& k) const { return as(Type::achievement, k.key.quest, k.key.index); }
    ResourceData operator()(const Cooldown& k) const { return as(Type::cooldown, k.cooldown); }
    ResourceData operator()(const AwardCooldown& k) const { return as(Type::cooldown, k.cooldown); }
    ResourceData operator()(const CustomInstanceAward& k) const { return as(Type::scopeInstance, k.instance); }
    ResourceData operator()(const AwardCraftTrend& k) const { return as(Type::craftTrend, k.craft, k.trend); }
    ResourceData operator()(const BroadcastAward& k) const { // 6 goes to everybody, 9 to this player
        return code == 9 ? as(Type::systemBroadcast, k.broadcast) : ResourceData();
    }
    ResourceData operator()(const AwardCardFaculty& k) const { return as(Type::capsuleFaculty, k.faculty, 0, k.card); }
    ResourceData operator()(const CardTone& k) const { return as(Type::capsuleTone, k.tone, 0, k.card); }
    ResourceData operator()(const AwardCardTrend& k) const {
        return as(Type::capsuleFacultyTrend, k.faculty, k.trend, k.card);
    }

    u8 code;
    i32 amount;
};

Resources show(const auto& items, i32 type) {
    Resources list;
    for (const auto& [key, amount] : items) {
        const ResourceData data = std::visit(Shown{key.tag, amount}, key.fields);
        if (data.type >= 0 && Type::passes(data.type, type))
            list.push_back(data);
    }
    return list;
}

}

// Demands

bool Demands::areMet() const {
    return std::ranges::all_of(results, [](const ResourceDataWithErrorCode& one) { return one.code == ERROR_OK; });
}

Resources Demands::list(i32 type, bool failedOnly) const {
    Resources shown;
    for (const auto& [code, data] : results)
        if (!(failedOnly && code == ERROR_OK) && Type::passes(data.type, type))
            shown.push_back(data);
    return shown;
}

Demands demands(const Groups& groups, TellerContext card) {
    Demands checked;
    Kelm::CycleGuard guard;
    for (const u32 id : groups)
        if (const auto group = DemandGroupInfoReader::getInstance().getItem(id)) {
            const auto step = guard.enter(id); // even when it is refused: a group without entries would count as met
            Judge(guard, card).checkItems(group->items, checked);
        }
    return checked;
}

Demands checkAllDemands(const std::vector<Config::DemandGenerateItem>& items, TellerContext card) {
    Demands checked;
    Kelm::CycleGuard guard;
    Judge(guard, card).checkItems(items, checked);
    return checked;
}

bool getDemandGroupIsEnough(u32 group) {
    return DemandGroupInfoReader::getInstance().getItem(group) && demands({group}).areMet();
}

// Costs

Costs& Costs::operator+=(const Costs& more) {
    items.insert(items.end(), more.items.begin(), more.items.end());
    return *this;
}

Costs Costs::times(i64 factor) const {
    Costs product = *this;
    for (ConsumeItem& item : product.items)
        item.amount = saturatedProduct(item.amount, factor);
    return product;
}

Costs Costs::failed() const {
    Costs lacking{Wrap::combineConsumes(items)};
    std::erase_if(lacking.items, canPay);
    return lacking;
}

Resources Costs::list(i32 type, bool failedOnly) const {
    return show(failedOnly ? failed().items : Wrap::combineConsumes(items), type);
}

Costs costs(const Groups& groups, TellerContext card) {
    Costs all;
    for (const auto& [key, amount] : ConsumeGroupInfoReader::getInstance().getConsumeItemVec(groups)) {
        if (const auto* fund = key.get_if<Fund>())
            all.items.push_back(fundCost(fund->fund, amount));
        else if (const auto* cooldown = key.get_if<Cooldown>())
            all.items.push_back(cooldownCost(cooldown->cooldown, amount));
        else if (const auto* tone = key.get_if<CardTone>())
            all.items.push_back({{2, *tone}, amount});
        else if (const auto* ownTone = key.get_if<ContextTone>(); ownTone && card)
            all.items.push_back({{2, CardTone{card->serverId, ownTone->tone}}, amount});
    }
    return all;
}

bool getConsumeGroupIsEnough(u32 group) {
    return ConsumeGroupInfoReader::getInstance().getItem(group) &&
           std::ranges::all_of(costs({group}).items,
                               [](const ConsumeItem& cost) { return !cost.key.get_if<Fund>() || canPay(cost); });
}

int getCooldownLengthFromConsumeGroups(const Groups& groups) {
    int longest = 0;
    for (const ConsumeItem& cost : costs(groups).items)
        if (const auto* cooldown = cost.key.get_if<Cooldown>())
            longest = std::max(longest, player().getCoolDownLeftTime(int(cooldown->cooldown)));
    return longest;
}

Costs generateExpenseConsumeList(const Groups& expenseGroups, u8 additionMode) {
    return expenses(expenseGroups, additionMode, nullptr, [](const std::vector<u32>&) { return i64(1); });
}

Costs generateExpenseConsumeList(const Groups& expenseGroups, const std::vector<Config::ExpenseRatioPair>& ratios,
                                 u8 additionMode, TellerContext card) {
    return expenses(expenseGroups, additionMode, card, [&](const std::vector<u32>& keys) {
        i64 sum = 0;
        for (const Config::ExpenseRatioPair& pair : ratios)
            sum += std::ranges::count(keys, pair.ratioKey) * i64(pair.ratioValue);
        return sum;
    });
}

// Awards

Awards& Awards::operator+=(const Awards& more) {
    items.insert(items.end(), more.items.begin(), more.items.end());
    return *this;
}

Resources Awards::list(i32 type) const { return show(items, type); }

Awards awards(const Groups& groups) {
    const Kelm::CycleGuard oneBudget;
    Awards given;
    for (const Config::AwardGenerateItem& row : AwardGroupInfoReader::getInstance().getAwardItemVec(groups))
        std::visit(Giver{row, given}, row.key.fields);
    return given;
}

Awards awardsOfTables(const std::vector<u32>& tables) { return awards(getAwardGroups(tables)); }

Groups getAwardGroups(const std::vector<u32>& tables) {
    const Kelm::CycleGuard oneBudget;
    const auto areMet = [](const auto& items) { return checkAllDemands(items).areMet(); };
    Groups groups;
    for (const u32 table : tables)
        std::ranges::copy(AwardTableInfoReader::getInstance().getAwardGroup(int(table), areMet),
                          std::back_inserter(groups));
    return groups;
}

// Measures

Measured caculateMeasureVec(const Groups& groups, TellerContext card) {
    Measured sum;
    Kelm::CycleGuard guard;
    for (const u32 group : groups)
        Judge(guard, card).measureGroup(group, sum);
    return sum;
}

Measured caculateMeasureGroupedList(const Config::MeasureGroupedList& list, TellerContext card) {
    const Measured sum = caculateMeasureVec(list.groups, card);
    return {sum.value + list.constant, sum.code};
}
