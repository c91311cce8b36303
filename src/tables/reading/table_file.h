// Table files: where they lie, how their records pass through a small buffer, and what happens when
// one is broken. A file is a u32 count and that many records, nothing else.
#pragma once

#include "framework/bytes/stream.h"

#include <functional>
#include <string>
#include <string_view>

namespace Kelm {

using ReadRecord = std::function<void(BufferStream&)>;

// Calls `readRecord` once for each record. False, with a log line, when the data is missing, ends
// early, goes on behind the last record, or when a record can't be read.
bool loadTableBytes(std::string_view bytes, std::string_view name, const ReadRecord& readRecord);

// The same from the file "config/" + name on the search paths. When that fails and the package is
// allowed, `forget` is called and the records come from the application package.
//
// It also keeps the failure report. As many loads as there are tables count as the start of the game:
// their failures are gathered into one message box at the end. Each later failure gets its own.
bool loadTableFile(std::string_view name, bool allowPackage, const ReadRecord& readRecord,
                   const std::function<void()>& forget);

}

namespace Config {

std::string GetConfigRelativePath(std::string_view name); // "config/NAME"
std::string GetConfigFullPath(std::string_view name);     // on the search paths; can't be opened when missing

}
