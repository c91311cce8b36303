#include "launch/packages/package_entry.h"

#include "framework/files.h"

std::string PackageListEntry::getText(int index) const {
    static constexpr std::string PackageListEntry::*texts[] = {
        &PackageListEntry::groupName,  &PackageListEntry::entryName,      &PackageListEntry::packageUrl,
        &PackageListEntry::targetPath, &PackageListEntry::packageMode,    &PackageListEntry::packageDesc,
        &PackageListEntry::packageMD5, &PackageListEntry::packageVersion,
    };
    return index >= 0 && index < std::ssize(texts) ? this->*texts[index] : std::string();
}

bool PackageListEntry::confine() {
    const auto target = Kelm::innerPath(targetPath + "/");
    if (!target || !isEntryName(entryName))
        return false;
    targetPath = *target;
    return true;
}

bool PackageListEntry::isEntryName(const std::string& name) {
    return !name.starts_with('.') && name.find('/') == std::string::npos && Kelm::innerPath(name);
}
