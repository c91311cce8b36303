// Running actions, ticks and timers. A node owns its jobs, whether it runs or waits; `Work`
// knows those of running nodes in the order in which they began.
#pragma once

#include "engine/base/current.h"
#include "engine/scene/node.h"

#include <string>
#include <vector>

namespace engine {

struct Job : Object {
    explicit Job(Node& node) : node(&node) {}
    virtual void step(float seconds) = 0;

    Node* node;          // null: it has ended
    bool listed = false; // `Work` knows it
};

struct Movement : Job { // an action on a node
    Movement(Node& node, Action action, int tag, Repeat repeat);
    void step(float seconds) override;
    void end(); // lets go of the step function now, or right after it has returned

    const int tag;

private:
    void start();
    void call(float share);

    Action action;
    Repeat repeat;
    Action::Step play;
    double elapsed = 0; // of this pass
    bool begun = false, busy = false;
};

enum class TimerKind { tick, every, once };

struct Timer : Job {
    using Kind = TimerKind;
    using Call = std::function<void(float elapsed)>;
    Timer(Node& node, Kind kind, std::string name = {}) : Job(node), kind(kind), name(std::move(name)) {}
    void set(Kind kind, float interval, Call call); // the count goes on
    void step(float seconds) override;
    void end();
    bool is(Kind kind, std::string_view name) const; // ticks are apart, all others have one space of names

private:
    Kind kind;
    const std::string name;
    float interval = 0;
    Call call{};
    double elapsed = 0; // since the last call
};

struct Jobs { // of one node
    std::vector<Ref<Movement>> movements;
    std::vector<Ref<Timer>> timers;

    Timer* find(Timer::Kind kind, std::string_view name = {}) const;
    void endMovements();
    void endTimers();
};

class Work : public Current<Work> {
public:
    ~Work();
    void begin(Jobs& jobs); // of a node that enters
    void begin(Ref<Movement> movement);
    void begin(Ref<Timer> timer);
    void frame(float seconds);

private:
    using List = std::vector<Ref<Job>>;
    static void begin(List& list, Ref<Job> job);
    static void step(List& list, std::size_t count, float seconds);

    List movements, timers; // jobs that have ended or wait are dropped in passing
};

} // namespace engine
