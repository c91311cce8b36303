#include "host/desktop_host.h"

#include "engine/base/log.h"
#include "framework/seal.h"

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <iterator>
#include <sys/stat.h>
#include <unistd.h>

using engine::logLine;

std::string DesktopHost::getSystemLocalLanguage() {
    const char* locale = std::getenv("LANG");
    std::string text = locale ? locale : "";
    return text.substr(0, text.find('.'));
}

static std::string readKey(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string key(std::istreambuf_iterator<char>(file), {});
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

std::string DesktopHost::getStorageKey() {
    if (!storageKey.empty())
        return storageKey;
    const std::string path = storage + "/storage.key";
    storageKey = readKey(path);
    if (!storageKey.empty()) {
        chmod(path.c_str(), 0600); // it may have been copied here
        return storageKey;
    }
    const std::string fresh = Wrap::randomBytes(Wrap::sealKeySize);
    if (writeKey(path, fresh))
        storageKey = fresh;
    else
        logLine("Host: can't keep the storage key in %s: %s", path.c_str(), std::strerror(errno));
    return storageKey;
}

void DesktopHost::openURLInExplore(const std::string& url) { logLine("Host: open %s", url.c_str()); }
void DesktopHost::callSignValidateLoginModule() { logLine("Host: login screen"); }
void DesktopHost::callSignValidateLogoutModule() { logLine("Host: logout screen"); }
void DesktopHost::onUserTryLogout() { logLine("Host: the player logs out"); }
void DesktopHost::callUserCenterActivityWithKey(const std::string& key) {
    logLine("Host: user centre, %s", key.c_str());
}
void DesktopHost::resetDeviceOrientation(int orientation) { logLine("Host: orientation %d", orientation); }
void DesktopHost::OnAccountLoginStatusChanged(const AccountStatus& status) {
    logLine("Host: account %d, player %d", status.accountId, status.playerId);
}
void DesktopHost::PurchasePay(const Purchase& purchase) { logLine("Host: payment of %d", purchase.third); }
