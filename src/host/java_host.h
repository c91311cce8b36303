// The application around the game on a phone: its activity and its device class, both in Java.
#pragma once

#include "host/host.h"
#include "host/java.h"

class JavaHost : public Host {
public:
    // The folder is the application's own: nobody else can read it.
    JavaHost(const JavaClass& activity, const JavaClass& device, std::string privateFolder)
        : activity(activity),
          device(device),
          privateFolder(std::move(privateFolder)) {}

    std::string getAppDeviceModel() override;
    std::string getAppPackageName() override;
    std::string getAppPackageVersion() override;
    std::string getAppExternalRootPath() override;
    std::string getAppLoginSignValidateMode() override;
    std::string getSystemLocalLanguage() override;
    std::string getStorageKey() override;
    std::string getAppSystemNetworkMainStatus() override;
    std::string getAppSystemNetworkSubStatus() override;
    std::string getAppUserCenterKeyContentList() override;
    std::string fetchUserCenterStatusWithKey(const std::string& key) override;
    int getDeviceOrientation() override;
    int callSDKBackLayer() override;

    void openURLInExplore(const std::string& url) override;
    void setAppAccountValidateLevel(int level) override;
    void callSignValidateLoginModule() override;
    void callSignValidateLogoutModule() override;
    void onUserTryLogout() override;
    void callUserCenterActivityWithKey(const std::string& key) override;
    void callBackgroundDataFeedback(const std::string& first, const std::string& second) override;
    void resetDeviceOrientation(int orientation) override;
    void platformExitGame() override;
    void OnAccountLoginStatusChanged(const AccountStatus& status) override;
    void PurchasePay(const Purchase& purchase) override;

private:
    const JavaClass &activity, &device;
    const std::string privateFolder;
};
