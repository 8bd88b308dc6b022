/*
 * Reads the input in two independent ways: as a nested Item, whose written form must survive
 * another round trip, and as an object graph.
 */
#include "base/BinaryReader.h"

#include "base/Errors.h"
#include "core/serialization/ObjectGraph.h"

struct Item {
    std::string Name;
    std::optional<int64_t> Price;
    std::vector<float> Sizes;
    // The nesting lets an input lead to recursive reading.
    std::vector<Item> Parts;

    void WriteTo(base::BinaryWriter& writer) const {
        writer.Write(Name);
        writer.WriteNullable(Price);
        writer.Write(Sizes);
        writer.Write(Parts);
    }
    void ReadFrom(base::BinaryReader& reader) {
        reader.Read(Name);
        reader.ReadNullable(Price);
        reader.Read(Sizes);
        reader.Read(Parts);
    }
};

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const base::ByteView input(data, size);
    try {
        base::BinaryReader reader(input);
        const auto item = reader.Read<Item>();
        base::BinaryWriter first, second;
        first.Write(item);
        base::BinaryReader again(first.Written());
        second.Write(again.Read<Item>());
        // Compares the two written forms and not the input, which may have bytes left over after
        // the item. Comparing bytes also works for NaN, which never equals itself.
        if (!std::ranges::equal(first.Written(), second.Written())) std::abort();
    } catch (const base::Exception&) {
    }
    base::BinaryReader reader(input);
    BX::Core::PlainObject object;
    BX::Core::ReadObject(reader, object, /*canBeNull*/ true); // never throws: returns false for broken data
    return 0;
}
