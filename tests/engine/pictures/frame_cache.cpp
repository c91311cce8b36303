/*
 * Checks how sprite sheets are read into frames, how their pictures are found and how the cache
 * keeps frames under their names. The fixture writes sheets and pictures into a scratch directory,
 * which is the only search path, and collects log lines, so tests can count complaints. Sheets are
 * put together as XML text, either parsed directly for readSheet() or saved for loadSheet(). The
 * later tests follow names through loading and unloading, where the order of loading decides who
 * holds a name.
 */
#include "engine/pictures/frame_cache.h"

#include "engine/base/screen.h"
#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"
#include "engine/scratch.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// The frames stand before the metadata, so reading the frames can't rely on having met the format
// already.
std::string sheetOf(const std::string& metadata, const std::string& frames) {
    return "<plist><dict><key>frames</key><dict>" + frames + "</dict><key>metadata</key><dict>" + metadata +
           "</dict></dict></plist>";
}

std::string values(const std::string& name, const std::map<std::string, std::string>& entries) {
    std::string xml = "<key>" + name + "</key><dict>";
    // Only the word true becomes a plist boolean. Numbers are written as strings too, so format 0
    // has to convert them.
    for (const auto& [key, value] : entries)
        xml += "<key>" + key + "</key>" + (value == "true" ? "<true/>" : "<string>" + value + "</string>");
    return xml + "</dict>";
}

struct FrameCacheTest : testing::Test {
    const Scratch scratch;
    Screen screen;
    Files files{""};
    TextureCache textures;
    FrameCache cache;
    std::vector<std::string> log;

    FrameCacheTest() {
        files.setSearchPaths({scratch.path});
        setLogSink([this](const std::string& line) { log.push_back(line); });
    }
    // The sink refers to this object, so it has to go before the members do; they are destroyed
    // after this body.
    ~FrameCacheTest() override { setLogSink({}); }

    void savePicture(const std::string& name) const {
        // A name like ui/named.png needs its directory before the file can be written. Names are
        // appended to scratch.path directly, so that path has to end with a separator.
        std::filesystem::create_directories(std::filesystem::path(scratch.path + name).parent_path());
        // The inner parentheses keep the commas within the braces from splitting the macro's
        // argument. A failure returns from here only, not from the calling test.
        ASSERT_TRUE((Image{1, 1, {255, 0, 0, 255}}.savePng(scratch.path + name)));
    }
    static std::string oneFrame(const std::string& name) { return values(name, {{"frame", "{{0,0},{1,1}}"}}); }
};

TEST_F(FrameCacheTest, everyFormatHasItsOwnKeys) {
    struct Case {
        const char* format;
        std::map<std::string, std::string> values;
        bool turned;
    };
    // All four describe the same frame: 6 x 8 at (2, 4), offset (-1, 3), untrimmed 10 x 12. Format
    // 0 may give a negative original size, of which the amount counts, and formats 0 and 1 ignore
    // the rotation. Format 3 takes its size from spriteSize, so the 99 x 99 in its rectangle must
    // not show up.
    const Case cases[] = {
        {"0",
         {{"x", "2"},
          {"y", "4"},
          {"width", "6"},
          {"height", "8"},
          {"offsetX", "-1"},
          {"offsetY", "3"},
          {"originalWidth", "-10"},
          {"originalHeight", "12"},
          {"rotated", "true"}},
         false},
        {"1",
         {{"frame", "{{2,4},{6,8}}"}, {"offset", "{-1,3}"}, {"sourceSize", "{10,12}"}, {"rotated", "true"}},
         false},
        {"2", {{"frame", "{{2,4},{6,8}}"}, {"offset", "{-1,3}"}, {"sourceSize", "{10,12}"}, {"rotated", "true"}}, true},
        {"3",
         {{"textureRect", "{{2,4},{99,99}}"},
          {"spriteSize", "{6,8}"},
          {"spriteOffset", "{-1,3}"},
          {"spriteSourceSize", "{10,12}"},
          {"textureRotated", "true"}},
         true},
    };
    // Sheets are measured in pixels and frames in units: at a scale of 2 the rectangle becomes 3 x
    // 4 at (1, 2) and the untrimmed size 5 x 6.
    for (const float contentScale : {1.0f, 2.0f}) {
        screen.contentScale = contentScale;
        for (const Case& c : cases) {
            SCOPED_TRACE(c.format);
            const std::string metadata = "<key>format</key><integer>" + std::string(c.format) + "</integer>";
            const auto frames = readSheet(Plist::parse(sheetOf(metadata, values("a.png", c.values))), nullptr);
            ASSERT_TRUE(frames.contains("a.png"));
            const Frame& frame = frames.at("a.png");
            EXPECT_EQ(frame.rect, (Rect{Vec2(2, 4) / contentScale, Vec2(6, 8) / contentScale}));
            EXPECT_EQ(frame.turned, c.turned);
            EXPECT_EQ(frame.offset, Vec2(-1, 3) / contentScale);
            EXPECT_EQ(frame.untrimmed, Vec2(10, 12) / contentScale);
        }
    }
    EXPECT_TRUE(log.empty());

    const std::string noFormat = sheetOf("", values("a.png", {{"width", "6"}}));
    EXPECT_EQ(readSheet(Plist::parse(noFormat), nullptr).size(), 1u); // format 0, with a line about its size
    EXPECT_EQ(log.size(), 1u);
    // A format above 3 yields no frames at all, and one more line in the log.
    const std::string future = sheetOf("<key>format</key><integer>4</integer>", oneFrame("a.png"));
    EXPECT_TRUE(readSheet(Plist::parse(future), nullptr).empty());
    EXPECT_EQ(log.size(), 2u);
}

TEST_F(FrameCacheTest, sheetsFindTheirPictures) {
    // A picture is found by the name in the metadata, next to the sheet; failing that, by the
    // sheet's own name, here with the ending pn_; or it is passed in. The sheet "given" has none
    // of the first two, and its failure doesn't stand in the way of the second try.
    const std::string format = "<key>format</key><integer>2</integer>";
    savePicture("ui/named.png");
    savePicture("ui/same.pn_");
    savePicture("other.png");
    scratch.write("ui/one.plist",
                  sheetOf(format + "<key>textureFileName</key><string>named.png</string>", oneFrame("1")));
    scratch.write("ui/same.plist",
                  sheetOf(format + "<key>textureFileName</key><string>gone.png</string>", oneFrame("2")));
    scratch.write("ui/given.plist", sheetOf(format, oneFrame("3")));

    EXPECT_TRUE(cache.loadSheet("ui/one.plist"));
    EXPECT_TRUE(cache.loadSheet("ui/same.plist"));
    EXPECT_FALSE(cache.loadSheet("ui/given.plist"));
    EXPECT_TRUE(cache.loadSheet("ui/given.plist", "other.png"));
    // Loading the same path again gives the same texture, so equality tells which file a frame
    // came from.
    EXPECT_EQ(cache.find("1")->texture, textures.load("ui/named.png"));
    EXPECT_EQ(cache.find("2")->texture, textures.load("ui/same.pn_"));
    EXPECT_EQ(cache.find("3")->texture, textures.load("other.png"));
}

TEST_F(FrameCacheTest, missingSheetLoadsOnceItIsThere) {
    EXPECT_FALSE(cache.loadSheet("late.plist"));
    // The repeated failure is silent: the log still has a single line about this sheet.
    EXPECT_FALSE(cache.loadSheet("late.plist"));
    EXPECT_EQ(log.size(), 1u);
    scratch.write("empty.plist", "");
    EXPECT_FALSE(cache.loadSheet("empty.plist"));
    EXPECT_EQ(log.size(), 2u);
    scratch.write("late.plist", "broken");
    savePicture("late.png");
    // Drops what was looked up while the file was missing, so the new one can be found.
    files.forgetLookups();
    EXPECT_FALSE(cache.loadSheet("late.plist"));
    // A sheet that couldn't be read doesn't count as held, so the next load reads the file again.
    EXPECT_FALSE(cache.holdsSheet("late.plist"));

    scratch.write("late.plist", sheetOf("<key>format</key><integer>2</integer>", oneFrame("a") + oneFrame("b")));
    // Added by hand before the sheet brings its own "a". The sheet's frame isn't turned, so this
    // flag shows whose frame is kept.
    EXPECT_TRUE(cache.add("a", Frame{.turned = true}));
    EXPECT_TRUE(cache.loadSheet("late.plist"));
    EXPECT_TRUE(cache.holdsSheet("late.plist"));
    EXPECT_TRUE(cache.find("a")->turned); // the name was taken
    EXPECT_FALSE(cache.add("b", {}));

    std::filesystem::remove(scratch.path + "late.plist");
    // True without the file, because the sheet is held and isn't read again. Unloading then takes
    // away "b" but not the "a" added by hand, and only now does the missing file matter.
    EXPECT_TRUE(cache.loadSheet("late.plist"));
    cache.unloadSheet("late.plist");
    EXPECT_TRUE(cache.find("a"));
    EXPECT_FALSE(cache.find("b"));
    EXPECT_FALSE(cache.loadSheet("late.plist"));
}

TEST_F(FrameCacheTest, aNamePassesToTheNextSheetThatHasIt) {
    // Loaded out of alphabetical order, so that "b" holding the shared name can only come from its
    // being first.
    for (const std::string name : {"b", "c", "a"}) {
        savePicture(name + ".png");
        scratch.write(name + ".plist",
                      sheetOf("<key>format</key><integer>2</integer>", oneFrame("same") + oneFrame("only " + name)));
        ASSERT_TRUE(cache.loadSheet(name + ".plist"));
    }
    const auto shown = [&] { return cache.find("same")->texture; };
    EXPECT_EQ(shown(), textures.load("b.png"));
    // This sheet was merely waiting for the name, so nothing changes now. It must also leave the
    // queue: when "b" goes, the name passes to "a".
    cache.unloadSheet("c.plist");
    EXPECT_EQ(shown(), textures.load("b.png"));
    cache.unloadSheet("b.plist");
    EXPECT_EQ(shown(), textures.load("a.png"));
    EXPECT_FALSE(cache.find("only b"));
    cache.unloadSheet("a.plist");
    EXPECT_FALSE(cache.find("same"));
}

} // namespace
