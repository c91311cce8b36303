#include "engine/scene/work.h"

#include <algorithm>
#include <cmath>

namespace engine {

// --- Actions ---

static const Movement* stepping = nullptr;

bool stoppedInside() { return stepping && !stepping->node; }

Movement::Movement(Node& node, Action action, int tag, Repeat repeat)
    : Job(node),
      tag(tag),
      action(std::move(action)),
      repeat(repeat) {
    if (!(this->action.seconds > 0 && std::isfinite(this->action.seconds)))
        this->action.seconds = 0;
    start();
}

void Movement::start() {
    busy = true;
    play = action.start(*node);
    busy = false;
    if (!node)
        play = nullptr;
}

void Movement::step(float seconds) {
    constexpr int mostPasses = 100; // in one frame; very short passes must not hang it
    constexpr double rounding = 1e-5;

    if (begun)
        elapsed += seconds;
    begun = true;
    const double length = action.seconds;
    for (int pass = 1;; ++pass) {
        const float share = length > 0 ? float(elapsed / length) : 1;
        if (share < 1)
            return call(share);

        call(1);
        if (!node)
            return;
        if (!repeat.forever && --repeat.times == 0)
            return end();

        play = nullptr; // tidies up before the next pass reads the node
        if (node)
            start();
        if (!node)
            return;
        elapsed = length > 0 ? std::max(0.0, elapsed - length) : 0;
        if (pass == mostPasses)
            elapsed = std::fmod(elapsed, length);
        if (elapsed < rounding || pass == mostPasses)
            return;
    }
}

void Movement::call(float share) {
    if (!play)
        return;
    const Movement* outer = std::exchange(stepping, this);
    busy = true;
    play(share);
    busy = false;
    stepping = outer;
    if (!node)
        play = nullptr;
}

void Movement::end() {
    if (!node)
        return;
    const Ref<Movement> self(this);
    auto& all = node->jobs->movements;
    if (const auto found = std::ranges::find(all, self); found != all.end())
        all.erase(found);
    node = nullptr;
    if (!busy)
        play = nullptr;
}

// --- Ticks and timers ---

void Timer::set(Kind newKind, float newInterval, Call newCall) {
    kind = newKind;
    interval = newInterval;
    call = std::move(newCall);
}

bool Timer::is(Kind asked, std::string_view askedName) const {
    return (kind == Kind::tick) == (asked == Kind::tick) && name == askedName;
}

void Timer::step(float seconds) {
    if (kind == Kind::tick)
        return node->tick(seconds);
    elapsed += seconds;
    // Sums of frame lengths miss a round interval by their last bits.
    if (float(elapsed) < interval)
        return;

    const float since = float(std::exchange(elapsed, 0));
    Call running = std::move(call); // it may ask for its own name again, or cancel it
    call = nullptr;
    if (kind == Kind::once)
        end();
    if (running)
        running(since);
    if (node && !call)
        call = std::move(running);
}

void Timer::end() {
    if (!node)
        return;
    const Ref<Timer> self(this);
    auto& all = node->jobs->timers;
    if (const auto found = std::ranges::find(all, self); found != all.end())
        all.erase(found);
    node = nullptr;
    call = nullptr;
}

// --- All of one node ---

Timer* Jobs::find(Timer::Kind kind, std::string_view name) const {
    const auto found = std::ranges::find_if(timers, [&](const auto& timer) { return timer->is(kind, name); });
    return found != timers.end() ? found->get() : nullptr;
}

void Jobs::endMovements() {
    for (const auto& movement : std::vector(movements))
        movement->end();
}

void Jobs::endTimers() {
    for (const auto& timer : std::vector(timers))
        timer->end();
}

// --- All that run ---

Work::~Work() {
    for (List* list : {&movements, &timers})
        for (const auto& job : *list)
            job->listed = false;
}

void Work::begin(List& list, Ref<Job> job) {
    if (std::exchange(job->listed, true))
        return; // its node has left and entered again since the last frame
    list.push_back(std::move(job));
}

void Work::begin(Ref<Movement> movement) { begin(movements, movement); }
void Work::begin(Ref<Timer> timer) { begin(timers, timer); }

void Work::begin(Jobs& jobs) {
    for (const auto& movement : jobs.movements)
        begin(movement);
    for (const auto& timer : jobs.timers)
        begin(timer);
}

void Work::frame(float seconds) {
    const std::size_t moving = movements.size(), ticking = timers.size(); // what begins from here on waits
    step(movements, moving, seconds);
    step(timers, ticking, seconds);
}

void Work::step(List& list, std::size_t count, float seconds) {
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const Ref<Job> job = list[i]; // the list may grow meanwhile
        const Ref<Node> node(job->node);
        if (!node || !node->running()) {
            job->listed = false;
            continue;
        }
        list[kept++] = job;
        job->step(seconds);
    }
    list.erase(list.begin() + kept, list.begin() + count);
}

} // namespace engine
