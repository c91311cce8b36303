/*
 * Keeps a tree of nodes and carries entering, leaving, work and drawing along it. A child added to
 * a live node enters: its waiting work begins, then its children follow; leaving takes the
 * children first. The list of children may have holes and be out of order until `inOrder` mends
 * it. Callbacks may change the tree at almost any step, so the methods hold a Ref to the node,
 * walk copies of the list or count it anew, and look at `above` again before they touch a child.
 */
#include "engine/scene/node.h"

#include "engine/base/log.h"
#include "engine/gpu/canvas.h"
#include "engine/scene/work.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/trigonometric.hpp>

namespace engine {

Node::Node() = default;

Node::~Node() {
    endOwnWork();
    // All children lose their parent before any of them is called, so none can reach this
    // half-destroyed node through `above`. The list is emptied below for the same reason.
    for (const auto& child : inOrder())
        child->above = nullptr;
    for (const auto& child : std::exchange(below, {})) {
        child->leave(); // nothing, unless the owner has forgotten to call ours
        if (child->uses() == 1)
            child->endOwnWork(); // while it still lives as a whole
    }
}

// --- Place and look ---

Vec2 Node::position() const { return at; }
void Node::setPosition(Vec2 position) {
    // Here and in the setters below, a number that isn't finite changes nothing; it would spread
    // through the matrix to everything underneath.
    if (!isFinite(position))
        return;
    at = position;
    changed();
}

Vec2 Node::scale() const { return factor; }
void Node::setScale(Vec2 scale) {
    if (!isFinite(scale))
        return;
    factor = scale;
    changed();
}

Vec2 Node::anchor() const { return anchorShare; }
void Node::setAnchor(Vec2 shareOfSize) {
    if (!isFinite(shareOfSize))
        return;
    anchorShare = shareOfSize;
    changed();
}

Vec2 Node::size() const { return extent; }
void Node::setSize(Vec2 size) {
    if (!isFinite(size))
        return;
    extent = size;
    changed();
}

int Node::opacity() const { return 255; }
void Node::setOpacity(int) {}
Color Node::color() const { return {}; }
void Node::setColor(Color) {}

float Node::rotation() const { return degrees; }
void Node::setRotation(float angle) {
    if (!std::isfinite(angle))
        return;
    degrees = angle;
    changed();
}

Vec2 Node::skew() const { return slant; }
void Node::setSkew(Vec2 angles) {
    if (!isFinite(angles))
        return;
    slant = angles;
    changed();
}

bool Node::visible() const { return shown; }
void Node::setVisible(bool visible) { shown = visible; }

bool Node::cornerPlaced() const { return byCorner; }
void Node::setCornerPlaced(bool on) {
    byCorner = on;
    changed();
}

// No tilt is kept as null, which lets `renderHere` take the short way. The tilt isn't part of
// `toParent`, so the cached matrix stays good, and `toWorld`, `toLocal` and `bounds` don't know of
// it.
void Node::setTilt(const glm::mat4& turn) {
    if (turn == glm::mat4(1))
        tilt = nullptr;
    else if (tilt)
        *tilt = turn;
    else
        tilt = std::make_unique<glm::mat4>(turn);
}

// --- Tree ---

void Node::add(Ref<Node> child) {
    // Read before the call, since the child is moved away in it and the order of arguments isn't
    // fixed.
    const int z = child ? child->order : 0, tag = child ? child->label : noTag;
    insert(std::move(child), z, tag);
}

void Node::add(Ref<Node> child, int z) {
    const int tag = child ? child->label : noTag;
    insert(std::move(child), z, tag);
}

void Node::add(Ref<Node> child, int z, int tag) { insert(std::move(child), z, tag); }

void Node::insert(Ref<Node> child, int z, int tag) {
    // Goes on through content within content. `addOwn` is the way to add to this very node.
    if (Node* inner = content.get())
        inner->insert(std::move(child), z, tag);
    else
        addOwn(std::move(child), z, tag);
}

// A node that was its own content would make `insert` call itself without end.
void Node::setContent(Node* inner) { content = inner == this ? nullptr : inner; }

void Node::addOwn(Ref<Node> child, int z, int tag) {
    if (!child)
        return logFault("a node was given no child to add");
    // Climbs from this node to the root, so it is true for the node itself and for each of its
    // ancestors. Such a child would close a ring, and every walk up the tree would run forever.
    const auto standsBelow = [this](const Node* other) {
        const Node* node = this;
        while (node && node != other)
            node = node->above;
        return node != nullptr;
    };
    if (standsBelow(child.get()))
        return logFault("a node can't be added below itself");

    const Ref<Node> self(this); // what leaves or enters may drop this node
    // A child that is already here only changes its place. It doesn't leave, and if it is live the
    // `enter` at the end does nothing.
    if (child->above == this) {
        takeOut(*child);
    } else {
        child->detach();
        if (!child->above)
            child->leave(); // an owner had entered it
        if (child->above || standsBelow(child.get()))
            return; // one of the two has found another place while it left
    }
    child->order = z;
    child->label = tag;
    child->above = this;
    // It must stand in the list, with its parent set, before its callbacks run.
    place(child);
    if (live)
        child->enter();
}

void Node::place(Ref<Node> child, bool first) {
    static std::int64_t arrivals = 0;
    // Arrivals only grow, so they settle the order among equal z. Those moved first count
    // downwards: after 41 an ordinary child gets 42, one moved first -42, and the next one moved
    // first -43, which puts it ahead of that.
    child->arrival = first ? -++arrivals : ++arrivals;
    child->slot = below.size();
    unsorted = unsorted || first || foremost || (!below.empty() && child->order < below.back()->order);
    // `foremost` is the arrival of the earliest child moved first since the last ordinary placing.
    // Those at or below it stand ahead whatever their z; the next ordinary placing sets it to 0,
    // and z rules again for all.
    if (!first || !foremost)
        foremost = first ? child->arrival : 0;
    below.push_back(std::move(child));
}

// Leaves a hole instead of closing the gap, so the slots of the others stay right and removing is
// cheap. The caller must hold a Ref, as the list's may be the last.
void Node::takeOut(Node& child) {
    below[child.slot] = nullptr;
    // Taking c out of [a, hole, c] counts two holes, then drops both from the end: [a] is left
    // with none.
    for (++holes; !below.empty() && !below.back(); --holes) // the last one is never a hole
        below.pop_back();
    // Closes the gaps once they outnumber half the list, so it can't grow without bound.
    if (holes > below.size() / 2) // of a node that nobody walks
        inOrder();
}

// The reference is to the list itself, which callbacks may change; copy it before calling any.
const std::vector<Ref<Node>>& Node::inOrder() const {
    if (holes == 0 && !unsorted)
        return below;
    std::erase_if(below, [](const Ref<Node>& child) { return !child; });
    const auto before = [ahead = foremost](const Ref<Node>& a, const Ref<Node>& b) {
        if (ahead && std::min(a->arrival, b->arrival) <= ahead)
            return a->arrival < b->arrival;
        return std::pair(a->order, a->arrival) < std::pair(b->order, b->arrival);
    };
    // A few late ones are moved into place one by one, which is cheaper than sorting a long list
    // because a single child came. More than 8 from the first that is out of order: sort
    // everything.
    auto late = unsorted ? std::is_sorted_until(below.begin(), below.end(), before) : below.end();
    if (below.end() - late > 8)
        std::sort(below.begin(), below.end(), before);
    else
        for (; late != below.end(); ++late)
            std::rotate(std::upper_bound(below.begin(), late, *late, before), late, late + 1);
    // `takeOut` finds a child by its slot, so each must be numbered again.
    for (std::size_t i = 0; i < below.size(); ++i)
        below[i]->slot = i;
    holes = 0;
    unsorted = false;
    return below;
}

// Only takes the node out of the tree. Its actions and timers wait in `jobs` and begin again when
// it enters somewhere; `remove` ends them.
Ref<Node> Node::detach() {
    const Ref<Node> self(this), from(above);
    // Both are held, since leaving may drop the last other reference to either.
    if (!from)
        return self;
    leave(); // while it still has its parent
    // While leaving it may have been taken out or given to another parent; then the old one must
    // not touch it.
    if (above == from.get()) {
        from->takeOut(*this);
        above = nullptr;
    }
    return self;
}

void Node::remove() {
    const Ref<Node> self = detach();
    // A node that found a new parent while it left keeps its work.
    if (!above)
        endWork();
}

void Node::clear() {
    if (Node* inner = content.get())
        return inner->clear();
    const Ref<Node> self(this);
    // A copy, which also keeps each child alive until the walk is over. From last to first; those
    // that have moved elsewhere meanwhile are passed over.
    const auto all = inOrder();
    for (auto child = all.rbegin(); child != all.rend(); ++child)
        if ((*child)->above == this)
            (*child)->remove();
}

void Node::removeTagged(int tag) {
    if (Node* inner = content.get())
        return inner->removeTagged(tag);
    const Ref<Node> self(this);
    for (const auto& child : std::vector(inOrder()))
        if (child->label == tag && child->above == this)
            child->remove();
}

Node* Node::tagged(int tag) const {
    for (const auto& child : children())
        if (child->label == tag)
            return child.get();
    return nullptr;
}

std::span<const Ref<Node>> Node::children() const {
    if (const Node* inner = content.get())
        return inner->children();
    return inOrder();
}

std::span<const Ref<Node>> Node::ownChildren() const { return inOrder(); }

Node* Node::parent() const { return above; }

int Node::z() const { return order; }
// Placing gives a new arrival, so the node goes behind all others of the same z, even if its z
// hasn't changed.
void Node::setZ(int z) {
    order = z;
    if (!above)
        return;
    const Ref<Node> self(this);
    above->takeOut(*this);
    above->place(self);
}

int Node::tag() const { return label; }
void Node::setTag(int tag) { label = tag; }

// The z stays as it was, and the place ahead lasts until a child is next placed in the ordinary
// way.
void Node::moveFirst() {
    if (!above)
        return;
    const Ref<Node> self(this);
    above->takeOut(*this);
    above->place(self, true);
}

bool Node::running() const { return live; }

void Node::enter() {
    // Entering in the middle of `leave` is only noted here; `leave` makes up for it at its end, so
    // the two never overlap on one node.
    returns = departs; // then it enters once it has left
    if (live || departs)
        return;
    const Ref<Node> self(this);
    // Set before the callbacks: what `entered` starts sees a live node and begins itself at once,
    // while the work that was waiting is begun here, and so neither begins twice.
    live = true;
    if (Work* all = Work::find(); all && jobs)
        all->begin(*jobs);
    entered();
    if (below.empty())
        return;
    for (const auto& child : std::vector(inOrder())) // callbacks may change the list
        if (live && child->above == this)
            child->enter();
}

void Node::leave() {
    // Takes back an entry that was put off, so the last call wins.
    returns = false;
    if (!live)
        return;
    const Ref<Node> self(this);
    // Already off while the children leave, so a second `leave` from a callback ends at once and
    // new work waits for the next entry.
    live = false;
    departs = true;
    if (!below.empty()) {
        const auto all = inOrder();
        for (auto child = all.rbegin(); child != all.rend(); ++child)
            if ((*child)->above == this)
                (*child)->leave();
    }
    leaving();
    departs = false;
    if (returns)
        enter();
}

// --- Work ---

Jobs& Node::work() {
    if (!jobs)
        jobs = std::make_unique<Jobs>();
    return *jobs;
}

void Node::run(Action action, int tag, Repeat repeat) {
    if (!action || (!repeat.forever && repeat.times <= 0))
        return;
    // Kept in `jobs` in either case. If the node isn't live the movement waits there until `enter`
    // begins it.
    const auto movement = make<Movement>(*this, std::move(action), tag, repeat);
    work().movements.push_back(movement);
    if (Work* all = Work::find(); all && live)
        all->begin(movement);
}

void Node::stop(int tag) {
    if (!jobs)
        return;
    // Only the first movement with this tag ends; others with the same one go on.
    const auto found = std::ranges::find(jobs->movements, tag, [](const auto& movement) { return movement->tag; });
    if (found != jobs->movements.end())
        (*found)->end();
}

void Node::stopActions() {
    if (jobs)
        jobs->endMovements();
}

Timer& Node::timer(TimerKind kind, std::string name) {
    // A known timer is handed back, so `every` or `once` under a name already in use sets it anew
    // instead of adding a second.
    if (Timer* known = work().find(kind, name))
        return *known;
    const auto timer = make<Timer>(*this, kind, std::move(name));
    jobs->timers.push_back(timer);
    if (Work* all = Work::find(); all && live)
        all->begin(timer);
    return *timer;
}

void Node::setTicking(bool on) {
    if (on)
        timer(Timer::Kind::tick);
    else if (Timer* ticking = jobs ? jobs->find(Timer::Kind::tick) : nullptr)
        ticking->end();
}

void Node::every(std::string name, float seconds, std::function<void(float elapsed)> call) {
    if (std::isfinite(seconds))
        timer(Timer::Kind::every, std::move(name)).set(Timer::Kind::every, seconds, std::move(call));
}

void Node::once(std::string name, float seconds, std::function<void()> call) {
    if (std::isfinite(seconds) && call)
        timer(Timer::Kind::once, std::move(name)).set(Timer::Kind::once, seconds, [call = std::move(call)](float) {
            call();
        });
}

void Node::cancel(std::string_view name) {
    if (Timer* timer = jobs ? jobs->find(Timer::Kind::every, name) : nullptr)
        timer->end();
}

void Node::endOwnWork() {
    if (!jobs)
        return;
    jobs->endMovements();
    jobs->endTimers();
}

void Node::endWork() {
    endOwnWork();
    // The list is asked anew each round and the child is held, in case ending its work changes the
    // tree.
    for (std::size_t i = 0; i < inOrder().size(); ++i)
        Ref(below[i])->endWork();
}

// --- Geometry ---

Vec2 Node::pivot() const { return byCorner ? at + anchorShare * extent : at; }

const glm::mat4& Node::toParent() const {
    if (!stale)
        return matrix;
    // The columns are what scale, then skew, then rotation make of the node's axes.
    Vec2 x(factor.x, 0), y(0, factor.y);
    if (degrees != 0 || slant != Vec2(0)) {
        // Positive degrees turn clockwise: at 90 the x axis (1, 0) becomes (0, -1). The skew's x
        // leans the y axis and its y the x axis.
        const float turn = glm::radians(degrees), c = std::cos(turn), s = std::sin(turn);
        const Vec2 lean = glm::tan(glm::radians(slant));
        const auto turned = [&](Vec2 v) { return Vec2(v.x * c + v.y * s, v.y * c - v.x * s); };
        x = turned(Vec2(1, lean.y) * factor.x);
        y = turned(Vec2(lean.x, 1) * factor.y);
    }
    // The origin is set so that the anchor lands on the pivot. Size 100 by 50, anchor 0.5, scale 2
    // and position (200, 100) give (200 - 2 * 50, 100 - 2 * 25) = (100, 50).
    const Vec2 inside = anchorShare * extent, origin = pivot() - x * inside.x - y * inside.y;
    matrix[0] = {x, 0, 0};
    matrix[1] = {y, 0, 0};
    matrix[3] = {origin, 0, 1};
    stale = false;
    return matrix;
}

static Vec2 apply(const glm::mat4& matrix, Vec2 point) {
    return Vec2(matrix[0]) * point.x + Vec2(matrix[1]) * point.y + Vec2(matrix[3]);
}

Vec2 Node::toWorld(Vec2 local) const {
    for (const Node* node = this; node; node = node->above)
        local = apply(node->toParent(), local);
    return local;
}

Vec2 Node::toLocal(Vec2 world) const {
    constexpr Vec2 outOfReach{-1e9f}; // nobody touches what has no area
    glm::mat4 toRoot = toParent();
    for (const Node* node = above; node; node = node->above)
        toRoot = node->toParent() * toRoot;
    // Solves local.x * x + local.y * y = way by Cramer's rule; `area` is the determinant, 0 when
    // the axes lie on one line or one has no length.
    const Vec2 x(toRoot[0]), y(toRoot[1]), way = world - Vec2(toRoot[3]);
    const float area = x.x * y.y - x.y * y.x;
    if (area == 0)
        return outOfReach;
    const Vec2 local = Vec2(way.x * y.y - way.y * y.x, way.y * x.x - way.x * x.y) / area;
    // An area next to 0 can still overflow the quotient.
    return isFinite(local) ? local : outOfReach;
}

Vec2 Node::worldAnchor() const { return toWorld(anchorShare * extent); }

// Multiplies the bare factors. Rotation and skew along the way don't count.
Vec2 Node::worldScale() const {
    Vec2 product{1};
    for (const Node* node = this; node; node = node->above)
        product *= node->factor;
    return product;
}

Rect Node::bounds() const {
    const glm::mat4& m = toParent();
    const Vec2 a = apply(m, {0, 0}), b = apply(m, {extent.x, 0}), c = apply(m, {0, extent.y}), d = apply(m, extent);
    // In the parent's coordinates. A turn or a negative scale can make any of the four corners the
    // lowest, so all are compared.
    const Vec2 low = glm::min(glm::min(a, b), glm::min(c, d)), high = glm::max(glm::max(a, b), glm::max(c, d));
    return {low, high - low};
}

// --- Drawing ---

void Node::setFilter(Filter newFilter) {
    filter = newFilter ? std::make_shared<const Filter>(std::move(newFilter)) : nullptr;
}

void Node::render(Canvas& canvas) {
    if (!shown)
        return;
    if (!filter)
        return renderHere(canvas);
    const auto active = filter; // it may replace itself
    (*active)(canvas, [this, &canvas] { renderHere(canvas); });
}

void Node::renderHere(Canvas& canvas) {
    if (!tilt) {
        const View here(canvas, toParent());
        return renderContent(canvas);
    }
    const glm::vec3 middle(pivot(), 0);
    // Moved to the pivot, tilted and moved back, so the pivot stays where it is. It stands left of
    // `toParent` and so acts after it, in the parent's space.
    const glm::mat4 tilted = glm::translate(glm::translate(canvas.view(), middle) * *tilt, -middle);
    const Matrices here(canvas, canvas.projection(), tilted * toParent());
    renderContent(canvas);
}

static void prefetch(const void* memory, std::size_t size) {
    // One step for each 64 bytes. A prefetch is only a hint and doesn't fault, so the size may
    // reach beyond the object.
    for (std::size_t line = 0; memory && line < size; line += 64)
        __builtin_prefetch(static_cast<const char*>(memory) + line);
}

void Node::renderContent(Canvas& canvas) {
    std::size_t i = 0;
    const auto count = [this] { return (holes || unsorted ? inOrder() : below).size(); }; // drawing may change them
    // Children with a negative z are drawn behind the node's own picture, the rest in front. The
    // Ref keeps a child alive that removes itself while it draws.
    for (; i < count() && below[i]->order < 0; ++i)
        Ref(below[i])->render(canvas);
    paint(canvas);
    for (; i < count(); ++i) {
        // Thousands of widgets don't fit the processor's cache: ask early for those that come soon, then
        // for their lists, then for the pictures in these.
        if (i + 12 < below.size()) {
            // Child 12 is asked for at i = 0, its list at 4, its first picture at 8, and it is
            // drawn at 12: each stage reads what an earlier one fetched. `count` has just closed
            // all holes, so the entries ahead aren't null.
            prefetch(below[i + 12].get(), sizeof(Node));
            prefetch(below[i + 8]->below.data(), 1);
            if (const auto& parts = below[i + 4]->below; !parts.empty())
                prefetch(parts.front().get(), 2 * sizeof(Node));
        }
        Ref(below[i])->render(canvas);
    }
}

} // namespace engine
