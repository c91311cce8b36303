#include "tables/reading/data_reader.h"

#include "framework/log/log.h"
#include "tables/economy.h"
#include "tables/fixture.h"
#include "tables/presentation.h"
#include "tables/reading/reader_manager.h"
#include "tables/reading/table_file.h"
#include "tables/social.h"

using namespace std::string_literals;

namespace {

struct DataReader : TablesTest {
    // Loads the file of a table, whose readers stay over the tests, and answers the log line.
    template<class Reader> std::string loadFile(const std::string& bytes) {
        const std::string name = "config/" + std::string(Reader::Item::file);
        put(name, bytes);
        return logLineOf([] { return Reader::getInstance().extendedInitial(false); });
    }
    // The line that a load leaves when it fails, and only then.
    std::string logLineOf(const std::function<bool()>& load) {
        Kelm::Log::create().setFileAbsolutePath(scratch.path);
        Kelm::Log::setLogFix("tables", ".log");
        const bool whole = load();
        std::string line;
        std::filesystem::create_directories(scratch.path + "log");
        for (const auto& entry : std::filesystem::directory_iterator(scratch.path + "log")) {
            if (!entry.path().filename().string().starts_with("tables"))
                continue;
            std::ifstream log(entry.path());
            std::getline(log, line);
            line.erase(0, line.find("DataReader"));
        }
        std::filesystem::remove_all(scratch.path + "log");
        EXPECT_EQ(whole, line.empty());
        const std::size_t path = line.find(scratch.path);
        return path == line.npos ? line : line.replace(path, scratch.path.size(), "FOLDER/");
    }
};

// GuildGradationInfo: u8 key, u32, u32.
const std::string one = "\1\2\0\0\0\3\0\0\0"s, two = "\2\4\0\0\0\5\0\0\0"s;

}

TEST_F(DataReader, keepsWhatWasReadBeforeAFault) {
    const std::string name = R"("FOLDER/config/GuildGradationInfo.dat")";
    const struct {
        const char* reason;
        std::string bytes, line;
        std::size_t kept;
    } cases[] = {
        {"empty table", "\0\0\0\0"s, "", 0},
        {"whole table", "\2\0\0\0"s + one + two, "", 2},
        {"a repeated key counts, the first record stays", "\3\0\0\0"s + one + "\1\7\0\0\0\7\0\0\0"s + two, "", 2},
        {"no count", "\2\0\0"s, "DataReader " + name + ":Can't load data count", 0},
        {"bytes behind an empty table", "\0\0\0\0\0"s, "DataReader " + name + "(0/0):Source Large than data count", 0},
        {"bytes behind the last record", "\1\0\0\0"s + one + two,
         "DataReader " + name + "(1/1):Source Large than data count", 1},
        {"a record is missing", "\3\0\0\0"s + one + two, "DataReader " + name + "(2/3):unexpected source end", 2},
        {"cut within a record", "\2\0\0\0"s + one + two.substr(0, 8),
         "DataReader " + name + "(1/2):Read Data > Valid Size !", 1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(loadFile<GuildGradationInfoReader>(c.bytes), c.line) << c.reason;
        EXPECT_EQ(GuildGradationInfoReader::getInstance().size(), c.kept) << c.reason;
        if (c.kept > 0) {
            EXPECT_EQ(GuildGradationInfoReader::getInstance().getItem(1)->gradationValue, 2u) << c.reason;
        }
    }
    std::filesystem::remove(scratch.path + "config/GuildGradationInfo.dat");
    files.forgetLookups();
    EXPECT_FALSE(GuildGradationInfoReader::getInstance().extendedInitial(false));
    EXPECT_TRUE(GuildGradationInfoReader::getInstance().empty());
}

TEST_F(DataReader, loadsInSteps) {
    const std::string again = "\2\7\0\0\0\7\0\0\0"s;
    const struct {
        const char* reason;
        std::string bytes;
        const char* sizes; // after each call with two steps that leaves a course
        std::size_t kept;
        const char* fault;
    } cases[] = {
        {"out of order, one key twice", "\3\0\0\0"s + two + again + one, "1", 2, ""},
        {"finding the end is a step", "\2\0\0\0"s + two + one, "2", 2, ""},
        {"no count", "\2\0\0"s, "", 0, ":Can't load data count"},
        {"cut between records", "\3\0\0\0"s + two + one, "2", 2, "(2/3):unexpected source end"},
        {"cut within a record", "\3\0\0\0"s + two + one + "\3\0"s, "2", 2, "(2/3):Read Data > Valid Size !"},
        {"too long", "\1\0\0\0"s + two + one, "", 1, "(1/1):Source Large than data count"},
    };
    for (const auto& c : cases) {
        for (const bool fromFile : {true, false}) {
            SCOPED_TRACE(c.reason + (fromFile ? ", file"s : ", buffer"s));
            put("steps", c.bytes);
            const std::string path = scratch.path + "steps";
            GuildGradationInfoReader reader;
            Kelm::StreamLoadingCourse::Pointer course;
            std::string sizes;
            const std::string line = logLineOf([&] {
                bool sound = fromFile ? Kelm::StreamFileLoadingCourse::safeCreate(course, reader.getLoadTarget(), path)
                                      : Kelm::StreamBufferLoadingCourse::safeCreate(course, reader.getLoadTarget(),
                                                                                    c.bytes, path);
                while (course) {
                    sound = Kelm::StreamLoadingCourse::safeLoadNext(course, 2);
                    sizes += course ? std::to_string(reader.size()) : "";
                }
                return sound;
            });
            EXPECT_EQ(line, *c.fault ? R"(DataReaderCourse "FOLDER/steps")"s + c.fault : "");
            EXPECT_EQ(sizes, c.sizes);
            const auto second = reader.getItem(2);
            EXPECT_EQ(second ? second->gradationValue : 0, c.kept > 0 ? 4u : 0u);
            EXPECT_EQ(bool(reader.getItem(1)), c.kept == 2);
            EXPECT_EQ(reader.size(), c.kept);
        }
    }
}

TEST_F(DataReader, hasNoCourseAfterAFault) {
    GuildGradationInfoReader reader;
    Kelm::StreamLoadingCourse::Pointer course;
    const std::string cut = "\2\0\0\0"s + one.substr(0, 8), missing = scratch.path + "missing";
    Kelm::StreamBufferLoadingCourse::create(course, reader.getLoadTarget(), cut, "cut");
    EXPECT_THROW(Kelm::StreamLoadingCourse::loadNext(course, 1), Kelm::OutOfBoundException);
    EXPECT_FALSE(course);
    EXPECT_TRUE(Kelm::StreamLoadingCourse::safeLoadNext(course, 1)) << "nothing to do";

    Kelm::StreamBufferLoadingCourse::create(course, reader.getLoadTarget(), cut, "cut");
    EXPECT_EQ(
        logLineOf([&] { return Kelm::StreamFileLoadingCourse::safeCreate(course, reader.getLoadTarget(), missing); }),
        R"(DataReaderCourse "FOLDER/missing": Can't open file)");
    EXPECT_FALSE(course);
}

TEST_F(DataReader, readsTextsAcrossTheEndOfItsWindow) {
    const std::string longest(16'383, 'x');
    std::string table = "\5\0\0\0"s;
    for (const char id : {1, 2, 3, 4, 5})
        table += id + "\0\0\0name\0"s + longest + (id < 5 ? "\0"s : "");
    EXPECT_EQ(loadFile<MusicInfoReader>(table + "\0"s), "");
    for (const auto& music : MusicInfoReader::getInstance())
        EXPECT_EQ(music->sound, longest) << music->name;
    EXPECT_EQ(loadFile<MusicInfoReader>(table + "x\0"s),
              R"(DataReader "FOLDER/config/MusicInfo.dat"(4/5):>>string: size out of 16384)");
}

TEST_F(DataReader, findsRecordsByKey) {
    auto& colors = load<UIColorInfoReader>(
        {{.id = 0x80000000, .name = "last"}, {.id = 7, .name = "first"}, {.id = 7, .name = "dropped"}, {.id = 9}});
    std::vector<u32> order;
    for (const auto& color : colors)
        order.push_back(color->id);
    EXPECT_EQ(order, (std::vector<u32>{7, 9, 0x80000000}));
    EXPECT_EQ(colors.getItem(7)->name, "first");
    EXPECT_FALSE(colors.getItem(8));
    EXPECT_EQ(colors.getItem(7)->name, "first"); // still after a miss

    const auto held = colors.getItem(7);
    load<UIColorInfoReader>({{.id = 7, .name = "new"}});
    EXPECT_EQ(held->name, "first");
    EXPECT_EQ(colors.getItem(7)->name, "new");
    EXPECT_EQ(Kelm::table<Config::UIColor>().getItem(7)->name, "new");

    std::vector<Config::UIColor> uneven;
    for (const u32 id : {4294967295u, 0u, 1u, 2u, 3u, 500u, 501u, 70'000u, 2'000'000'000u})
        uneven.push_back({.id = id, .name = std::to_string(id)});
    load<UIColorInfoReader>(uneven);
    for (const auto& color : uneven)
        EXPECT_EQ(colors.getItem(color.id)->name, color.name);
    for (const u32 id : {4u, 499u, 502u, 69'999u, 4294967294u})
        EXPECT_FALSE(colors.getItem(id)) << id;

    // Only the bits of the record's own key count.
    load<GuildGradationInfoReader>({{.gradation = 7}});
    EXPECT_TRUE(GuildGradationInfoReader::getInstance().getItem(0x107));
    load<LoudChatTypeInfoReader>({{.chatType = 0x107}});
    EXPECT_TRUE(LoudChatTypeInfoReader::getInstance().getItem(0x10107));
    EXPECT_FALSE(LoudChatTypeInfoReader::getInstance().getItem(7));
}

TEST_F(DataReader, takesThePackageOnlyWhenAllowed) {
    const std::string table = "\1\0\0\0\5\0\0\0name\0song\0"s;
    engine::Files packed(scratch.zip("game.zip", {{"assets/config/MusicInfo.dat", table}}));
    packed.setSearchPaths({scratch.path, ""});
    auto& music = MusicInfoReader::getInstance();
    EXPECT_FALSE(music.extendedInitial(false));
    EXPECT_TRUE(music.extendedInitial(true));
    EXPECT_EQ(music.getItemFromName("name")->sound, "song");
}
