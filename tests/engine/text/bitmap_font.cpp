#include "engine/text/bitmap_font.h"

#include "engine/files/files.h"
#include "engine/gpu/texture_cache.h"
#include "engine/scratch.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(BitmapFont, readsItsTextFile) {
    const Scratch scratch;
    Image picture{64, 32, std::vector<std::uint8_t>(64 * 32 * 4, 255)};
    ASSERT_TRUE(picture.savePng(scratch.write("font/two words.png", "")));
    scratch.write("font/score.fnt",
                  "info face=\"Any Face\" size=32 bold=0 padding=0,0,0,0\r\n"
                  "common lineHeight=38 base=30 scaleW=64 scaleH=32 pages=1\r\n"
                  "page id=0 file=\"two words.png\"\r\n"
                  "chars count=2\r\n"
                  "char id=48   x=2    y=3   width=10  height=20 xoffset=-1 yoffset=4  xadvance=11 page=0\n"
                  "char id=28450 x=20 y=3 width=30 height=25 xoffset=0 yoffset=0 xadvance=32\n"
                  "kerning first=48 second=48 amount=-1");
    scratch.write("font/lost.fnt", "page id=0 file=\"lost.png\"\nchar id=48 x=0 y=0 width=1 height=1");
    scratch.write("font/empty.fnt", "no font at all");
    Files files("");
    files.setSearchPaths({scratch.path});
    TextureCache textures;

    const Ref<BitmapFont> font = BitmapFont::load("font/score.fnt");
    ASSERT_TRUE(font);
    EXPECT_EQ(font->lineHeight, 38);
    EXPECT_EQ(font->texture->pixels(), Vec2(64, 32));
    ASSERT_EQ(font->glyphs.size(), 2u);
    const Glyph& zero = font->glyphs[U'0'];
    EXPECT_EQ(zero.rect, (Rect{{2, 3}, {10, 20}}));
    EXPECT_EQ(zero.offset, Vec2(-1, 4));
    EXPECT_EQ(zero.advance, 11);
    EXPECT_EQ(font->glyphs[U'漢'].advance, 32);

    for (const char* name : {"font/lost.fnt", "font/empty.fnt", "font/missing.fnt"})
        EXPECT_FALSE(BitmapFont::load(name)) << name;
}
