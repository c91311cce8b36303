/*
 * Checks drama scenes, tutorial steps and styles whose values are found by code. Two shared
 * settings decide what a load accepts: g_systemLanguageType picks the records, and the assemble
 * codes of ProtocolVersion pick the layout. A test that changes one puts it back at its end, since
 * later tests rely on the defaults.
 */
#include "tables/drama.h"

#include "framework/bytes/protocol_version.h"
#include "tables/fixture.h"
#include "tables/language.h"

using namespace std::string_literals;

TEST(Drama, knowsTheLanguageOfThePlayer) {
    g_systemLanguageType = 1;
    // The language must be set before this, as loading drops the records of other languages: {7,
    // 1} and {9, 1} stay.
    auto& dramas = load<DramaScriptReader>(
        {{.id = {7, 0}}, {.id = {7, 1}, .entries = {{.text = "Hello"}}}, {.id = {8, 0}}, {.id = {9, 1}}});
    EXPECT_EQ(dramas.getItemWithId(7)->entries.at(0).text, "Hello");
    EXPECT_FALSE(dramas.getItemWithId(8));
    EXPECT_EQ(dramas.size(), 2u);

    // One record is announced, but no bytes follow.
    EXPECT_FALSE(dramas.initialFrom("\1\0\0\0"s));
    EXPECT_TRUE(dramas.getItemWithId(7)); // a broken load keeps the scenes
    g_systemLanguageType = 0;
}

TEST(Drama, entriesHaveAdditionsUnlessAnnounced) {
    // Scene 7 in language 0, which has to be the player's, with one entry.
    const std::string entry = "\1\0\0\0\7\0\0\0\0\1"s + "\2\0\0\0\3\0\0\0Hi\0"s;
    auto& dramas = DramaScriptReader::getInstance();
    ASSERT_TRUE(dramas.initialFrom(entry + "\1voice\0hi.ogg\0"s));
    const auto& read = dramas.getItemWithId(7)->entries.at(0);
    EXPECT_EQ(read.entryTemplateId, 2u);
    EXPECT_EQ(read.headTemplateId, 3u);
    ASSERT_EQ(read.additions.size(), 1u);
    EXPECT_EQ(read.additions[0].key + "=" + read.additions[0].value, "voice=hi.ogg");

    // With this code an entry ends after its text, so a count of additions is a leftover byte and
    // fails the load. Without the code, leaving out the count fails it.
    Kelm::ProtocolVersion::create().addAssembleCode("DRAMASCRIPTADDITION");
    EXPECT_TRUE(dramas.initialFrom(entry));
    EXPECT_FALSE(dramas.initialFrom(entry + "\0"s));
    Kelm::ProtocolVersion::getInstance().clearAssemblies();
    EXPECT_FALSE(dramas.initialFrom(entry));
}

TEST(Drama, tutorialRecordsFollowEachOther) {
    // Each pair is a step and the one after it. Both 3 and 2 lead to 7, and the lower is answered;
    // -1 means none.
    auto& steps = load<NoviceInfoReader>({{3, 7}, {2, 7}, {7, -1}});
    EXPECT_EQ(steps.getprevious(7), 2);
    EXPECT_EQ(steps.getprevious(3), -1);
}

TEST(Drama, arrangedStylesAnswerByCode) {
    using Reader = ArrangedStyleReader;
    // Missing codes give 0 or an empty text, but 1 for the ratio.
    const Config::ArrangedStyleItem empty;
    EXPECT_EQ(Reader::getMultiRatioFromData(empty), 1);
    EXPECT_EQ(Reader::getPostionFromData(empty), std::pair(0, 0));
    EXPECT_EQ(Reader::getTimeLengthMSELFromData(empty), 0);
    EXPECT_EQ(Reader::getPictureResourceFromData(empty), "");

    // The codes stand backwards, as their place does not count; of two with code 1 the first is
    // taken. Codes 2 and 3 together make the position (20, 30).
    const Config::ArrangedStyleItem item{
        .numbers = {{7, 70}, {6, 60}, {5, 50}, {4, -40}, {3, 30}, {2, 20}, {1, 10}, {1, 11}},
        .strings = {{5, "sound"}, {4, "music"}, {3, "colour"}, {2, "frame"}, {1, "picture"}, {1, "second"}}};
    EXPECT_EQ(Reader::getMultiRatioFromData(item), 10);
    EXPECT_EQ(Reader::getPostionFromData(item), std::pair(20, 30));
    EXPECT_EQ(Reader::getTimeLengthMSELFromData(item), -40);
    EXPECT_EQ(Reader::getTextStringIDFromData(item), 50);
    EXPECT_EQ(Reader::getSubStyleIDFromData(item), 60);
    EXPECT_EQ(Reader::getPropertyTagFromData(item), 70);
    EXPECT_EQ(Reader::getPictureResourceFromData(item), "picture");
    EXPECT_EQ(Reader::getFrameResourceFromData(item), "frame");
    EXPECT_EQ(Reader::getColorResourceFromData(item), "colour");
    EXPECT_EQ(Reader::getBackGroudMusicResourceFromData(item), "music");
    EXPECT_EQ(Reader::getSoundEffectResourceFromData(item), "sound");
}

TEST(Drama, modeCodesHoldFewerThan33Characters) {
    const auto loads = [](std::size_t length) {
        // The first of the six zero bytes ends the code, and the others fill the rest of the
        // record.
        return ArrangedStyleReader::getInstance().initialFrom("\1\0\0\0\7\0\0\0\1"s + std::string(length, 'x') +
                                                              std::string(6, 0));
    };
    EXPECT_TRUE(loads(32));
    EXPECT_FALSE(loads(33));
}
