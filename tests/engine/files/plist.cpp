/*
 * Parses property lists from strings and reads them back as a tree of Plist values. Entries of a
 * dictionary are reached by key and those of an array through items, and number(), point(), rect()
 * and flag() interpret a value only when asked. Nothing reports an error: what is broken, absent
 * or of another kind gives an empty or zero value, so lookups can be chained without checks.
 */
#include "engine/files/plist.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Plist, readsEveryKindOfValue) {
    const Plist list = Plist::parse(R"(<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple Computer//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
    <dict>
        <key>frames</key>
        <dict>
            <key>a &amp; b.png</key>
            <dict>
                <key>frame</key> <string>{{2, 3},{40.5,-50}}</string>
                <key>offset</key> <string>{-1,5e-1}</string>
                <key>rotated</key> <true/>
            </dict>
        </dict>
        <!-- a comment between -->
        <key>list</key>
        <array> <integer>3</integer> <real>0.25</real> <string>Änne</string> <false/> <string/> </array>
    </dict>
</plist>)");
    // The key is written with &amp; in the file and looked up with the plain character.
    const Plist& frame = list["frames"]["a & b.png"];
    // Signs and fractions are kept, even for a size, and blanks inside the braces don't matter.
    EXPECT_EQ(frame["frame"].rect(), (Rect{{2, 3}, {40.5f, -50}}));
    EXPECT_EQ(frame["offset"].point(), Vec2(-1, 0.5f));
    EXPECT_TRUE(frame["rotated"].flag());

    const std::vector<Plist>& items = list["list"].items;
    ASSERT_EQ(items.size(), 5u);
    EXPECT_EQ(items[0].number(), 3);
    EXPECT_EQ(items[1].number(), 0.25f);
    EXPECT_EQ(items[2].text, "Änne");
    EXPECT_FALSE(items[3].flag());
    EXPECT_EQ(items[4].text, "");
}

TEST(Plist, brokenInputIsEmpty) {
    for (const char* xml : {"", "no xml", "<plist><dict><key>a</key>", "<other><dict/></other>", "<plist/>"})
        EXPECT_TRUE(Plist::parse(xml).entries.empty()) << xml;
    std::string deep = "<plist>";
    // A reader that calls itself for each level would run out of stack here.
    for (int i = 0; i < 1000000; ++i)
        deep += "<array>";
    EXPECT_TRUE(Plist::parse(deep).items.empty());

    const Plist list = Plist::parse("<plist><dict><key>a</key><string>{1,x}</string><key>lonely</key></dict></plist>");
    // One unreadable part spoils the pair: the result is 0, 0 and not 1, 0.
    EXPECT_EQ(list["a"].point(), Vec2(0));
    EXPECT_EQ(list["a"].rect(), Rect{});
    EXPECT_EQ(list["a"].number(), 0);
    EXPECT_FALSE(list["lonely"].flag());
    // The absent key gives an empty value that can itself be searched.
    EXPECT_EQ(list["absent"]["deeper"].text, "");

    // The C library's number parser would take nan, inf and 0x10, and 1e39 is beyond a float,
    // whose largest value is about 3.4e38. A third number is refused as well.
    for (const char* text : {"{1,nan}", "{1,inf}", "{1,0x10}", "{1,1e39}", "{1,2e}", "{1,-}", "{1,2,3}"})
        EXPECT_EQ(Plist{text}.point(), Vec2(0)) << text;
}
