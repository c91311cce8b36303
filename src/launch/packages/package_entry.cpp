#include "launch/packages/package_entry.h"

#include "launch/transfer/storage_operate.h"

std::string PackageListEntry::getText(int index) const {
    static constexpr std::string PackageListEntry::*texts[] = {
        &PackageListEntry::groupName,  &PackageListEntry::entryName,      &PackageListEntry::packageUrl,
        &PackageListEntry::targetPath, &PackageListEntry::packageMode,    &PackageListEntry::packageDesc,
        &PackageListEntry::packageMD5, &PackageListEntry::packageVersion,
    };
    return index >= 0 && index < std::ssize(texts) ? this->*texts[index] : std::string();
}

bool PackageListEntry::isInner() const {
    return StroageOperateProgress::isInnerPath(entryName) && StroageOperateProgress::isInnerPath(targetPath);
}
