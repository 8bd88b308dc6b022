/*
 * Runs the registered game records through their JSON and binary forms, so a new record is covered
 * without a test of its own. RandomFiller gives a record values that depend only on the seed, and
 * the result is written, read into a fresh record and written again; the two outputs must be
 * equal. Shortened bytes must make the reader throw.
 */
#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/RandomValue.h"
#include "base/RecordJson.h"

#include <gtest/gtest.h>

namespace {

using namespace base;
using tests::NewRecord;

// Types without Create are left out because NewRecord couldn't make an instance of them.
std::vector<const RecordType*> GameRecords() {
    std::vector<const RecordType*> records;
    for (const RecordType* type : RecordType::All())
        if (type->Name().starts_with("ZR") && type->Traits().Create) records.push_back(type);
    return records;
}

Bytes Written(const RecordType& type, const void* record) {
    BinaryWriter writer;
    type.Traits().WriteTo(record, writer);
    return {writer.Written().begin(), writer.Written().end()};
}

TEST(AllRecords, SurviveEachForm) {
    // An empty registry would let the loops pass without checking anything.
    EXPECT_GT(GameRecords().size(), 10u);
    for (const RecordType* type : GameRecords())
        for (uint32_t seed = 0; seed < 8; ++seed) {
            SCOPED_TRACE(type->Name() + ", " + std::to_string(seed));
            const auto record = NewRecord(*type), fromJson = NewRecord(*type);
            tests::RandomFiller(seed).Fill(*type, record.get());
            const std::string json = ToJson({*type, record.get()}, {});
            Populate({*type, fromJson.get()}, json, {});
            EXPECT_EQ(ToJson({*type, fromJson.get()}, {}), json);

            // Some records exist only as JSON and have no binary form to check.
            if (!type->Traits().WriteTo) continue;
            const auto fromBytes = NewRecord(*type);
            const Bytes bytes = Written(*type, record.get());
            BinaryReader reader(bytes);
            type->Traits().ReadFrom(fromBytes.get(), reader);
            // Bytes left over would be taken for the start of whatever follows the record in a
            // message.
            EXPECT_EQ(reader.Remaining(), 0u);
            EXPECT_EQ(Written(*type, fromBytes.get()), bytes);
        }
}

TEST(AllRecords, FailWhenTheyAreCut) {
    for (const RecordType* type : GameRecords()) {
        if (!type->Traits().WriteTo) continue;
        SCOPED_TRACE(type->Name());
        const auto record = NewRecord(*type);
        tests::RandomFiller(1).Fill(*type, record.get());
        const Bytes bytes = Written(*type, record.get());
        // Tries about 50 lengths at most: 500 bytes are cut at 0, 11, 22 and so on, while records
        // shorter than 50 bytes are cut at each length. The full length isn't among them, as it
        // must succeed.
        for (size_t size = 0; size < bytes.size(); size += 1 + bytes.size() / 50) {
            BinaryReader reader(ByteView(bytes).first(size));
            EXPECT_ANY_THROW(type->Traits().ReadFrom(NewRecord(*type).get(), reader)) << size << " of " << bytes.size();
        }
    }
}

}
