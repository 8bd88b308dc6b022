#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Describe.h"
#include "base/File.h"
#include "base/Guid.h"
#include "base/RandomValue.h"
#include "base/RecordJson.h"
#include "base/Text.h"
#include "core/utils/DefaultCrypter.h"
#include "net/core/CmdDesc.h"
#include "net/core/IpAddress.h"

#include <cxxabi.h>
#include <gmock/gmock.h>

// tests/protocol/wire describes the bytes that peers expect for each message and record, with one line per class:
//
//   CmdChangeNameAnswerDesc: string NewName, int32 Answer, int32 CostResourceType, int32 Cost
//
// The lines use the terms of the protocol, not of the code, and shouldn't be written by the author of the class. Each
// member follows its format:
//
//   bool uint8 int32 float64 ...    a number or enumeration of this width
//   name                            the name of an enumerator
//   string                          a text
//   bytes                           bytes after their count
//   DateTime, ticks                 a date; a date as an int64
//   minutes, milliseconds           a duration as a float64
//   decimal                         a decimal number
//   guid, text                      an identifier; an identifier as text
//   address                         an IP address as bytes after their count
//   body, json                      a record; its JSON as a text
//   int32[]                         a list after its count, which is an int32
//   int32{body}                     a dictionary with int32 keys, after its count
//   uint8:int32[]                   a list or dictionary whose count is a uint8
//   ?string                         a bool that is true if the value follows
//   !string                         a bool that is false if the value follows
//   int32?                          a number that is 0 if it is missing
//   int32 =0                        a member that DESCRIBE doesn't list, and its value in a new record
//
// "..." stands for the rest, which other tests cover. The name of a base class stands for everything in the line of
// that class. A line that only contains "json" means that the whole record is written as JSON. A class whose format
// depends on a member has one line for each case: "CmdAuthorizeAnswerDesc Error=0: ...".

namespace {

using namespace base;
using tests::NewRecord;

/// Some messages include a digest.
[[maybe_unused]] const bool HasCrypter = (BX::Core::DefaultCrypter::Install(), true);

using Lines = std::multimap<std::string, std::string, std::less<>>;

const Lines& AllLines() {
    static const Lines lines = [] {
        Lines read;
        for (const auto& file : std::filesystem::directory_iterator("tests/protocol/wire")) {
            const std::string text = ReadTextFile(file.path());
            for (const std::string_view line : Split(text, "\n"))
                if (const size_t colon = line.find(": "); line.ends_with(":") || colon != line.npos)
                    read.emplace(line.substr(0, line.ends_with(":") ? line.size() - 1 : colon),
                                 line.ends_with(":") ? "" : line.substr(colon + 2));
        }
        return read;
    }();
    return lines;
}

/// Writes values in the format that a line describes.
class ExpectedWriter {
public:
    void WriteRecord(const RecordType& type, const void* record, std::string_view line) {
        if (line.empty()) return;
        for (const std::string_view part : Split(line, ", ")) {
            const size_t blank = part.find(' ');
            if (part == "...") {
                HasRest = true;
            } else if (part == "json") {
                Writer.Write(ToJson(AnyRecord{type, record}, CompactJson));
            } else if (blank == part.npos) {
                WriteRecord(type, record, FindLine(part));
            } else if (part[blank + 1] == '=') {
                WriteNumber(part.substr(0, blank), *TryParse<int64_t>(part.substr(blank + 2)));
            } else {
                const Member* member = type.FindMember(part.substr(blank + 1));
                if (!member) throw Exception("There is no member " + std::string(part.substr(blank + 1)));
                member->Get(record, [&](const void* value) { Write(part.substr(0, blank), *member->Type, value); });
            }
        }
    }
    BinaryWriter Writer;
    bool HasRest = false;

private:
    static const std::string& FindLine(std::string_view name) {
        const auto found = AllLines().find(name);
        if (found == AllLines().end()) throw Exception("There is no line for " + std::string(name));
        return found->second;
    }

    void Write(std::string_view form, const ValueType& type, const void* value) {
        if (form[0] == '?' || form[0] == '!') {
            const void* held = type.Holder->Get(value);
            Writer.Write((form[0] == '?') == (held != nullptr));
            if (held) Write(form.substr(1), *type.Item, held);
        } else if (form.ends_with('?')) {
            const void* held = type.Holder->Get(value);
            held ? Write(form.substr(0, form.size() - 1), *type.Item, held)
                 : WriteNumber(form.substr(0, form.size() - 1), 0);
        } else if (type.Kind == ValueKind::Holder) {
            Write(form, *type.Item, type.Holder->Get(value));
        } else if (form.ends_with(']') || form.ends_with('}')) {
            WriteContainer(form, type, value);
        } else {
            WriteSingle(form, type, value);
        }
    }

    void WriteContainer(std::string_view form, const ValueType& type, const void* value) {
        const size_t colon = form.substr(0, form.find_first_of("[{")).find(':');
        int count = 0;
        type.Each(value, [&](const void*, const void*) { ++count; });
        WriteNumber(colon == form.npos ? "int32" : form.substr(0, colon), count);
        form.remove_prefix(colon == form.npos ? 0 : colon + 1);
        // The opening bracket of this container, not of one inside it: "{" in "int32{uint8[]}".
        const size_t open = form.find_last_of("[{") == form.size() - 2 ? form.size() - 2 : form.find('{');
        type.Each(value, [&](const void* key, const void* item) {
            if (key) Write(form.substr(0, open), *type.Key, key);
            Write(key ? form.substr(open + 1, form.size() - open - 2) : form.substr(0, open), *type.Item, item);
        });
    }

    void WriteSingle(std::string_view form, const ValueType& type, const void* value) {
        if (form == "body") return WriteBody(type.Record(value));
        if (form == "json") return Writer.Write(ToJson(type, value, CompactJson));
        if (form == "string") return Writer.Write(ValueAs<std::string>(value));
        if (form == "bytes") return Writer.Write(ValueAs<Bytes>(value));
        if (form == "DateTime") return Writer.Write(ValueAs<DateTime>(value));
        if (form == "ticks") return Writer.Write(ValueAs<DateTime>(value).Ticks());
        if (form == "decimal") return Writer.Write(ValueAs<Decimal>(value));
        if (form == "minutes") return Writer.Write(ValueAs<TimeSpan>(value).TotalMinutes());
        if (form == "milliseconds") return Writer.Write(ValueAs<TimeSpan>(value).TotalMilliseconds());
        if (form == "address") return Writer.Write(ToBytes(ValueAs<BX::Network::IpAddress>(value).Bytes()));
        if (form == "guid") return Writer.Write(ValueAs<Guid>(value));
        if (form == "text") return Writer.Write(ValueAs<Guid>(value).ToString());
        if (form == "name") return Writer.Write(std::string(type.Enum().TextOf(EnumValue(type, value))));
        if (type.Kind == ValueKind::Enum) return WriteNumber(form, EnumValue(type, value));
        if (!UseNumber(type.Kind, const_cast<void*>(value), [&](auto& number) { WriteNumber(form, number); }))
            throw Exception("Numbers can't be written as " + std::string(form));
    }
    void WriteBody(AnyRecord record) {
        record.Type.Traits().WriteTo(record.Object, Writer); // the record has a line of its own
    }
    static int64_t EnumValue(const ValueType& type, const void* value) {
        int64_t number = 0;
        std::memcpy(&number, value, type.Size);
        return number;
    }

    template <class V> void WriteNumber(std::string_view form, V value) {
        const auto tryAs = [&]<class T>(std::string_view name, T) {
            if (form == name) Writer.Write(static_cast<T>(value));
            return form == name;
        };
        const bool isKnown = tryAs("int32", int32_t()) || tryAs("uint8", uint8_t()) || tryAs("bool", false) ||
                             tryAs("int16", int16_t()) || tryAs("uint16", uint16_t()) || tryAs("uint32", uint32_t()) ||
                             tryAs("int64", int64_t()) || tryAs("uint64", uint64_t()) || tryAs("float32", float()) ||
                             tryAs("float64", double());
        if (!isKnown) throw Exception("Unknown form " + std::string(form));
    }
};

Bytes Serialize(const RecordType& type, const void* record) {
    BinaryWriter writer;
    type.Traits().WriteTo(record, writer);
    return ToBytes(writer.Written());
}

/// Sets a member to a number. `preset` is "Error=0", for example.
void SetMember(const RecordType& type, void* record, std::string_view preset) {
    const size_t equals = preset.find('=');
    const Member& member = *type.FindMember(preset.substr(0, equals));
    const auto number = *TryParse<int64_t>(preset.substr(equals + 1));
    member.Set(record, [&](void* value) {
        if (member.Type->Kind == ValueKind::Enum)
            std::memcpy(value, &number, member.Type->Size);
        else
            UseNumber(member.Type->Kind, value,
                      [&](auto& to) { to = static_cast<std::decay_t<decltype(to)>>(number); });
    });
}

/// If the record is a request, gives it an ID and writes the ID, since each request starts with it.
void WriteRequestID(const RecordType& type, void* record, BinaryWriter& writer) {
    using BX::Network::ICmdRequestDesc;
    const RecordType& requestType = RecordTypeOf<ICmdRequestDesc>();
    if (!type.Is(requestType)) return;
    static_cast<ICmdRequestDesc*>(static_cast<void*>(static_cast<char*>(record) + type.OffsetOf(requestType)))
        ->SetRequestID(77);
    writer.Write(uint32_t(77));
}

/// Checks random records, in which no member has its default value.
void CheckLine(const RecordType& type, std::string_view preset, const std::string& line) {
    for (const uint32_t seed : {1, 2, 3}) try {
            const auto record = NewRecord(type);
            tests::RandomFiller(seed, tests::Values::NeverDefault).Fill(type, record.get());
            if (!preset.empty()) SetMember(type, record.get(), preset);
            ExpectedWriter expected;
            WriteRequestID(type, record.get(), expected.Writer);
            expected.WriteRecord(type, record.get(), line);
            Bytes written = Serialize(type, record.get());
            if (expected.HasRest) written.resize(std::min<size_t>(written.size(), expected.Writer.Size()));
            EXPECT_EQ(written, ToBytes(expected.Writer.Written())) << line;
        } catch (const std::exception& error) {
            ADD_FAILURE() << error.what();
        }
}

bool IsJsonOnly(const RecordType& type) {
    const auto record = NewRecord(type);
    BinaryWriter json;
    WriteRequestID(type, record.get(), json);
    json.Write(ToJson(AnyRecord{type, record.get()}, CompactJson));
    return Serialize(type, record.get()) == ToBytes(json.Written());
}

TEST(WireForms, MatchTheFormatThatPeersExpect) {
    for (const RecordType* type : RecordType::All()) {
        const bool isOfProtocol = type->Name().starts_with("ZR") || type->Name().starts_with("BX.");
        const bool isOfTests = type->Name().find(".test.") != std::string::npos;
        if (!isOfProtocol || isOfTests || !type->Traits().Create || !type->Traits().WriteTo) continue;
        SCOPED_TRACE(type->Name());
        bool isFound = false;
        for (const auto& [key, line] : AllLines()) {
            const std::string name = key.substr(0, key.find(' ')); // "ThrowingInfo.SyncData" for a nested record
            if (!type->Name().ends_with("." + name)) continue;
            isFound = true;
            CheckLine(*type, std::string_view(key).substr(std::min(key.size(), name.size() + 1)), line);
        }
        EXPECT_TRUE(isFound || IsJsonOnly(*type)) << "needs a line in tests/protocol/wire";
    }
}

// ---- Base classes in descriptions

std::vector<const std::type_info*> FindBases(const std::type_info& type) {
    if (const auto* single = dynamic_cast<const abi::__si_class_type_info*>(&type)) return {single->__base_type};
    std::vector<const std::type_info*> bases;
    if (const auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&type))
        for (unsigned i = 0; i < several->__base_count; ++i) bases.push_back(several->__base_info[i].__base_type);
    return bases;
}

/// Finds the nearest described base classes, according to the compiler.
void CollectDescribed(const std::type_info& type, std::vector<const RecordType*>& found) {
    for (const std::type_info* base : FindBases(type)) {
        const auto described = std::ranges::find_if(
            RecordType::All(), [&](const RecordType* record) { return record->Traits().Info == *base; });
        if (described != RecordType::All().end())
            found.push_back(*described);
        else
            CollectDescribed(*base, found);
    }
}

bool IsDerivedFrom(const std::type_info& type, const std::type_info& base) {
    return type == base ||
           std::ranges::any_of(FindBases(type), [&](const auto* parent) { return IsDerivedFrom(*parent, base); });
}

/// Records that are accessed through a base class must keep the members of their own class.
TEST(Descriptions, KeepTheirFormatWhenUsedThroughTheirBaseClass) {
    for (const RecordType* type : RecordType::All()) {
        if (!type->Traits().Create || !type->Traits().WriteTo || !IsDerivedFrom(type->Traits().Info, typeid(IRecord)))
            continue;
        SCOPED_TRACE(type->Name());
        const auto record = NewRecord(*type), copy = NewRecord(*type);
        tests::RandomFiller(1, tests::Values::NeverDefault).Fill(*type, record.get());
        BinaryWriter ignored;
        WriteRequestID(*type, record.get(), ignored);
        const Bytes ownBytes = Serialize(*type, record.get());
        for (const RecordType* base = type->Base(); base && base->Traits().WriteTo; base = base->Base()) {
            const auto asBase = [&](const auto& object) {
                return static_cast<char*>(object.get()) + type->OffsetOf(*base);
            };
            EXPECT_EQ(Serialize(*base, asBase(record)), ownBytes) << "needs a virtual WriteTo in " << base->Name();
            BinaryReader reader(ownBytes);
            base->Traits().ReadFrom(asBase(copy), reader);
            EXPECT_EQ(reader.Remaining(), 0u) << "needs a virtual ReadFrom in " << base->Name();
        }
    }
}

TEST(Descriptions, NameTheNearestBaseClass) {
    for (const RecordType* type : RecordType::All()) {
        std::vector<const RecordType*> bases;
        CollectDescribed(type->Traits().Info, bases);
        const auto describesAllOf = [&](const RecordType* base) {
            return std::ranges::all_of(base->Members(),
                                       [&](const Member& member) { return type->FindMember(member.Name); });
        };
        if (!type->Base() && std::ranges::all_of(bases, describesAllOf)) continue; // lists inherited members itself
        EXPECT_THAT(bases, testing::Contains(type->Base())) << type->Name() << " is a " << bases.front()->Name();
    }
}

}
