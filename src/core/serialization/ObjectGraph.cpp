#include "core/serialization/ObjectGraph.h"

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "logging/Logger.h"

namespace BX::Core {

namespace {
enum RecordType : uint8_t { Header = 0, SystemClass = 4, Text = 6, MessageEnd = 11, PrimitiveArray = 15 };
constexpr uint8_t PrimitiveMember = 0, ByteCode = 2;
constexpr int32_t RootId = 1;

/// How the format calls the numbers of PlainObject, in their order there.
struct NumberKind {
    const char* Name;
    uint8_t Code;
};
constexpr NumberKind NumberKinds[] = {{},
                                      {"System.Boolean", 1},
                                      {"System.Byte", ByteCode},
                                      {"System.SByte", 10},
                                      {"System.Int16", 7},
                                      {"System.UInt16", 14},
                                      {"System.Int32", 8},
                                      {"System.UInt32", 15},
                                      {"System.Int64", 9},
                                      {"System.UInt64", 16},
                                      {"System.Single", 11},
                                      {"System.Double", 6}};

void WriteHeader(base::BinaryWriter& writer) {
    writer.Write(uint8_t{Header});
    for (const int32_t value : {RootId, -1, 1, 0}) writer.Write(value); // root, no headers, version 1.0
}

struct ValueWriter {
    base::BinaryWriter& Writer;
    size_t Kind;

    void operator()(std::monostate) const {}
    void operator()(const std::string& text) const {
        Begin(Text);
        Writer.Write(text);
    }
    void operator()(const base::Bytes& bytes) const {
        Begin(PrimitiveArray);
        Writer.WriteCount(bytes.size());
        Writer.Write(ByteCode);
        Writer.WriteBytes(bytes);
    }
    template <class T> void operator()(T number) const {
        Begin(SystemClass);
        Writer.Write(NumberKinds[Kind].Name);
        Writer.Write(int32_t{1});
        Writer.Write("m_value");
        Writer.Write(PrimitiveMember);
        Writer.Write(NumberKinds[Kind].Code);
        Writer.Write(number);
    }
    void Begin(RecordType type) const {
        Writer.Write(uint8_t{type});
        Writer.Write(RootId);
    }
};

template <class T> void Expect(base::BinaryReader& reader, const T& expected) {
    if (reader.Read<T>() != expected) throw base::FormatException("The data is no plain value.");
}

template <size_t Kind = 1> PlainObject ReadNumber(base::BinaryReader& reader, std::string_view typeName) {
    if constexpr (Kind == std::size(NumberKinds)) {
        throw base::NotSupportedException("Objects of the type '" + std::string(typeName) + "' are not read.");
    } else {
        if (typeName != NumberKinds[Kind].Name) return ReadNumber<Kind + 1>(reader, typeName);
        Expect(reader, int32_t{1});
        reader.Read<std::string>(); // the name of the only member
        Expect(reader, PrimitiveMember);
        Expect(reader, NumberKinds[Kind].Code);
        return reader.Read<std::variant_alternative_t<Kind, PlainObject>>();
    }
}

PlainObject ReadBytes(base::BinaryReader& reader) {
    const size_t count = reader.ReadCount();
    Expect(reader, ByteCode);
    return base::ToBytes(reader.ReadBytes(count));
}

PlainObject ReadValue(base::BinaryReader& reader) {
    Expect(reader, uint8_t{Header});
    for (int i = 0; i < 4; ++i) reader.Read<int32_t>();
    const auto type = reader.Read<uint8_t>();
    reader.Read<int32_t>(); // the object's id
    switch (type) {
    case Text: return reader.Read<std::string>();
    case PrimitiveArray: return ReadBytes(reader);
    case SystemClass: return ReadNumber(reader, reader.Read<std::string>());
    default: throw base::NotSupportedException("Records of the type " + std::to_string(type) + " are not read.");
    }
}
}

void WriteObject(base::BinaryWriter& writer, const PlainObject& obj, bool canBeNull) {
    const bool present = obj.index() != 0;
    if (canBeNull)
        writer.Write(present);
    else if (!present)
        throw base::ArgumentNullException("obj");
    if (!present) return;
    WriteHeader(writer);
    std::visit(ValueWriter{writer, obj.index()}, obj);
    writer.Write(uint8_t{MessageEnd});
}

bool ReadObject(base::BinaryReader& reader, PlainObject& obj, bool canBeNull) {
    obj = {};
    try {
        if (canBeNull && !reader.Read<bool>()) return true;
        PlainObject value = ReadValue(reader);
        Expect(reader, uint8_t{MessageEnd});
        obj = std::move(value);
        return true;
    } catch (...) {
        Logger::Log("ReadObject failed. Exception: " + base::ErrorText(std::current_exception()));
        return false;
    }
}

}
