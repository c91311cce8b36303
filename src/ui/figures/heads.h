// The role models of the tables as widgets: an animated character from its folder below "live/", or an
// armature in a box.
#pragma once

#include <string>

namespace Config {
struct RoleModelConfig;
}

// The box is in thousandths of a pixel, and only matters for armatures. Without a parent or a configuration
// of the model nothing is made. The first form knows armatures alone, and fits them into the box.
void createRoleHeadUINode(const std::string& name, const std::string& parent, int modelId, int width, int height);
void createRoleHeadUINode2(const std::string& name, const std::string& parent, int modelId, int width, int height,
                           int scalePercent);

bool isLive2d(const Config::RoleModelConfig& model);
int getLive2dMotionTime(const Config::RoleModelConfig& model, const std::string& group); // ms, from its files; or 0
