/*
 * Checks the stored byte forms of hashed blocks and of object graphs. Values are written to a
 * BinaryWriter, compared as hex or read back, and the reader must then stand exactly at the end.
 * Other tests change or assemble bytes by hand to cover input that the writer itself doesn't
 * produce. Damaged input is answered in two ways: ReadDataHashed and ReadObject return false,
 * while ReadObjects throws.
 */
#include "base/Errors.h"
#include "base/Hex.h"
#include "core/serialization/HashedBlock.h"
#include "core/serialization/ObjectGraph.h"

#include <gtest/gtest.h>

using base::BinaryReader;
using base::BinaryWriter;
using base::Bytes;
using base::ByteView;

namespace BX::Core {
namespace {

// A hash of one byte that is easy to work out by hand. The sum is a uint8_t, so it wraps around at
// 256.
Bytes SumOf(ByteView bytes) { return {std::accumulate(bytes.begin(), bytes.end(), uint8_t{})}; }

TEST(HashedBlock, DetectsAWrongHashButStillReadsTheBlock) {
    BinaryWriter writer;
    writer.Write(uint8_t{9});
    WriteDataHashed(
        writer, [](BinaryWriter& block) { block.Write("ab"); }, SumOf);
    // The parts are the earlier byte, the block (a length of 2 and "ab"), the size of the hash in
    // 4 bytes and the hash. It covers the length but not the 09 before the block: 0x02 + 0x61 +
    // 0x62 = 0xc5.
    EXPECT_EQ(base::ToHex(writer.Written()), "09"
                                             "026162"
                                             "01000000"
                                             "c5");

    // Adding 1 to the last byte turns the stored hash c5 into c6 and leaves the block itself
    // intact.
    for (const uint8_t change : {0, 1}) {
        Bytes data = base::ToBytes(writer.Written());
        data.back() += change;
        BinaryReader reader(data);
        reader.Read<uint8_t>();
        std::string text;
        EXPECT_EQ(ReadDataHashed(
                      reader, [&](BinaryReader& block) { block.Read(text); }, SumOf),
                  change == 0);
        // Even with a wrong hash the text is delivered and the hash is consumed, so a caller must
        // look at the return value before using the data.
        EXPECT_EQ(text, "ab");
        EXPECT_EQ(reader.Remaining(), 0u);
    }
}

TEST(ObjectGraph, CarriesPlainValues) {
    // The first value is null, which is why the loops below pass canBeNull as true.
    const PlainObject values[] = {{},   true, uint8_t{200},        int16_t{-5},   int32_t{1 << 20}, uint64_t{1} << 63,
                                  1.5f, -2.5, std::string("text"), Bytes{1, 2, 3}};
    BinaryWriter writer;
    for (const PlainObject& value : values) WriteObject(writer, value, /*canBeNull*/ true);
    BinaryReader reader(writer.Written());
    for (const PlainObject& value : values) {
        PlainObject read;
        EXPECT_TRUE(ReadObject(reader, read, /*canBeNull*/ true));
        EXPECT_EQ(read, value);
    }
    EXPECT_EQ(reader.Remaining(), 0u);
    EXPECT_THROW(WriteObject(writer, {}, /*canBeNull*/ false), base::ArgumentNullException);
}

TEST(ObjectGraph, WritesThePublishedFormat) {
    BinaryWriter writer;
    WriteObject(writer, int32_t{42}, /*canBeNull*/ false);
    // Numbers are little-endian. The header takes 17 bytes: 00 and four integers. The names have
    // their length in front, 0c for the 12 bytes of the type and 07 for those of the member. The
    // value follows its type code 08, and 0b ends the data.
    EXPECT_EQ(base::ToHex(writer.Written()), "00"
                                             "01000000"
                                             "ffffffff"
                                             "01000000"
                                             "00000000"
                                             "04"
                                             "01000000"
                                             "0c53797374656d2e496e743332" // "System.Int32"
                                             "01000000"
                                             "076d5f76616c7565" // "m_value"
                                             "00"
                                             "08"
                                             "2a000000" // 42
                                             "0b");
}

TEST(ObjectGraph, RejectsUnknownTypes) {
    BinaryWriter writer;
    WriteObject(writer, int32_t{42}, /*canBeNull*/ false);
    Bytes data = base::ToBytes(writer.Written());
    // The first letter of the type name: 17 bytes of header, 1 for the record, 4 for its ID and 1
    // for the length of the name come before it.
    data[23] = 's'; // "system.Int32" isn't a known type
    PlainObject read = true;
    BinaryReader reader(data);
    EXPECT_FALSE(ReadObject(reader, read, /*canBeNull*/ false));
    // The value was true before the call, so a failed read resets it to null instead of leaving
    // the old content.
    EXPECT_EQ(read, PlainObject());
    BinaryReader empty({});
    EXPECT_FALSE(ReadObject(empty, read, /*canBeNull*/ true));
}

TEST(ObjectGraph, CarriesLists) {
    const BXList<PlainObject> values{std::string("text"), int32_t{7}, {}, uint8_t{200}, 2.5, true};
    BinaryWriter writer;
    WriteObjects(writer, values);
    BinaryReader reader(writer.Written());
    EXPECT_TRUE(std::ranges::equal(ReadObjects(reader), values));
    EXPECT_EQ(reader.Remaining(), 0u);
    // A byte array can be written as a single object, as shown above, but not as an item of a
    // list.
    EXPECT_THROW(WriteObjects(writer, {Bytes{1}}), base::NotSupportedException);
}

TEST(ObjectGraph, ReadsListsOfOtherWriters) {
    BinaryWriter empty;
    WriteObjects(empty, {});
    // Builds a list by hand around the given item records, so that size, capacity and items can
    // contradict each other.
    const auto read = [&](int32_t size, const Bytes& items) {
        BinaryWriter list;
        // The 18 bytes cut off are the size and the version (4 + 4), the record of an empty array
        // (9) and the end mark (1). What remains is the same for every list.
        list.WriteBytes(empty.Written().first(empty.Size() - 18)); // what precedes the size
        // The type int32_t matters, because Write must put out exactly 4 bytes for each number.
        for (const int32_t number : {size, 0}) list.Write(number); // the size and the version
        list.WriteBytes(Bytes{16, 2, 0, 0, 0, 8, 0, 0, 0}); // an array with a capacity of 8, more than the list needs
        list.WriteBytes(items);
        list.Write(uint8_t{11});
        BinaryReader reader(list.Written());
        return ReadObjects(reader);
    };
    // A string with the ID 3, a reference to it, and six nulls, of which two belong to the list.
    const BXList<PlainObject> names{std::string("a"), std::string("a"), {}, {}};
    // The run 13, 6 stands for six nulls in two bytes. With the two strings they fill the capacity
    // of 8, and the size of 4 cuts off the last four.
    EXPECT_TRUE(std::ranges::equal(read(4, {6, 3, 0, 0, 0, 1, 'a', 9, 3, 0, 0, 0, 13, 6}), names));

    EXPECT_EQ(read(1, {8, 3, 0xD1, 0x91})[0], PlainObject("ё"));            // a single character
    EXPECT_THROW(read(1, {5}), base::NotSupportedException);                // an object of an unknown class
    EXPECT_THROW(read(1, {9, 3, 0, 0, 0}), base::KeyNotFoundException);     // a reference to nothing
    // The size asks for 1,073,741,824 items and the run of nulls offers 2,147,483,647, while the
    // array has room for 8.
    EXPECT_THROW(read(1 << 30, {14, 255, 255, 255, 127}), base::Exception); // more items than fit into the data
    // Behind the items of the list only nulls may fill the rest of the array. The second 10 is
    // such a null, the value after it is not.
    EXPECT_THROW(read(1, {10, 10, 8, 1, 1}), base::FormatException);        // a value after the end of the list
}

}
}
