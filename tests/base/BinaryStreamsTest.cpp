#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Hex.h"

#include <gtest/gtest.h>

namespace base {
namespace {

template <class... T> std::string Hex(const T&... values) {
    BinaryWriter writer;
    (writer.Write(values), ...);
    return ToHex(writer.Written());
}

template <class T> T ReadAll(Bytes bytes) {
    BinaryReader reader(bytes);
    return reader.Read<T>();
}

TEST(BinaryStreams, WritesNumbersLittleEndianAndTextsAfterTheirLength) {
    EXPECT_EQ(Hex(true, uint8_t{7}, int16_t{-2}, int32_t{258}, int64_t{-1}), "0107feff02010000ffffffffffffffff");
    EXPECT_EQ(Hex(1.5f, -2.0), "0000c03f00000000000000c0");
    EXPECT_EQ(Hex("", "abc", std::string("äöü")), "0003616263"
                                                  "06c3a4c3b6c3bc");
    EXPECT_EQ(Hex(std::string(200, 'x')).substr(0, 6), "c80178");
}

TEST(BinaryStreams, ReadsBackWhatWasWritten) {
    BinaryWriter writer;
    const std::string longText(70000, 'y');
    for (int round = 0; round < 2; ++round) {
        writer.Clear();
        writer.Write(int16_t{-300});
        writer.Write(longText);
        writer.Write(2.5);
        BinaryReader reader(writer.Written());
        EXPECT_EQ(reader.Read<int16_t>(), -300);
        EXPECT_EQ(reader.Read<std::string>(), longText);
        EXPECT_EQ(reader.Read<double>(), 2.5);
        EXPECT_EQ(reader.Remaining(), 0u);
    }
    EXPECT_TRUE(ReadAll<bool>({2}));
}

TEST(BinaryStreams, RefusesWhatTheDataCannotHold) {
    EXPECT_THROW(ReadAll<int32_t>({1, 2, 3}), EndOfStreamException);
    EXPECT_THROW(ReadAll<std::string>({}), EndOfStreamException);
    EXPECT_THROW(ReadAll<std::string>({4, 'a', 'b', 'c'}), EndOfStreamException);
    EXPECT_THROW(ReadAll<std::string>({0xFF, 0xFF, 0xFF, 0xFF, 0x0F}), IOException);
    EXPECT_THROW(ReadAll<std::string>({0x80, 0x80, 0x80, 0x80, 0x80, 0x00}), FormatException);
    const Bytes three{3, 0, 0, 0, 1, 2, 3}, negative{0xFF, 0xFF, 0xFF, 0xFF};
    EXPECT_EQ(BinaryReader(three).ReadCount(), 3u);
    EXPECT_THROW(BinaryReader(three).ReadCount(2), EndOfStreamException);
    EXPECT_THROW(BinaryReader(negative).ReadCount(), ArgumentOutOfRangeException);
}

}
}
