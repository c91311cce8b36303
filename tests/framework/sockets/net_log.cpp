#include "framework/sockets/net_log.h"

#include "framework/log/log.h"
#include "framework/scratch_folder.h"
#include "framework/service/clock.h"

#include <gtest/gtest.h>

using namespace Kelm;
using namespace std::string_literals;

TEST(NetLog, recordsFramesByDayAndPorts) {
    setenv("TZ", "UTC", 1);
    tzset();
    const ScratchFolder folder;
    Clock::freeze(1'709'622'489'123); // 2024-03-05 07:08:09
    Clock::create();
    Log::create();
    Log::setFileAbsolutePath(folder.path);
    NetLog::create();
    const std::string frame = "\x06\0\x44\x01Hi"s;

    Log::setLogLevel(1, INFO_LOG_LEVEL);
    NetLog::netlog("NetMesage_", 7000, "", 40000, frame, false, DEBUG_LOG_LEVEL); // below the threshold: not counted
    Log::setLogLevel(1, ALL_LOG_LEVEL);
    NetLog::getInstance().config("game", "", "");
    NetLog::netlog("NetMesage_", 7000, "", 40000, frame, false, DEBUG_LOG_LEVEL);
    Clock::freeze(1'709'622'489'125);
    NetLog::netlog("NetMesage_", 7000, "", 40000, frame, true, DEBUG_LOG_LEVEL, true);

    EXPECT_EQ(folder.read("log/game/2024-03-05/NetMesage__7000__40000.bin"),
              "\1\0\0\0\0\0\0\0\xd9\xc4\xe6\x65\0\6\0\0\0\6\0\x44\1Hi"
              "\2\0\0\0\2\0\0\0\xd9\xc4\xe6\x65\1\6\0\0\0\6\0\x44\1\0\0"s);
    EXPECT_EQ(folder.read("log/game/2024-03-05.log"), "[07:08:09]: [DEBUG] 225505315:Send NetMesage_:7000 6\n"
                                                      "[07:08:09]: [DEBUG] 225505317:Recv NetMesage_:7000 6\n");

    NetLog::getInstance().config("game", "net", ".log");
    NetLog::netlog("NetMesage_", 7000, "", 40000, frame, true, DEBUG_LOG_LEVEL);
    EXPECT_NE(folder.read("log/game/net2024-03-05.log"), "(missing)");

    NetLog::destroy();
    Log::destroy();
    Clock::destroy();
    Clock::unfreeze();
}
