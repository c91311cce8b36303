// The key that seals what we store in secret: random, and kept in a file that only its owner can read.
#pragma once

#include <string>

std::string keepStorageKey(const std::string& path); // makes it first if need be; "": it can't be kept
