// What the player owns and suffers, as the server reports it: funds, crafts (the buildings with their
// levels), cooldowns, mail, and the role properties that follow from them. What is unknown answers 0.
// The scripts hear of a changed fund or role property once in a frame, however often it changed.
//
// items.h judges demands and costs by this.
#pragma once

#include "model/chat_content.h"
#include "model/economy/items.h"
#include "model/game_area.h"

#include <map>
#include <optional>
#include <set>

namespace Config {
struct VolatileProperty;
}

namespace Proto {

struct RoleCraftStatus {
    u16 craft{};
    u16 trend{};
    i16 level{};
    i32 experience{};
    i32 carried1{};
};

struct CooldownPair {
    u32 cooldown{};
    i32 endTime{}; // on the server's clock
};

struct MailCountPair {
    u16 mailType{};
    i32 count{};
};

struct P_ZC_ConvertFundByRule_Ack;
struct P_MC_MailBaseBreif_Ntf;
struct P_MC_FetchMailContent_Ack;

}

class Property_Set : public GameArea<Property_Set> {
public:
    void init() { state = {}; }
    void update(float dt);

    // Funds.
    bool hasFund(u16 fund) const { return state.funds.contains(fund); } // the server has reported it
    int getRoleFund(int fund) const;
    const std::vector<int>& getAllFund() const { return state.fundOrder; } // in the order of their first reports
    int getFundBoundValue(int fund) const;                                 // its capacity
    int getFundAddSpeed(int fund) const;
    // Whether the fund that it is gathered into is full. If not, `room` becomes what can be gathered;
    // for a fund that can't be gathered it stays as it is.
    bool isFundFull(int fund, int& room) const;
    int getCurFundType() const { return state.currentFund; } // of the event that is being told

    // Crafts.
    const Proto::RoleCraftStatus* getCraftStatus(u16 craft) const; // null: none
    int getCraftLv(int craft) const;
    int getCraftExp(int craft) const;
    const std::vector<int>& getAllCraftBuilding() const { return state.craftOrder; } // the last reported last
    int getCraftBuildingToFund(int craft) const;                                     // that it produces, or -1
    std::vector<int> getCraftBuildingToStorkFund(int craft) const;                   // that it stores at its level
    int getCraftBuildingToStorkFundValue(int craft, int fund, bool nextLevel) const;

    // Role properties: the sum of campaigns, the default, crafts with their trends, and cooldowns.
    int getRoleProperty(int id) const;
    int getRoleProperty(const std::vector<u32>& ids) const;                 // their sum
    void rolePropertyUpdate(int id) { state.changedProperties.insert(id); } // the scripts shall look at it again
    int getCurProperty() const { return state.currentProperty; }            // of the event that is being told

    // Cooldowns run until the server clears them, even beyond their end.
    int getCoolDownLeftTime(int id) const; // seconds; -1 when it doesn't run
    const std::vector<int>& getEffetingCooldownList() const { return state.cooldownOrder; }
    std::vector<int> listCooldownGroupByTag(u32 tag) const;

    // Mail.
    struct Mail {
        std::vector<Proto::ChatDataUnit> content;
        Awards attachments;
        Costs price; // of taking them
    };
    std::optional<int> getMailCount(u16 type) const;          // unread
    const Mail& getCurrentMail() const { return state.mail; } // the last fetched one that had attachments

    // Starts the rule with the first report of funds after which its demands and costs are met.
    void pushAutoCreateProduceLine(int rule) { state.waitingRules.push_back(rule); }

    void loadPlayerFund_Req();
    void loadCraftStatus_Req();
    void LoadCooldownStatus_Req(); // its answer ends the loading of the game's data
    void convertFundByRule_Req(int rule, int amount, int value, bool flag);
    void queryMailCount_Req();
    void listMailBaseBreif_Req(u16 type);
    void fetchMailContent_Req(u32 mail);
    void markMailAsRead_Req(u32 mail);
    void markMailAsDeleted_Req(u32 mail);

    static Handlers handlers();

private:
    // The sign is 1 when the source begins to count, and -1 when it ends.
    void addRoleProperty(int id, i64 delta);
    void addCraftRoleProperty(const Proto::RoleCraftStatus& status, int sign);
    void addCooldownRoleProperty(u32 cooldown, int sign);
    void addValotilePropertyFromList(const std::vector<Config::VolatileProperty>& list);
    void removeValotilePropertyFromList(const std::vector<Config::VolatileProperty>& list);
    void startWaitingRules();

    void ZC_PlayerFund_Ntf(const std::vector<Proto::FundPair>& funds);
    void ZC_PlayerCraftStatus_Ntf(const std::vector<Proto::RoleCraftStatus>& crafts);
    void convertFundOver(const Proto::P_ZC_ConvertFundByRule_Ack& ack);
    void PlayerCooldownStatus_Ntf(const std::vector<Proto::CooldownPair>& cooldowns);
    void PlayerCooldownCleared_Ntf(const std::vector<u32>& cooldowns);
    void LoadCooldownStatus_Ack();
    void MC_QueryMailCount_Ntf(const std::vector<Proto::MailCountPair>& counts);
    void MC_MailBaseBreif_Ntf(const Proto::P_MC_MailBaseBreif_Ntf& ntf);
    void MC_FetchMailContent_Ack(const Proto::P_MC_FetchMailContent_Ack& ack);

    struct State {
        std::map<int, i32> funds;
        std::map<int, Proto::RoleCraftStatus> crafts;
        std::map<u32, i32> cooldownEnds;
        std::vector<int> fundOrder, craftOrder, cooldownOrder;
        std::map<int, i64> properties;            // wide, so that what was added can be taken away again
        std::map<int, Groups> volatileProperties; // the measure groups that add to a property
        std::set<int> changedProperties, changedFunds;
        int currentFund = 0, currentProperty = 0;
        std::vector<int> waitingRules;
        std::map<u16, i32> mailCounts;
        Mail mail;
    } state;
    mutable bool measuring = false; // a volatile property: those that it reads count without their measures
};
