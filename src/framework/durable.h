// Files that a power cut leaves whole. What vouches for other files is written after they have reached
// the disk (syncStorage), and is gone for good before they go (removeForGood).
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Kelm {

// A worker that writes more than this syncs in between: whoever stops it never waits long.
constexpr std::size_t mostUnsynced = 16'000'000; // bytes

// Written beside it first, so that the path always has all of the old bytes or all of the new. False: it
// still has the old ones, and errno says why.
bool replaceFile(const std::string& path, std::string_view bytes, unsigned mode = 0666);
bool removeForGood(const std::string& path); // a file
// Which names there are in the folder; with a journal also all older changes of names on its storage.
void syncNames(const std::string& folder);
// All files and names on the storage of the folder. This may take seconds: never on the frame thread.
bool syncStorage(const std::string& folder);

}
