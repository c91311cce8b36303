// The width or height of a role model in thousandths of a pixel, 0 without the model. "__150" within one of
// its names makes it 150 percent of that: scripts of battles go by the picture's, all others by the armature's.
#pragma once

#include "anim/armature/armature_data.h"
#include "tables/models.h"
#include "ui/units.h"

template<i32 Config::RoleModelConfig::*extent, std::string Config::RoleModelConfig::*name> int modelSize(int modelId) {
    const auto model = RoleModelCacheManager::sharedManager().getRoleModelConfig(modelId);
    if (model->id == 0)
        return 0;
    return toMilli(double(pictureScaleOf((*model).*name)) * (*model).*extent * model->scale / 100);
}
