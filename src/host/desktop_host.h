// The application around the game on a desktop: a few facts from the command line and the
// environment. Actions of a phone are only logged.
#pragma once

#include "host/host.h"

class DesktopHost : public Host {
public:
    DesktopHost(std::string packageName, std::string storage)
        : packageName(std::move(packageName)),
          storage(std::move(storage)) {}

    std::string getAppDeviceModel() override { return "desktop"; }
    std::string getAppPackageName() override { return packageName; }
    std::string getAppPackageVersion() override { return "1.0"; }
    std::string getAppExternalRootPath() override { return storage; }
    std::string getSystemLocalLanguage() override;
    std::string getStorageKey() override; // in the file "storage.key", which only its owner can read

    void openURLInExplore(const std::string& url) override;
    void callSignValidateLoginModule() override;
    void callSignValidateLogoutModule() override;
    void onUserTryLogout() override;
    void callUserCenterActivityWithKey(const std::string& key) override;
    void resetDeviceOrientation(int orientation) override;
    void platformExitGame() override { exit = true; }
    void OnAccountLoginStatusChanged(const AccountStatus& status) override;
    void PurchasePay(const Purchase& purchase) override;

    bool exitAsked() const { return exit; } // the program ends after the present frame

private:
    std::string packageName, storage;
    bool exit = false;
};
