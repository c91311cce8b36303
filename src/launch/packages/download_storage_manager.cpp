#include "launch/packages/download_storage_manager.h"

#include "engine/files/files.h"
#include "framework/durable.h"
#include "framework/files.h"
#include "launch/transfer/storage_operate.h"

using Storage = StroageOperateProgress;

static constexpr const char* courseCode = "downloadstorage_course";

bool DownloadStorageManager::initialConfig(const std::string& downloadFolder) {
    if (worker.isActive())
        return false;
    folder = downloadFolder;
    return true;
}

bool DownloadStorageManager::forceDownloadFileForQueue(const std::string& name, const std::string& url) {
    {
        const std::lock_guard lock(worker.getMutex());
        for (const DownloadTargetEntry& entry : queue) {
            if (entry.fileName == name)
                return false;
        }
        queue.push_back({name, url, ""});
    }
    tryDriveNextProgress();
    return true;
}

bool DownloadStorageManager::canncelDownloadFileFromQueue(const std::string& name) {
    {
        const std::lock_guard lock(worker.getMutex());
        queue.remove_if([&](const DownloadTargetEntry& entry) { return entry.fileName == name; });
    }
    tryDriveNextProgress();
    return true;
}

bool DownloadStorageManager::forceClearAllFileDownloadQueue() {
    const std::lock_guard lock(worker.getMutex());
    queue.clear();
    return true;
}

const std::list<DownloadStorageManager::DownloadTargetEntry>&
DownloadStorageManager::lockForReadQueueTask(MutexAutoLocker& locker) const {
    locker.relock(&worker.getMutex());
    return queue;
}

void DownloadStorageManager::tryDriveNextProgress() {
    worker.start([this] { runNext(); }, [this] { return !queue.empty(); });
}

void DownloadStorageManager::show(Phase phase, const DownloadTargetEntry& entry) {
    worker.show({.entry = entry, .phase = phase, .code = courseCode});
}

void DownloadStorageManager::runNext() {
    DownloadTargetEntry entry;
    {
        const std::lock_guard lock(worker.getMutex());
        if (queue.empty()) // cancelled meanwhile
            return;
        entry = std::move(queue.front());
        queue.pop_front();
    }
    ++progressSerial;
    worker.setHolds(~0u);
    downloadFileEntry(entry);
    show(done, entry);
    worker.waitAt(done);
}

void DownloadStorageManager::downloadFileEntry(const DownloadTargetEntry& entry) {
    show(beforeDownload, entry);
    if (!Storage::createDirectory(folder))
        return worker.fail("downerr_failcode", -3);
    const std::string name = Kelm::innerPath(entry.fileName).value_or("");
    if (name.empty())
        return worker.fail("downerr_file_write", HttpTransfer::writeError);
    if (!worker.waitAt(beforeDownload))
        return;

    show(downloading, entry);
    const std::string target = folder + name;
    const std::string part = folder + "." + name + ".part";
    const std::string brief = folder + "." + name + ".dtmpbrief";
    FileIncreaseDownloader downloader(http, context, launchTimes().fileWindow);
    if (downloader.acceptIfComplete(target, brief, entry.url, ""))
        return;
    if (!downloader.progressDownload(part, brief, entry.url, "")) {
        const int code = downloader.getLastCurlCode();
        const char* report = code == HttpTransfer::noHost       ? "downerr_network"
                             : code == HttpTransfer::writeError ? "downerr_file_write"
                                                                : "downerr_failcode";
        return worker.fail(report, code ? code : -5);
    }
    const long status = downloader.getLastUrlResponse();
    const bool isErrorPage = status != 0 && status != 200 && status != 206;
    const bool isWrong = !entry.md5.empty() && downloader.getLastContentMD5() != entry.md5;
    if (isErrorPage || isWrong) {
        Storage::removeFile(part);
        Storage::removeFile(brief);
        return isErrorPage ? worker.fail("downerr_failcode", -5) : worker.fail("downerr_file_check", -6);
    }
    if (std::rename(part.c_str(), target.c_str()) != 0)
        worker.fail("downerr_file_write", HttpTransfer::writeError);
    Kelm::syncNames(folder);
    engine::Files::forgetLookups();
}
