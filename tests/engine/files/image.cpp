/*
 * Feeds small pictures, most written out as hex and some made on the spot, to Image and checks
 * size and pixels. Expected colours are premultiplied, since that is how Image holds them, while
 * savePng has to turn them back into plain ones. Input that can't be used has one answer
 * throughout: a picture of width 0. Damaged files are made by cutting or patching good ones at
 * offsets taken from the PNG and JPEG layouts.
 */
#include "engine/files/image.h"

#include "engine/scratch.h"
#include "framework/hex.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

using namespace engine;

TEST(Image, decodesByContentAndPremultiplies) {
    // Both files hold the same two pixels, so one set of expectations serves both formats. At
    // alpha 128 the colour 200, 100, 50 becomes 200 * 128 / 255 = 100, then 50 and 25, rounded.
    const char* twoPixels[] = {
        // PNG and WebP of (200, 100, 50) at alpha 128, then opaque blue
        "89504e470d0a1a0a0000000d4948445200000002000000010806000000f4227f8a000000114944415478da63389162d4c0c0f0ff3f00"
        "0fae03ddea1cfd010000000049454e44ae426082",
        "5249464620000000574542505650384c140000002f010000100f306483fc99ff07fe070f32a2ff01",
    };
    for (const char* hex : twoPixels) {
        const Image image = Image::decode(fromHex(hex));
        ASSERT_EQ(image.width, 2);
        ASSERT_EQ(image.height, 1);
        EXPECT_EQ(image.at(0, 0), (Color{100, 50, 25, 128}));
        EXPECT_EQ(image.at(1, 0), (Color{0, 0, 255, 255}));
        // With a width of 2, x = 2 is already outside, and at() answers with transparent black
        // instead of reading past the row.
        EXPECT_EQ(image.at(2, 0), (Color{0, 0, 0, 0}));
    }

    const Scratch scratch;
    SDL_Surface* white = SDL_CreateRGBSurfaceWithFormat(0, 8, 16, 24, SDL_PIXELFORMAT_RGB24);
    SDL_FillRect(white, nullptr, 0xffffff);
    IMG_SaveJPG(white, (scratch.path + "photo.pn_").c_str(), 90);
    SDL_FreeSurface(white);
    // The name ends in pn_ while the content is a JPEG, and decode gets bytes only, so the format
    // has to come from them.
    const Image photo = Image::decode(scratch.read("photo.pn_"));
    EXPECT_EQ(photo.height, 16);
    EXPECT_EQ(photo.at(7, 15), (Color{255, 255, 255, 255}));

    std::string damaged = scratch.read("photo.pn_");
    // FF C0 starts the frame header of a baseline JPEG. Two bytes of marker, two of length and one
    // of precision come before the height, hence 5.
    const std::size_t size = damaged.find("\xFF\xC0") + 5; // height and width
    // Proves that the offset is right before anything is patched: height 16 and width 8, two bytes
    // each, high byte first. The length must be given because the literal contains zeros.
    ASSERT_EQ(damaged.substr(size, 4), std::string("\0\x10\0\x08", 4));
    // 0xFF00 is 65280, and 65280 * 65280 pixels of four bytes come to about 17 GB.
    damaged.replace(size, 4, "\xFF\x00\xFF\x00", 4);
    EXPECT_EQ(Image::decode(damaged).width, 0) << "all memory would go into it";

    // 0x2008 is 8200, which makes about 269 MB of pixels.
    damaged.replace(size, 4, "\x20\x08\x20\x08", 4); // just too large
    // FF D0 is a restart marker, which has no length field. Whoever skips it like other segments
    // would take the following FF C0 for a length and miss the frame header.
    damaged.insert(size - 5, "\xFF\xD0");
    EXPECT_EQ(Image::decode(damaged).width, 0) << "a marker without a length hides no size";

    std::string preceded = fromHex(twoPixels[0]);
    // Position 8 is right behind the PNG signature. The chunk's eight bytes of data then lie where
    // width and height are expected and would read as 1 by 1, so the type of the first chunk has
    // to be looked at.
    preceded.insert(8, fromHex("0000000861624364"
                               "0000000100000001"
                               "feffbcdc"));
    EXPECT_EQ(Image::decode(preceded).width, 0) << "nor does a chunk in front of the header";
    EXPECT_EQ(Image::sizeOfPng(preceded).width, 0);
}

TEST(Image, unknownBytesAreNoPicture) {
    // The first string stops after the width. With 20 zeros added the header goes on, but names a
    // height of 0.
    const std::string png = fromHex("89504e470d0a1a0a0000000d4948445200000002"), noRows = png + std::string(20, '\0');
    for (const std::string& bytes : {std::string(), std::string("text"), png, noRows}) {
        EXPECT_EQ(Image::decode(bytes).width, 0);
        EXPECT_EQ(Image::sizeOfPng(bytes).width, 0);
        EXPECT_TRUE(Image::decode(bytes).rgba.empty());
    }
}

TEST(Image, aDamagedPngEndsInTime) {
    const std::string grey = fromHex("89504e470d0a1a0a0000000d4948445200000002000000010800000000d1492056" // 100, 200
                                     "0000000274524e5300643c4c6879"                                       // without 100
                                     "0000000b49444154789c63483901000193012d8143be76"
                                     "0000000049454e44ae426082");
    const std::string palette = fromHex("89504e470d0a1a0a0000000d4948445200000002000000010103000000ceecedc9"
                                        "00000009504c5445000000c8c8c8010203beb949e5" // three colours for one bit
                                        "0000000174524e530040e6d866"
                                        "0000000a49444154789c63700000004200412937f4ef0000000049454e44ae426082");
    // Offsets into grey: 8 bytes of signature and 25 of header make 33, the transparency chunk of
    // 14 leads to 47, and the pixel chunk of 23 to 70, where the end chunk starts.
    const std::size_t header = 33, pixels = 47, end = 70;
    const std::string text = fromHex("0000000374455874610062dc49a23b");
    // Of these zeros 70,000 still belong to the chunk's data and the last four stand in the place
    // of its checksum.
    const std::string longText = fromHex("000111837a54587461000078daecc101010000008090feafee080a") +
                                 std::string(70'004, '\0'); // unpacked: 72 MB
    // Each case expects either the same two pixels as the whole file or nothing at all. Cuts
    // behind the last pixel do no harm, cuts before it do.
    const struct {
        const char* reason;
        std::string bytes;
        int width;
    } cases[] = {
        {"whole", grey, 2},
        {"more colours than it can use", palette, 2},
        {"the rest isn't needed", grey.substr(0, end), 2},
        {"nor is it read", grey.substr(0, end) + "no chunk", 2},
        {"a text is passed over", grey.substr(0, header) + text + grey.substr(header), 2},
        {"the end behind a text", grey.substr(0, header) + text, 0},
        {"the end within a text", grey.substr(0, header) + text.substr(0, 9), 0},
        {"the end within the pixels", grey.substr(0, pixels + 12), 0},
        {"a text that fills the memory", grey.substr(0, header) + longText + grey.substr(header), 0},
    };
    for (const auto& [reason, bytes, width] : cases) {
        const Image image = Image::decode(bytes);
        EXPECT_EQ(image.width, width) << reason;
        if (width > 0) {
            // The first pixel has the grey, or the palette entry, that the file declares
            // transparent, so premultiplying leaves zeros.
            EXPECT_EQ(image.at(0, 0), (Color{0, 0, 0, 0})) << reason;
            EXPECT_EQ(image.at(1, 0), (Color{200, 200, 200, 255})) << reason;
        }
    }
}

TEST(Image, savesPlainColours) {
    const Scratch scratch;
    const std::string path = scratch.path + "shot.png";
    // The second pixel has alpha 0, where there is nothing to divide by. The extra parentheses
    // keep the macro from splitting the braces at their commas.
    ASSERT_TRUE((Image{1, 2, {100, 50, 25, 128, 0, 0, 0, 0}}.savePng(path)));
    SDL_Surface* saved = IMG_Load(path.c_str());
    ASSERT_TRUE(saved);
    ASSERT_EQ(saved->format->BytesPerPixel, 4);
    Uint8 r, g, b, a;
    SDL_GetRGBA(*static_cast<Uint32*>(saved->pixels), saved->format, &r, &g, &b, &a);
    // Dividing by alpha gives 100 * 255 / 128 = 199.2, 99.6 and 49.8, each rounded to the nearest.
    // The 200 from which 100 once came is not recovered.
    EXPECT_EQ((Color{r, g, b, a}), (Color{199, 100, 50, 128}));
    SDL_FreeSurface(saved);
    EXPECT_FALSE((Image{1, 1, {0, 0, 0, 0}}.savePng(scratch.path + "no/such/folder.png")));
}

TEST(Image, aTinyFileCantNameAGiantPicture) {
    // The whole file has 30 bytes, so its length gives no hint of how much memory the pixels would
    // take.
    EXPECT_EQ(Image::decode(fromHex("5249464616000000574542505650384c0a0000002ffebfff1f8888080000")).width, 0);
}
