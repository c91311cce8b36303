#include "ui/widgets/zel_diffusion_line.h"

#include "engine/pictures/frame_cache.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <glm/trigonometric.hpp>

engine::Ref<ZelDiffusionLine> ZelDiffusionLine::create(float interval, int length, float perspective,
                                                       const std::string& sheetName, const std::vector<Group>& groups,
                                                       float startAngle, float angleRange) {
    engine::FrameCache::get().loadSheet(sheetName + ".plist", sheetName + ".pn_");
    auto node = engine::make<ZelDiffusionLine>();
    node->interval = interval;
    for (const Group& group : groups)
        node->addGroup(group, length, perspective, startAngle, angleRange);
    node->setTicking(true);
    return node;
}

void ZelDiffusionLine::addGroup(const Group& group, int length, float perspective, float startAngle, float angleRange) {
    auto lines = engine::make<Node>();
    lines->setVisible(groups.empty());
    add(lines, 1);
    groups.push_back(lines);
    if (group.frames.empty())
        return;

    int steps = 0;
    std::vector<int> places;
    for (int i = 0; i < std::min(group.lines, mostLines); ++i)
        places.push_back(steps += lrand48() % 13 + 2);
    const long jitter = std::max(1, length / 5 + 1);
    for (std::size_t i = 0; i < places.size(); ++i) {
        const float angle = float(360.0 / steps) * float(places[i]);
        if (angle < startAngle || angle > startAngle + angleRange)
            continue;
        const float base = (i % 2 ? float(length) * 0.5f : 0) + float(lrand48() % jitter);
        const bool right = angle >= 90 && angle < 270;
        const float direction = angle < 90 ? angle + 360 : angle;
        const float fromRight = right ? angle - 90 : 450 - direction; // 0 to 180
        const float depth = fromRight * (2 * perspective / 180) + 1 - perspective;
        const float reach = base + float(length) * depth;

        auto line = engine::make<ZelGraySprite>();
        if (!line->setFrame(group.frames[std::size_t(lrand48()) % group.frames.size()]))
            continue;
        const float turn = glm::radians(direction);
        line->setAnchor({0.5f, 0});
        line->setPosition(engine::Vec2(std::sin(turn), std::cos(turn)) * reach);
        line->setScale({1, depth + 0.4f});
        line->setRotation(direction);
        lines->add(line);
    }
}

void ZelDiffusionLine::setOpacity(int opacity) {
    for (const auto& group : groups)
        for (const auto& line : group->children())
            line->setOpacity(opacity);
}

void ZelDiffusionLine::setColor(engine::Color color) {
    for (const auto& group : groups)
        for (const auto& line : group->children())
            line->setColor(color);
}

void ZelDiffusionLine::tick(float seconds) {
    elapsed += seconds;
    if (elapsed < interval || groups.empty())
        return;
    elapsed -= interval;
    shownGroup = (shownGroup + 1) % groups.size();
    for (std::size_t i = 0; i < groups.size(); ++i)
        groups[i]->setVisible(i == shownGroup);
}
