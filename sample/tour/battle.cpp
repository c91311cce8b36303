/*
 * Plays two battles through the screen, one to be lost with untrained cards and one to be won
 * after training. Both read the outcome from the words of the result, gathered from its tree of
 * labels, and the second also watches the troll's life bar and the gold. Each starts and ends in
 * the city, so that another station can follow.
 */
#include "sample/tour/stations.h"
#include "ui/manager/ui_manager.h"
#include "ui/widgets/zel_label_ttf.h"
#include "ui/widgets/zel_progress_bar.h"

// A marked-up text is made of many labels.
static std::string wordsOf(const engine::Node& node) {
    // A node that is no label adds no words itself, but its children still count. Parents come
    // before children, so the text begins with the heading.
    const auto* label = dynamic_cast<const ZelLabelTTF*>(&node);
    std::string words = label ? label->getString() : "";
    for (const auto& child : node.children())
        words += wordsOf(*child);
    return words;
}

static std::string wordsOfResult(Player& player) {
    player.waitFor("result");
    player.pause(0.6f);
    // The node can be used without a check because waitFor has seen it.
    return wordsOf(*UIManager::getInstance().getNode("result"));
}

static float lifeOf(Player::Name unit) {
    const auto* bar = dynamic_cast<ZelProgressBar*>(UIManager::getInstance().getNode(unit + " life"));
    // Without a bar the answer is -1, which fails each of the checks on the troll.
    return bar ? bar->getValue() : -1;
}

void loseABattle(Player& player) {
    player.tap("battle");
    player.tap("attack");
    const std::string result = wordsOfResult(player);
    player.look("defeat");
    Player::expect(result.starts_with("Defeat"), "cards without training lose");
    player.tap("back");
    player.waitFor("player", "Al");
}

void fightABattle(Player& player) {
    const std::string troll = "unit 7";
    // Taken before the battle, as the gain is told by the difference.
    const int gold = std::stoi(Player::text("gold"));
    player.tap("battle");
    player.waitFor("title", "The Troll's Road");
    player.pause(0.2f);
    player.look("level");
    player.tap("attack");

    player.waitFor("title", "Turn 1");
    Player::expect(lifeOf(troll) == 1, "the troll begins unhurt");
    player.waitFor(troll + " wound");
    player.pause(0.1f);
    player.look("battle");
    Player::expect(lifeOf(troll) > 0 && lifeOf(troll) < 1, "a wound shows in the life bar");

    const std::string result = wordsOfResult(player);
    player.look("result");
    const int gain = std::stoi(Player::text("gold")) - gold;
    Player::expect(result.starts_with("Victory!"), "the battle is won");
    // The space in front keeps a gain of 50 from matching "150 gold."
    Player::expect(gain > 0 && result.ends_with(" " + std::to_string(gain) + " gold."), "the gain is in the funds");

    player.tap("back");
    player.waitFor("player", "Al");
}
