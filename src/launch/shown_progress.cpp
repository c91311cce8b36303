#include "launch/shown_progress.h"

#include "tables/texts.h"

#include <cstdio>
#include <cstdlib>

static std::string findText(const std::string& key, const std::vector<std::string>& arguments) {
    return key.empty() ? "" : ClientShowInfoReader::getInstance().getClientShowStr(key, arguments);
}

std::string gengerateProgressShowString(const std::string& code, double ratio, const std::string& extra) {
    char percent[32];
    std::snprintf(percent, sizeof percent, "%.1f%%", ratio * 100);
    const std::string text = findText(code, {percent, extra});
    return text.empty() ? code + "(" + extra + "):" + percent : text;
}

std::string gengeratePatchReportString(const std::string& report, int error, const std::string& extra) {
    const std::string number = std::to_string(error);
    if (!report.empty()) {
        const std::string exact = report + (error < 1 ? "_quist_" + std::to_string(std::llabs(error)) : "_" + number);
        for (const std::string& key : {exact, report})
            if (const std::string text = findText(key, {number, extra}); !text.empty())
                return text;
    }
    return extra + "," + report + " Error Code: " + number;
}
