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
    NetLog& log = getInstance();

    const u32 now = static_cast<u32>(Clock::getMilliseconds());
    std::string record =
        encode(RecordHead{++log.recordCounter, now - static_cast<u32>(Clock::getStartMilliseconds()),
                          static_cast<u32>(Clock::getTime()), received, static_cast<u32>(frame.size())});
    record.append(frame);
    if (secret && frame.size() > Message::headerSize)
        std::fill(record.end() - (frame.size() - Message::headerSize), record.end(), '\0');

    const std::string date = toText(Date(Clock::getTime()));
    const std::string path = log.folder + "/" + date;
    Log::_binnetlogger(path + formatText("/%s_%u_%s_%u.bin", label.c_str(), firstNumber, text.c_str(), secondNumber),
                       record.data(), record.size(), level);

    // The bare date names the folder of the records.
    const bool bare = log.prefix.empty() && log.suffix.empty();
    Log::_textnetlogger(
        level, log.folder + "/" + log.prefix + date + (bare ? ".log" : log.suffix),
        formatText("%u:%s %s:%d %d\n", now, received ? "Recv" : "Send", label.c_str(), firstNumber, int(frame.size())));
}

}
