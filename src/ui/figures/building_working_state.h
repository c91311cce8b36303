// What a building of the city is seen to do.
#pragma once

enum class BuildingWorkingState { idle, working, empty, half, full, building };
