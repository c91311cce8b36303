// The level, and the battle for it. A battle is fought here, all at once; the client only plays its records back.
#include "realm.h"

#include <random>
#include <vector>

namespace practice {

namespace {

// As in the client's tables.
constexpr int trollRoad = 2001;                            // the level, and its achievement
constexpr int strike = 2001, shoot = 2002, cast = 2003;    // skills
constexpr int hitPoints = 1;                               // an attribute
constexpr int timesWon = 1, mostStars = 2, timesTried = 3; // counters of the achievement

enum Side { heroes, monsters };

struct Fighter {
    Side side;
    int position; // in its formation: 1 and 2 in front, 3 and 4 behind
    int appearance, skill, life, attack, defence;

    int handle() const { return side * 4 + position; }

    // Column and row on the field. The sides are each other's mirror images.
    std::string cell() const {
        const int depth = (position - 1) / 2, row = position % 2 ? 1 : 4;
        return u16(side == heroes ? row % 2 + 2 - depth : 5 + depth) + u16(row);
    }
};

const Fighter enemies[] = {
    {monsters, 1, 2001, strike, 55, 13, 3},  // a goblin
    {monsters, 2, 2002, cast, 60, 14, 2},    // a toadstool
    {monsters, 3, 2003, strike, 250, 70, 5}, // the troll
};

class Battle {
public:
    Battle(std::vector<Fighter> all, int seed) : fighters(std::move(all)), dice(unsigned(seed)) {
        std::ranges::stable_sort(fighters, {}, &Fighter::position);
        const int fullLife = lifeOf(heroes);
        record(tell::battleBegins, "");
        lineUp();
        for (int turn = 1; goesOn(); ++turn) {
            record(tell::turn, u32(turn));
            for (const Fighter& fighter : fighters)
                if (fighter.life > 0 && goesOn())
                    act(fighter);
        }
        if (lifeOf(monsters) == 0) {
            const int percent = 100 * lifeOf(heroes) / fullLife;
            stars = percent >= 80 ? 3 : percent >= 50 ? 2 : 1;
        }
        record(tell::battleResult, u8(0) + u8(stars ? heroes : monsters));
        record(tell::battleEnds, "");
    }

    int stars = 0; // none: the monsters hold the road
    std::vector<Request> records;

private:
    void record(int number, std::string payload) { records.push_back({number, std::move(payload)}); }

    int lifeOf(Side side) const {
        int sum = 0;
        for (const Fighter& fighter : fighters)
            sum += fighter.side == side ? fighter.life : 0;
        return sum;
    }

    bool goesOn() const { return blowsLeft > 0 && lifeOf(heroes) > 0 && lifeOf(monsters) > 0; }

    void lineUp() {
        const std::string none = u8(0);
        std::string units = u8(std::ssize(fighters));
        for (const Fighter& unit : fighters)
            units += u8(unit.handle()) + u8(unit.side) + unit.cell() + u8(1) + u8(hitPoints) + u32(unit.life) + none +
                     u32(unit.appearance) + none + text("") + none; // no statuses, faculties or start attributes
        record(tell::lineUp, u16(0) + u32(0) + units + none);       // field type, turn, units, masters
    }

    // Fire flies at the hindmost foe, all else at the foremost.
    Fighter& targetOf(const Fighter& fighter) {
        const auto isFoe = [&](const Fighter& other) { return other.side != fighter.side && other.life > 0; };
        return fighter.skill == cast ? *std::find_if(fighters.rbegin(), fighters.rend(), isFoe)
                                     : *std::find_if(fighters.begin(), fighters.end(), isFoe);
    }

    // One action of one affair, whose effects are a hit, a loss of life, and perhaps a death.
    void act(const Fighter& fighter) {
        constexpr int bySkill = 2, atUnit = 2, decrease = 1, hit = 8, death = 10;
        --blowsLeft;
        Fighter& target = targetOf(fighter);
        const bool critical = dice() % 5 == 0;
        const int damage = std::max(fighter.attack * (critical ? 3 : 2) - target.defence - int(dice() % 4), 1);
        target.life = std::max(target.life - damage, 0);

        const std::string who = u8(fighter.handle()), skill = u32(fighter.skill) + u32(1); // at level 1
        const std::string action = u8(bySkill) + skill + u8(atUnit) + u8(target.handle());
        const auto effect = [&](int kind, const std::string& values) {
            return u8(target.handle()) + u8(kind) + values + u8(bySkill) + who + skill + u8(0);
        };
        const std::string wound = effect(hit, u8(0) + u8(0) + u8(0) + u8(critical) + u32(damage)) +
                                  effect(decrease, u8(hitPoints) + u32(damage) + u32(target.life));
        record(tell::actionBegins, who + fighter.cell() + action);
        record(tell::affair, who + fighter.cell() + u32(0) + action);
        record(tell::effects, target.life > 0 ? u8(2) + wound : u8(3) + wound + effect(death, ""));
        record(tell::affairEnds, u8(0));
        record(tell::actionEnds, "");
    }

    std::vector<Fighter> fighters; // in the order in which they act
    std::mt19937 dice;
    int blowsLeft = 18; // then night falls
};

}

void Realm::tellAchievements() {
    std::string list = u8(std::ssize(achievements));
    for (const auto& [counter, value] : achievements)
        list += u32(trollRoad) + u32(counter) + u32(value);
    send(tell::achievements, list);
}

void Realm::challenge(int level) {
    constexpr int noSuchLevel = 3, goldForAStar = 50;
    if (level != trollRoad)
        return send(tell::challengeResult, u16(noSuchLevel));

    std::vector<Fighter> fighters;
    for (const auto& [position, type] : formation) {
        const Card& card = cards.at(type);
        const int skill = card.kind == Card::knight ? strike : card.kind == Card::archer ? shoot : cast;
        fighters.push_back({heroes, position, type, skill, card.life(), card.attack(), card.defence()});
    }
    fighters.insert(fighters.end(), std::begin(enemies), std::end(enemies));
    const Battle battle(fighters, ++achievements[timesTried]);

    // What the client gets between the result and the answer, it takes for the gain.
    send(tell::battleStars, u8(0) + u32(battle.stars) + text(""));
    if (battle.stars > 0) {
        changeFund(gold, battle.stars * goldForAStar);
        ++achievements[timesWon];
        achievements[mostStars] = std::max(achievements[mostStars], battle.stars);
    }
    tellAchievements();
    send(tell::challengeResult, u16(0) + u32(0) + u32(0));
    for (const auto& [number, payload] : battle.records)
        send(number, payload);
}

void Realm::answerBattle(Request request) {
    switch (request.number) {
    case ask::achievements:
        tellAchievements();
        return send(tell::achievementsEnd, "");
    case ask::challenge:
        return challenge(int(takeNumber(request.payload, 4)));
    }
}

}
