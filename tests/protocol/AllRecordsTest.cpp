/*
 * Checks rules that hold for whole families of records instead of single classes: they survive
 * JSON and binary form, can be copied and cleared, reject damaged input with an Exception, and
 * keep secrets out of logs. ForEach creates a record per type and seed, fills it with random
 * content and passes it to the test's lambda, which compares results as JSON, as bytes or by
 * member. Types without a binary form leave the lambda early, after the JSON checks. The last test
 * also inspects the member names of all described types, for which it needs no objects.
 */
#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Errors.h"
#include "base/ManualClock.h"
#include "base/RandomValue.h"
#include "base/RecordJson.h"
#include "net/core/CmdDesc.h"

#include <regex>

#include <gtest/gtest.h>

namespace {

using namespace base;
using tests::NewRecord;

class AllRecords : public testing::Test {
protected:
    /// Calls test(const RecordType& type, AnyRecord record) with random content, for every class in the game's
    /// namespaces (ZR...) that can be created.
    template <class F> static void ForEach(uint32_t seeds, F test) {
        for (const RecordType* type : RecordType::All()) {
            if (!type->Name().starts_with("ZR") || !type->Traits().Create) continue;
            for (uint32_t seed = 0; seed < seeds; ++seed) {
                // Names the type and seed in each failure, which is enough to repeat it.
                SCOPED_TRACE(type->Name() + ", " + std::to_string(seed));
                const auto record = NewRecord(*type);
                Fill(seed, *type, record.get());
                test(*type, AnyRecord{*type, record.get()});
            }
        }
    }
    static void Fill(uint32_t seed, const RecordType& type, void* record) {
        tests::RandomFiller(seed).Fill(type, record);
        using BX::Network::ICmdRequestDesc;
        const RecordType& request = RecordTypeOf<ICmdRequestDesc>();
        if (!type.Is(request)) return;
        // The record is only known as a void pointer, and its request part may start further
        // inside the object. Casting without this offset would call SetRequestID on the wrong
        // address.
        void* part = static_cast<char*>(record) + type.OffsetOf(request);
        static_cast<ICmdRequestDesc*>(part)->SetRequestID(seed); // a request without an ID can't be written
    }
    static std::string Json(AnyRecord record) { return ToJson(record, CompactJson); }
    static Bytes Serialize(AnyRecord record) {
        BinaryWriter writer;
        record.Type.Traits().WriteTo(record.Object, writer);
        return ToBytes(writer.Written());
    }
    /// Returns the number of remaining bytes.
    static size_t ReadAndCountRest(const RecordType& type, void* record, ByteView bytes) {
        BinaryReader reader(bytes);
        type.Traits().ReadFrom(record, reader);
        return reader.Remaining();
    }

private:
    // Keeps the time still, so that records created one after another start with equal dates.
    base::ManualClock m_clock; // some records start with the current time
};

TEST_F(AllRecords, SurviveSerializationInEachFormat) {
    ForEach(8, [](const RecordType& type, AnyRecord record) {
        // Separate targets, so that members restored from JSON can't hide that the binary form
        // loses them.
        const auto fromJson = NewRecord(type), fromBytes = NewRecord(type);
        Populate({type, fromJson.get()}, Json(record), {});
        EXPECT_EQ(Json({type, fromJson.get()}), Json(record));

        if (!type.Traits().WriteTo) return;
        const Bytes bytes = Serialize(record);
        EXPECT_EQ(ReadAndCountRest(type, fromBytes.get(), bytes), 0u);
        // Compares bytes, not members, because a member may be left out of the binary form on
        // purpose.
        EXPECT_EQ(Serialize({type, fromBytes.get()}), bytes);
    });
}

TEST_F(AllRecords, AreCopiedAndCleared) {
    ForEach(4, [](const RecordType& type, AnyRecord record) {
        // `fresh` is the reference for a cleared record, and `other` shows whether two new records
        // of this type are equal at all.
        const auto copy = NewRecord(type), fresh = NewRecord(type), other = NewRecord(type);
        CopyMembers(record, {type, copy.get()});
        EXPECT_TRUE(AreEqual(record, {type, copy.get()}));
        ClearRecord({type, copy.get()});
        // Some records get a unique ID when they are created, so that even two new ones differ.
        EXPECT_EQ(AreEqual({type, copy.get()}, {type, fresh.get()}),
                  AreEqual({type, other.get()}, {type, fresh.get()}));
    });
}

TEST_F(AllRecords, CauseOnlyExceptionsWhenDamaged) {
    std::mt19937 random(1);
    ForEach(1, [&random](const RecordType& type, AnyRecord record) {
        const std::string json = Json(record);
        // Tries about 20 lengths, all too short: 100 characters give steps of 6, so 0, 6, ... 96.
        // Even the empty text must be rejected.
        for (size_t size = 0; size < json.size(); size += 1 + json.size() / 20)
            EXPECT_THROW(Populate({type, NewRecord(type).get()}, json.substr(0, size), {}), Exception) << size;

        if (!type.Traits().WriteTo) return;
        const Bytes bytes = Serialize(record);
        // A record can be read without its last bytes only if it ends with a byte array, which is then shorter.
        for (size_t size = 0; size < bytes.size(); size += 1 + bytes.size() / 50) try {
                const auto part = NewRecord(type);
                ReadAndCountRest(type, part.get(), ByteView(bytes).first(size));
                // If reading succeeds, writing the record again must give just as many bytes. A
                // reader that filled in missing members would produce more.
                EXPECT_EQ(Serialize({type, part.get()}).size(), size) << "incomplete data was accepted";
            } catch (const Exception&) {
            }
        for (size_t at = 0; at < bytes.size(); at += 1 + bytes.size() / 50) {
            Bytes damaged = bytes;
            // Overwrites up to four bytes, fewer at the end: with 10 bytes, the round at 8 changes
            // only 8 and 9.
            for (size_t i = at; i < std::min(at + 4, bytes.size()); ++i) damaged[i] = static_cast<uint8_t>(random());
            // Anything thrown that isn't an Exception passes this handler and fails the test.
            try {
                ReadAndCountRest(type, NewRecord(type).get(), damaged); // some damage only results in other values
            } catch (const Exception&) {
            }
        }
    });
}

TEST_F(AllRecords, KeepTheirSecretsOutOfLogs) {
    ForEach(4, [](const RecordType&, AnyRecord record) {
        EXPECT_EQ(RecordText(record).find(tests::RandomFiller::SecretMark), std::string::npos);
    });

    // Public keys aren't secret, and neither are the texts of e-mails about passwords.
    const std::regex secretName(
        "Password(?!Subject|Body)|Pass$|Token|Secret|Salt|Hash$|Sig$|Signature|[^c]Key$|ationCode$");
    for (const RecordType* type : RecordType::All())
        for (const Member& member : type->Members()) {
            // Looks inside a holder, so that an optional text is checked like a plain one.
            const ValueType& value = member.Type->Kind == ValueKind::Holder ? *member.Type->Item : *member.Type;
            if (value.Kind != ValueKind::Text && value.Kind != ValueKind::Bytes) continue;
            // "SessionKey" needs the mark, while "PublicKey" doesn't match because of the "c"
            // before "Key".
            EXPECT_TRUE(member.Is(MemberMarks::Secret) || !std::regex_search(std::string(member.Name), secretName))
                << type->Name() << "." << member.Name << " must be a Secret, unless its name misleads";
        }
}

}
