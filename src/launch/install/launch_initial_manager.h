// Prepares the storage at the start of the application, and installs the resources of its package
// there when they are missing or of another release. Whatever interrupts an installation, the next
// start begins it anew. Patches and data packages that were on their way into place get there, too.
//
//     if (!installer.initialSystemStorage("Resources"))  // before the first scene
//         return false;
//     installer.startAsynInitial();
//     while (installer.isInitialing())                   // in every frame
//         showProgress();
//     installer.applyInitial();
//     if (installer.getLastError())
//         showFailure();
//
// Everything is called on the frame thread, with an engine (Files, Store) and a Host there.
#pragma once

#include "launch/login_config.h"
#include "launch/transfer/worker.h"

#include <map>
#include <string>
#include <vector>

class LaunchInitialManager {
public:
    using SearchPaths = std::vector<std::string>;

    struct ProgressDetail {
        std::string code; // a client-show key
        double ratio = 0;
        std::string extra;
        std::string report; // a client-show key
    };

    static LaunchInitialManager& getGlobalManager(); // see launch_managers.h
    ~LaunchInitialManager() { worker.stop(); }

    bool initialSystemStorage(const std::string& resourceRoot); // false: no usable "login.conf"; or done before
    bool startAsynInitial();                                    // installs if needed; false: not prepared
    bool applyInitial();                                        // when the installation has ended

    bool isPreparedForInitial() const { return state == prepared && !isInitialing(); }
    bool isInitialing() const;
    bool isInitialed() const { return state == applied; }
    bool isNeedInitial() const { return installedVersion != targetVersion; }
    void stroageCurrentProgess(ProgressDetail& progress) const;
    int getLastError() const { return worker.getError(); }

    // All of these end with "/".
    std::string getWritableRootPath() const { return writableRoot; }
    std::string getProcessOperatePath() const { return operatePath; } // everything that we store
    std::string getInstallPath() const { return operatePath + "Resources/"; }

    std::string getApplicationName() const { return applicationName; }
    std::string getBaseResourcePath() const { return baseResourcePath; } // of the resources in the package
    std::string getBinaryReleaseVersion() const { return binaryReleaseVersion; }
    std::string getPresetSummaryVersion() const { return packaged.patchPresetSummary; }
    std::string getOrgPatchVersionUrl() const { return packaged.patchVersionUrl; }
    std::string getInitialProtocolAssemblies() const { return packaged.initialProtocolAssemblies; }
    std::string getLoginSignValidateMode() const { return loginSignValidateMode; }
    std::string getSpecialDeviceModel() const { return specialDeviceModel; }
    const std::map<std::string, std::string>& getUserCenterMenus() const { return userCenterMenus; }
    const SearchPaths& getSystemOrgSearchPath() const { return systemOrgSearchPath; }

    // For whole folders that nobody needs any more: deleting 10,000 files takes seconds.
    void putAside(const std::string& folder) const; // at once, on any thread
    void startDeleting();                           // of what lies aside, while the game goes on

    // Put the folders of the package's resources in front of a search list.
    void appendBaseResourceSearchPath(SearchPaths& list) const;
    void appendPackageResoursePath(SearchPaths& list) const; // only the one of the platform

    // "a:1|b" -> a: 1, b: b.
    static void parseKeySourceToMap(std::string_view text, std::string_view pairSeparators,
                                    std::string_view keyValueSeparators, std::map<std::string, std::string>& map);
    static void parseListToMap(std::string_view text, std::map<std::string, std::string>& map); // up to 1,023 bytes

private:
    class Installation;

    void preparePaths();
    bool readPackage();
    void configureLogs() const;
    void askHost();
    void findInstallation();
    void configureManagers() const;
    void preloadStorageConfig();
    SearchPaths packagePaths() const; // without anything that is installed
    void forgetInstallation();
    void install(const std::string& package, const std::string& version);
    void failStorage();
    void deleteOutdated();
    std::string outdatedPath() const { return operatePath + "outdated/"; }

    enum { notPrepared, prepared, applied } state = notPrepared;
    DirectPatchListConfig packaged; // "login.conf" as the package has it
    std::string writableRoot, operatePath;
    bool isStorageWritable = false; // an installed game plays without that, too
    std::string applicationName;
    std::string baseResourcePath;
    SearchPaths systemOrgSearchPath;
    std::vector<std::string> uncompressExclusions; // what stays in the package, below "assets/Resources/"
    std::string targetVersion, installedVersion;
    std::string binaryReleaseVersion;
    std::string loginSignValidateMode;
    std::string specialDeviceModel;
    std::map<std::string, std::string> userCenterMenus;

    Worker<ProgressDetail> worker{-1};
};

inline constexpr const char* pAdditionalResourcePath = "platforms/"; // the folder of what one platform needs
