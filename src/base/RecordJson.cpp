#include "base/RecordJson.h"

#include "base/Base64.h"
#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Format.h"
#include "base/FullRecordJson.h"
#include "base/RecordType.h"
#include "base/Wire.h"

#include <map>
#include <mutex>

namespace base {

namespace {
enum class Purpose { Exchange, Log, Storage }; // decides which members are written

class ValueWriter {
public:
    ValueWriter(const JsonStyle& style, Purpose purpose) : m_style(style), m_purpose(purpose), m_writer(style.Layout) {}
    std::string_view Written() const { return m_writer.Written(); }
    std::string ToString() const { return m_writer.ToString(); }

    void Write(const ValueType& type, const void* value);
    void WriteRecord(AnyRecord record);

private:
    void WriteMember(const Member& member, const void* record);
    void WriteEnum(const EnumInfo& info, const void* value);
    void WriteDate(const DateTime& date);
    void WriteDecimal(const Decimal& value);
    void WriteItems(const ValueType& type, const void* items);
    void WriteEntries(const ValueType& type, const void* entries);

    const JsonStyle& m_style;
    Purpose m_purpose;
    JsonWriter m_writer;
};

std::string KeyText(const ValueType& type, const void* key) {
    if (type.Kind == ValueKind::Text) return ValueAs<std::string>(key);
    if (type.Kind == ValueKind::Enum) return type.Enum().TextOf(type.Enum().Load(key));
    if (type.Kind == ValueKind::AsText) return type.Text->Write(key);
    std::string text;
    if (!UseNumber(type.Kind, const_cast<void*>(key), [&](auto number) { text = ToText(number); }))
        throw NotSupportedException("This type can't be a key in JSON.");
    return text;
}

void ValueWriter::Write(const ValueType& type, const void* value) {
    switch (type.Kind) {
    case ValueKind::Bool: return m_writer.Bool(ValueAs<bool>(value));
    case ValueKind::Decimal: return WriteDecimal(ValueAs<Decimal>(value));
    case ValueKind::Text: return m_writer.Text(ValueAs<std::string>(value));
    case ValueKind::Bytes: return m_writer.Text(ToBase64(ValueAs<Bytes>(value)));
    case ValueKind::DateTime: return WriteDate(ValueAs<DateTime>(value));
    case ValueKind::AsText: return m_writer.Text(type.Text->Write(value));
    case ValueKind::Json: return ValueAs<Json>(value).WriteTo(m_writer);
    case ValueKind::Enum: return WriteEnum(type.Enum(), value);
    case ValueKind::Record: return WriteRecord(type.Record(value));
    case ValueKind::Holder: {
        const void* held = type.Holder->Get(value);
        return held ? Write(*type.Item, held) : m_writer.Null();
    }
    case ValueKind::Reference: return m_writer.Null(); // only files written by designers refer to objects
    case ValueKind::List: return WriteItems(type, value);
    case ValueKind::Dictionary: return WriteEntries(type, value);
    default: UseNumber(type.Kind, const_cast<void*>(value), [this](auto number) { m_writer.Number(number); });
    }
}

void ValueWriter::WriteEnum(const EnumInfo& info, const void* value) {
    const int64_t number = info.Load(value);
    if (!m_style.HasEnumNames) return m_writer.Number(number);
    const std::string_view name = info.NameOf(number);
    // Without a name of its own, the value is a set of flags or unknown.
    name.empty() ? m_writer.Text(info.TextOf(number)) : m_writer.Text(name);
}

void ValueWriter::WriteDate(const DateTime& date) {
    if (m_style.HasDateTicks)
        m_writer.Number(date.ToUniversalTime().Ticks());
    else
        m_writer.Text(date.ToString(DateTime::Iso8601));
}

void ValueWriter::WriteDecimal(const Decimal& value) {
    const std::string text = value.ToString();
    m_writer.Raw(text.find('.') == text.npos ? text + ".0" : text);
}

void ValueWriter::WriteItems(const ValueType& type, const void* items) {
    m_writer.BeginArray();
    type.Each(items, [&](const void*, const void* item) { Write(*type.Item, item); });
    m_writer.EndArray();
}

void ValueWriter::WriteEntries(const ValueType& type, const void* entries) {
    m_writer.BeginObject();
    type.Each(entries, [&](const void* key, const void* item) {
        m_writer.Key(KeyText(*type.Key, key));
        Write(*type.Item, item);
    });
    m_writer.EndObject();
}

void ValueWriter::WriteRecord(AnyRecord record) {
    m_writer.BeginObject();
    if (m_purpose == Purpose::Log)
        for (const Member& member : record.Type.Members()) {
            if (!member.Is(MemberMarks::Secret)) WriteMember(member, record.Object);
        }
    else
        for (const Member* member :
             m_purpose == Purpose::Storage ? FullMembers(record.Type) : record.Type.JsonMembers())
            WriteMember(*member, record.Object);
    m_writer.EndObject();
}

void ValueWriter::WriteMember(const Member& member, const void* record) {
    m_writer.PlainKey(member.JsonName);
    member.Get(record, [&](const void* value) {
        if (member.Is(MemberMarks::Required) && member.Type->Kind == ValueKind::Holder &&
            !member.Type->Holder->Get(value))
            throw JsonException("\"" + std::string(member.Name) + "\" must have a value.");
        Write(*member.Type, value);
    });
}
}

std::string ToJson(const ValueType& type, const void* value, const JsonStyle& style) {
    ValueWriter writer(style, Purpose::Exchange);
    writer.Write(type, value);
    return writer.ToString();
}

std::string ToJson(AnyRecord record, const JsonStyle& style) {
    ValueWriter writer(style, Purpose::Exchange);
    writer.WriteRecord(record);
    return writer.ToString();
}

std::string ToFullJson(AnyRecord record) {
    ValueWriter writer(CompactJson, Purpose::Storage);
    writer.WriteRecord(record);
    return writer.ToString();
}

std::span<const Member* const> FullMembers(const RecordType& type) {
    static std::mutex mutex;
    static auto& membersByType =
        *new std::map<const RecordType*, std::vector<const Member*>>; // used until the program exits
    const std::lock_guard guard(mutex);
    const auto [entry, isNew] = membersByType.try_emplace(&type);
    if (!isNew) return entry->second;
    for (const Member& member : type.Members()) {
        // Skips members that are hidden by a member of the same name in a derived class.
        if (&member == type.FindMember(member.Name)) entry->second.push_back(&member);
    }
    return entry->second;
}

void wire::JsonFormat::WriteRecord(BinaryWriter& writer, AnyRecord record) {
    ValueWriter text(CompactJson, Purpose::Exchange);
    text.WriteRecord(record);
    writer.Write(text.Written());
}
void wire::JsonFormat::ReadRecord(BinaryReader& reader, AnyRecord record) {
    Populate(record, reader.Read<std::string>(), CompactJson);
}

void ThrowNoJsonValue() { throw JsonException("The JSON text is empty or null."); }

std::string RecordText(AnyRecord record) {
    const JsonStyle style{.Layout = JsonWriter::Layout::OneLine, .HasDateTicks = false};
    ValueWriter writer(style, Purpose::Log);
    writer.WriteRecord(record);
    return writer.ToString();
}

}
