// The production lines that run: each is a produce rule on one of its occupy types. Building and raising
// a craft are productions too. Lines change only when the server says so; a start that can't succeed is
// refused here, and reaches the scripts like a refusal of the server. Rules of the automatic occupy type
// start by themselves.
//
// Where an occupy type selects among the lines of a rule, 0 or less takes them all.
#pragma once

#include "model/city/city_set.h"
#include "model/economy/produce_rules.h"
#include "model/game_area.h"
#include "model/script_records.h"

namespace Proto {

struct ProduceRulePair {
    u32 rule{};
    u32 occupyType{};
    bool operator==(const ProduceRulePair&) const = default;
};

struct ProduceLineStatus {
    ProduceRulePair pair;
    std::vector<OccupyInputItem> inputs;
    i32 startTime{}; // on the server's clock
    i32 acceleratedSeconds{};
    i32 unitCount{}; // times the rule's time
    i32 executeMultiplyCount{};
    i32 carried1{};
    bool held{};
};

struct P_ZC_CreateProduceProcess_Ack;

}

class Produce_Set : public GameArea<Produce_Set> {
public:
    static constexpr int anyOccupyType = -1, firstAccelerateRule = -1;

    void init();
    void update(float dt);

    // What runs. Times are seconds; without such a line they are 0.
    const std::vector<Proto::ProduceLineStatus>& getLines() const { return state.lines; } // the last reported last
    const Proto::ProduceLineStatus* getProduceRuleStatus(int rule, int occupyType) const; // the first, or null
    bool hasProduceLine(int rule) const { return getProduceRuleStatus(rule, anyOccupyType); }
    int getProduceRuleLeftTime(int rule, int occupyType) const;
    int getProduceRuleLeftTimeByCraft(int rule, int craft) const;
    int getProduceRuleTotalTimeByCraft(int rule, int craft) const;
    std::optional<BulidingLvupUpdated> getCraftIsLvUping(int craft) const;
    std::vector<int> getRaisedCrafts() const; // also those that are being built
    int getProduceLineUsingCount(u16 lineType) const;
    int getCurProduceLineNum(u16 lineType) const; // as if each line ran on all occupy types of its rule
    // The rules of the lines that work in the craft's building, but don't raise it; of those that yield a
    // fund of the type, in any building for a negative craft.
    std::vector<int> getUpdateProduceRuleFromCraft(int craft) const;
    std::vector<int> getUpdateProduceRuleFromFundType(int craft, int fundType) const;

    // What the last events were about; -1 before the first.
    int getCurrentProduceRule() const { return state.currentRule; }
    int getCurrentOccupyType() const { return state.currentOccupyType; }
    int getCurProduceLineNotEnoughProduceLine() const { return state.notEnoughRule; }
    int getCurProduceLineNotEnoughWantFinishCraft() const { return state.wantFinishCraft; }

    // Starting. False when it was refused or could not be sent.
    bool createProduceProcess_Req(int rule); // on its first occupy type; nothing for an unknown rule
    bool createProduceProcess_Req(int rule, int occupyType, std::vector<Proto::OccupyInputItem> inputs = {},
                                  int multiply = 1);
    bool createProduceProcess_Req(int rule, int occupyType, std::vector<Proto::OccupyInputItem> inputs, int count1,
                                  int count2, int count3, bool flag); // only the server knows what they mean
    void pushAutoCreateProduceLineUpdate(int rule);                   // starts it as soon as a line is free
    void onServerPropertyChangedForProduce();                         // an automatic rule may have become possible

    // Requests for running lines.
    void holdProduceRule(int rule, int occupyType, bool held);
    void removeProduceRule(int rule, int occupyType);
    void removeProduceRuleByCraft(int rule, int craft);
    void CancelBuildingLvup(int craft);
    void accelerateProduceRule(int rule, int occupyType, int accelerateRule);
    void accelerateCraftProduceLine(int rule, int craft);
    void accelerateBuildingLvup(int craft);

    void loadProduceLine_Req();

    static Handlers handlers();

private:
    struct CityNews;

    const Proto::ProduceLineStatus* findByCraft(int rule, int craft) const;
    std::vector<Proto::ProduceLineStatus> linesOf(int rule, int occupyType) const;
    bool hasFreeLine(u16 lineType) const;
    u16 checkLaunch(int rule, int occupyType);
    void reportFullLines(int rule, int occupyType);
    void onLaunchProduceProcessResult(const Proto::ProduceRulePair& pair, u16 code);
    void setCurrent(const Proto::ProduceRulePair& pair);
    void processAutoCreateProduceLineUpdate();
    void tryActvieAutomaticProduce(int most);
    bool eraseLine(const Proto::ProduceRulePair& pair);
    void tellOfLine(const Proto::ProduceRulePair& pair, bool changed);
    void finishReport(const CityNews& news);

    void produceLineUpdated(const std::vector<Proto::ProduceLineStatus>& reported);
    void produceLineCompleting(const Proto::ProduceRulePair& pair);
    void produceLineRemoved(const std::vector<Proto::ProduceRulePair>& removed);
    void CreateProduceProcess_Ack(const Proto::P_ZC_CreateProduceProcess_Ack& ack);
    void loadProduceLineOver();

    struct State {
        std::vector<Proto::ProduceLineStatus> lines;
        std::vector<int> waitingRules;  // for a free line
        std::vector<int> constructions; // whose lines are being loaded, if the server has ever heard of them
        bool completing = false;        // the next removal is a completion
        int currentRule = -1, currentOccupyType = -1;
        int notEnoughRule = -1, wantFinishCraft = -1;
        bool recheckDue = true; // of the automatic rules
        float secondsSinceRecheck = 0;
        std::size_t nextAutomaticRule = 0;
    } state;
};
