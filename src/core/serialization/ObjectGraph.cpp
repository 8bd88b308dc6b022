/*
 * Converts plain values, and lists of them, to and from binary records that each start with a type
 * byte. When writing, std::visit picks the overload of ValueWriter or ItemWriter for the held
 * alternative; when reading, the type byte selects the branch. Both directions share
 * NumberTypeInfos, which ties a number type's index in PlainObject to its name and code, and
 * ListHeader, which is written as a block and compared as a block.
 */
#include "core/serialization/ObjectGraph.h"

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "core/collections/BXDictionary.h"
#include "logging/Logger.h"

namespace BX::Core {

namespace {
// The type bytes of the records. The fixed underlying type lets uint8_t{type} compile without a
// narrowing error.
enum RecordType : uint8_t {
    Header = 0,
    SystemClass = 4,
    Text = 6,
    Number = 8,
    Reference = 9,
    None = 10,
    MessageEnd = 11,
    FewNulls = 13,
    ManyNulls = 14,
    PrimitiveArray = 15,
    ObjectArray = 16
};
// CharacterCode has no entry in NumberTypeInfos: characters are only read, and become strings.
constexpr uint8_t PrimitiveMember = 0, ByteCode = 2, CharacterCode = 3;
constexpr int32_t RootId = 1;

/// The names and codes of the number types in the format, in the order of PlainObject.
struct NumberTypeInfo {
    const char* Name;
    uint8_t Code;
};
// The index must equal the alternative's index in PlainObject, so the empty first entry stands for
// null. Strings and bytes come after the numbers in PlainObject and need no entry. A new number
// type must be inserted at the same position in both.
constexpr NumberTypeInfo NumberTypeInfos[] = {{},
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

// TypeIndex is the index of the held alternative. The template handles the numbers, since the
// other overloads are preferred for their exact types.
struct ValueWriter {
    base::BinaryWriter& Writer;
    size_t TypeIndex;

    // Exists because std::visit needs an overload for every alternative. WriteObject returns or
    // throws before a null gets here.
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
    // A number is written as an object with a single member. For the int32_t 5 this gives type 4,
    // ID 1, "System.Int32", 1 member, "m_value", member kind 0, code 8, and then the value 5.
    template <class T> void operator()(T number) const {
        Begin(SystemClass);
        Writer.Write(NumberTypeInfos[TypeIndex].Name);
        Writer.Write(int32_t{1}); // the number of members
        Writer.Write("m_value");
        Writer.Write(PrimitiveMember);
        Writer.Write(NumberTypeInfos[TypeIndex].Code);
        Writer.Write(number);
    }
    void Begin(RecordType type) const {
        Writer.Write(uint8_t{type});
        Writer.Write(RootId);
    }
};

// The type of `expected` decides how many bytes are read, which is why callers spell out uint8_t
// or int32_t.
template <class T> void Expect(base::BinaryReader& reader, const T& expected) {
    if (reader.Read<T>() != expected) throw base::FormatException("The data isn't a plain value or a list.");
}

// Tries the entries of NumberTypeInfos one after another by recursion, because the alternative to
// read must be known at compile time. It starts at 1 to skip the null entry, and throws once Kind
// reaches the table's size.
template <size_t Kind = 1> PlainObject ReadNumber(base::BinaryReader& reader, std::string_view typeName) {
    if constexpr (Kind == std::size(NumberTypeInfos)) {
        throw base::NotSupportedException("Objects of the type '" + std::string(typeName) + "' are not supported.");
    } else {
        if (typeName != NumberTypeInfos[Kind].Name) return ReadNumber<Kind + 1>(reader, typeName);
        Expect(reader, int32_t{1});
        reader.Read<std::string>(); // the name of the only member
        Expect(reader, PrimitiveMember);
        // The code must agree with the name, since the name has already fixed the type that is
        // read next.
        Expect(reader, NumberTypeInfos[Kind].Code);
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
    // Skips the four numbers that WriteHeader writes; their values aren't checked.
    for (int i = 0; i < 4; ++i) reader.Read<int32_t>();
    const auto type = reader.Read<uint8_t>();
    reader.Read<int32_t>(); // the object's ID
    switch (type) {
    case Text: return reader.Read<std::string>();
    case PrimitiveArray: return ReadBytes(reader);
    // The temporary string lives until ReadNumber returns, so the string_view parameter stays
    // valid.
    case SystemClass: return ReadNumber(reader, reader.Read<std::string>());
    default: throw base::NotSupportedException("Records of the type " + std::to_string(type) + " are not supported.");
    }
}

// ---- Lists. A list is an object that refers to an array, which contains the values.

constexpr int32_t ArrayId = 2;

/// The bytes that every list begins with, up to its size.
const base::Bytes& ListHeader() {
    // Never destroyed, since the network thread may still use it at exit.
    static const base::Bytes& header = *new base::Bytes([] {
        constexpr uint8_t ObjectArrayMember = 5, Int32Code = 8;
        base::BinaryWriter writer;
        WriteHeader(writer);
        writer.Write(uint8_t{SystemClass});
        writer.Write(RootId);
        writer.Write("System.Collections.Generic.List`1[[System.Object, mscorlib, Version=4.0.0.0, Culture=neutral, "
                     "PublicKeyToken=b77a5c561934e089]]");
        writer.Write(int32_t{3});
        for (const char* member : {"_items", "_size", "_version"}) writer.Write(member);
        // First comes the kind of each of the three members, then the type codes of the two
        // primitive ones, _size and _version.
        for (const uint8_t part : {ObjectArrayMember, PrimitiveMember, PrimitiveMember, Int32Code, Int32Code})
            writer.Write(part);
        // The value of _items: a reference to the array, whose own record follows the list's
        // record. The shared bytes end here because the next value, _size, differs between lists.
        writer.Write(uint8_t{Reference});
        writer.Write(ArrayId);
        return base::ToBytes(writer.Written());
    }());
    return header;
}

// Writes one element of the array. Unlike in ValueWriter, a number needs only its code and value,
// with no class name or ID.
struct ItemWriter {
    base::BinaryWriter& Writer;
    size_t TypeIndex;
    int32_t Id;

    void operator()(std::monostate) const { Writer.Write(uint8_t{None}); }
    void operator()(const std::string& text) const {
        Writer.Write(uint8_t{Text});
        Writer.Write(Id);
        Writer.Write(text);
    }
    void operator()(const base::Bytes&) const { throw base::NotSupportedException("Lists can't contain byte arrays."); }
    template <class T> void operator()(T number) const {
        Writer.Write(uint8_t{Number});
        Writer.Write(NumberTypeInfos[TypeIndex].Code);
        Writer.Write(number);
    }
};

// Works like ReadNumber, but finds the type by its code instead of its name.
template <size_t Kind = 1> PlainObject ReadItemNumber(base::BinaryReader& reader, uint8_t code) {
    if constexpr (Kind == std::size(NumberTypeInfos)) {
        throw base::NotSupportedException("Values of the kind " + std::to_string(code) + " are not supported.");
    } else {
        if (code != NumberTypeInfos[Kind].Code) return ReadItemNumber<Kind + 1>(reader, code);
        return reader.Read<std::variant_alternative_t<Kind, PlainObject>>();
    }
}

/// Reads one UTF-16 code unit, which is stored as UTF-8.
std::string ReadCharacter(base::BinaryReader& reader) {
    std::string character(1, static_cast<char>(reader.Read<uint8_t>()));
    const auto lead = static_cast<uint8_t>(character[0]);
    // The first byte tells how many follow: none below 0xC0, one below 0xE0, otherwise two. For
    // example, 0xC3 is followed by one byte and 0xE2 by two. One UTF-16 code unit never needs more
    // than three bytes in all.
    character += base::AsText(reader.ReadBytes(lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : 2));
    return character;
}

PlainObject ReadPrimitive(base::BinaryReader& reader) {
    const auto code = reader.Read<uint8_t>();
    return code == CharacterCode ? ReadCharacter(reader) : ReadItemNumber(reader, code);
}

/// The array can be larger than the list: the unused capacity is written as nulls.
class ListReader {
public:
    ListReader(base::BinaryReader& reader, size_t size) : m_reader(reader), m_size(size) {}

    BXList<PlainObject> Read() {
        for (auto type = m_reader.Read<uint8_t>(); type != MessageEnd; type = m_reader.Read<uint8_t>()) ReadItem(type);
        // Add throws on surplus items and AddNulls stops at m_size, so a difference here can only
        // mean too few.
        if (m_items.size() != m_size) throw base::FormatException("The list has fewer items than its count.");
        // Moves the member out, so Read can be called only once per ListReader.
        return std::move(m_items);
    }

private:
    void ReadItem(uint8_t type) {
        switch (type) {
        case None: return AddNulls(1);
        case FewNulls: return AddNulls(m_reader.Read<uint8_t>());
        case ManyNulls: return AddNulls(m_reader.Read<uint32_t>());
        case Number: return Add(ReadPrimitive(m_reader));
        // WriteObjects never writes such references, as it repeats equal strings in full.
        case Reference: return Add(m_texts[m_reader.Read<int32_t>()]); // a string that was read before
        case Text: {
            // Read in a statement of its own, because C++ doesn't fix the order in which arguments
            // are evaluated, and the ID precedes the text.
            const auto id = m_reader.Read<int32_t>();
            return Add(m_texts.Add(id, m_reader.Read<std::string>()));
        }
        default:
            throw base::NotSupportedException("Records of the type " + std::to_string(type) + " are not supported.");
        }
    }
    void Add(PlainObject item) {
        if (m_items.size() == m_size) throw base::FormatException("The list has more items than its count.");
        m_items.Add(std::move(item));
    }
    // Nulls beyond m_size are unused capacity and are dropped. With a size of 3 and a capacity of
    // 4, the null after the third item changes nothing.
    void AddNulls(size_t count) { m_items.resize(std::min(m_size, m_items.size() + count)); }

    base::BinaryReader& m_reader;
    const size_t m_size;
    BXList<PlainObject> m_items;
    BXDictionary<int32_t, std::string> m_texts;
};
}

void WriteObject(base::BinaryWriter& writer, const PlainObject& obj, bool canBeNull) {
    const bool isPresent = obj.index() != 0;
    if (canBeNull)
        writer.Write(isPresent);
    else if (!isPresent)
        throw base::ArgumentNullException("obj");
    // Only reached for null if canBeNull is set; the flag is then the whole output.
    if (!isPresent) return;
    WriteHeader(writer);
    std::visit(ValueWriter{writer, obj.index()}, obj);
    writer.Write(uint8_t{MessageEnd});
}

bool ReadObject(base::BinaryReader& reader, PlainObject& obj, bool canBeNull) {
    // Cleared first, so that both a null and a failure leave it empty.
    obj = {};
    try {
        // The flag is read only with canBeNull, so the reader must pass the same value as the
        // writer did. Otherwise the header's first byte would be taken for the flag, or the
        // reverse.
        if (canBeNull && !reader.Read<bool>()) return true;
        PlainObject value = ReadValue(reader);
        Expect(reader, uint8_t{MessageEnd});
        // Assigned only after the end marker was found, so a value with a bad ending never reaches
        // the caller.
        obj = std::move(value);
        return true;
    } catch (...) {
        Logger::Log("ReadObject failed. Exception: " + base::ErrorText(std::current_exception()));
        return false;
    }
}

void WriteObjects(base::BinaryWriter& writer, const BXList<PlainObject>& objects) {
    writer.WriteBytes(ListHeader());
    writer.WriteCount(objects.size());
    writer.Write(objects.Count()); // the version counter of the list, which isn't used
    writer.Write(uint8_t{ObjectArray});
    writer.Write(ArrayId);
    // The array's length equals the list's size, so lists written here have no unused capacity.
    writer.WriteCount(objects.size());
    int32_t id = ArrayId;
    // IDs start at 3, after the list and its array, and advance for every item, although only
    // strings store theirs. For "a", 5, "b" the strings get the IDs 3 and 5.
    for (const PlainObject& object : objects) std::visit(ItemWriter{writer, object.index(), ++id}, object);
    writer.Write(uint8_t{MessageEnd});
}

BXList<PlainObject> ReadObjects(base::BinaryReader& reader) {
    // This covers everything up to the reference to the array, including the class and member
    // names, so none of it has to be parsed.
    if (!std::ranges::equal(reader.ReadBytes(ListHeader().size()), ListHeader()))
        throw base::FormatException("The data isn't a list.");
    const size_t size = reader.ReadCount();
    reader.Read<int32_t>(); // the version counter
    Expect(reader, uint8_t{ObjectArray});
    Expect(reader, ArrayId);
    reader.Read<int32_t>(); // the capacity
    return ListReader(reader, size).Read();
}

}
