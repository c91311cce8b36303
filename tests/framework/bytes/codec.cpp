#include "framework/bytes/codec.h"

#include <gtest/gtest.h>

using namespace Kelm;
using namespace Kelm::fields;
using namespace std::literals;

namespace {

struct Pair {
    u16 id{};
    i32 amount{};
};
struct Everything {
    u32 number{};
    std::string text;
    Text<5> name;
    std::vector<Pair> pairs;
    Bounded<u32, 4> few;
    std::array<u8, 2> fixed{};
    Blob blob;
    VarU32 groups;
    float share{};
    Unless<"NEVERANNOUNCED", u16> there;
    When<"NEVERANNOUNCED", std::vector<u8>> absent;
    One<u8> one;
    Bytes<3> bytes;
    Choice<u8, On<Pair, 1, 50>, On<std::vector<u16>, 2>> choice;
};

const Everything record{.number = 0x01020304,
                        .text = "Hi",
                        .name = "Ann",
                        .pairs = {{7, -2}},
                        .few = {5},
                        .fixed = {8, 9},
                        .blob = Blob("xy"),
                        .groups = {300},
                        .share = 1.5f,
                        .there = {0x0A0B},
                        .one = {6},
                        .bytes = "q",
                        .choice = {50, Pair{3, 4}}};
const std::string bytes = "\x04\x03\x02\x01"
                          "Hi\0"
                          "Ann\0"
                          "\x01\x07\x00\xFE\xFF\xFF\xFF"
                          "\x01\x00\x05\x00\x00\x00"
                          "\x08\x09"
                          "\x02\x00xy"
                          "\xAC\x02"
                          "\x00\x00\xC0\x3F"
                          "\x0B\x0A"
                          "\x06"
                          "\x01q"
                          "\x32\x03\x00\x04\x00\x00\x00"s;

TEST(Codec, writesAndReadsEveryFieldType) {
    EXPECT_EQ(encode(record), bytes);
    const auto back = decode<Everything>(bytes);
    EXPECT_EQ(back.name, "Ann");
    EXPECT_EQ(back.pairs.at(0).amount, -2);
    EXPECT_EQ(back.groups, 300u);
    EXPECT_EQ(back.there, 0x0A0B);
    EXPECT_EQ(back.choice.tag, 50);
    ASSERT_TRUE(back.choice.get_if<Pair>());
    EXPECT_EQ(back.choice.get_if<Pair>()->id, 3);
    EXPECT_EQ(encode(back), bytes);
}

TEST(Codec, leavesOutTheGapsThatMemoryHas) {
    struct Corner {
        u16 x{}, y{};
    };
    struct Shape {
        u8 kind{};
        Corner corner;
        std::array<Corner, 2> others{};
        u8 color{};
        Pair gap;
        u64 owner{};
        bool visible{};
        std::vector<Corner> path;
        i8 last{};
    };
    const std::string bytes = "\x01"
                              "\x02\x00\x03\x00"
                              "\x04\x00\x05\x00\x06\x00\x07\x00"
                              "\x08"
                              "\x09\x00\x0A\x00\x00\x00"
                              "\x0B\x00\x00\x00\x00\x00\x00\x0C"
                              "\x01"
                              "\x02\x0D\x00\x0E\x00\x0F\x00\x10\x00"
                              "\xFF"s;
    const auto shape = decode<Shape>(bytes);
    EXPECT_EQ(shape.corner.y, 3);
    EXPECT_EQ(shape.others[1].x, 6);
    EXPECT_EQ(shape.color, 8);
    EXPECT_EQ(shape.gap.amount, 10);
    EXPECT_EQ(shape.owner, 0x0C0000000000000Bu);
    EXPECT_TRUE(shape.visible);
    EXPECT_EQ(shape.path.at(1).y, 16);
    EXPECT_EQ(shape.last, -1);
    EXPECT_EQ(encode(shape), bytes);
    EXPECT_TRUE(decode<bool>("\x02")) << "any number but 0";
}

TEST(Codec, anUnlistedCodeHasNoFields) {
    const auto value = decode<Choice<u8, On<Pair, 1>>>("\x02"sv);
    EXPECT_EQ(value.tag, 2);
    EXPECT_FALSE(value.get_if<Pair>());
    EXPECT_EQ(encode(Choice<u8, On<Pair, 1>>{.tag = 1}), "\1\0\0\0\0\0\0"s) << "a tag alone has empty fields";
}

template<class T> std::string failureOf(std::string_view input) {
    try {
        decode<T>(input);
    } catch (const OutOfBoundException& error) {
        return error.what();
    }
    return "";
}

TEST(Codec, refusesWhatIsOutOfBounds) {
    EXPECT_EQ(failureOf<u32>("\1\2\3"sv), "Read Data > Valid Size !");
    EXPECT_EQ(failureOf<std::string>("no end"), ">>string: size out of 16384");
    EXPECT_EQ(failureOf<Text<65>>(std::string(65, 'a') + '\0'),
              "::readString(over 65):" + std::string(36, 'a') + "...");
    EXPECT_EQ(decode<Text<65>>(std::string(64, 'a') + '\0').size(), 64u);
    EXPECT_EQ((failureOf<Bounded<u32, 4>>("\x05\x00"sv)), ":: >> VarArray size(5) larger than 4");
    EXPECT_EQ((failureOf<Bounded<u64, 0xFFFFFFFF, u32>>("\xFF\xFF\xFF\xFFonly a few"s)), "Read Data > Valid Size !")
        << "a count that lies, and not the memory for it";
    EXPECT_EQ(failureOf<Bytes<3>>("\x04"
                                  "abcd"),
              ":: >> Binary size(4) larger than 3");
    EXPECT_EQ(failureOf<VarU32>("\xFF\xFF\xFF\xFF\xFF\x01"), "::VarLenValue Value To Large(Use 4 Bytes)");
    EXPECT_EQ(decode<VarU32>("\xFF\xFF\xFF\xFF\x0F"), 0xFFFFFFFFu);
    EXPECT_NE(failureOf<u8>("\1\2").find("ReadData 1 < 2"), std::string::npos);

    EXPECT_EQ(encode(std::vector<u8>(255, 1)).size(), 256u);
    EXPECT_THROW(encode(std::vector<u8>(256)), OutOfBoundException);
    EXPECT_THROW(encode(Text<5>("abcde")), OutOfBoundException);
    EXPECT_THROW(TinyBinary(std::string(65'536, 'x')), OutOfBoundException);
}

// Brings its bytes in pieces of three.
struct Feeder : BufferStream::ExceptionMethod {
    std::string source, buffer;
    std::size_t given = 0;
    bool onReadOutOfBound(BufferStream& stream, std::size_t missing) override {
        if (given == source.size())
            return false;
        buffer = std::string(stream.readPosition() ? stream.readPosition() : "", stream.getRemainingReadSize()) +
                 source.substr(given, std::max<std::size_t>(missing, 3));
        given = std::min(source.size(), given + std::max<std::size_t>(missing, 3));
        stream.resetForReadOnly(buffer.data(), buffer.data() + buffer.size());
        return true;
    }
};

TEST(BufferStream, asksForMoreBytes) {
    Feeder feeder;
    feeder.source = bytes + "\7"s;
    BufferStream stream;
    stream.setExceptionMethod(&feeder);
    Everything back;
    read(stream, back);
    EXPECT_EQ(encode(back), bytes);
    EXPECT_FALSE(stream.checkEndOfStream());
    u32 cut;
    EXPECT_THROW(read(stream, cut), OutOfBoundException);
}

TEST(BufferStream, keepsWhatCameBeforeAFailure) {
    BufferStream stream("\7\0\5\0\0\0\1"sv);
    Pair first{}, second{.id = 8};
    read(stream, first);
    EXPECT_EQ(first.amount, 5);
    EXPECT_THROW(read(stream, second), OutOfBoundException); // one byte is no number
    EXPECT_EQ(second.id, 8);

    BufferStream cut("\7\0\5\0"sv);
    EXPECT_THROW(read(cut, second), OutOfBoundException);
    EXPECT_EQ(second.id, 7);
    EXPECT_EQ(cut.getRemainingReadSize(), 2u);
}

TEST(BufferStream, readsOnlyAndWritesOnly) {
    char memory[4];
    BufferStream stream(memory, memory + 4, 2);
    EXPECT_EQ(stream.getRemainingReadSize(), 2u);
    stream.resetForReadOnly(memory, memory + 4);
    EXPECT_THROW(stream.skipWrite(1), OutOfBoundException);
    stream.resetForWriteOnly(memory, memory + 4);
    EXPECT_THROW(stream.skipRead(1), OutOfBoundException);
    EXPECT_THROW(write(stream, u64(1)), OutOfBoundException);
}

TEST(Codec, fetchesATextWithoutCopyingIt) {
    const std::string bytes = "ab\0c"s;
    BufferStream stream(bytes);
    const char* text = nullptr;
    stream.fetchString(text);
    EXPECT_EQ(text, bytes.data());
    EXPECT_THROW(stream.fetchString(text), OutOfBoundException);
    EXPECT_STREQ(text, "(null)");
}

}
