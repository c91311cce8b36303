// Rankings of players and guilds.
#pragma once

#include "framework/service/service.h"

class Ranking_Set : public Kelm::Singleton<Ranking_Set> {};
