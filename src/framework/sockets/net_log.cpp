#include "framework/sockets/net_log.h"

#include "framework/bytes/codec.h"
#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/sockets/message.h"
#include "framework/text/date.h"

#include <algorithm>

namespace Kelm {

static constexpr int networkStatus = 1;

void NetLog::config(std::string newFolder, std::string newPrefix, std::string newSuffix) {
    folder = std::move(newFolder);
    prefix = std::move(newPrefix);
    suffix = std::move(newSuffix);
}

namespace {

struct RecordHead { // goes before each frame
    u32 count, sinceStart, time;
    bool received;
    u32 length;
};

}

void NetLog::netlog(const std::string& label, u16 firstNumber, const std::string& text, u16 secondNumber,
                    std::string_view frame, bool received, int level, bool secret) {
    if (!exists() || level < Log::getLogLevel(networkStatus) || getInstance().folder.empty())
        return;
    const NetLog& log = getInstance();

    std::string shown(frame);
    if (secret && frame.size() > Message::headerSize)
        std::fill(shown.begin() + Message::headerSize, shown.end(), '\0');
    const std::string date = toText(Date(Clock::getTime()));
    const bool bare = log.prefix.empty() && log.suffix.empty(); // the bare date names the folder of the records
    netlogWithConfig(level, log.folder, label, firstNumber,
                     date + formatText("/%s_%u_%s_%u.bin", label.c_str(), firstNumber, text.c_str(), secondNumber),
                     shown, received, (log.prefix + date + (bare ? ".log" : log.suffix)).c_str());
}

void NetLog::netlogWithConfig(int level, const std::string& folder, const std::string& label, u16 firstNumber,
                              const std::string& recordFile, std::string_view frame, bool received,
                              const char* textFile) {
    if (!exists())
        return;
    const u32 now = static_cast<u32>(Clock::getMilliseconds());
    std::string record =
        encode(RecordHead{++getInstance().recordCounter, now - static_cast<u32>(Clock::getStartMilliseconds()),
                          static_cast<u32>(Clock::getTime()), received, static_cast<u32>(frame.size())});
    record.append(frame);
    Log::_binnetlogger(folder + "/" + recordFile, record.data(), record.size(), level);
    if (textFile)
        Log::_textnetlogger(level, folder + "/" + textFile,
                            formatText("%u:%s %s:%d %d\n", now, received ? "Recv" : "Send", label.c_str(), firstNumber,
                                       int(frame.size())));
}

}
