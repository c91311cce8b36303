#include "model/guide/novice_set.h"

#include "framework/bytes/blob.h"
#include "model/city/city_set.h"
#include "model/economy/property_set.h"
#include "model/exchange.h"
#include "model/session/client_customs_set.h"
#include "model/session/login_set.h"
#include "tables/drama.h"
#include "ui/manager/ui_manager.h"

namespace {

constexpr int none = -1;

constexpr int produceSteps[] = {27, 30, 35, 40}; // end when a production starts
constexpr int placingSteps[] = {27, 30, 35};

struct CraftLesson {
    u16 craft;
    int gatherStep; // gathers the craft's funds and ends by itself
    int builtStep;  // ends when the craft has level 1
};
constexpr CraftLesson craftLessons[] = {{3001, 31, 32}, {5001, 36, 37}, {4001, 41, 42}};

const CraftLesson* lessonGatheringAt(int step) {
    const auto lesson = std::ranges::find(craftLessons, step, &CraftLesson::gatherStep);
    return lesson == std::end(craftLessons) ? nullptr : lesson;
}

const NoviceInfoReader& records() { return NoviceInfoReader::getInstance(); }

// Before there is a player, nothing is stored that could still come.
bool isProgressKnown() {
    return Login_Set::getInstance().getPlayerID() == 0 ||
           ClientCustoms_Set::getInstance().isKnown(ClientCustoms_Set::noviceKey);
}

// Of a step that is listed several times, the first place counts.
int getNextStep(int step) {
    for (const auto& record : records()) {
        const auto place = std::ranges::find(record->steps, step);
        if (place == record->steps.end())
            continue;
        if (place + 1 != record->steps.end())
            return place[1];
        const auto next = records().getItem(u32(record->nextRecordId));
        return next && !next->steps.empty() ? next->steps.front() : none;
    }
    return none;
}

}

void Novice_Set::forgetPlayer() {
    state = {};
    waiting = {};
    toGather.clear();
}

bool Novice_Set::getNoviceFinished(int id) const {
    const auto record = records().getItem(u32(id));
    return record && std::ranges::all_of(record->steps, [this](int step) { return getNoviceStepFinished(step); });
}

// Of a step that is listed several times, the last place counts.
bool Novice_Set::getNoviceStepIsProcessing(int step) const {
    if (getNoviceStepFinished(step))
        return false;

    int predecessor = none, recordId = none;
    for (const auto& record : records())
        for (std::size_t i = 0; i < record->steps.size(); ++i)
            if (record->steps[i] == step) {
                predecessor = i == 0 ? none : record->steps[i - 1];
                recordId = int(record->recordId);
            }
    if (predecessor != none)
        return predecessor > 0 && getNoviceStepFinished(predecessor);

    const auto before = records().getItem(u32(records().getprevious(recordId)));
    return !before || before->steps.empty() || getNoviceStepFinished(before->steps.back());
}

void Novice_Set::startNovice(int id) {
    if (!isProgressKnown()) {
        waiting.record = id;
        return;
    }
    for (std::set<int> skipped; skipped.insert(id).second;) { // the table may lead in a circle
        const auto record = records().getItem(u32(id));
        if (!record || record->steps.empty())
            return;
        if (!getNoviceStepFinished(record->steps.front()))
            return UIManager::getInstance().beginNovice(record->steps.front());
        state.finished.insert(record->steps.begin(), record->steps.end());
        id = record->nextRecordId;
    }
}

void Novice_Set::setNoviceFinished(int step) {
    if (getNoviceStepFinished(step))
        return;
    if (!isProgressKnown())
        return waiting.steps.push_back(step);
    if (!getNoviceStepIsProcessing(step))
        return doTraceLog(std::to_string(step) + " qian xu not  finish");
    state.finished.insert(step);
    state.toEnd.push_back(step);
    saveNovicePos();
}

void Novice_Set::clearNoviceInfo() {
    state = {};
    if (isProgressKnown())
        saveNovicePos();
    else
        waiting = {.clearing = true};
}

void Novice_Set::saveNovicePos() {
    Kelm::TinyBinary blob;
    try {
        blob << std::vector<i32>(state.finished.begin(), state.finished.end());
    } catch (const Kelm::OutOfBoundException& error) {
        return reportUnwritten(Proto::CA_UPDATECLIENTCUSTOMDATA_REQ, error);
    }
    if (!ClientCustoms_Set::getInstance().CA_UpdateClientCustomData_Req(ClientCustoms_Set::noviceKey, blob))
        waiting.finished = state.finished; // there is no player yet
}

void Novice_Set::updateNovice(const Kelm::TinyBinary& stored) {
    std::vector<i32> steps;
    try {
        stored >> steps;
    } catch (const Kelm::OutOfBoundException&) {
        steps.clear();
    }
    state.finished = {steps.begin(), steps.end()};

    const Waiting calls = std::exchange(waiting, {});
    if (stored.empty() && !calls.finished.empty()) {
        state.finished = calls.finished;
        saveNovicePos();
    }
    if (calls.clearing)
        clearNoviceInfo();
    if (calls.record)
        startNovice(*calls.record);
    for (const int step : calls.steps)
        setNoviceFinished(step);
}

void Novice_Set::createProduceLineSucceed() {
    for (const int step : produceSteps)
        if (!isProgressKnown() || getNoviceStepIsProcessing(step))
            setNoviceFinished(step);
}

void Novice_Set::NotifyCraftBuildingupdate(int craft) {
    for (const CraftLesson& lesson : craftLessons)
        if (lesson.craft == craft && Property_Set::getInstance().getCraftLv(lesson.craft) == 1)
            setNoviceFinished(lesson.builtStep);
}

bool Novice_Set::noviceCreateBuilding() const {
    return std::ranges::any_of(placingSteps, [this](int step) { return getNoviceStepIsProcessing(step); });
}

// Each queue is taken out first: what the scripts add to it meanwhile waits for the next frame.
void Novice_Set::update(float) {
    for (const int step : std::exchange(toGather, {})) {
        City_Set::getInstance().gatherCraftFund(lessonGatheringAt(step)->craft);
        setNoviceFinished(step);
    }

    UIManager& ui = UIManager::getInstance();
    for (const int step : std::exchange(state.toBegin, {}))
        ui.beginNovice(step);

    for (const int step : std::exchange(state.toEnd, {})) {
        ui.finishNovice(step);
        const int next = getNextStep(step);
        if (next != none)
            ui.beginNovice(next);
        if (lessonGatheringAt(next))
            toGather.push_back(next);
    }
}
