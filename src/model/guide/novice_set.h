// Progress of the tutorial: a chain of records ("novice.dat"), each a list of numbered steps. Scripts finish most
// steps, the city a few. The interface hears in the next frame that one has ended and the next begins. The server
// keeps the finished steps, so the tutorial goes on after a new login. Once a player is chosen, it waits for them.
#pragma once

#include "framework/bytes/stream.h"
#include "model/game_area.h"

#include <optional>
#include <set>
#include <vector>

class Novice_Set : public GameArea<Novice_Set> {
public:
    void init() { state = {}; }
    void forgetPlayer();
    void update(float dt);

    bool getNoviceFinished(int record) const; // all its steps; false when there is no such record
    bool getNoviceStepFinished(int step) const { return state.finished.contains(step); }
    bool getNoviceStepIsProcessing(int step) const; // it isn't finished, but the one before it is

    // Begins the record's first step. If that is finished, the whole record counts as such, and the next starts.
    void startNovice(int record);
    void setNoviceBegin(int step) { state.toBegin.push_back(step); }
    void setNoviceFinished(int step); // only one that is processing
    void clearNoviceInfo();

    // What the other areas tell and ask.
    void updateNovice(const Kelm::TinyBinary& stored); // a broken one means no progress
    void createProduceLineSucceed();
    void NotifyCraftBuildingupdate(int craft);
    bool noviceCreateBuilding() const; // the player has to place a building, and may not cancel

private:
    struct State {
        std::set<int> finished;
        std::vector<int> toBegin, toEnd; // of which the interface hasn't heard yet
    };
    struct Waiting { // until the progress is known; in this order
        // Before there was a player; they count when nothing is stored.
        std::set<int> finished;
        bool clearing = false;
        std::optional<int> record;
        std::vector<int> steps;
    };

    void saveNovicePos();

    State state;
    Waiting waiting;           // outlives the connection
    std::vector<int> toGather; // steps that the next frame does for the player
};
