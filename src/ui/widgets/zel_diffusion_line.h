// A burst of lines around a point. They stand in groups that take turns, one visible at a time.
#pragma once

#include "ui/drawing/zel_gray_sprite.h"

#include <string>
#include <vector>

class ZelDiffusionLine : public engine::Node {
public:
    static constexpr int mostLines = 720; // of a group: two to a degree fill the circle

    struct Group {
        int lines = 0;
        std::vector<std::string> frames; // each line shows one of them, by chance
    };

    // Angles are degrees, clockwise from the top; only lines within the range are made. `perspective`
    // draws those near the right and the left edge in. The sheet is named without its ending.
    static engine::Ref<ZelDiffusionLine> create(float interval, int length, float perspective,
                                                const std::string& sheetName, const std::vector<Group>& groups,
                                                float startAngle, float angleRange);

    void setOpacity(int opacity) override; // of every line
    void setColor(engine::Color color) override;

protected:
    void tick(float seconds) override;

private:
    void addGroup(const Group& group, int length, float perspective, float startAngle, float angleRange);

    float interval = 0, elapsed = 0;
    std::size_t shownGroup = 0;
    std::vector<engine::Ref<engine::Node>> groups; // one node for each, with its lines
};
