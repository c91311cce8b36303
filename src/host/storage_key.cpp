#include "host/storage_key.h"

#include "engine/base/log.h"
#include "framework/bytes/seal.h"
#include "framework/durable.h"
#include "framework/files.h"

#include <cerrno>
#include <cstring>
#include <sys/stat.h>

static std::string readKey(const std::string& path) {
    std::string key = Kelm::readFileOfPath(path).value_or("");
    return key.size() == Wrap::sealKeySize ? key : "";
}

std::string keepStorageKey(const std::string& path) {
    std::string key = readKey(path);
    if (!key.empty()) {
        chmod(path.c_str(), 0600); // it may have been copied here
        return key;
    }
    key = Wrap::randomBytes(Wrap::sealKeySize);
    if (Kelm::replaceFile(path, key, 0600))
        return key;
    engine::logLine("Host: can't keep the storage key in %s: %s", path.c_str(), std::strerror(errno));
    return "";
}
