#include "host/desktop_host.h"

#include "engine/base/log.h"
#include "host/storage_key.h"

#include <cstdlib>

using engine::logLine;

std::string DesktopHost::getSystemLocalLanguage() {
    const char* locale = std::getenv("LANG");
    std::string text = locale ? locale : "";
    return text.substr(0, text.find('.'));
}

std::string DesktopHost::getStorageKey() { return keepStorageKey(storage + "/storage.key"); }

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
void DesktopHost::PurchasePay(const Purchase& purchase) { logLine("Host: payment of %d", purchase.price); }
