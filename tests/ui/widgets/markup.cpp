#include "ui/widgets/markup.h"

#include <gtest/gtest.h>

namespace {

// [text color size face], (tag width height), and a line break as "/" with its alignment.
std::string described(const std::string& markup) {
    std::string all;
    for (const Markup::Element& element : readMarkup(markup).elements)
        if (const auto* run = std::get_if<Markup::Text>(&element))
            all += "[" + run->text +
                   (run->font == Markup::Font()
                        ? ""
                        : " " + run->font.color + " " + std::to_string(run->font.size) + " " + run->font.face) +
                   "]";
        else if (const auto* image = std::get_if<Markup::Image>(&element))
            all += "(" + image->tag + " " + std::to_string(image->width) + (image->widthInPercent ? "% " : " ") +
                   std::to_string(image->height) + ")";
        else
            all += "/" + std::to_string(int(std::get<Markup::NewLine>(element).align));
    return all;
}

TEST(Markup, IsReadIntoRunsPicturesAndBreaks) {
    const std::string blanks(1022, ' ');
    const struct {
        const char* reason;
        std::string markup, elements;
    } cases[] = {
        {"a font ends at its closing tag", "A<font color=FF0000>B</font>C", "[A][B FF0000 20 BaseFont_1][C]"},
        {"fonts inherit", "<font size=30>x<font color=00FF00>y", "[x FFFFFF 30 BaseFont_1][y 00FF00 30 BaseFont_1]"},
        {"quotes, blanks, case", R"(<FONT Face="a b=c" SIZE = 24>x)", "[x FFFFFF 24 a b=c]"},
        {"no value without =", "<font size 9 color=>x", "[x]"},
        {"a size saturates", "<font size=99999999999999999999>x", "[x FFFFFF 2147483647 BaseFont_1]"},
        {"the first font and paragraph stay", "</font></p>x", "/0[x]"},
        {"unknown tags are text", "a<b>c<br/>< p>", "[a<b>c<br/>< p>]"},
        {"so are unclosed ones", "a<font", "[a<font]"},
        {"a tag behind a lone bracket", "1<2</br>", "[1<2]/0"},
        {"quotes hide tags", R"("</br>"</br>)", R"(["</br>"]/0)"},
        {"line feeds are blanks", "a\nb<p\nalign=right>", "[a b]/2"},
        {"paragraphs nest", "<p align=CENTER>a<p>b</br>c</p>d</p>e", "/1[a]/1[b]/1[c]/1[d]/0[e]"},
        {"a paragraph replaces the break before it", "a</br><p align=right>b", "[a]/2[b]"},
        {"pictures", R"(<img src="coin" width=50% height=7><img width=3><img src=b>)", "(coin 50% 7)(b 0 0)"},
        {"the longest tag", "<p" + blanks + ">", "/0"},
        {"one byte more", "<p " + blanks + ">", "[<p " + blanks + ">]"},
        {"nothing", "", ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(described(c.markup), c.elements) << c.reason;
}

TEST(Markup, HasAnEnd) {
    std::string runs;
    for (int i = 0; i < 5000; ++i)
        runs += "</font>a";
    EXPECT_EQ(plainTextOf(runs).size(), 4096u);
    EXPECT_EQ(plainTextOf(std::string(300'000, 'a')).size(), 256u * 1024);
}

TEST(Markup, PlainTextIsWhatItsRunsSay) {
    EXPECT_EQ(plainTextOf("<p>A<font color=FF0000>B</font><img src=x></br><b>C</p>"), "AB<b>C");
}

}
