#include "host/storage_key.h"

#include "engine/base/log.h"
#include "framework/bytes/seal.h"
#include "framework/files.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

static std::string readKey(const std::string& path) {
    std::string key = Kelm::readFileOfPath(path).value_or("");
    return key.size() == Wrap::sealKeySize ? key : "";
}

// A new key appears whole under its name or not at all.
static bool writeKey(const std::string& path, const std::string& key) {
    const std::string beside = path + ".new";
    unlink(beside.c_str());
    const int file = open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0)
        return false;
    const bool written = write(file, key.data(), key.size()) == ssize_t(key.size()) && fsync(file) == 0;
    return close(file) == 0 && written && rename(beside.c_str(), path.c_str()) == 0;
}

std::string keepStorageKey(const std::string& path) {
    std::string key = readKey(path);
    if (!key.empty()) {
        chmod(path.c_str(), 0600); // it may have been copied here
        return key;
    }
    key = Wrap::randomBytes(Wrap::sealKeySize);
    if (writeKey(path, key))
        return key;
    engine::logLine("Host: can't keep the storage key in %s: %s", path.c_str(), std::strerror(errno));
    return "";
}
