// The registry: names, parents, removal and what the scripts attach. See also
//   ui_manager_events.cpp      what widgets and game tell the scripts
//   ui_manager_creators.cpp    widgets by kind
//   ui_manager_properties.cpp  place and look
//   ui_manager_loading.cpp     loading screen, sounds, the work of each frame
//   ui_manager_voices.cpp      the voices of dialogues
#include "ui/manager/ui_manager.h"

#include "framework/numbers.h"
#include "script/timers/wob_timer_set.h"
#include "ui/drawing/zel_render_sprite.h"
#include "ui/input/zel_touch_manager.h"
#include "ui/missing.h"
#include "ui/time_checker.h"
#include "ui/ui_game.h"

#include <algorithm>
#include <utility>

using engine::Node;
using engine::Ref;
using engine::Vec2;

UINodeInfo* UINodeInfo::of(const Node* node) { return node ? dynamic_cast<UINodeInfo*>(node->info.get()) : nullptr; }

// Look-up

std::size_t UIManager::NameHash::operator()(Name name) const {
    std::size_t hash = 0;
    for (const char byte : name)
        hash = hash * 131 + u8(byte);
    return hash;
}

UINodeInfo* UIManager::getNodeInfoFromName(Name name) {
    const auto found = registry.find(name);
    if (found == registry.end())
        return nullptr;
    if (found->second->node.get())
        return found->second.get();
    delSingleNodeData(name); // its node went without the registry
    return nullptr;
}

Node* UIManager::getNode(AnyName name) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info ? info->node.get() : UIGame::get().getRoot(name);
}

Node* UIManager::getParent(Name name) {
    Node* parent = getNode(name);
    if (!parent)
        reportMissing("parent", name);
    return parent;
}

std::string UIManager::getUIObjectFather(Name name) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info ? info->parentName : std::string();
}

bool UIManager::getUIObjectIsVisiable(Name name) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info && info->node.get()->visible();
}

int UIManager::getNodeZ(Name name) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info ? info->node.get()->z() : 0;
}

namespace {

// Each before those that stand on it. The walks of the registry take a node's own children, since widgets also
// stand beside its content: the mask of a masked sprite.
void listRegisteredBelow(const Node& node, std::vector<Ref<Node>>& widgets) {
    for (const Ref<Node>& child : node.ownChildren()) {
        if (UINodeInfo::of(child.get()))
            widgets.push_back(child);
        listRegisteredBelow(*child, widgets);
    }
}

// Drawing and removal go down the tree by recursion.
bool hasRoomFor(const Node& owner, int levels) {
    constexpr int deepest = 500;
    for (const Node* node = &owner; node; node = node->parent())
        ++levels;
    return levels <= deepest;
}

int levelsOf(const Node& tree) {
    int most = 0;
    for (const Ref<Node>& child : tree.ownChildren())
        most = std::max(most, levelsOf(*child));
    return most + 1;
}

bool isWithin(const Node* node, const Node& tree) {
    while (node && node != &tree)
        node = node->parent();
    return node;
}

}

std::vector<std::string> UIManager::getNodeAllChildren(AnyName owner, bool recursive) {
    std::vector<std::string> names;
    if (recursive) {
        std::vector<Ref<Node>> widgets;
        if (const Node* node = getNode(owner))
            listRegisteredBelow(*node, widgets);
        for (const Ref<Node>& widget : widgets)
            names.push_back(UINodeInfo::of(widget.get())->name);
        return names;
    }
    for (const auto& [name, info] : registry)
        if (info->parentName == owner && info->node.get())
            names.push_back(name);
    std::sort(names.begin(), names.end());
    return names;
}

// Registration

// What every creation shares. The older widget of that name goes before the new one is made, and the
// parent may have stood on it.
UINodeInfo* UIManager::create(Name name, Name parentName, UINodeType type, const std::function<Ref<Node>()>& make) {
    if (!getParent(parentName))
        return nullptr;
    removeUINode(name, true);
    const Ref<Node> parent(getNode(parentName));
    const Ref<Node> node = parent && hasRoomFor(*parent, 1) ? make() : nullptr;
    if (!node)
        return nullptr;

    const auto info = engine::make<UINodeInfo>();
    info->name = name;
    info->node = node.get();
    info->type = type;
    info->parentName = parentName;
    node->info = info.get();
    registry[name] = info;
    if (registry.size() >= nextSweep) {
        std::erase_if(registry,
                      [](const auto& entry) { return !entry.second->node.get() && !entry.second->isWatched; });
        nextSweep = 2 * registry.size() + 64;
    }
    const UINodeInfo* parentInfo = UINodeInfo::of(parent.get());
    setButtonAnswerPriority(name, parentInfo ? parentInfo->answerPriority : 0);
    if (!node->parent()) // some widgets attach themselves
        parent->add(node);
    return info.get();
}

UINodeInfo* UIManager::createNewUINode(Ref<Node> node, Name name, Name parentName, UINodeType type) {
    return node ? create(name, parentName, type, [&] { return node; }) : nullptr;
}

UINodeInfo* UIManager::registerUINodeToParent(Name name, Name parentName, Ref<Node> node, UINodeType type) {
    const Node* parent = getNode(parentName);
    if (!node || UINodeInfo::of(node.get()) || !parent || (node->parent() && node->parent() != parent))
        return nullptr;
    return createNewUINode(node, name, parentName, type);
}

bool UIManager::moveUnder(Name name, Name owner, const std::function<void(Ref<Node>)>& attach) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    const UINodeInfo* ownerInfo = getNodeInfoFromName(owner);
    if (!info || !ownerInfo || isWithin(ownerInfo->node.get(), *info->node.get()) ||
        !hasRoomFor(*ownerInfo->node.get(), levelsOf(*info->node.get())))
        return false;
    const Ref<Node> held(ownerInfo->node.get()); // a text field that leaves tells the scripts
    attach(info->node.get()->detach());
    return true;
}

bool UIManager::refatherUINode(Name name, Name newParentName) {
    Node* parent = getParent(newParentName);
    return moveUnder(name, newParentName, [&](const Ref<Node>& node) {
        parent->add(node);
        if (UINodeInfo* info = UINodeInfo::of(node.get()))
            info->parentName = newParentName;
    });
}

std::string UIManager::getOnlyStr() { return "progress_onlystr_" + std::to_string(nextOnlyStr++); }

// Removal

void UIManager::removeUINode(AnyName name, bool removeNode) {
    const TimeChecker check("RemoveUINode", name, ++removals, 5);
    const int outerRemoval = std::exchange(currentRemoval, removals);
    if (const UINodeInfo* info = getNodeInfoFromName(name)) {
        const Ref<Node> node(info->node.get());
        if (removeNode) {
            delClildNode(node.get(), true);
            delSingleNodeData(name);
            node->remove();
        } else if (info->is(UINodeType::pageView)) { // its pages go too, so that a list asks for them again
            delClildNode(node.get(), true);
        } else { // it keeps its own parts: the picture of a sprite, the title of a button, a mask without its name
            std::vector<Ref<Node>> widgets;
            listRegisteredBelow(*node, widgets);
            delClildNode(node.get(), false);
            const auto* masked = dynamic_cast<const ZelRenderSprite*>(node.get());
            for (auto widget = widgets.rbegin(); widget != widgets.rend(); ++widget)
                if (!masked || widget->get() != masked->getMaskSprite())
                    (*widget)->remove();
        }
    } else if (const Ref<Node> root{UIGame::get().getRoot(name)}) {
        const TimeChecker rootCheck("RemoveFromRoot", name, int(root->children().size()), 3);
        delClildNode(root.get(), true);
    }
    currentRemoval = outerRemoval;
}

void UIManager::delNode(Node* node, bool detach) {
    if (!node)
        return;
    const Ref<Node> held(node);
    const Ref<UINodeInfo> info(UINodeInfo::of(node));
    const TimeChecker check("DelNode", info ? info->name : "", currentRemoval, 3);
    delClildNode(node, false);
    if (detach)
        node->remove();
    if (info)
        delSingleNodeData(info->name);
}

void UIManager::delClildNode(Node* node, bool cleanChildren) {
    if (!node)
        return;
    const UINodeInfo* info = UINodeInfo::of(node);
    const std::string name = info ? info->name : "";
    if (info && info->type == UINodeType::cityView)
        UIGame::get().clearCity();
    {
        const TimeChecker check("DelClildNode", name, int(node->children().size()), 3);
        const std::vector<Ref<Node>> children(node->ownChildren().begin(), node->ownChildren().end());
        for (const Ref<Node>& child : children)
            delNode(child.get(), false);
    }
    if (!cleanChildren)
        return;
    const TimeChecker check("ClildNodeCleanUp", name, currentRemoval, 3);
    node->clear();
}

void UIManager::delSingleNodeData(Name name) {
    const auto found = registry.find(name);
    if (found == registry.end())
        return;
    const Ref<UINodeInfo> info = found->second;
    registry.erase(found);
    if (Node* node = info->node.get(); UINodeInfo::of(node) == info.get())
        node->info = nullptr; // a record that is watched outlives its name
    for (const std::string& timer : std::exchange(info->boundTimers, {}))
        WobTimer_Set::getInstance().CloseOneTimer(timer);
}

// Attached data

void UIManager::setUINodeEventId(Name name, int eventType, int eventId) {
    if (UINodeInfo* info = getNodeInfoFromName(name))
        info->eventIds[eventType] = eventId;
}

void UIManager::forbitControlEvent(Name name, int eventType, bool forbid) {
    UINodeInfo* info = getNodeInfoFromName(name);
    if (info && forbid)
        info->forbiddenEvents.insert(eventType);
    else if (info)
        info->forbiddenEvents.erase(eventType);
}

void UIManager::setUINodeCustom(Name name, std::vector<Kelm::TinyBinary> data) {
    if (UINodeInfo* info = getNodeInfoFromName(name))
        info->customData = std::move(data);
}

std::vector<Kelm::TinyBinary> UIManager::getUINodeCustomData(Name name) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info ? info->customData : std::vector<Kelm::TinyBinary>();
}

void UIManager::setUINodeStringCustomData(Name name, const std::string& key, const Kelm::TinyBinary& value) {
    if (UINodeInfo* info = getNodeInfoFromName(name))
        info->stringCustomData[key] = value;
}

const Kelm::TinyBinary* UIManager::getUINodeStringCustomData(Name name, const std::string& key) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    if (!info)
        return nullptr;
    const auto found = info->stringCustomData.find(key);
    return found == info->stringCustomData.end() ? nullptr : &found->second;
}

void UIManager::bindTimerToUINode(const std::string& timerName, Name name) {
    UINodeInfo* info = getNodeInfoFromName(name);
    if (!info)
        return WobTimer_Set::getInstance().CloseOneTimer(timerName);
    info->boundTimers.push_back(timerName);
    watch(*info);
}

void UIManager::watch(UINodeInfo& info) {
    if (!std::exchange(info.isWatched, true))
        watched.emplace_back(&info);
}

void UIManager::addUIObjectFunction(Name name, int function) {
    if (UINodeInfo* info = getNodeInfoFromName(name))
        info->functions.insert(function);
}

void UIManager::delUIObjectFunction(Name name, int function) {
    if (UINodeInfo* info = getNodeInfoFromName(name))
        info->functions.erase(function);
}

void UIManager::setUIObjectFunction(Name name, const std::vector<int>& functions) {
    if (UINodeInfo* info = getNodeInfoFromName(name))
        info->functions = {functions.begin(), functions.end()};
}

std::vector<int> UIManager::getUIFunction(Name name) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info ? std::vector<int>(info->functions.begin(), info->functions.end()) : std::vector<int>();
}

bool UIManager::getIsHasUIFunction(Name name, int function) {
    const UINodeInfo* info = getNodeInfoFromName(name);
    return info && info->functions.contains(function);
}

bool UIManager::getIsHasUIFunction(const Node* node, int function) {
    const UINodeInfo* info = UINodeInfo::of(node);
    return info && info->functions.contains(function);
}

void UIManager::setButtonClickDelay(Name name, int ms) {
    UINodeInfo* info = getNodeInfoFromName(name);
    if (info && info->type == UINodeType::button)
        info->clickDelay = float(ms) / 1000;
}

void UIManager::setButtonAnswerPriority(Name name, int priority) {
    UINodeInfo* info = getNodeInfoFromName(name);
    if (!info)
        return;
    info->answerPriority = priority;
    auto* widget = dynamic_cast<ZelTouchDelegate*>(info->node.get());
    if (widget && !info->is(UINodeType::cityBuilding)) // its priority is its place in the city
        widget->setAnswerPriority(priority);
}

void UIManager::addAnswerPriority(Name name, int delta) {
    if (const UINodeInfo* info = getNodeInfoFromName(name))
        setButtonAnswerPriority(name, truncateTo<int>(double(info->answerPriority) + delta));
}

int UIManager::createPoint2DIndex(std::vector<Vec2> points) {
    constexpr std::size_t mostLists = 100'000; // nobody takes those of descriptors that are never played
    if (pointLists.size() == mostLists)
        pointLists.erase(pointLists.begin());
    pointLists[++lastPointList] = std::move(points);
    return lastPointList;
}

std::vector<Vec2> UIManager::getPoint2DByIndex(int index) {
    const auto taken = pointLists.extract(index);
    return taken ? std::move(taken.mapped()) : std::vector<Vec2>();
}
