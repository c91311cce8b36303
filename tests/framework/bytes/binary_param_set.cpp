#include "framework/bytes/binary_param_set.h"

#include "framework/bytes/blob.h"

#include <gtest/gtest.h>

using namespace Kelm;
using namespace std::string_literals;
using Proto::BinaryParam;

namespace {

TinyBinary packed(const auto& value) {
    TinyBinary blob;
    blob << value;
    return blob;
}

std::string errorOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const OutOfBoundException& error) {
        return error.what();
    }
    return "no error";
}

TEST(Blob, holdsAnIntOfExactlyFourBytes) {
    EXPECT_EQ(packed(0x01020304).bytes(), "\4\3\2\1");
    int value = 0;
    TinyBinary("\1\0\0\0"s) >> value;
    EXPECT_EQ(value, 1);
    EXPECT_THROW(TinyBinary("\1\0\0"s) >> value, OutOfBoundException);
    EXPECT_EQ(errorOf([&] { TinyBinary("\2\0\0\0\0"s) >> value; }),
              "TinyBinary Message ReadData 4 < 5 (void Kelm::operator>>(const Kelm::TinyBinary&, T&) [with T = int])!");
}

TEST(Blob, keepsItsContentWhenTheValueIsTooLong) {
    TinyBinary blob("old");
    EXPECT_THROW(blob << std::string(16'384, 'x'), OutOfBoundException);
    EXPECT_EQ(blob.bytes(), "old");
    blob << "text";
    EXPECT_EQ(blob.bytes(), "text\0"s);
}

TEST(BinaryParamSet, hasOneParameterOfEachNumber) {
    BinaryParamSet set;
    EXPECT_EQ(packed(set).bytes(), "\0\0\0\0"s);
    set.replaceParam({0x0201, {TinyBinary("ab"), TinyBinary()}});
    set.replaceParam({1, {}});
    const std::string bytes = "\2\0\0\0\1\0\0\1\2\2\2\0ab\0\0"s;
    EXPECT_EQ(packed(set).bytes(), bytes);

    BinaryParamSet read;
    TinyBinary(bytes) >> read;
    EXPECT_EQ(read, set);
    EXPECT_EQ(errorOf([&] { TinyBinary("\2\0\0\0\7\0\0\7\0\0"s) >> read; }), "BinaryParamSet stream duplicate key 7 !");
    EXPECT_THROW(TinyBinary("\xFF\xFF\xFF\xFF"s) >> read, OutOfBoundException);
    EXPECT_EQ(read, set) << "a failed read changes nothing";

    set.replaceParam({1, std::vector<TinyBinary>(256)});
    EXPECT_EQ(errorOf([&] { packed(set); }), "::<< vector size(256) larger than 255");
    EXPECT_TRUE(set.eraseParam(1));
    EXPECT_FALSE(set.eraseParam(1));
    EXPECT_EQ(set.findParam(1), nullptr);
    EXPECT_EQ(set.findParam(0x0201)->values.size(), 2u);
}

TEST(BinaryParamSet, combinesParameters) {
    const auto combine = [](BinaryParam target, const BinaryParam& source, u8 mode) {
        const bool isDone =
            Wrap::combineBinaryParams(target, source, [&](u16 id, auto&) { return id == 1 ? mode : 4; });
        return std::pair(isDone, target.values);
    };
    using Values = std::vector<TinyBinary>;
    const BinaryParam one{1, {packed(1)}}, more{1, {packed(2), packed(5)}}, broken{1, {TinyBinary("x")}};
    EXPECT_EQ(combine(one, more, 0), std::pair(true, one.values));
    EXPECT_EQ(combine(one, more, 1), std::pair(true, more.values));
    EXPECT_EQ(combine(one, more, 3), std::pair(true, Values{packed(1), packed(2), packed(5)}));
    EXPECT_EQ(combine(one, more, 4), std::pair(true, Values{packed(3), packed(5)}));
    EXPECT_EQ(combine(one, broken, 4), std::pair(false, one.values));
    EXPECT_EQ(combine(one, more, 5), std::pair(false, one.values));
    EXPECT_EQ(combine({2, {}}, more, 0).first, false);

    BinaryParamSet left, right, both;
    left.replaceParam({2, {packed(10)}});
    right.replaceParam({2, {packed(1)}});
    right.replaceParam({3, {packed(7)}});
    both.replaceParam({2, {packed(11)}});
    both.replaceParam({3, {packed(7)}});
    EXPECT_EQ(combine({1, {packed(left)}}, {1, {packed(right), packed(left)}}, 2),
              std::pair(true, Values{packed(both), packed(left)}));
}

}
