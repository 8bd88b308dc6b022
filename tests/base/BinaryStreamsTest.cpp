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

struct Hero : Object {
    std::string Name;
    int32_t Level = 1;
    void WriteTo(BinaryWriter& writer) const {
        writer.Write(Name);
        writer.Write(Level);
    }
    void ReadFrom(BinaryReader& reader) {
        reader.Read(Name);
        reader.Read(Level);
    }
    bool operator==(const Hero& other) const { return Name == other.Name && Level == other.Level; }
};

template <class T> void ExpectRoundTrip(const T& value, std::string_view hex) {
    BinaryWriter writer;
    writer.Write(value);
    EXPECT_EQ(ToHex(writer.Written()), hex);
    BinaryReader reader(writer.Written());
    EXPECT_EQ(reader.Read<T>(), value);
    EXPECT_EQ(reader.Remaining(), 0u);
}

TEST(BinaryStreams, CarriesListsRecordsAndWhatTheyHold) {
    Hero olaf;
    olaf.Name = "Olaf";
    ExpectRoundTrip(std::vector<Hero>{}, "00000000");
    ExpectRoundTrip(std::vector<Hero>{olaf, {}}, "02000000"
                                                 "044f6c6166"
                                                 "01000000"
                                                 "00"
                                                 "01000000");
    ExpectRoundTrip(std::vector<int16_t>{1, -1}, "020000000100ffff");
    ExpectRoundTrip(std::vector<bool>{true, false}, "020000000100");
    ExpectRoundTrip(std::vector<std::string>{"a", ""}, "02000000016100");
    ExpectRoundTrip(Bytes{1, 2}, "020000000102");
}

TEST(BinaryStreams, FlagsWhatMayBeAbsentInTwoWays) {
    std::optional<std::string> text;
    Ref<Hero> hero;
    BinaryWriter writer;
    writer.WriteNullable(text);
    writer.WriteOrMissing(hero);
    writer.WriteNullable(text = "abc");
    writer.WriteOrMissing(hero = Make<Hero>());
    EXPECT_EQ(ToHex(writer.Written()), "00"
                                       "01"
                                       "0103616263"
                                       "00"
                                       "00"
                                       "01000000");

    BinaryReader reader(writer.Written());
    reader.ReadNullable(text);
    reader.ReadOrMissing(hero);
    EXPECT_FALSE(text || hero);
    reader.ReadNullable(text);
    reader.ReadOrMissing(hero);
    EXPECT_EQ(text, "abc");
    EXPECT_EQ(hero->Level, 1);
}

TEST(BinaryStreams, RefusesWhatTheDataCannotHold) {
    EXPECT_THROW(ReadAll<int32_t>({1, 2, 3}), EndOfStreamException);
    EXPECT_THROW(ReadAll<std::string>({}), EndOfStreamException);
    EXPECT_THROW(ReadAll<std::string>({4, 'a', 'b', 'c'}), EndOfStreamException);
    EXPECT_THROW(ReadAll<std::string>({0xFF, 0xFF, 0xFF, 0xFF, 0x0F}), IOException);
    EXPECT_THROW(ReadAll<std::string>({0x80, 0x80, 0x80, 0x80, 0x80, 0x00}), FormatException);
    EXPECT_THROW(ReadAll<std::vector<int16_t>>({3, 0, 0, 0, 1, 2, 3}), EndOfStreamException);
    EXPECT_THROW(ReadAll<std::vector<Hero>>({0xFF, 0xFF, 0xFF, 0x7F, 1, 2, 3}), EndOfStreamException);
    EXPECT_EQ(ReadAll<Bytes>({10, 0, 0, 0, 1, 2, 3, 4}), (Bytes{1, 2, 3, 4}));
}

TEST(BinaryStreams, TakesANegativeCountOnlyForAListThatItRefills) {
    const Bytes negative{0xFF, 0xFF, 0xFF, 0xFF};
    EXPECT_THROW(ReadAll<std::vector<Hero>>(negative), ArgumentOutOfRangeException);
    EXPECT_THROW(ReadAll<Bytes>(negative), ArgumentOutOfRangeException);
    std::vector<int32_t> list{1, 2};
    BinaryReader(negative).Read(list);
    EXPECT_TRUE(list.empty());
}

}
}
