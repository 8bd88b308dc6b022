#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/RandomValue.h"
#include "base/RecordJson.h"

// The first two bytes choose a record class and a form; the others are the record.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace base;
    if (size < 2) return 0;
    const auto& all = RecordType::All();
    const RecordType& type = *all[(data[0] | (data[1] & 0x7F) << 8) % all.size()];
    if (!type.Traits().Create) return 0;
    const auto record = tests::NewRecord(type);
    const ByteView content(data + 2, size - 2);
    try {
        if (data[1] & 0x80) {
            Populate({type, record.get()}, AsText(content), {});
        } else if (type.Traits().ReadFrom) {
            BinaryReader reader(content);
            type.Traits().ReadFrom(record.get(), reader);
        }
    } catch (const Exception&) {
    }
    return 0;
}
