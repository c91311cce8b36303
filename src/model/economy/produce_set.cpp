/*
 * Keeps the productions that the server has reported as running, answers questions about them and
 * sends the requests that start, hold, cancel or speed them up. A request never edits state.lines;
 * reports do that, through produceLineUpdated() and produceLineRemoved(). A start passes
 * checkLaunch() before it is sent, and a local refusal ends in onLaunchProduceProcessResult() just
 * like the server's answer. After each report finishReport() informs the city and gives one
 * waiting rule its chance, while update() regularly tries the automatic rules in turn.
 */
#include "model/economy/produce_set.h"

#include "engine/base/log.h"
#include "framework/numbers.h"
#include "model/cards/quest_set.h"
#include "model/economy/property_set.h"
#include "model/exchange.h"
#include "model/guide/hint_set.h"
#include "model/guide/novice_set.h"
#include "model/session/login_set.h"
#include "script/triggers/events.h"
#include "tables/economy.h"
#include "tables/production.h"
#include "tables/system.h"
#include "tables/texts.h"

namespace Proto {

// The trace text begins in the middle because handlers() supplies the prefix with the opening
// bracket: rule 12 with code 0 continues it as "12],code=0".
struct P_ZC_CreateProduceProcess_Ack {
    ProduceRulePair pair;
    u16 code{};
    std::string traceRest() const { return std::to_string(pair.rule) + "],code=" + std::to_string(code); }
};

struct P_ZC_ProduceProcess_Ack { // to cancelling, holding and accelerating
    u16 code{};
};

}

namespace {

using Line = Proto::ProduceLineStatus;

constexpr float recheckSeconds = 15;
constexpr int automaticStartsAtOnce = 2;

Property_Set& player() { return Property_Set::getInstance(); }
auto ruleOf(u32 id) { return ProduceRuleInfoReader::getInstance().getItem(id); }
auto occupyTypeOf(u32 id) { return ProduceOccupyTypeInfoReader::getInstance().getItem(id); }
auto lineTypeOf(u16 id) { return ProduceLineTypeInfoReader::getInstance().getItem(id); }

bool has(const std::vector<int>& list, int value) { return std::ranges::count(list, value) > 0; }

// An occupyType of 0 or less matches the rule under whichever type it runs, so more than one line
// can be selected.
bool isSelected(const Line& line, int rule, int occupyType) {
    return line.pair.rule == u32(rule) && (occupyType <= 0 || line.pair.occupyType == u32(occupyType));
}

// Widened to i64 before the multiplication. Three units of 600 seconds with 500 already
// accelerated come to 1300. A rule without a row counts as 0 seconds.
int totalSeconds(const Line& line) {
    const auto rule = ruleOf(line.pair.rule);
    return saturatedSum(i64(line.unitCount) * (rule ? rule->produceTime : 0), -i64(line.acceleratedSeconds));
}

// With 1300 seconds in total, a start at 1000 and a current time of 1500, 800 are left. Past the
// end the result turns negative; it isn't cut off at 0.
int secondsLeft(const Line& line) {
    return saturate(i64(totalSeconds(line)) + line.startTime - Login_Set::getInstance().getCurTime());
}

std::vector<int> craftsOfOccupyType(u32 id) {
    const auto type = occupyTypeOf(id);
    return type ? demandedCrafts(type->demandGroups) : std::vector<int>();
}

// A craft takes part in a production when either the rule itself or the occupy type it runs under
// has a demand on it.
bool worksIn(const Config::ProduceRuleInfo& rule, const Line& line, int craft) {
    return has(demandedCrafts(rule.demandGroups), craft) || has(craftsOfOccupyType(line.pair.occupyType), craft);
}

int entriesOf(u32 occupyType, u16 lineType) {
    const auto type = occupyTypeOf(occupyType);
    return type ? int(std::ranges::count(type->lines, lineType)) : 0;
}

// The first group that isn't met decides. The player learns which building is too low.
bool checkDemandsWithHint(const Groups& groups) {
    for (const u32 group : groups) {
        const Demands checked = demands({group});
        if (checked.areMet())
            continue;
        // Only the first unmet craft gets into the hint. When the group fails for another reason,
        // or the craft has no row or name, the answer is still false but no hint appears.
        const Resources crafts = checked.list(ResourceDataType::craft, true);
        const auto craft = crafts.empty() ? nullptr : CraftInfoReader::getInstance().getItem(u32(crafts[0].key1));
        const std::string name = craft ? StringTableInfoReader::getInstance().GetStringInfo(int(craft->nameId)) : "";
        if (!name.empty())
            Hint_Set::getInstance().processErrorhint("Error_003", {name, std::to_string(crafts[0].value)});
        return false;
    }
    return true;
}

bool isEmptyInput(const Proto::OccupyInputItem& input) {
    const auto* counting = input.occupyItem.get_if<Proto::CountingUnionOccupy>();
    return input.occupyItem.fields.index() == 0 || (counting && counting->countValue == 0);
}

// A rule that asks for nothing would run again and again.
bool mayStartByItself(const Config::ProduceRuleInfo& rule) {
    // A cooldown counts only with both a group and a positive length. The cast makes a stored
    // 4294967295 read as -1, which is no length.
    return !rule.demandGroups.empty() || !rule.consumeGroups.empty() ||
           (!rule.cooldownGroups.empty() && i32(rule.cooldownLength) > 0);
}

}

// What a report of lines means for the buildings.
struct Produce_Set::CityNews {
    // Crafts that a rule awards, with the seconds left and in total. A line that was removed
    // enters with 0 for both.
    std::vector<BulidingLvupUpdated> raised;
    std::vector<int> working;

    void add(const Proto::ProduceRulePair& pair, int left, int total) {
        const auto rule = ruleOf(pair.rule);
        if (!rule)
            return;
        const std::vector<int> awarded = awardedCrafts(*rule);
        for (const int craft : awarded)
            raised.push_back({craft, left, total});
        // A production goes into one list or the other: if it awards a craft, the crafts it
        // demands are not reported as working. The demands of the occupy type are used only when
        // the rule itself names no craft.
        if (awarded.empty()) {
            const std::vector<int> demanded = demandedCrafts(rule->demandGroups);
            std::ranges::copy(demanded.empty() ? craftsOfOccupyType(pair.occupyType) : demanded,
                              std::back_inserter(working));
        }
    }
};

void Produce_Set::init() {
    state = {};
    ProduceRuleInfoReader::getInstance().initData();
}

void Produce_Set::update(float dt) {
    state.secondsSinceRecheck += dt;
    // This sets the flag when nothing else has done so for more than 15 seconds. The flag then
    // waits until loading is complete, so a change noticed during login isn't lost.
    if (state.secondsSinceRecheck > recheckSeconds)
        onServerPropertyChangedForProduce();
    if (!state.recheckDue || !Login_Set::getInstance().isLoginLoadingComplete())
        return;
    // Cleared before the attempt, so that a change announced while the rules are being started
    // stays noted for the next update.
    state.recheckDue = false;
    state.secondsSinceRecheck = 0;
    tryActvieAutomaticProduce(automaticStartsAtOnce);
}

// What runs

const Line* Produce_Set::getProduceRuleStatus(int rule, int occupyType) const {
    // The pointer leads into state.lines, so use it at once and don't keep it across a report. If
    // several lines match, the first in the list wins.
    const auto found =
        std::ranges::find_if(state.lines, [&](const Line& line) { return isSelected(line, rule, occupyType); });
    return found == state.lines.end() ? nullptr : &*found;
}

const Line* Produce_Set::findByCraft(int rule, int craft) const {
    // The test for a positive type matters: getProduceRuleStatus() would take 0 as a wildcard and
    // return a line that has nothing to do with the craft.
    const int occupyType = getProduceRuleAndCraftOccupyType(rule, craft);
    return occupyType > 0 ? getProduceRuleStatus(rule, occupyType) : nullptr;
}

// A result of 0 can mean that nothing runs or that the time is just up; call
// getProduceRuleStatus() to tell these apart.
int Produce_Set::getProduceRuleLeftTime(int rule, int occupyType) const {
    const Line* line = getProduceRuleStatus(rule, occupyType);
    return line ? secondsLeft(*line) : 0;
}

int Produce_Set::getProduceRuleLeftTimeByCraft(int rule, int craft) const {
    const Line* line = findByCraft(rule, craft);
    return line ? secondsLeft(*line) : 0;
}

int Produce_Set::getProduceRuleTotalTimeByCraft(int rule, int craft) const {
    const Line* line = findByCraft(rule, craft);
    return line ? totalSeconds(*line) : 0;
}

std::optional<BulidingLvupUpdated> Produce_Set::getCraftIsLvUping(int craft) const {
    for (const Line& line : state.lines)
        if (const auto rule = ruleOf(line.pair.rule); rule && has(awardedCrafts(*rule), craft))
            return BulidingLvupUpdated{craft, secondsLeft(line), totalSeconds(line)};
    return std::nullopt;
}

std::vector<int> Produce_Set::getRaisedCrafts() const {
    std::vector<int> crafts;
    for (const Line& line : state.lines)
        if (const auto rule = ruleOf(line.pair.rule))
            std::ranges::copy(awardedCrafts(*rule), std::back_inserter(crafts));
    return crafts;
}

int Produce_Set::getProduceLineUsingCount(u16 lineType) const {
    if (!lineTypeOf(lineType))
        return 0;
    int count = 0;
    for (const Line& line : state.lines)
        if (const auto rule = ruleOf(line.pair.rule))
            count += int(std::ranges::count(rule->occupyTypes, line.pair.occupyType)) *
                     entriesOf(line.pair.occupyType, lineType);
    return count;
}

int Produce_Set::getCurProduceLineNum(u16 lineType) const {
    if (!lineTypeOf(lineType))
        return 0;
    int count = 0;
    for (const Line& line : state.lines)
        if (const auto rule = ruleOf(line.pair.rule))
            for (const u32 occupyType : rule->occupyTypes)
                count += entriesOf(occupyType, lineType);
    return count;
}

bool Produce_Set::hasFreeLine(u16 lineType) const {
    const auto type = lineTypeOf(lineType);
    // The limit is a role property of the player and can change at run time. With a limit of 3,
    // two used lines leave room and three don't.
    return type && getProduceLineUsingCount(lineType) < player().getRoleProperty(int(type->limitProperty));
}

std::vector<int> Produce_Set::getUpdateProduceRuleFromCraft(int craft) const {
    std::vector<int> rules;
    for (const Line& line : state.lines) {
        const auto rule = ruleOf(line.pair.rule);
        // Productions that raise the craft itself are left out; getCraftIsLvUping() reports those.
        if (rule && worksIn(*rule, line, craft) && !has(awardedCrafts(*rule), craft))
            rules.push_back(int(line.pair.rule));
    }
    return rules;
}

std::vector<int> Produce_Set::getUpdateProduceRuleFromFundType(int craft, int fundType) const {
    std::vector<int> rules;
    for (const Line& line : state.lines) {
        const auto rule = ruleOf(line.pair.rule);
        // A negative craft drops the condition on the place, so productions in all crafts are
        // considered.
        if (rule && (craft < 0 || worksIn(*rule, line, craft)) && awardsFundOfType(*rule, fundType) &&
            !has(awardedCrafts(*rule), craft))
            rules.push_back(int(line.pair.rule));
    }
    return rules;
}

// Starting

bool Produce_Set::createProduceProcess_Req(int rule) {
    const auto info = ruleOf(u32(rule));
    return info && !info->occupyTypes.empty() && createProduceProcess_Req(rule, int(info->occupyTypes.front()));
}

bool Produce_Set::createProduceProcess_Req(int rule, int occupyType, std::vector<Proto::OccupyInputItem> inputs,
                                           int multiply) {
    // The multiplier is sent as both of the first two counts, with 1 as the third.
    return createProduceProcess_Req(rule, occupyType, std::move(inputs), multiply, multiply, 1, false);
}

bool Produce_Set::createProduceProcess_Req(int rule, int occupyType, std::vector<Proto::OccupyInputItem> inputs,
                                           int count1, int count2, int count3, bool flag) {
    const Proto::ProduceRulePair pair{u32(rule), u32(occupyType)};
    // The refusal is announced to the scripts as a server answer would be, and false then means
    // that nothing was sent.
    if (const u16 code = checkLaunch(rule, occupyType); code != Proto::ERROR_OK) {
        onLaunchProduceProcessResult(pair, code);
        return false;
    }
    std::erase_if(inputs, isEmptyInput);
    // The server takes a list of pairs too; no production has a use for it.
    return sendRequest(Proto::CZ_CREATEPRODUCEPROCESS_REQ, pair, inputs, count1, count2, count3, flag, u8(0));
}

// The first check that fails decides the code, so a rule with an unmet demand yields ERROR_DEMAND
// even if its lines are full as well, and reportFullLines() isn't reached. Costs are not looked at
// here.
u16 Produce_Set::checkLaunch(int rule, int occupyType) {
    const auto info = ruleOf(u32(rule));
    if (!info)
        return Proto::ERROR_CONFIG;
    // With 0 the rule counts as a duplicate under whichever type it runs. A negative type skips
    // this check and goes on to the row lookup below.
    if (occupyType >= 0 && getProduceRuleStatus(rule, occupyType))
        return Proto::ERROR_DUPLICATE;
    if (!checkDemandsWithHint(info->demandGroups))
        return Proto::ERROR_DEMAND;
    const auto type = occupyTypeOf(u32(occupyType));
    if (!type)
        return Proto::ERROR_CONFIG;
    if (!checkDemandsWithHint(type->demandGroups))
        return Proto::ERROR_DEMAND;
    if (std::ranges::any_of(info->cooldownGroups, [](u32 id) { return player().getCoolDownLeftTime(int(id)) > 0; }))
        return Proto::ERROR_COOLDOWN;
    for (const u16 lineType : type->lines) {
        if (!lineTypeOf(lineType))
            return Proto::ERROR_CONFIG;
        if (!hasFreeLine(lineType)) {
            reportFullLines(rule, occupyType);
            return Proto::ERROR_FULL;
        }
    }
    return Proto::ERROR_OK;
}

// The scripts offer to finish the production that has least left to do.
void Produce_Set::reportFullLines(int rule, int occupyType) {
    state.notEnoughRule = rule;
    const Line* soonest = nullptr;
    int fewest = 999'999'999;
    for (const Line& line : state.lines) {
        // Compares lines of the same occupy type only. The strict comparison keeps the earlier of
        // two equals: of 300, 120 and 120 seconds the second line is chosen.
        if (line.pair.occupyType == u32(occupyType) && secondsLeft(line) < fewest) {
            fewest = secondsLeft(line);
            soonest = &line;
        }
    }
    if (!soonest)
        return;
    if (const auto running = ruleOf(soonest->pair.rule))
        if (const std::vector<int> crafts = awardedCrafts(*running); !crafts.empty())
            state.wantFinishCraft = crafts.back();
    // The event carries no data, so the rule and the craft have to be in the state before it goes
    // out.
    tellScripts(EvProduceLineNotEnoughMsg());
}

void Produce_Set::onLaunchProduceProcessResult(const Proto::ProduceRulePair& pair, u16 code) {
    // Done before the events, so that scripts which react to them already find this pair as the
    // current one. An unknown rule still becomes current, but sets no error and sends no event.
    setCurrent(pair);
    const auto rule = ruleOf(pair.rule);
    if (!rule)
        return;
    Login_Set::getInstance().setLastError(code);
    // One event goes out for each tag, so a rule without tags is launched or refused without one.
    for (const u32 tag : rule->tags)
        tellScripts(EvProduceLineLaunchResultMsg(i32(tag), code == Proto::ERROR_OK));
}

void Produce_Set::setCurrent(const Proto::ProduceRulePair& pair) {
    state.currentRule = int(pair.rule);
    state.currentOccupyType = int(pair.occupyType);
}

void Produce_Set::pushAutoCreateProduceLineUpdate(int rule) {
    state.waitingRules.push_back(rule);
    processAutoCreateProduceLineUpdate();
}

// One at a time: the line counts as taken only when the server has reported it.
void Produce_Set::processAutoCreateProduceLineUpdate() {
    // Rules ahead in the queue that have no free line are passed over and keep their place. Only
    // the first occupy type is examined, because createProduceProcess_Req(rule) starts with that
    // one.
    const auto next = std::ranges::find_if(state.waitingRules, [this](int id) {
        const auto rule = ruleOf(u32(id));
        const auto type = rule && !rule->occupyTypes.empty() ? occupyTypeOf(rule->occupyTypes.front()) : nullptr;
        return type && std::ranges::any_of(type->lines, [this](u16 lineType) { return hasFreeLine(lineType); });
    });
    if (next == state.waitingRules.end())
        return;
    const int rule = *next;
    // Taken out before the request and not put back, so a refused rule doesn't block the queue.
    // The id is copied first because erasing invalidates `next`.
    state.waitingRules.erase(next);
    createProduceProcess_Req(rule);
}

void Produce_Set::onServerPropertyChangedForProduce() {
    state.secondsSinceRecheck = 0;
    // Only notes the change; update() does the work, so several changes between two updates lead
    // to one recheck.
    state.recheckDue = true;
}

void Produce_Set::tryActvieAutomaticProduce(int most) {
    const auto config = GlobalConfigInfoReader::getInstance().getItem(1);
    if (!config)
        return;
    const u32 occupyType = config->custom.automaticProduceOccupyType;
    const auto& rules = ProduceRuleInfoReader::getInstance().getProduceUsingOccupy(occupyType);
    int started = 0;
    // The place is remembered between calls, so that rules late in the list get their turn. With
    // five rules, two starts allowed and place 3, rules 3 and 4 are started and the next call
    // begins at 0. Each rule is visited at most once in a call, and an empty list never reaches
    // the modulo.
    for (std::size_t visited = 0; visited < rules.size() && started < most; ++visited) {
        const std::size_t place = state.nextAutomaticRule % rules.size();
        state.nextAutomaticRule = place + 1;
        const int rule = int(rules[place]->produceRuleId);
        // Running rules are skipped here because the request would announce them as duplicates.
        // Refused starts add 0, so they don't use up the allowance.
        if (mayStartByItself(*rules[place]) && !getProduceRuleStatus(rule, int(occupyType)))
            started += createProduceProcess_Req(rule, int(occupyType));
    }
}

// Requests for running lines

std::vector<Line> Produce_Set::linesOf(int rule, int occupyType) const {
    // Returns copies, so the loops that send requests don't depend on state.lines staying
    // unchanged meanwhile.
    std::vector<Line> selected;
    std::ranges::copy_if(state.lines, std::back_inserter(selected),
                         [&](const Line& line) { return isSelected(line, rule, occupyType); });
    return selected;
}

void Produce_Set::holdProduceRule(int rule, int occupyType, bool held) {
    for (const Line& line : linesOf(rule, occupyType))
        sendRequest(Proto::CZ_HOLDPRODUCEPROCESS_REQ, line.pair, held);
}

void Produce_Set::removeProduceRule(int rule, int occupyType) {
    for (const Line& line : linesOf(rule, occupyType))
        sendRequest(Proto::CZ_CANCELPRODUCEPROCESS_REQ, line.pair);
}

void Produce_Set::removeProduceRuleByCraft(int rule, int craft) {
    if (const Line* line = findByCraft(rule, craft))
        sendRequest(Proto::CZ_CANCELPRODUCEPROCESS_REQ, line->pair);
}

void Produce_Set::CancelBuildingLvup(int craft) {
    // The rule is derived from the player's present level, so this finds the line only as long as
    // the raised level hasn't been reported.
    const std::optional<int> rule = levelUpRule(craft);
    if (const Line* line = rule ? getProduceRuleStatus(*rule, anyOccupyType) : nullptr)
        sendRequest(Proto::CZ_CANCELPRODUCEPROCESS_REQ, line->pair);
}

void Produce_Set::accelerateProduceRule(int rule, int occupyType, int accelerateRule) {
    for (const Line& line : linesOf(rule, occupyType)) {
        const auto type = occupyTypeOf(line.pair.occupyType);
        if (!type || type->accelerateRules.empty())
            continue;
        // A negative accelerateRule stands for the first one of the line's occupy type. An
        // explicit one must be in that type's list, or the line is skipped.
        const u32 chosen = accelerateRule < 0 ? type->accelerateRules.front() : u32(accelerateRule);
        if (std::ranges::count(type->accelerateRules, chosen) == 0)
            continue;
        // If the formula fails, no request is sent. computeAccelerateNeedCostCount() wouldn't do
        // here, since its substitute number would go out as a real cost.
        if (const std::optional<int> cost = accelerateCostCount(int(chosen), secondsLeft(line)))
            sendRequest(Proto::CZ_ACCELERATEPRODUCEPROCESS_REQ, line.pair, *cost, chosen);
    }
}

void Produce_Set::accelerateCraftProduceLine(int rule, int craft) {
    // Passes on the occupy type of the line that was found, so the same rule running under another
    // type isn't accelerated along with it.
    if (const Line* line = findByCraft(rule, craft))
        accelerateProduceRule(rule, int(line->pair.occupyType), firstAccelerateRule);
}

void Produce_Set::accelerateBuildingLvup(int craft) {
    if (const std::optional<int> rule = levelUpRule(craft))
        accelerateProduceRule(*rule, anyOccupyType, firstAccelerateRule);
}

void Produce_Set::loadProduceLine_Req() {
    // Copied before the request goes out, so a construction begun while the lines are still coming
    // in isn't among those that loadProduceLineOver() gives up.
    state.constructions = City_Set::getInstance().getConstructions();
    sendRequest(Proto::CZ_LOADPRODUCELINE_REQ);
}

// Messages

// The scripts show how many lines are free, so they hear of the properties that limit them.
void Produce_Set::tellOfLine(const Proto::ProduceRulePair& pair, bool changed) {
    // Without a change the limits aren't announced again, but the pair still becomes current and
    // the status event still goes out.
    if (const auto rule = ruleOf(pair.rule); rule && changed)
        for (const u32 id : rule->occupyTypes)
            if (const auto type = occupyTypeOf(id))
                for (const u16 line : type->lines)
                    if (const auto lineType = lineTypeOf(line))
                        player().rolePropertyUpdate(int(lineType->limitProperty));
    setCurrent(pair);
    tellScripts(EvProduceLineStatusChangedMsg());
}

void Produce_Set::finishReport(const CityNews& news) {
    City_Set& city = City_Set::getInstance();
    city.produceLineUpdated(news.raised);
    city.produceLineProcessUpdated(news.working);
    city.updateWorkingStates();
    // Comes last because state.lines is up to date by then, so a waiting rule can take a line that
    // this report has freed.
    processAutoCreateProduceLineUpdate();
}

bool Produce_Set::eraseLine(const Proto::ProduceRulePair& pair) {
    return std::erase_if(state.lines, [&](const Line& line) { return line.pair == pair; }) > 0;
}

void Produce_Set::produceLineUpdated(const std::vector<Line>& reported) {
    CityNews news;
    for (const Line& line : reported) {
        // Erasing first turns a repeated report into a replacement, so a pair isn't counted twice
        // against the line limits. The line moves to the end of the list.
        eraseLine(line.pair);
        state.lines.push_back(line);
        news.add(line.pair, secondsLeft(line), totalSeconds(line));
        tellOfLine(line.pair, true);
    }
    finishReport(news);
}

// The funds and crafts that are reported until the removal are what this production has yielded.
void Produce_Set::produceLineCompleting(const Proto::ProduceRulePair&) {
    Quest_Set::getInstance().startCollecting();
    state.completing = true;
}

void Produce_Set::produceLineRemoved(const std::vector<Proto::ProduceRulePair>& removed) {
    Quest_Set::getInstance().stopCollecting();
    // The flag is cleared by the first removal that isn't empty, and an empty one leaves it set. A
    // removal with no completion announced before it, such as after a cancel, sends no completed
    // event. If several pairs are removed, the first becomes current for that event.
    if (!removed.empty() && std::exchange(state.completing, false)) {
        setCurrent(removed.front());
        tellScripts(EvProduceLineCompletedMsg());
    }
    CityNews news;
    for (const Proto::ProduceRulePair& pair : removed) {
        // A pair that wasn't in the list gives the city no news and updates no limits, though the
        // scripts still hear of it.
        const bool ran = eraseLine(pair);
        if (ran)
            news.add(pair, 0, 0);
        tellOfLine(pair, ran);
    }
    finishReport(news);
}

void Produce_Set::CreateProduceProcess_Ack(const Proto::P_ZC_CreateProduceProcess_Ack& ack) {
    // Success adds no line here; that happens when the server reports it. On failure the city is
    // told for each awarded craft that its construction was refused.
    if (ack.code == Proto::ERROR_OK) {
        Novice_Set::getInstance().createProduceLineSucceed();
    } else {
        engine::logLine("CreateProduceProcess[%d] failed", int(ack.pair.rule));
        if (const auto rule = ruleOf(ack.pair.rule))
            for (const int craft : awardedCrafts(*rule))
                City_Set::getInstance().constructionRefused(craft);
    }
    onLaunchProduceProcessResult(ack.pair, ack.code);
}

// All lines are reported, and before them the crafts. A construction without either was lost with a connection.
void Produce_Set::loadProduceLineOver() {
    // The exchange empties the list, so another answer without a new request refuses nothing
    // again.
    for (const int craft : std::exchange(state.constructions, {}))
        City_Set::getInstance().constructionRefused(craft);
    onServerPropertyChangedForProduce();
}

Handlers Produce_Set::handlers() {
    using namespace Proto;
    using P = Produce_Set;
    // The answers to cancelling, holding and accelerating lead to no method of this class, since
    // the effect on the lines arrives through the update and removal reports.
    static const Kelm::SessionCommand list[] = {
        answer<&P::produceLineUpdated>(ZC_PRODUCELINEUPDATED_NTF),
        answer<&P::produceLineCompleting>(ZC_PRODUCELINECOMPLETE_NTF),
        answer<&P::produceLineRemoved>(ZC_PRODUCELINEREMOVED_NTF),
        answer<&P::CreateProduceProcess_Ack>(ZC_CREATEPRODUCEPROCESS_ACK,
                                             {"P_ZC_CreateProduceProcess_Ack[", Trace::withoutCode}),
        answer<&P::loadProduceLineOver>(ZC_LOADPRODUCELINE_ACK),
        notice<P_ZC_ProduceProcess_Ack>(ZC_CANCELPRODUCEPROCESS_ACK, "P_ZC_CancelProduceProcess_Ack,code="),
        notice<P_ZC_ProduceProcess_Ack>(ZC_HOLDPRODUCEPROCESS_ACK, "P_ZC_HoldProduceProcess_Ack,code="),
        notice<P_ZC_ProduceProcess_Ack>(ZC_ACCELERATEPRODUCEPROCESS_ACK, "P_ZC_AccelerateProduceProcess_Ack,code="),
    };
    return list;
}
