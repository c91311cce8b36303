// Table files: where they lie, how their records pass through a small buffer, and the message box
// that tells about broken ones. A file is a u32 count and that many records, nothing else.
#pragma once

#include "framework/stream.h"

#include <functional>
#include <string>
#include <string_view>

namespace Kelm {

using ReadRecord = std::function<void(BufferStream&)>;

// Both call `readRecord` once for each record. False, with a log line, when the data is missing,
// ends early, goes on behind the last record, or when a record can't be read.
bool loadTableFile(const std::string& path, const ReadRecord& readRecord);
bool loadTableBytes(std::string_view bytes, const std::string& name, const ReadRecord& readRecord);

}

namespace Config {

std::string GetConfigRelativePath(std::string_view name); // "config/NAME"
std::string GetConfigFullPath(std::string_view name);     // on the search paths; can't be opened when missing
std::string readConfigFile(std::string_view name);        // the whole file, also from the application package
bool FileExists(const std::string& path);

// The failure report. As many loads as there are tables count as the start of the game: their
// failures are gathered into one box at the end. Each later failure gets a box of its own.
void beginLoad();
void ConfigDataReadFailedCheck(const std::string& name, bool whole);

}
