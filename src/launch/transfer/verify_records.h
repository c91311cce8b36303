// Records of installed packages: where each came from and the MD5 of every file, closed by a digest.
// A record is a sequence of fields without head or count: one byte of tag and a value, which is a text
// (i16 length and bytes), an MD5 (16 bytes), one byte, or nothing. A new record replaces the old one
// in one step.
#pragma once

#include "framework/bytes/digest.h"
#include "launch/packages/package_entry.h"

#include <map>
#include <string>

struct PatchExternalVerifyStatus {
    using Files = std::map<std::string, MD5Cumulater::Digest>;

    std::string identities[3];
    Files firstFiles, secondFiles;
    std::string error; // "verify_completeness_failed" when the record was damaged
};

// False when a text is too long for its field, an MD5 isn't one, or the file can't be written.
bool writeVerifyRecord(const std::string& path, const PackageVerifyStatus& status);
bool writeVerifyRecord(const std::string& path, const PatchExternalVerifyStatus& status);

// False when there is no whole record. A wrong digest only shows in `error`.
bool loadVerifyRecord(const std::string& path, PackageVerifyStatus& status);
bool loadVerifyRecord(const std::string& path, PatchExternalVerifyStatus& status);
