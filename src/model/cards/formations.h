// Where the player's cards stand in battle. A formation type has several formations, each with its cards and its
// tactics. The scripts edit one at a time and hear of each step (1039). A submitted formation counts at once, and
// the one before it comes back if the server refuses; event 1050 tells how it ended. Enemies are shown the same way.
#pragma once

#include "model/cards/collection.h"
#include "model/script_records.h"
#include "tables/growth.h"

#include <optional>

class VeskMessage;
namespace Config {
struct FormationIndexConfig;
}

using FormationKey = Proto::CapsuleFormationKey;
using Deploys = std::vector<Config::CapsuleDeployPair>;

namespace Proto {

struct CapsuleDeployPair {
    u64 serverId{};
    u8 position{};
    bool operator==(const CapsuleDeployPair&) const = default;
};

struct CapsuleFormationStatus {
    CapsuleFormationKey key;
    std::vector<CapsuleDeployPair> deploys;
};

struct TacticsFormationStatus {
    CapsuleFormationKey key;
    std::vector<u32> tactics;
};

}

const Config::FormationIndexConfig* configOf(FormationKey key); // null when the tables have no such formation
int countDeployTag(const Deploys& deploys, int deployTag);      // 0 counts all
int getTacticsMaxCount(FormationKey key);
// Those that the formation accepts and whose demands are met, ascending and each once. None of too long a list.
std::vector<u32> filterValidTactics(FormationKey key, const std::vector<u32>& tactics);

class Formations {
public:
    struct Update {                   // what the last event about a position was about
        int removed = -1, added = -1; // cards
        int position = 0;
    };
    struct Enemy { // the one announced last
        u16 appearance = 0;
        int level = 0;
        std::vector<Proto::SkillFacultyPair> skills;
    };

    explicit Formations(const Collection& cards) : cards(cards) {}
    void init() { state = {}; } // keeps the tactics, and what was announced last
    void forgetPlayer() { kept = {}; }

    // What the server has.
    void load(const Proto::CapsuleFormationStatus& status); // without cards that the player doesn't own
    void load(const Proto::TacticsFormationStatus& status) { kept.tactics[status.key] = status.tactics; }
    const Deploys* findFormation(FormationKey key) const; // may name cards that are gone by now
    const std::map<FormationKey, Deploys>& all() const { return state.formations; }
    const std::vector<u32>& findTactics(FormationKey key) const { return Kelm::listOf(kept.tactics, key); }

    // Editing.
    void beginFormation(std::optional<FormationKey> key); // without one, nothing is being edited
    void clearFormation();
    void addFormationCard(u8 position, int card); // a negative card empties it; beyond a limit, a hint says so
    int getFormationMax(int deployTag) const;     // 0: of all cards
    bool getFormationHasdeployTag(u8 position, int deployTag) const;
    int getFormationCurRoleNum(int deployTag) const { return countDeployTag(state.edit.deploys, deployTag); }
    const Update& getUpdate() const { return kept.update; }

    // Submitting.
    void submitFormation(FormationKey key);                      // the edited cards under this key; the edit goes on
    void submitCurFormation(const std::vector<u32>& otherTypes); // also under the same index of these; ends the edit
    void submitChanges(); // the same, but not what the scripts are just being told of: they may attack at once
    void setFormation(FormationKey key, const Deploys& deploys); // edits and submits in one step
    void removeFromFormations(u32 card, const std::vector<u32>& types);
    void resetFormation_Ack(FormationKey key, u16 code);
    void submitTactics(FormationKey key, const std::vector<u32>& ids);    // only if all of them are valid
    void resetTactics_Req(FormationKey key, const std::vector<u32>& ids); // as they are; no answer comes

    // Enemies.
    void announceDeploy(u32 deployTemplate, const VeskMessage& event); // raised for each of its units
    void scrambleChallengeAsDeploy(u32 deployTemplate);
    void scrambleChallengeEnemyFormationUpdate(u16 appearance, int position, int level,
                                               std::vector<Proto::SkillFacultyPair> skills);
    const Enemy& getEnemy() const { return kept.enemy; }

private:
    struct Edit {
        std::optional<FormationKey> key;
        Deploys deploys;
        bool isShown = false; // only while the scripts hear how a submission ended
    };
    // A card that was lost and won again is another one to the server, but not to the scripts.
    using ServerDeploys = std::vector<Proto::CapsuleDeployPair>;
    struct Submission {
        Deploys before; // the formation that it replaces
        ServerDeploys sent;
    };
    struct State {
        std::map<FormationKey, Deploys> formations;
        std::map<FormationKey, ServerDeploys> atServer; // as the server has them
        std::map<FormationKey, Submission> pending;     // those that wait for their answers
        Edit edit;
    };
    struct Kept { // of one player
        std::map<FormationKey, std::vector<u32>> tactics;
        Update update;
        Enemy enemy;
    };

    const Config::FormationIndexConfig* editedConfig() const;
    bool admits(u8 position, u32 card) const;
    void announce(const std::vector<Update>& updates);
    void announce(Enemy unit, int position, const VeskMessage& event);
    void resetFormation_Req(FormationKey key, const Deploys& deploys);
    void callFormationCommitOverMsg(FormationKey key, u16 code);

    const Collection& cards;
    State state;
    Kept kept;
};
