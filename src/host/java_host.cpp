#include "host/java_host.h"

#include "host/storage_key.h"

namespace {

// What the activity has to offer. All methods are static.
#define TEXT "Ljava/lang/String;"
constexpr JavaMethod getPackageName{"getAppPackageName", "()" TEXT, JavaMethod::boxes, "Can't fetch package name"};
constexpr JavaMethod getPackageVersion{"getAppPackageVersion", "()" TEXT};
constexpr JavaMethod getExternalRootPath{"getAppExternalRootPath", "()" TEXT};
constexpr JavaMethod getLoginSignValidateMode{"getAppLoginSignValidateMode", "()" TEXT};
constexpr JavaMethod getLocalLanguage{"getAppSystemLocalLanguage", "()" TEXT};
constexpr JavaMethod getNetworkMainStatus{"getSystemNetworkMainStatus", "()" TEXT};
constexpr JavaMethod getNetworkSubStatus{"getSystemNetworkSubStatus", "()" TEXT};
constexpr JavaMethod fetchUserCenterList{"fetchUserCenterKeyContentList", "()" TEXT};
constexpr JavaMethod fetchUserCenterStatus{"fetchUserCenterStatusWithKey", "(" TEXT ")" TEXT};
constexpr JavaMethod getOrientation{"getDeviceOrientation", "()I"};
constexpr JavaMethod callBackLayer{"callThirdPartyBackLayer", "()I"};
constexpr JavaMethod openURL{"openURLInSystemExplorer", "(" TEXT ")V"};
constexpr JavaMethod setAccountValidateLevel{"setAppAccountValidateLevel", "(I)V"};
constexpr JavaMethod activateLogin{"activateLoginActivity", "()V", JavaMethod::keepsSilent};
constexpr JavaMethod activateLogout{"activateLogoutActivity", "()V", JavaMethod::keepsSilent};
constexpr JavaMethod userTriesLogout{"onUserTryLogout", "()V"};
constexpr JavaMethod activateUserCenter{"activateUserCenterActivityWithKey", "(" TEXT ")V"};
constexpr JavaMethod countBackgroundData{"callBackgroundDataCount", "(" TEXT TEXT ")V"};
constexpr JavaMethod resetOrientation{"resetDeviceOrientation", "(I)V"};
constexpr JavaMethod exitGame{"platformExitGame", "()V"};
constexpr JavaMethod accountStatusChanged{"onAccountLoginStatusChanged", "(" TEXT "I" TEXT "I" TEXT TEXT TEXT ")V"};
constexpr JavaMethod activatePay{"ActivatePayActivity", "(" TEXT TEXT "I" TEXT TEXT "II" TEXT ")V",
                                 JavaMethod::keepsSilent};
// And the device class.
constexpr JavaMethod getDeviceModel{"getDeviceModel", "()" TEXT, JavaMethod::boxes, "Can't fetch device model"};
#undef TEXT

std::string text(const std::optional<JavaValue>& result) { return result ? std::get<std::string>(*result) : ""; }
int number(const std::optional<JavaValue>& result) { return result ? std::get<int>(*result) : 0; }

}

std::string JavaHost::getAppDeviceModel() { return text(device.call(getDeviceModel)); }
std::string JavaHost::getAppPackageName() { return text(activity.call(getPackageName)); }
std::string JavaHost::getAppPackageVersion() { return text(activity.call(getPackageVersion)); }
std::string JavaHost::getAppExternalRootPath() { return text(activity.call(getExternalRootPath)); }
std::string JavaHost::getAppLoginSignValidateMode() { return text(activity.call(getLoginSignValidateMode)); }
std::string JavaHost::getSystemLocalLanguage() { return text(activity.call(getLocalLanguage)); }
std::string JavaHost::getStorageKey() { return keepStorageKey(privateFolder + "/storage.key"); }
std::string JavaHost::getAppSystemNetworkMainStatus() { return text(activity.call(getNetworkMainStatus)); }
std::string JavaHost::getAppSystemNetworkSubStatus() { return text(activity.call(getNetworkSubStatus)); }
std::string JavaHost::getAppUserCenterKeyContentList() { return text(activity.call(fetchUserCenterList)); }
std::string JavaHost::fetchUserCenterStatusWithKey(const std::string& key) {
    return text(activity.call(fetchUserCenterStatus, {key}));
}
int JavaHost::getDeviceOrientation() { return number(activity.call(getOrientation)); }
int JavaHost::callSDKBackLayer() { return number(activity.call(callBackLayer)); }

void JavaHost::openURLInExplore(const std::string& url) { activity.call(openURL, {url}); }
void JavaHost::setAppAccountValidateLevel(int level) { activity.call(setAccountValidateLevel, {level}); }
void JavaHost::callSignValidateLoginModule() { activity.call(activateLogin); }
void JavaHost::callSignValidateLogoutModule() { activity.call(activateLogout); }
void JavaHost::onUserTryLogout() { activity.call(userTriesLogout); }
void JavaHost::callUserCenterActivityWithKey(const std::string& key) { activity.call(activateUserCenter, {key}); }
void JavaHost::callBackgroundDataFeedback(const std::string& first, const std::string& second) {
    activity.call(countBackgroundData, {first, second});
}
void JavaHost::resetDeviceOrientation(int orientation) { activity.call(resetOrientation, {orientation}); }
void JavaHost::platformExitGame() { activity.call(exitGame); }
void JavaHost::OnAccountLoginStatusChanged(const AccountStatus& status) {
    activity.call(accountStatusChanged, {status.serverKey, status.accountId, status.accountName, status.playerId,
                                         status.nickname, status.chargeHostKey, status.serverName});
}
void JavaHost::PurchasePay(const Purchase& purchase) {
    activity.call(activatePay, {purchase.purchaseName, purchase.purchaseUrl, purchase.accountId, purchase.accountName,
                                purchase.description, purchase.price, purchase.commodityKey, purchase.extra});
}
