#include "sample/building.h"

#include "ui/manager/ui_manager.h"
#include "ui/widgets/zel_progress_bar.h"

#include <algorithm>

using engine::Vec2;

static std::string widgetOf(int craft) { return "_building_" + std::to_string(craft); }

static const engine::Node& nodeOf(int craft) {
    const engine::Node* node = UIManager::getInstance().getNode(widgetOf(craft));
    Player::expect(node, widgetOf(craft) + " stands");
    return *node;
}

bool Building::stands() const { return Player::sees(widgetOf(craft)); }
Vec2 Building::middle() const { return nodeOf(craft).toWorld(nodeOf(craft).size() / 2.0f); }
Vec2 Building::site() const { return nodeOf(craft).position(); }

bool Building::showsBar() const {
    return std::ranges::any_of(nodeOf(craft).children(),
                               [](const auto& part) { return dynamic_cast<ZelProgressBar*>(part.get()) != nullptr; });
}

void Building::tapButton(Player& player, float fromMiddle) const {
    player.waitFor(widgetOf(craft));
    player.driver->step(); // only what was drawn can be touched
    const Vec2 size = nodeOf(craft).size();
    player.driver->tap(nodeOf(craft).toWorld({size.x / 2 + fromMiddle, size.y + 30}));
}
