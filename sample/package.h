// The smallest real game package: scripts, tables, pictures and settings of a game with a login screen
// and a city. What lies below sample/package/ goes in as it is; the tables are those of tables.h.
#pragma once

#include <map>
#include <string>

using PackageEntries = std::map<std::string, std::string>; // the bytes by name within the archive

// The game looks for patches, and for the list of its servers, where this URL says.
PackageEntries samplePackage(const std::string& patchVersionUrl);
bool writeZip(const std::string& path, const PackageEntries& entries);
