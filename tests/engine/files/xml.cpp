/*
 * Runs engine::parseXml over markup meant to mislead a check for nesting, and over input that
 * TinyXML can't digest in reasonable stack or time. An empty string means success and any other is
 * the error. Harmless lookalikes must pass, while nesting hidden behind quotes, comments or cut
 * characters must be found; that the refusing cases return at all is half of the proof.
 */
#include "engine/files/xml.h"

#include <gtest/gtest.h>
#include <tinyxml.h>

using namespace std::string_literals;

namespace {

std::string times(int count, const std::string& text) {
    std::string all;
    // Tests before it counts down, so 0 gives an empty string; a negative count is not allowed
    // for.
    while (count--)
        all += text;
    return all;
}

TEST(Xml, ReadsMarkupThatOnlyLooksDeep) {
    // Each of the 300 pieces opens and closes its elements itself; the other tags are text in a
    // comment, a quoted value or character data. The stray byte \xE4 is harmless in a comment.
    const std::string xml = "\xEF\xBB\xBF<?xml version=\"1.0\"?><!DOCTYPE a><a>" +
                            times(300, "<!-- <b> \xE4--><b c='>' d=\"'<e>\"/><b><![CDATA[<b>]]></b>") +
                            "<z y='&#x41;&#66;'>漢</z></a>";
    TiXmlDocument document;
    ASSERT_EQ(engine::parseXml(xml, document), "");
    const TiXmlElement* last = document.FirstChildElement("a")->FirstChildElement("z");
    // The same letters could be written in hexadecimal, as A is here, or in decimal, as B is.
    EXPECT_STREQ(last->Attribute("y"), "AB");
    EXPECT_STREQ(last->GetText(), "漢");
}

TEST(Xml, RefusesWhatWouldCrashOrStallTheParser) {
    constexpr int many = 100'000;
    const std::string deep = "Elements are nested too deeply.", cut = "A character is cut off.";
    std::string attributes;
    // Every name differs, so the refusal can't come from a duplicate. Comparing 100,000 names in
    // pairs would take about five billion steps.
    for (int i = 0; i < many; ++i)
        attributes += " a" + std::to_string(i) + "=''";
    // In UTF-8 \xE4 announces three bytes and \xC4 two. A parser that trusts them skips "</" or
    // the closing quote, so elements that look closed end up nested 100,000 deep. An unfinished
    // &#x does the same by running on to the next semicolon.
    const struct {
        const char* reason;
        std::string xml, error;
    } cases[] = {
        {"the text ends inside a character", "<plist><string>abc\xE4", cut},
        {"a zero byte is the end", "<a>\xE4\0\0"s + times(many, "<a>"), cut},
        {"a value doesn't close its tag", times(many, "<a b=\"/>\">"), deep},
        {"a comment closes nothing", times(many, "<a><!-- > </a> -->"), deep},
        {"nor does character data", times(many, "<a><![CDATA[ > </a> ]]>"), deep},
        {"closing tags before the root count for nothing", times(many, "</a>") + times(many, "<a>"), deep},
        {"a cut character would swallow the closing tag", times(many, "<a>\xE4</a>"), cut},
        {"or the closing quote", times(many, "<a b='\xC4'/>'>"), cut},
        {"so would a number", times(many, "<a>&#x</a>x41;"), "The number of a character has no end."},
        {"a declaration hides nothing", "<a>" + times(many, "<a><?xml version='></a>'?>"),
         "Error reading Element value."},
        {"attributes are compared in pairs", "<a" + attributes + "/>", "An element has too many attributes."},
        {"all is one tag", "<a>" + times(6 * many, "<!"), "Error reading Element value."},
    };
    for (const auto& [reason, xml, error] : cases) {
        TiXmlDocument document;
        const std::string found = engine::parseXml(xml, document);
        EXPECT_EQ(found, error) << reason;
    }
}

}
