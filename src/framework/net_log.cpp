#include "framework/net_log.h"

#include "framework/clock.h"
#include "framework/log.h"
#include "framework/message.h"

#include <algorithm>
#include <ctime>

namespace Kelm {

static constexpr int networkStatus = 1;

void NetLog::config(std::string newFolder, std::string newPrefix, std::string newSuffix) {
    folder = std::move(newFolder);
    prefix = std::move(newPrefix);
    suffix = std::move(newSuffix);
}

static std::string today() {
    const std::time_t now = Clock::getTime();
    std::tm local;
    char text[20];
    std::strftime(text, sizeof text, "%Y-%m-%d", localtime_r(&now, &local));
    return text;
}

template<class T> static void append(std::string& bytes, T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void NetLog::netlog(const std::string& label, u16 firstNumber, const std::string& text, u16 secondNumber,
                    std::string_view frame, bool received, int level, bool secret) {
    if (!exists() || level < Log::getLogLevel(networkStatus) || getInstance().folder.empty())
        return;
    NetLog& log = getInstance();

    std::string record;
    append<u32>(record, ++log.recordCounter);
    append<u32>(record, static_cast<u32>(Clock::getMilliseconds() - Clock::getStartMilliseconds()));
    append<u32>(record, static_cast<u32>(Clock::getTime()));
    append<u8>(record, received);
    append<u32>(record, static_cast<u32>(frame.size()));
    record.append(frame);
    if (secret && frame.size() > Message::headerSize)
        std::fill(record.end() - (frame.size() - Message::headerSize), record.end(), '\0');

    const std::string date = today();
    const std::string path = log.folder + "/" + date;
    Log::_binnetlogger(path + formatText("/%s_%u_%s_%u.bin", label.c_str(), firstNumber, text.c_str(), secondNumber),
                       record.data(), record.size(), level);

    // The bare date names the folder of the records.
    const bool bare = log.prefix.empty() && log.suffix.empty();
    Log::_textnetlogger(level, log.folder + "/" + log.prefix + date + (bare ? ".log" : log.suffix),
                        formatText("%u:%s %s:%d %d\n", static_cast<u32>(Clock::getMilliseconds()),
                                   received ? "Recv" : "Send", label.c_str(), firstNumber, int(frame.size())));
}

}
