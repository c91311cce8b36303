// A place in the tree that is drawn. A parent owns its children and hands on its position,
// scale, rotation and visibility to them, but neither opacity nor colour.
//
// A node enters when it joins the running scene, its children after it, and leaves in the
// opposite order. Its work (actions, ticks, timers) goes on only in between. Each callback may
// stop work, start more, or remove its own node.
//
// Lengths are points, y goes up, angles are degrees clockwise. What isn't finite changes nothing.
#pragma once

#include "engine/base/object.h"
#include "engine/base/types.h"
#include "engine/scene/action.h"

#include <cstdint>
#include <functional>
#include <glm/mat4x4.hpp>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Canvas;
enum class TimerKind;
struct Jobs;
struct Movement;
struct Timer;

class Node : public Object {
public:
    Node();
    ~Node() override;

    // Place and look. Widgets replace the virtual ones; actions go through them.
    virtual Vec2 position() const;
    virtual void setPosition(Vec2 position);
    virtual Vec2 scale() const;
    virtual void setScale(Vec2 scale);
    virtual Vec2 anchor() const;
    virtual void setAnchor(Vec2 shareOfSize);
    virtual Vec2 size() const;
    virtual void setSize(Vec2 size);
    virtual int opacity() const; // a plain node has neither: it answers 255 and white
    virtual void setOpacity(int opacity);
    virtual Color color() const;
    virtual void setColor(Color color);
    float rotation() const;
    void setRotation(float degrees);
    Vec2 skew() const;
    void setSkew(Vec2 degrees);
    bool visible() const;
    void setVisible(bool visible);
    bool cornerPlaced() const; // position names the lower left corner
    void setCornerPlaced(bool on);
    void setTilt(const glm::mat4& turn); // in space, about the anchor point; only for drawing

    // Tree.
    void add(Ref<Node> child); // with the z and tag it has
    void add(Ref<Node> child, int z);
    void add(Ref<Node> child, int z, int tag);
    Ref<Node> detach();                             // leaves its parent, its work waits
    void remove();                                  // leaves its parent, its work ends
    virtual void clear();                           // removes all children
    void removeTagged(int tag);                     // removes all with this tag
    Node* tagged(int tag) const;                    // the first with this tag
    std::span<const Ref<Node>> children() const;    // in drawing order
    std::span<const Ref<Node>> ownChildren() const; // likewise, but never those of an inner node: see setContent()
    Node* parent() const;
    int z() const;
    void setZ(int z); // last among its equals
    int tag() const;
    void setTag(int tag);
    void moveFirst();     // first of all, until a child is added or given a z; then first among its equals
    bool running() const; // part of the running scene
    void enter();         // both for the owner of a node that is no child
    void leave();
    Weak<Object> info; // what a caller ties to the node

    // Work.
    void run(Action action, int tag = noTag, Repeat repeat = {});
    void stop(int tag); // the first action with this tag
    void stopActions();
    void setTicking(bool on);
    // One space of names for both. Asking again for a running name changes its interval and its
    // call, and the count goes on.
    void every(std::string name, float seconds, std::function<void(float elapsed)> call); // 0: every frame
    void once(std::string name, float seconds, std::function<void()> call);
    void cancel(std::string_view name);

    // Geometry, of the place as drawn and without tilts.
    const glm::mat4& toParent() const;
    Vec2 toWorld(Vec2 local) const;
    Vec2 toLocal(Vec2 world) const; // far away when the node is scaled to nothing
    Vec2 worldAnchor() const;
    Vec2 worldScale() const; // product of the scales up to the root
    Rect bounds() const;     // in the parent's space

    // Drawing.
    virtual void render(Canvas& canvas);
    // Decides how and where the node and its subtree get drawn, and calls `renderNode` for it.
    using Filter = std::function<void(Canvas&, const std::function<void()>& renderNode)>;
    void setFilter(Filter filter);

protected:
    virtual void insert(Ref<Node> child, int z, int tag); // every add() ends here
    void setContent(Node* inner);                         // whose children the tree calls mean
    void addOwn(Ref<Node> child, int z, int tag = noTag); // to this node all the same
    virtual void renderContent(Canvas& canvas);           // children below z 0, paint(), the others
    virtual void paint(Canvas&) {}                        // the node's own picture
    virtual void entered() {}                             // before its children
    virtual void leaving() {}                             // after its children
    virtual void tick(float) {}                           // the frame's seconds

private:
    friend class Stage; // ends the work of a scene that it lets go
    friend Timer;
    friend Movement;

    void takeOut(Node& child);
    void place(Ref<Node> child, bool first = false); // else last among its equals
    const std::vector<Ref<Node>>& inOrder() const;
    void endWork(); // of the whole subtree
    void endOwnWork();
    void changed() { stale = true; }
    Vec2 pivot() const; // where the anchor point lies in the parent
    void renderHere(Canvas& canvas);
    Jobs& work();
    Timer& timer(TimerKind kind, std::string name = {}); // a new one, or the one that has the name

    Vec2 at{0}, factor{1}, anchorShare{0}, extent{0}, slant{0};
    float degrees = 0;
    int order = 0, label = noTag;
    bool shown = true, byCorner = false, live = false;
    bool departs = false, returns = false; // in the middle of leave(); has been entered again meanwhile
    mutable bool stale = true;             // `matrix` has to be computed again
    mutable glm::mat4 matrix{1};
    std::unique_ptr<glm::mat4> tilt;
    std::shared_ptr<const Filter> filter;
    Node* above = nullptr;
    Weak<Node> content;
    // Changes leave holes and put children at the end; inOrder() mends that once, before the next walk.
    mutable std::vector<Ref<Node>> below;
    mutable std::size_t holes = 0;
    mutable bool unsorted = false;
    std::size_t slot = 0;       // in the parent's list
    std::int64_t arrival = 0;   // orders those of equal z
    std::int64_t foremost = 0;  // below 0: children of this arrival or a lower one come first, whatever their z
    std::unique_ptr<Jobs> jobs; // null: never had any
};

} // namespace engine
