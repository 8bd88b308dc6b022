/*
 * Pins down the binary format by comparing written bytes with fixed hexadecimal text and reading
 * them back. The helpers write values with a BinaryWriter and pass the bytes to a BinaryReader,
 * which must consume them in the same order, since the data carries no types or names. Further
 * tests feed damaged or truncated bytes to the reader and check the error and what is left in the
 * target.
 */
#include "base/BinaryReader.h"
#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Errors.h"
#include "base/Guid.h"
#include "base/Hex.h"
#include "core/collections/BXDictionary.h"

#include <gtest/gtest.h>

namespace base {
namespace {

// The fold over the comma operator writes the values from left to right.
template <class... T> std::string WriteAsHex(const T&... values) {
    BinaryWriter writer;
    (writer.Write(values), ...);
    return ToHex(writer.Written());
}

// Reads one value from the start and ignores the bytes behind it.
template <class T> T ReadValue(Bytes bytes) {
    BinaryReader reader(bytes);
    return reader.Read<T>();
}

TEST(BinaryStreams, WritesNumbersLittleEndianAndTextsAfterTheirLength) {
    // For example, 258 is 0x0102 and becomes 02 01 00 00, and -2 becomes fe ff.
    EXPECT_EQ(WriteAsHex(true, uint8_t{7}, int16_t{-2}, int32_t{258}, int64_t{-1}), "0107feff02010000ffffffffffffffff");
    EXPECT_EQ(WriteAsHex(1.5f, -2.0), "0000c03f00000000000000c0");
    // The length counts UTF-8 bytes, not characters: the three umlauts take 6.
    EXPECT_EQ(WriteAsHex("", "abc", std::string("äöü")), "0003616263"
                                                         "06c3a4c3b6c3bc");
    // Lengths are stored seven bits at a time, lowest first, and the high bit says that more
    // follow. 200 is 1 * 128 + 72, so it becomes 72 + 128 = c8, then 01. The 78 is the first 'x'.
    EXPECT_EQ(WriteAsHex(std::string(200, 'x')).substr(0, 6), "c80178");
}

TEST(BinaryStreams, ReadsWrittenData) {
    BinaryWriter writer;
    // A length of 70000 exceeds 14 bits and needs three length bytes.
    const std::string longText(70000, 'y');
    for (int round = 0; round < 2; ++round) {
        // The second round shows that a cleared writer starts again with an empty buffer.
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
    EXPECT_TRUE(ReadValue<bool>({2}));
}

// A record that stores itself through WriteTo and ReadFrom. Both must handle the fields in the
// same order, because nothing in the data tells them apart.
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

// The fixed bytes are compared too, since a round trip alone wouldn't notice a format change made
// to both the writer and the reader.
template <class T> void ExpectRoundTrip(const T& value, std::string_view hex) {
    BinaryWriter writer;
    writer.Write(value);
    EXPECT_EQ(ToHex(writer.Written()), hex);
    BinaryReader reader(writer.Written());
    EXPECT_EQ(reader.Read<T>(), value);
    EXPECT_EQ(reader.Remaining(), 0u);
}

TEST(BinaryStreams, StoresListsAndNestedRecords) {
    Hero olaf;
    olaf.Name = "Olaf";
    ExpectRoundTrip(BXList<Hero>{}, "00000000");
    // The count takes four bytes, then each record follows without a separator. The second one is
    // a default Hero: an empty name and level 1.
    ExpectRoundTrip(BXList<Hero>{olaf, {}}, "02000000"
                                            "044f6c6166"
                                            "01000000"
                                            "00"
                                            "01000000");
    ExpectRoundTrip(BXList<int16_t>{1, -1}, "020000000100ffff");
    ExpectRoundTrip(BXList<bool>{true, false}, "020000000100");
    ExpectRoundTrip(BXList<std::string>{"a", ""}, "02000000016100");
    ExpectRoundTrip(Bytes{1, 2}, "020000000102");
}

TEST(BinaryStreams, StoresDatesDecimalsAndIdentifiers) {
    ExpectRoundTrip(DateTime(258), "0201000000000000");
    // The kind is in the two highest bits, above the ticks, so Utc turns the last byte into 40.
    ExpectRoundTrip(DateTime(258, DateTimeKind::Utc), "0201000000000040");
    // The number is 150 with two decimal places. 150 is 96 in the first word; the last word holds
    // the 2 and the sign in its top bit.
    ExpectRoundTrip(Decimal::Parse("-1.50"), "96000000"
                                             "00000000"
                                             "00000000"
                                             "00000280");
    // The first three groups are stored with their lowest byte first, the remaining eight bytes in
    // the order of the text.
    ExpectRoundTrip(Guid::Parse("00010203-0405-0607-0809-0a0b0c0d0e0f"), "03020100"
                                                                         "0504"
                                                                         "0706"
                                                                         "08090a0b0c0d0e0f");

    const DateTime local = DateTime(2020, 7, 1, 12, 0, 0, DateTimeKind::Utc).ToLocalTime();
    BinaryWriter writer;
    writer.Write(local);
    // A local time is stored as its UTC ticks with the top bit set, and reading converts it back
    // to local time.
    EXPECT_EQ(BinaryReader(writer.Written()).Read<uint64_t>(), uint64_t(local.ToUniversalTime().Ticks()) | 1ull << 63);
    const auto read = BinaryReader(writer.Written()).Read<DateTime>();
    EXPECT_EQ(read, local);
    EXPECT_EQ(read.Kind(), DateTimeKind::Local);
    // The kind bits are zero here, but the ticks lie beyond the year 9999.
    EXPECT_THROW(ReadValue<DateTime>(Bytes(8, 0x3F)), ArgumentException);
}

TEST(BinaryStreams, RepairsInvalidUtf8) {
    // The length 4 counts the bytes before the repair. Only 0xFF is replaced; the valid pair after
    // it is kept.
    EXPECT_EQ(ReadValue<std::string>({4, 'a', 0xFF, 0xC3, 0xA9}), "a\uFFFDé");
    // The three bytes encode a surrogate, which UTF-8 forbids, and become one replacement
    // character. The Korean letter starts with the same byte but is valid.
    EXPECT_EQ(WriteAsHex("\xED\xA0\x80", "한"), "03efbfbd"
                                                "03ed959c");
}

TEST(BinaryStreams, KeepsTheOrderOfADictionaryAndRejectsDuplicateKeys) {
    ExpectRoundTrip(BXDictionary<int32_t, int32_t>{{7, 9}, {3, 1}}, "02000000"
                                                                    "07000000"
                                                                    "09000000"
                                                                    "03000000"
                                                                    "01000000");
    BXDictionary<std::string, bool> read{{"old", true}};
    // Two entries with the same key: "a" is true, then "a" is false.
    const Bytes duplicateKey{2, 0, 0, 0, 1, 'a', 1, 1, 'a', 0};
    EXPECT_THROW(BinaryReader(duplicateKey).Read(read), ArgumentException);
    // Reading drops the old content first and adds the entries one by one, so the first entry
    // remains after the failure.
    EXPECT_EQ(read, (BXDictionary<std::string, bool>{{"a", true}}));
}

TEST(BinaryStreams, MarksOptionalValues) {
    std::optional<std::string> text;
    BinaryWriter writer;
    // A flag byte comes first: 00 for no value, 01 before a value.
    writer.WriteNullable(text);
    writer.WriteNullable(text = "abc");
    EXPECT_EQ(ToHex(writer.Written()), "00"
                                       "0103616263");

    BinaryReader reader(writer.Written());
    // The variable still holds "abc" from the writing above, so this also shows that reading an
    // absent value clears it.
    reader.ReadNullable(text);
    EXPECT_FALSE(text);
    reader.ReadNullable(text);
    EXPECT_EQ(text, "abc");
}

TEST(BinaryStreams, RejectsSizesThatExceedTheData) {
    EXPECT_THROW(ReadValue<int32_t>({1, 2, 3}), EndOfStreamException);
    EXPECT_THROW(ReadValue<std::string>({}), EndOfStreamException);
    EXPECT_THROW(ReadValue<std::string>({4, 'a', 'b', 'c'}), EndOfStreamException);
    // These five bytes set all 32 bits, which is the length -1.
    EXPECT_THROW(ReadValue<std::string>({0xFF, 0xFF, 0xFF, 0xFF, 0x0F}), IOException);
    // The fifth byte still announces another one, but a 32-bit length has at most five.
    EXPECT_THROW(ReadValue<std::string>({0x80, 0x80, 0x80, 0x80, 0x80, 0x00}), FormatException);
    EXPECT_THROW(ReadValue<BXList<int16_t>>({3, 0, 0, 0, 1, 2, 3}), EndOfStreamException);
    // The count is 2147483647, but the data ends within the first record.
    EXPECT_THROW(ReadValue<BXList<Hero>>({0xFF, 0xFF, 0xFF, 0x7F, 1, 2, 3}), EndOfStreamException);
    EXPECT_EQ(ReadValue<Bytes>({10, 0, 0, 0, 1, 2, 3, 4}), (Bytes{1, 2, 3, 4})); // bytes may be cut short
}

TEST(BinaryStreams, ANegativeCountClearsAnExistingListButCannotCreateANewOne) {
    const Bytes negative{0xFF, 0xFF, 0xFF, 0xFF};
    EXPECT_THROW(ReadValue<BXList<Hero>>(negative), ArgumentOutOfRangeException);
    EXPECT_THROW(ReadValue<Bytes>(negative), ArgumentOutOfRangeException);
    BXList<int32_t> list{1, 2};
    // Reading into an existing list accepts the count -1 and empties the list, while ReadValue has
    // to create one and fails.
    BinaryReader(negative).Read(list);
    EXPECT_TRUE(list.empty());
}

}
}
