// The player's cards as the server reports them, with their tones and their formations, and the requests by which
// they grow. The card scripts hear of it by the events 1039 to 1050. The answers to trainings and absorbs name no
// request, but they come in the order of the requests.
#pragma once

#include "model/cards/formations.h"
#include "model/game_area.h"

#include <deque>

namespace Proto {
struct CapsuleCarryTone;
struct P_ZC_Code_Ack;
struct P_ZC_ConvertCapsuleToneByRule_Ack;
struct P_ZC_ResetFormation_Ack;
}

class Unit_Set : public GameArea<Unit_Set> {
public:
    using Owned = Proto::CapsuleCarryStatus;

    struct Training {
        u32 type = 0;
        int kind = 0;
        u32 trainId = 0;
    };
    struct Absorb {
        AbsorbedCapsule absorbed;
        int receiver = 0;
        int oldLevel = 0, oldExperience = 0; // of the receiver; level 0: unknown
        int gain = 0;
    };
    struct AbsorbedInSeries {
        int type, appearance, level, grade;
    };

    void init();         // keeps tones, tactics and what the scripts read back
    void forgetPlayer(); // they go too
    void update(float dt);

    void loadPlayerCapsule_Req();
    void loadAllCapsuleFormation(); // with the tactics, of every type

    // The cards. A pointer is null when there is none, and valid until the next message from the server.
    const Collection& collection() const { return state.cards; }
    const Owned* getCapsuleCarryStatusByType(u32 type) const { return state.cards.byType(type); }
    const Owned* findCapsuleCarryStatusByServerID(u64 serverId) const { return state.cards.byServerId(serverId); }
    bool bHasCard(u32 type, u8 phase) const;
    int getUnitAppearanceNum(int appearance) const;
    int getEventCapsuleType() const { return kept.eventCapsuleType; } // of a new card or a tone; -1: none

    // Tones.
    int getToneValue(u64 serverId, u8 toneType) const;
    void convertToneByRule_Req(u32 rule, u64 serverId, int amountA, int amountB, bool flag);

    // Training.
    void TrainCapsuleFacutly_Req(const Owned& owned, u32 trainId, int kind, const std::vector<u8>& options);
    void tryEvolutionCapsule(u32 type); // the card of a craft evolves by itself once the demands are met
    const Training& getLastTrained() const { return kept.lastTrained; }

    // Absorbing. Begin and end enclose a series into one card; its end is announced without waiting for answers.
    void beginAbsorbeCapsule(u32 receiver);
    void absorbeCapsule(u32 absorbedType, u32 receiverType);
    void endAbsorbeCapsule();
    void processAbsorbeCapsule(Proto::CapsulePhaseType absorbed); // one that the server has put into its like
    const Absorb& getLastAbsorb() const { return kept.lastAbsorb; }
    u16 getAbsorbedCapsuleUnitAppearance() const; // of the last absorb
    const std::vector<AbsorbedInSeries>& getAbsorbedInSeries() const { return state.series.absorbed; }

    // Formations and chapters.
    Formations& formations() { return formationsOfCards; }
    std::optional<std::vector<const Owned*>> getCardsInFormation(FormationKey key) const; // those still owned
    void enterChapterLevel(u32 level);                                                    // announces its enemies
    u32 getCurrentChapterLevel() const { return kept.currentChapterLevel; }
    void attackChapterLevelWithMethod(u32 level, const std::vector<u32>& methods); // with the edited formation

    void processCardCustomEvent(int customId, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params);
    const std::vector<Kelm::TinyBinary>& getCardCustomEventParams() const { return kept.cardEventArgs; }

    static Handlers handlers();

private:
    struct Series {
        bool open = false;
        int receiver = -1, oldLevel = 0, oldExperience = 0;
        std::vector<AbsorbedInSeries> absorbed;
    };
    struct State { // of one connection
        Collection cards;
        bool capsulesLoaded = false; // until then no card is new
        std::deque<Training> trainQueue;
        bool trainingEffective = false;
        std::deque<Absorb> absorbQueue;
        Series series;
    };
    struct NewCardInfo {
        u32 type;
        float secondsLeft;
    };
    struct UpdateToneInfo {
        u64 serverId;
        u8 toneType;
    };
    struct Kept {                               // of one player
        std::map<u64, std::map<u8, i32>> tones; // by server id and tone type
        std::vector<NewCardInfo> newCards;
        std::vector<UpdateToneInfo> toneUpdates;

        // What the scripts read back.
        int eventCapsuleType = -1;
        Training lastTrained;
        Absorb lastAbsorb;
        u32 currentChapterLevel = 0;
        std::vector<Kelm::TinyBinary> cardEventArgs;
    };

    Faculty levelOf(u32 type) const;
    void announceNewCards(float dt);
    void announceTones();

    void LoadPlayerCapsule_Ack() { state.capsulesLoaded = true; }
    void CapsuleUpdated_Ntf(const std::vector<Owned>& cards);
    void CapsuleRemoved_Ntf(const std::vector<u64>& serverIds);
    void CapsuleTone_Ntf(const std::vector<Proto::CapsuleCarryTone>& cards);
    void convertToneOver(const Proto::P_ZC_ConvertCapsuleToneByRule_Ack& ack);
    void TrainCapsuleFacutlyEffective_Ntf();
    void TrainCapsuleFacutly_Ack(const Proto::P_ZC_Code_Ack& ack);
    void AbsorbeCapsule_Ack(const Proto::P_ZC_Code_Ack& ack);
    void CapsuleAbsorbed_Ntf(const Proto::CapsulePhaseType& absorbed);
    void LoadCapsuleFormation_Ack(const std::vector<Proto::CapsuleFormationStatus>& statuses);
    void LoadFormationTactics_Ack(const std::vector<Proto::TacticsFormationStatus>& statuses);
    void resetFormation_Ack(const Proto::P_ZC_ResetFormation_Ack& ack);

    State state;
    Kept kept;
    Formations formationsOfCards{state.cards};
};
