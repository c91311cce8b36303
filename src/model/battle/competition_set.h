// Battles. The server decides one and sends it as a stream of records (records.h). This area keeps the last
// one, so it can be played again and again (playback.h) and asked about (progress.h, parameters.h).
//
// Times come in milliseconds of the battle, which pass faster when the player speeds it up.
#pragma once

#include "model/battle/playback.h"
#include "model/battle/test_battle.h"
#include "model/game_area.h"

#include <memory>

class Competition_Set : public GameArea<Competition_Set> {
public:
    using Values = std::vector<Kelm::TinyBinary>;

    Competition_Set() { init(); }
    void init();
    void update(float dt);

    // The stored battle.
    const CompetitionRecords& getRecords() const { return state.records; }
    void setSelfGroup(int side) { state.selfGroup = side; }
    int getSelfGroup() const { return state.selfGroup; }
    bool getSelfIsWin() const;
    int getFieldType() const { return state.stage.fieldType; }

    // Its playback, which a new battle stops.
    void play(); // from the first record; called from within an event, with the next frame
    void skipToResult() { playback->skipToResult(); }
    void delayProcessNextCompetitionProto(int ms);
    void bespokeProcessCompetitionModel(int ms, int modelImplementId, Values arguments);
    const CompetitionPlayback& getPlayback() const { return *playback; } // until the next play()

    // What the scripts note for each other while they stage an action.
    void setCompetitionCustomTime(int key, int ms); // never shortens it
    int getCompetitionCustomTime(int key) const;    // what is left
    void setActionRecord(const std::string& name, Values values);
    Values findActionRecord(const std::string& name) const;

    // Events for the scripts of the effects. Their commands follow the speed of the battle.
    void playCompetitionEffect(int effectId, Values arguments);
    void processCompetitionEffectCustomEvent(int customId, Values arguments, VeskMessageParams params);
    const Values& getEffectPlayData() const { return state.effectPlayData; }
    const Values& getEffectCustomEventData() const { return state.effectCustomEventData; }

    TestBattle& getTestBattle() { return state.testBattle; }

    static Handlers handlers();

private:
    void renewPlayback();

    void competitionBegin_Ntf();
    void competitionSituation_Ntf(const CompetitionRecords::Situation& ntf);
    void competitionTimeScale_Ntf(const CompetitionRecords::TimeScale& ntf) { state.records.add(ntf); }
    void competitionActionBegin_Ntf(const CompetitionRecords::ActionBegin& ntf) { state.records.add(ntf); }
    void competitionAffair_Ntf(const CompetitionRecords::Affair& ntf);
    void competitionEffects_Ntf(const CompetitionRecords::Effects& ntf);
    void competitionAffairEnd_Ntf(const CompetitionRecords::AffairEnd& ntf) { state.records.add(ntf); }
    void competitionActionEnd_Ntf() { state.records.add(CompetitionRecords::ActionEnd()); }
    void competitionResult_Ntf(const CompetitionRecords::Result& ntf) { state.records.add(ntf); }
    void competitionEnd_Ntf();

    struct State {
        CompetitionRecords records;
        bool preparing = false; // the battle is whole, and the scripts have not been told yet
        int selfGroup = 0;
        CompetitionStage stage;
        Values effectPlayData, effectCustomEventData;
        TestBattle testBattle;
    };
    State state;
    std::shared_ptr<CompetitionPlayback> playback; // shared with the step that runs; never null
};
