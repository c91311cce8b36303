#include "framework/log/log.h"
#include "framework/service/clock.h"
#include "framework/sockets/loopback.h"
#include "framework/sockets/net_log.h"
#include "framework/sockets/selector.h"
#include "script/console/vesk_script_manager.h"
#include "script/script_test.h"
#include "script/triggers/events.h"
#include "script/vesk_service.h"

using namespace std::string_literals;

namespace {

class Console : public ScriptTest, public VeskGame {
protected:
    Console() {
        VeskGame::install(this);
        Kelm::Log::create();
        Kelm::Log::setFileAbsolutePath(folder.path);
        Kelm::NetLog::create();
        Kelm::Selector::create();
        VeskService& service = VeskService::create();
        VeskScriptManager::create().setConfigPath(folder / "VeskScript.lst");
        service.setBaseScriptPath(folder.path);
        service.listenForConsole(0);
        EXPECT_EQ(service.start(), 0);
        developer.emplace(service.getListenPort());
    }
    ~Console() override {
        developer.reset();
        VeskGame::install(nullptr);
    }
    std::string getConsoleAccount() override { return account; }
    std::string getConsolePassword() override { return password; }

    static std::string frame(u16 number, const std::string& payload) {
        const u16 size = u16(payload.size() + 4);
        return std::string{char(size), char(size >> 8), char(number), char(number >> 8)} + payload;
    }
    void send(u16 number, const std::string& payload = "") { developer->send(frame(number, payload)); }

    // The next message to the developer: its number, a colon and its payload.
    std::string receive() {
        for (int i = 0; i < 2000 && !developer->hasBytes(); ++i) {
            Kelm::Clock::setTime();
            Kelm::Selector::getInstance().run();
            VeskService::getInstance().run();
            usleep(500);
        }
        const std::string head = developer->receive(4);
        if (head.size() < 4)
            return "closed";
        const std::size_t size = u8(head[0]) | u8(head[1]) << 8;
        return std::to_string(u8(head[2])) + ":" + developer->receive(size - 4);
    }
    std::string ask(u16 number, const std::string& payload = "") {
        send(number, payload);
        return receive();
    }
    void logIn() { ASSERT_EQ(ask(2, "dev\0secret\0"s), "1:\0\0"s); }

    std::string account = "dev", password = "secret";
    std::optional<Peer> developer;
};

TEST_F(Console, LetsNobodyInWithoutBothSettings) {
    EXPECT_EQ(ask(2, "dev\0wrong\0"s), "1:\1\0"s);
    account = "";
    EXPECT_EQ(ask(2, "\0secret\0"s), "1:\1\0"s);
    EXPECT_EQ(ask(14, "\0"s), "15:\4\0\0"s);
    EXPECT_EQ(ask(41, "\5\0"s), "42:\4\0\5\0"s);
    EXPECT_EQ(ask(39), "40:\4\0"s);
    account = "dev";
    logIn();
    EXPECT_EQ(ask(14, "\0"s), "15:\0\0\0\0\0"s);

    developer.emplace(VeskService::getInstance().getListenPort());
    EXPECT_EQ(ask(14, "\0"s), "15:\4\0\0"s) << "the next one doesn't inherit the login";
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "log"))
        if (entry.is_regular_file()) {
            const std::string text = folder.read(std::filesystem::relative(entry.path(), folder.path));
            EXPECT_EQ(text.find("secret"), std::string::npos) << entry.path();
        }
}

TEST_F(Console, KeepsNobodyFromTheGameWhenItsPortIsTaken) {
    const PeerListener other;
    VeskService& service = VeskService::getInstance();
    service.stop();
    service.listenForConsole(other.port());
    EXPECT_EQ(service.start(), 0);
    EXPECT_EQ(service.run(), 0);
}

TEST_F(Console, ListsAndSwitchesTriggersAndEvents) {
    VeskSpace& s = space("TriggerRegisterEvFundUpdateEvent('t', 'e', 7)", VESK_SPACETYPE::city);
    s.getTriggerBank().addEvent("free", std::make_unique<VeskEvent>(0));
    logIn();
    EXPECT_EQ(ask(14, "\6"), "15:\0\0\6\1\0"s);
    EXPECT_EQ(receive(), "16:\1\0\0space1\0space1\0"s);
    EXPECT_EQ(ask(21, "\0\0"s), "22:\0\0\0\0\1\0"s);
    EXPECT_EQ(receive(), "23:\1\0\0t\0\1"s);
    EXPECT_EQ(ask(41, "\0\0"s), "42:\0\0\0\0\2\0"s);
    EXPECT_EQ(receive(), "43:\2\0\0e\0\1EvFundUpdate\0\0\0\1\1\0free\0\0\0\0\xFF\xFF\0"s);
    EXPECT_EQ(ask(44, "\0\0\0\0"s), "45:\0\0"s);
    EXPECT_EQ(ask(52, "\0\0\0\0"s), "53:\0\0e\0\1EvFundUpdate\0\0\0\0"s);
    EXPECT_EQ(ask(32, "\0\0\0\0"s), "33:\0\0\1\0\0"s);
    EXPECT_EQ(ask(17, "\0\0"s), "18:\0\0"s);
    EXPECT_FALSE(s.getTriggerBank().getTrigger("t")->getOnOff());

    struct Case {
        u16 request;
        std::string payload, reply;
    };
    const Case missing[] = {
        {21, "\x9\0"s, "22:\2\0\x9\0"s}, {24, "\0\0\x9\0"s, "25:\3\0"s},     {44, "\0\0\x9\0"s, "45:\3\0"s},
        {50, "\0\0\x9\0"s, "51:\6\0"s},  {52, "\0\0\x9\0"s, "53:\6\0"s},     {30, "\0\0\x9\0"s, "31:\3\0"s},
        {12, "\x9\0a\0\0"s, "13:\2\0"s}, {56, "\0\0x = = 1\0"s, "57:\1\0"s},
    };
    for (const Case& c : missing)
        EXPECT_EQ(ask(c.request, c.payload), c.reply) << c.request;
}

TEST_F(Console, LongListsComeInPartsOfTwenty) {
    VeskSpace& s = space("");
    for (int i = 0; i < 45; ++i)
        s.getTriggerBank().obtainTrigger("t" + std::to_string(i));
    logIn();
    EXPECT_EQ(ask(21, "\0\0"s), "22:\0\0\0\0\x2D\0"s);
    for (int count : {20, 20, 5})
        EXPECT_EQ(receive()[3], count);
}

TEST_F(Console, BuildsATriggerThatRuns) {
    VeskSpace& s = space("x = 0", VESK_SPACETYPE::city);
    logIn();
    EXPECT_EQ(ask(28, "\0\0new\0"s), "29:\0\0\0\0\0\0"s);
    EXPECT_EQ(ask(28, "\0\0new\0"s), "29:\5\0\0\0"s);
    EXPECT_EQ(ask(28, "\0\0no name\0"s), "29:\1\0\0\0"s);
    EXPECT_EQ(ask(48, "\0\0e\0\1EvFundUpdate\0\1\x34+3\0\0\0"s), "49:\0\0\0\0\0\0"s);
    EXPECT_EQ(ask(48, "\0\0f\0\1Unknown\0\0\0\0"s), "49:\6\0\0\0"s);
    EXPECT_EQ(ask(34, "\0\0\0\0return x < 1\0"s), "35:\0\0"s);

    EXPECT_EQ(ask(36, "\0\0\0\0\0\xC2\xEB\x0B"s), "37:\1\0"s) << "200,000,000 bytes";
    EXPECT_EQ(ask(36, "\0\0\0\0\x9\0\0\0"s), "37:\0\0"s);
    send(38, "x = x \0"s);
    EXPECT_EQ(ask(39), "40:\1\0"s) << "too short";
    EXPECT_EQ(ask(36, "\0\0\0\0\x9\0\0\0"s), "37:\0\0"s);
    send(38, "x = x \0"s);
    send(38, "+ 1\0"s);
    EXPECT_EQ(ask(39), "40:\0\0"s);
    EXPECT_EQ(receive(), "40:\0\0"s);

    s.onMessage(EvFundUpdateMsg(7));
    s.onMessage(EvFundUpdateMsg(7));
    EXPECT_EQ(value(s, "x"), "1");
    EXPECT_EQ(ask(30, "\0\0\0\0"s), "31:\0\0"s);
    EXPECT_EQ(value(s, "new_Actions"), "nil");
}

TEST_F(Console, UploadsReloadsAndDownloadsScripts) {
    VeskSpace& s = space("");
    logIn();
    const std::string text = "function main() end" + std::string(2981, ' ') + std::string(3000, '\n');
    const auto begin = [&](const std::string& path) {
        return ask(3, path + "\0\x70\x17\0\0\2\0\0\0My title\0\6"s); // 6,000 and 2 bytes
    };
    for (const char* path : {"../up", "c:up", "~up", "a=b", "a\nb"})
        EXPECT_EQ(begin(path), "4:\1\0"s) << path;
    EXPECT_EQ(begin("new\\up"), "4:\0\0"s);
    EXPECT_EQ(ask(7), "8:\1\0"s) << "too short, and dropped";
    EXPECT_EQ(begin("new\\up"), "4:\0\0"s);
    EXPECT_EQ(begin("other"), "4:\1\0"s) << "one at a time";
    send(5, text.substr(0, 3000) + '\0');
    send(5, text.substr(3000) + '\0');
    send(6, "ab\0"s);
    EXPECT_EQ(ask(7), "8:\0\0"s);
    EXPECT_EQ(ask(7), "8:\1\0"s);
    EXPECT_EQ(folder.read("new/up.lua"), text);
    EXPECT_EQ(folder.read("new/up.xml"), "ab");
    EXPECT_EQ(folder.read("VeskScript.lst"), "new/up = My title : 6\n");
    EXPECT_EQ(ask(3, "new/up\0\0\0\0\0\0\0\0\0t\0\5"s), "4:\1\0"s) << "listed under another type";
    EXPECT_EQ(ask(58, "\6"), "59:\0\0\6\1\0"s);
    EXPECT_EQ(receive(), "60:\1new/up\0My title\0\6"s);

    EXPECT_EQ(ask(9, "new/up\0"s), "10:\0\0\x70\x17\0\0"s);
    EXPECT_EQ(receive(), "11:" + text.substr(0, 3000) + '\0');
    EXPECT_EQ(receive(), "11:" + text.substr(3000) + '\0');
    EXPECT_EQ(ask(61, "missing\0"s), "62:\0\0\0\0\0\0"s);
    EXPECT_EQ(ask(9, "../up\0"s), "10:\1\0"s);
    std::filesystem::create_directory(folder / "folder.lua");
    EXPECT_EQ(ask(9, "folder\0"s), "10:\0\0\0\0\0\0"s);

    EXPECT_EQ(ask(12, "\0\0../up\0\1"s), "13:\2\0"s);
    EXPECT_TRUE(s.isOpen());
    EXPECT_EQ(ask(12, "\0\0new/up\0\1"s), "13:\0\0"s);
    EXPECT_EQ(s.getFileName(), folder / "new/up.lua");
}

TEST_F(Console, DropsAnUploadThatIsLongerThanAnnounced) {
    logIn();
    EXPECT_EQ(ask(3, "up\0\2\0\0\0\0\0\0\0t\0\0"s), "4:\0\0"s);
    send(5, "abc\0"s);
    EXPECT_EQ(ask(7), "8:\1\0"s);
    EXPECT_EQ(ask(3, "up\0\xFF\xFF\xFF\xFF\0\0\0\0t\0\0"s), "4:\1\0"s);
    EXPECT_FALSE(std::filesystem::exists(folder / "up.lua"));
}

TEST_F(Console, EndsBrokenSessions) { EXPECT_EQ(ask(2, "no end"), "closed"); }

TEST_F(Console, ServiceDrivesTimersAndExits) {
    struct Strict : VeskContext {
        bool onVeskException(int) override { return false; }
    } strict;
    const VeskSpaceHandle failing = space("", VESK_SPACETYPE::city, &strict).getHandle();
    bank().getLuaSpace(failing)->runFunction("missing");
    VeskSpace& s = space(R"(
        fired = 0
        function t_Conditions() return true end
        function t_Actions() fired = fired + 1 end
        timer = VeskCreateTimer()
        VeskRegisterTimeEvent("t", "e", timer)
        VeskSetTimerPeriodTime(timer, 1)
        VeskSetTimerOnOff(timer, true))");
    const i64 now = Kelm::Clock::getMilliseconds();
    for (const int elapsed : {0, 1}) {
        Kelm::Clock::freeze(now + elapsed * 1000);
        VeskService::getInstance().run();
        EXPECT_EQ(value(s, "fired"), std::to_string(elapsed));
    }
    Kelm::Clock::unfreeze();
    EXPECT_EQ(bank().getLuaSpace(failing), nullptr);
}

TEST_F(ScriptTest, TheScriptListReadsWhatPeopleWrite) {
    VeskScriptManager& list = VeskScriptManager::create();
    list.setConfigPath(
        write("VeskScript.lst", "# comment\nx=y:3\n  #odd = t : 4 \r\nx = again : 5\nno colon = 1\n: = a\n"));
    list.start();
    ASSERT_NE(list.find("x"), nullptr);
    EXPECT_EQ(list.find("x")->title, "y");
    EXPECT_EQ(list.find("x")->type, 3);
    EXPECT_EQ(list.getPaths(4), std::vector<std::string>{"#odd"});
    EXPECT_FALSE(list.setScriptInfo("x", "z", 4)) << "listed under another type";
    EXPECT_FALSE(list.setScriptInfo("a\nb", "z", 4));
    EXPECT_TRUE(list.setScriptInfo("x", "z", 3));
    EXPECT_EQ(folder.read("VeskScript.lst"), " #odd = t : 4\nx = z : 3\n");
    VeskScriptManager::destroy();
}

}
