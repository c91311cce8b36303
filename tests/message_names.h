// The names of the messages between client and gateway, for tests that say or compare them.
#pragma once

#include "model/messages.h"

#include <string>

using enum Proto::MessageNumber;

std::string messageName(int number); // "GC_LOGIN_ACK" for 331; the number itself when it has no name
