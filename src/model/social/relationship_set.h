// Friends and invitations.
#pragma once

#include "framework/service/service.h"

class Relationship_Set : public Kelm::Singleton<Relationship_Set> {};
