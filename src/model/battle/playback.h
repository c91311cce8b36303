// One run through a stored battle. Each step turns a record, or one effect, into changes of the field and
// into events (1027 to 1036) for the scripts of the battle, which stage it and say how long that takes.
// Skills and statuses are staged by models: their tables list implements, and each implement names a model.
//
// The scripts may skip to the result from within any event. To start anew they get another playback; this
// one is then abandoned and raises nothing more, except the remaining stages of the model at hand.
#pragma once

#include "model/battle/field.h"
#include "script/vesk_game.h"

class VeskMessage;

// What the scripts learn when they ask about "the current" skill, status, hit and so on. -1 is none.
struct CompetitionEvent {
    enum class Kind { none, skill, status };

    struct Context {            // a deferred run takes it along
        Kind kind = Kind::none; // whose parameters the model reads
        int skill = -1;
        int level = 0;
        int callingObject = -1;
        int targetUnit = -1;
        int status = -1;
        int implement = -1; // the one that names the model
        int model = -1;
    };
    struct AttributeChange {
        u8 type = 0;
        i32 difference = 0, operateValue = 0;
    };

    Context context;
    int promoter = -1;
    int effectStatus = -1; // that the effect adds or removes
    int skillPhase = 0;    // affairs of the action so far
    int hitPhase = 0;      // hits of the affair so far
    Proto::HitEffect hit;
    AttributeChange change;
    Proto::T_POS2D movedFrom, movedTo;
    std::vector<Kelm::TinyBinary> arguments; // of the last deferred run
};

// What one playback leaves to the next.
struct CompetitionStage {
    u16 fieldType = 65'535;
    std::map<int, float> customTimers;                                  // seconds left; they go with each action
    std::map<std::string, std::vector<Kelm::TinyBinary>> customRecords; // they go with each turn and action
};

class CompetitionPlayback {
public:
    using Progress = Config::CompetitionParseProgress;

    CompetitionPlayback(const CompetitionRecords& battle, CompetitionStage& stage) : battle(battle), stage(stage) {}

    void start() { playing = true; }
    void stop() { playing = false; }
    void abandon();

    // Nothing happens until the end record is there. Then steps follow each other until one is delayed.
    void update(float dt);
    void delayNextStep(float seconds) { delay += seconds; }
    void skipToResult(); // puts the units as they end, without events; the next step is the end

    // Runs the implement's model later, in the present context. The time counts down only with steps.
    void bespeak(float seconds, int implement, std::vector<Kelm::TinyBinary> arguments, VeskMessageParams params);

    Progress getCursor() const { return cursor; } // within an event: of the step that raises it
    int getTurn() const { return turn; }
    const CompetitionFieldSituation& getField() const { return field; }
    const CompetitionEvent& getEvent() const { return event; }

private:
    using Battle = CompetitionRecords;
    using Effect = Proto::CompetitionEffect;

    struct BespokeProcessInfo {
        float delay;
        int implement;
        std::vector<Kelm::TinyBinary> arguments;
        VeskMessageParams params;
        CompetitionEvent::Context context;
    };

    void next();
    void enter(const Battle::Situation& situation);
    void play(const Battle::Begin&) {}
    void play(const Battle::Situation& situation);
    void play(const Battle::TimeScale& scale);
    void play(const Battle::ActionBegin& begin);
    void play(const Battle::Affair& affair);
    void play(const Battle::Effects& record);
    void play(const Battle::AffairEnd&);
    void play(const Battle::ActionEnd&);
    void play(const Battle::Result&) {}
    void play(const Battle::End&);

    void takeEffect(const Effect& effect);
    bool raiseAlone(const Effect& effect);
    void raiseWithinSkill(const Effect& effect, int code);
    void raiseWithModels(const Effect& effect, int code);
    void raiseSubEffects(const Effect& effect);
    void endAction();

    bool selectModel(u32 implement); // false: the table lacks it
    void runModels(const std::vector<u32>& implements, int code);
    void raiseModelStages(int code);
    void runDueModels(float dt);
    void raise(const VeskMessage& message) const;

    const CompetitionRecords& battle;
    CompetitionStage& stage;

    bool playing = false, abandoned = false;
    bool skipping = false; // as soon as the end record is there
    float delay = 0;
    Progress cursor;
    int turn = 0;
    CompetitionFieldSituation field;
    CompetitionEvent event;
    std::vector<BespokeProcessInfo> bespoken;
};
