#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Errors.h"
#include "base/RandomValue.h"
#include "base/RecordJson.h"

namespace {

using namespace base;

/// Creates a valid record with random content. Then every three bytes of `edits` change one byte of it.
Bytes MakeDamagedRecord(const RecordType& type, bool isJson, uint8_t seed, ByteView edits) {
    const auto record = tests::NewRecord(type);
    tests::RandomFiller(seed).Fill(type, record.get());
    BinaryWriter writer;
    if (isJson)
        writer.WriteBytes(AsBytes(ToJson({type, record.get()}, CompactJson)));
    else
        type.Traits().WriteTo(record.get(), writer);
    Bytes bytes = ToBytes(writer.Written());
    for (; edits.size() >= 3 && !bytes.empty(); edits = edits.subspan(3))
        bytes[(edits[0] | edits[1] << 8) % bytes.size()] = edits[2];
    return bytes;
}

}

// The first two bytes choose a record class and JSON or binary format. If the third byte is 0, the rest is the record.
// Otherwise, it is the seed for a valid record, which the rest damages.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 3) return 0;
    const auto& all = RecordType::All();
    const RecordType& type = *all[(data[0] | (data[1] & 0x7F) << 8) % all.size()];
    const bool isJson = data[1] & 0x80;
    const bool isOfEngine = type.Name().starts_with("engine."); // only scenes create these
    if (isOfEngine || !type.Traits().Create || (!isJson && !type.Traits().ReadFrom)) return 0;
    const ByteView rest(data + 3, size - 3);
    const auto record = tests::NewRecord(type);
    try {
        const Bytes content = data[2] ? MakeDamagedRecord(type, isJson, data[2], rest) : ToBytes(rest);
        if (isJson) {
            Populate({type, record.get()}, AsText(content), {});
        } else {
            BinaryReader reader(content);
            type.Traits().ReadFrom(record.get(), reader);
        }
    } catch (const Exception&) {
    }
    return 0;
}
