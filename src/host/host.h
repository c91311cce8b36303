// What the game asks of the application around it: facts about the device, and the screens that
// only that application can show. The application derives from Host and keeps one alive for as
// long as the game runs. What it doesn't provide answers neutrally. Everything is called on the
// frame thread.
#pragma once

#include "engine/base/current.h"

#include <string>

class Host : public engine::Current<Host> {
public:
    virtual ~Host() = default;

    // Facts.
    virtual std::string getAppDeviceModel() { return ""; }
    virtual std::string getAppPackageName() { return ""; }             // names the storage folder
    virtual std::string getAppPackageVersion() { return ""; }          // the release, when "login.conf" names none
    virtual std::string getAppExternalRootPath() { return ""; }        // an existing folder that we may write to
    virtual std::string getAppLoginSignValidateMode() { return ""; }   // not empty: accounts sign in through the host
    virtual std::string getSystemLocalLanguage() { return ""; }        // "de_DE" or "zh_CN_#Hans"
    virtual std::string getAppSystemNetworkMainStatus() { return ""; } // such as "WIFI" or "MOBILE"
    virtual std::string getAppSystemNetworkSubStatus() { return ""; }  // the kind of mobile network
    virtual std::string getAppUserCenterKeyContentList() { return ""; }
    virtual std::string fetchUserCenterStatusWithKey(const std::string& /*key*/) { return ""; }
    virtual int getDeviceOrientation() { return 0; }
    virtual int callSDKBackLayer() { return 0; } // not 0: the host has dealt with the back key

    // The key under which passwords are stored: 32 random bytes, made on the first call and kept where
    // only this application can read them, apart from what they protect. Empty: nothing is remembered.
    virtual std::string getStorageKey() { return ""; }

    // Actions.
    virtual void openURLInExplore(const std::string& /*url*/) {}
    virtual void setAppAccountValidateLevel(int /*level*/) {}
    virtual void callSignValidateLoginModule() {}
    virtual void callSignValidateLogoutModule() {}
    virtual void onUserTryLogout() {}
    virtual void callUserCenterActivityWithKey(const std::string& /*key*/) {}
    virtual void callBackgroundDataFeedback(const std::string&, const std::string&) {}
    virtual void resetDeviceOrientation(int /*orientation*/) {}
    virtual void platformExitGame() {} // may be called more than once

    struct AccountStatus {
        std::string serverKey;
        int accountId;
        std::string accountName;
        int playerId;
        std::string nickname, chargeHostKey, serverName;
    };
    virtual void OnAccountLoginStatusChanged(const AccountStatus&) {}

    struct Purchase {
        std::string purchaseName, purchaseUrl; // of the game server; the URL is empty for the default one
        int accountId;
        std::string accountName, description;
        int price, commodityKey;
        std::string extra;
    };
    virtual void PurchasePay(const Purchase&) {}

    // The main status, or for a mobile network its kind when that is known.
    std::string parseNetworkStatus();
};
