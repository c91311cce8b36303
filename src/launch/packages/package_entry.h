// Optional data packages: what a catalogue offers and what is installed.
#pragma once

#include "framework/bytes/digest.h"
#include "framework/types.h"

#include <map>
#include <string>

struct PackageListEntry {
    std::string groupName;
    std::string entryName;
    std::string packageUrl;
    std::string targetPath; // below the package folder; ends with "/" unless empty
    std::string packageMode;
    std::string packageDesc;
    std::string packageMD5; // of the archive, hexadecimal; empty: not checked
    std::string packageVersion;

    std::string getText(int index) const; // 0 to 7, in this order; empty for any other
    // Gives the target path its one spelling. False when it or the name could lead out of the package folder.
    bool confine();
    static bool isEntryName(const std::string& name); // it becomes the name of a file
    bool operator==(const PackageListEntry&) const = default;
};

struct RemotePackageEntryBrief {
    PackageListEntry entry;
    u32 size = 0; // of the archive; 0: unknown
};

struct PackageVerifyStatus {
    using Files = std::map<std::string, MD5Cumulater::Digest>; // path below the target path -> MD5

    PackageListEntry entry;
    Files files;
    std::string error; // "verify_completeness_failed" when the record was damaged
};
