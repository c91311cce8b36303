#include "launch/transfer/verify_records.h"

#include "engine/scratch.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

static MD5Cumulater::Digest digest(char first) {
    MD5Cumulater::Digest bytes;
    for (char& byte : reinterpret_cast<char(&)[16]>(bytes))
        byte = first++;
    return bytes;
}

static std::string md5(const std::string& bytes) {
    MD5Cumulater::Digest value;
    Wrap::GenBufferMD5(bytes, value);
    return {value.begin(), value.end()};
}

static const PackageVerifyStatus status{{"grp", "ent", "u", "t/", "", "d", "000102030405060708090a0b0c0d0e0f", "1"},
                                        {{"a", digest('A')}, {"b", digest('a')}},
                                        ""};
static const std::string recordBytes = "\1\3\0grp"
                                       "\2\3\0ent"
                                       "\3\1\0u"
                                       "\4\2\0t/"
                                       "\5\0\0"
                                       "\6\1\0d"
                                       "\7\0\1\2\3\4\5\6\7\x8\x9\xa\xb\xc\xd\xe\xf"
                                       "\x8\1\0"s +
                                       "1"
                                       "\x9"
                                       "\xa\1\0"s +
                                       "a"
                                       "\xb"
                                       "ABCDEFGHIJKLMNOP"
                                       "\x9"
                                       "\xa\1\0"s +
                                       "b"
                                       "\xb"
                                       "abcdefghijklmnop"
                                       "\xc" +
                                       md5("ent\0u\0001\0a\0ABCDEFGHIJKLMNOPb\0abcdefghijklmnop"s);

TEST(VerifyRecords, PackageBytes) {
    const Scratch folder;
    ASSERT_TRUE(writeVerifyRecord(folder.path + "e", status));
    EXPECT_EQ(folder.read("e"), recordBytes);

    PackageVerifyStatus read;
    ASSERT_TRUE(loadVerifyRecord(folder.path + "e", read));
    EXPECT_EQ(read.entry, status.entry);
    EXPECT_EQ(read.files, status.files);
    EXPECT_EQ(read.error, "");
}

TEST(VerifyRecords, DamageShows) {
    const Scratch folder;
    std::string bytes = recordBytes;
    bytes[bytes.find("\xb"
                     "ABC") +
          1] = 'Z';
    folder.write("changed", bytes);
    PackageVerifyStatus read;
    ASSERT_TRUE(loadVerifyRecord(folder.path + "changed", read));
    EXPECT_EQ(read.error, "verify_completeness_failed");
    folder.write("told", recordBytes + "\xd\3\0bad"s);
    ASSERT_TRUE(loadVerifyRecord(folder.path + "told", read));
    EXPECT_EQ(read.error, "bad");

    const std::pair<const char*, std::string> broken[] = {{"cut", recordBytes.substr(0, recordBytes.size() - 1)},
                                                          {"unknown tag", recordBytes + "\x63"},
                                                          {"negative length", "\2\xff\xff"s + std::string(70'000, 'x')},
                                                          {"no entry name", "\1\3\0grp"s},
                                                          {"empty", ""}};
    for (const auto& [reason, text] : broken)
        EXPECT_FALSE(loadVerifyRecord(folder.write("broken", text), read)) << reason;

    PackageVerifyStatus wrong = status;
    wrong.entry.packageMD5 = "0011";
    EXPECT_FALSE(writeVerifyRecord(folder.path + "e", wrong));
    EXPECT_FALSE(std::filesystem::exists(folder.path + "e"));
}

TEST(VerifyRecords, PatchBytes) {
    const Scratch folder;
    const PatchExternalVerifyStatus patch{{"x", "y", ""}, {{"a", digest('A')}}, {{"b", digest('a')}}, ""};
    const std::string bytes = "\1\1\0x\2\1\0y\4\0\0"
                              "\6\1\7\1\0a\x8"s +
                              "ABCDEFGHIJKLMNOP"
                              "\6\0\7\1\0b\x8"s +
                              "abcdefghijklmnop"
                              "\x9" +
                              md5("x\0y\0\0a\0ABCDEFGHIJKLMNOPp\0b\0abcdefghijklmnop"s);
    ASSERT_TRUE(writeVerifyRecord(folder.path + "p", patch));
    EXPECT_EQ(folder.read("p"), bytes);
    PatchExternalVerifyStatus read;
    ASSERT_TRUE(loadVerifyRecord(folder.path + "p", read));
    EXPECT_EQ(read.firstFiles, patch.firstFiles);
    EXPECT_EQ(read.secondFiles, patch.secondFiles);
    EXPECT_EQ(read.identities[1], "y");
    EXPECT_EQ(read.error, "");
    // readers pass over two digests that nobody writes any more
    ASSERT_TRUE(loadVerifyRecord(folder.write("p", bytes + "\3"s + std::string(16, 'x')), read));
    EXPECT_EQ(read.error, "");
}
