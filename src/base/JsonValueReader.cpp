/*
 * Parses JSON text with simdjson and fills C++ values, records or Json trees from it. Document
 * owns the parser and hands out elements that point into it, so it has to outlive the reading.
 * ValueReader walks the elements along runtime type descriptions and recurses through Read for
 * nested values, sharing a stack of found members and a path for error messages. Hand-written text
 * first has its comments and trailing commas blanked. With a design in the style, errors in
 * members are reported there and reading goes on; otherwise the first one ends it.
 */
#include "base/Base64.h"
#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/File.h"
#include "base/Format.h"
#include "base/FullRecordJson.h"
#include "base/JsonScalar.h"
#include "base/RecordJson.h"
#include "base/RecordType.h"
#include "base/Text.h"

#include <simdjson.h>

namespace base {

namespace {
using simdjson::dom::element;
using simdjson::dom::element_type;

// ---- Hand-written files

/// Replaces the comment that starts at `start` with spaces and returns its end.
size_t BlankComment(std::string& text, size_t start) {
    const bool isLine = text[start + 1] == '/';
    const size_t close = text.find(isLine ? "\n" : "*/", start + 2);
    const size_t end = close == text.npos ? text.size() : close + (isLine ? 0 : 2);
    std::replace_if(
        text.begin() + start, text.begin() + end, [](char c) { return c != '\n'; }, ' ');
    return end;
}

/// Returns the position after the string that starts at `position`.
size_t SkipText(const std::string& text, size_t position) {
    // A backslash skips the character after it, so an escaped quote doesn't end the string. If the
    // closing quote is missing, the result lies beyond the end of the text, so callers must
    // compare it with the size before they use it as an index.
    for (++position; position < text.size() && text[position] != '"'; ++position) position += text[position] == '\\';
    return position + 1;
}

/// Replaces comments and trailing commas, which the parser rejects, with spaces, so that all positions stay the same.
void BlankExtensions(std::string& text) {
    size_t comma = text.npos; // the last comma, as long as only white space follows it
    for (size_t position = 0; position < text.size();) {
        const char character = text[position];
        if (character == '/' && position + 1 < text.size() &&
            (text[position + 1] == '/' || text[position + 1] == '*')) {
            position = BlankComment(text, position);
            continue;
        }
        if ((character == ']' || character == '}') && comma != text.npos) text[comma] = ' ';
        if (character == ',')
            comma = position;
        else if (!std::isspace(static_cast<unsigned char>(character)))
            comma = text.npos;
        // Strings are skipped whole, so that "//" in a URL isn't taken for a comment, nor a comma
        // in a text for a separator.
        position = character == '"' ? SkipText(text, position) : position + 1;
    }
}

/// Returns the position of the first syntax error, since the parser reports only what is wrong, not where. Comments and
/// trailing commas must have been removed.
size_t FindSyntaxError(const std::string& text) {
    simdjson::dom::parser parser;
    std::string closingBrackets; // those that are still expected
    size_t position = 0;
    const auto isNext = [&](char character) {
        position = std::min(text.find_first_not_of(" \t\r\n", position), text.size());
        return position < text.size() && text[position] == character;
    };
    const auto trySkip = [&](char character) { return isNext(character) && ++position; };
    // Each round reads one value, after its name if the innermost open bracket belongs to an
    // object. In "[1 2]" the first round opens the list; the second reads 1, finds neither a
    // closing bracket nor a comma, and returns 3, the position of the 2.
    for (;;) {
        if (closingBrackets.ends_with('}')) {
            if (!isNext('"')) return position;
            position = SkipText(text, position);
            if (!trySkip(':')) return position;
        }
        if (trySkip('{') || trySkip('[')) {
            closingBrackets += text[position - 1] == '{' ? '}' : ']';
            // A first item or member follows, so the next round reads it. An empty list or object
            // goes on to the loop that closes brackets.
            if (!isNext(closingBrackets.back())) continue;
        } else if (isNext('"')) {
            position = SkipText(text, position);
        } else {
            const size_t end = std::min(text.find_first_of(" \t\r\n,]}", position), text.size());
            // A number or word is checked by parsing it alone. Where a value is missing, the piece
            // is empty, which is an error too, so the loop also stops at the end of the text.
            if (parser.parse(text.substr(position, end - position)).error()) return position;
            position = end;
        }
        while (!closingBrackets.empty() && trySkip(closingBrackets.back())) closingBrackets.pop_back();
        if (!trySkip(',') || closingBrackets.empty()) return position;
    }
}
std::string ErrorLine(const std::string& text) {
    const auto end = text.begin() + std::min(FindSyntaxError(text), text.size());
    return " Line " + std::to_string(std::count(text.begin(), end, '\n') + 1) + ".";
}

// ---- Documents

/// The library creates static data on first use. Creating it here ensures that it is destroyed after the threads that
/// use it have ended.
[[maybe_unused]] static const bool isLibraryReady = simdjson::validate_utf8(std::string_view());

/// A parsed document. Small documents reuse one parser per thread, which keeps its memory.
class Document {
public:
    // Moving the spare parser out leaves null behind, so a second Document that is created on this
    // thread while this one lives gets its own parser instead of overwriting these elements.
    Document(std::string_view text, JsonSource source) : m_parser(std::move(SpareParser())) {
        if (!m_parser) m_parser = std::make_unique<simdjson::dom::parser>();
        if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
        if (text.empty()) text = ""; // the parser doesn't accept a null pointer
        std::string changed;
        if (source == JsonSource::HandWritten) {
            BlankExtensions(changed = text);
            text = changed;
        }
        auto error = m_parser->parse(text.data(), text.size()).get(m_root);
        if (error == simdjson::UTF8_ERROR) {
            // Repairs the text only after the parser has rejected it, which spares valid texts the
            // work. The text may be a view of this same string, but the argument is copied before
            // the assignment changes it.
            changed = ToValidUtf8(std::string(text));
            error = m_parser->parse(changed).get(m_root);
        }
        if (error)
            throw JsonException(simdjson::error_message(error) +
                                (source == JsonSource::HandWritten ? ErrorLine(changed) : ""));
    }
    ~Document() {
        // Parsers that grew beyond 65536 bytes for a large document are freed, or each thread
        // would hold on to that memory. If the constructor throws, this destructor doesn't run,
        // and the parser is freed as well.
        constexpr size_t MaxSpareCapacity = 1 << 16;
        if (m_parser->capacity() <= MaxSpareCapacity) SpareParser() = std::move(m_parser);
    }
    element Root() const { return m_root; }

private:
    static std::unique_ptr<simdjson::dom::parser>& SpareParser() {
        thread_local std::unique_ptr<simdjson::dom::parser> spare;
        return spare;
    }

    std::unique_ptr<simdjson::dom::parser> m_parser;
    element m_root;
};

JsonScalar ScalarOf(element json) {
    switch (json.type()) {
    case element_type::BOOL: return bool(json);
    case element_type::INT64: return int64_t(json);
    case element_type::UINT64: return uint64_t(json);
    case element_type::DOUBLE: return double(json);
    case element_type::STRING: return std::string_view(json);
    // Null, but also lists and objects, for which ConvertJson therefore gives nullopt as it does
    // for null.
    default: return std::monostate();
    }
}

Json ToTree(element json) {
    if (json.is_array()) {
        Json::Array items;
        for (const element item : json.get_array()) items.push_back(ToTree(item));
        return items;
    }
    if (json.is_object()) {
        Json::Object members;
        // A repeated name gives two members, of which Json's lookup finds the first.
        for (const auto [name, value] : json.get_object()) members.push_back({std::string(name), ToTree(value)});
        return members;
    }
    return std::visit(
        [](const auto& value) -> Json {
            if constexpr (std::same_as<decltype(value), const std::monostate&>)
                return {};
            else
                return value;
        },
        ScalarOf(json));
}

// ---- Records and other values

class ValueReader {
public:
    /// JSON usually leaves out some members of records. JSON that only this program reads contains them all.
    enum class Members : uint8_t { OfJson, All };
    explicit ValueReader(const JsonStyle& style, Members members = Members::OfJson)
        : m_style(style), m_members(members) {
        m_path.reserve(8);
    }
    void Read(const ValueType& type, void* value, element json);
    void ReadRecord(AnyRecord record, element json);

private:
    template <class T> T Scalar(element json) const {
        std::optional<T> value = ConvertJson<T>(ScalarOf(json));
        if (!value) Fail("The value doesn't fit its type.");
        return *std::move(value);
    }
    DateTime ReadDate(element json) const;
    void ReadEnum(const EnumInfo& info, void* value, std::string_view text) const;
    void ReadKey(const ValueType& type, void* key, std::string_view text) const;
    void ReadHolder(const ValueType& type, void* holder, element json);
    void ReadReference(const ValueType& type, void* reference, element json);
    void ReadItems(const ValueType& type, void* list, element json);
    void ReadEntries(const ValueType& type, void* dictionary, element json);
    std::span<const Member* const> MembersOf(const RecordType& type) const {
        return m_members == Members::All ? FullMembers(type) : type.JsonMembers();
    }
    void FindMembers(const RecordType& type, element json);
    static void MatchAlternativeName(std::span<const Member* const> members, std::optional<element>* found,
                                     std::string_view name, element value);
    void ReadMemberList(size_t count, element json);
    void ReadMemberOrReport(const Member& member, void* record, std::optional<element> json);
    void ReadMember(const Member& member, void* record, element json);
    void SetProperty(const Member& member, void* record, element json);
    [[noreturn]] void Fail(const std::string& reason) const;
    std::string WithPath(const std::string& reason) const;
    void ReportError(const std::exception_ptr& error) const;

    // Not owned: the style has to outlive the reader. Callers that pass {} use the reader within
    // the same expression, until whose end the temporary style exists.
    const JsonStyle& m_style;
    const Members m_members;
    // Used as a stack: each ReadRecord appends a block for its members and removes it at the end.
    // Nested records can move the storage, so ReadRecord keeps an index instead of a pointer.
    std::vector<std::optional<element>> m_foundMembers; // one entry for each member of the records being read
    struct Step {
        std::string_view Name;
        size_t Index = 0; // of an item without a name
    };
    std::vector<Step> m_path;
};

void ValueReader::Fail(const std::string& reason) const { throw JsonException(WithPath(reason)); }

std::string ValueReader::WithPath(const std::string& reason) const {
    std::string path;
    // The steps "clans", 2 and "name" give "clans[2].name".
    for (const auto [name, index] : m_path)
        path += name.empty() ? "[" + std::to_string(index) + "]" : (path.empty() ? "" : ".") + std::string(name);
    return path.empty() ? reason : path + ": " + reason;
}

/// Reports the innermost error, which is the most specific. Messages from Fail already contain the path of the member;
/// it is added to all others.
void ValueReader::ReportError(const std::exception_ptr& error) const {
    std::exception_ptr cause = error;
    while (const auto* wrapped = ErrorAs<Exception>(cause)) {
        if (!wrapped->Inner()) break;
        cause = wrapped->Inner();
    }
    const std::string message = ErrorMessage(cause);
    m_style.Design->Report(ErrorAs<JsonException>(cause) ? message : WithPath(message));
}

void ValueReader::Read(const ValueType& type, void* value, element json) {
    switch (type.Kind) {
    case ValueKind::Decimal: *static_cast<Decimal*>(value) = Decimal::Parse(Scalar<std::string>(json)); break;
    // Null becomes an empty text here, whereas the other kinds that go through Scalar fail on it.
    case ValueKind::Text: *static_cast<std::string*>(value) = json.is_null() ? "" : Scalar<std::string>(json); break;
    case ValueKind::Bytes: *static_cast<Bytes*>(value) = FromBase64(Scalar<std::string>(json)); break;
    case ValueKind::DateTime: *static_cast<DateTime*>(value) = ReadDate(json); break;
    case ValueKind::AsText: type.Text->Parse(Scalar<std::string>(json), value); break;
    case ValueKind::Json: *static_cast<Json*>(value) = ToTree(json); break;
    case ValueKind::Enum:
        if (json.is_string())
            ReadEnum(type.Enum(), value, std::string_view(json));
        else
            ReadEnum(type.Enum(), value, Scalar<std::string>(json));
        break;
    case ValueKind::Record: {
        const AnyRecord record = type.Record(value);
        if (record.Type.Table() && !m_path.empty()) ClearRecord(record); // nested database rows keep no old values
        ReadRecord(record, json);
        break;
    }
    case ValueKind::Holder: ReadHolder(type, value, json); break;
    case ValueKind::Reference: ReadReference(type, value, json); break;
    case ValueKind::List: ReadItems(type, value, json); break;
    case ValueKind::Dictionary: ReadEntries(type, value, json); break;
    default: UseNumber(type.Kind, value, [&]<class T>(T& number) { number = Scalar<T>(json); });
    }
}

/// Null is read as 0 ticks: the first date, which means "never". In a style with ticks, all dates become UTC, and texts
/// without a time zone are in UTC already.
DateTime ValueReader::ReadDate(element json) const {
    const JsonScalar scalar = ScalarOf(json);
    const auto* text = std::get_if<std::string_view>(&scalar);
    const auto ticks = text ? TryParse<int64_t>(*text) : json.is_int64() ? std::optional(int64_t(json)) : 0;
    if (ticks) return DateTime(*ticks, DateTimeKind::Utc);
    // Everything but a text has given ticks above, and so has a text that is a whole number, so
    // the pointer isn't null here.
    const DateTime date = DateTime::Parse(*text);
    if (!m_style.HasDateTicks) return date;
    return date.Kind() == DateTimeKind::Local ? date.ToUniversalTime() : date.WithKind(DateTimeKind::Utc);
}

void ValueReader::ReadEnum(const EnumInfo& info, void* value, std::string_view text) const {
    const std::optional<int64_t> number = info.Parse(text);
    if (!number) Fail("\"" + std::string(text) + "\" isn't a value of " + std::string(info.Name()) + ".");
    info.Store(*number, value);
}

void ValueReader::ReadHolder(const ValueType& type, void* holder, element json) {
    if (json.is_null()) return type.Holder->Reset(holder);
    if (json.is_string() && type.Reference && m_style.Design) return ReadReference(type, holder, json);
    // An object that the holder already has is filled in place, so members that the JSON leaves
    // out keep their values, except in nested database rows, which Read clears first.
    void* held = type.Holder->Get(holder);
    if (!held) held = type.Holder->Make(holder);
    if (!held) Fail("The object can't be created from JSON.");
    Read(*type.Item, held, json);
}

void ValueReader::ReadReference(const ValueType& type, void* reference, element json) {
    if (json.is_null()) return void(type.Reference->Set(reference, nullptr, nullptr));
    if (!m_style.Design) Fail("References to objects are only possible in design files.");
    m_style.Design->ResolveReference(*type.Reference, reference, Scalar<std::string>(json));
}

void ValueReader::ReadItems(const ValueType& type, void* list, element json) {
    // The JSON replaces the old items instead of adding to them, and null leaves an empty list.
    type.Container->Clear(list);
    if (json.is_null()) return;
    if (!json.is_array()) Fail("A list was expected.");
    m_path.emplace_back();
    for (const element item : json.get_array()) {
        type.Add(list, [&](void*, void* value) { Read(*type.Item, value, item); });
        // Counts after the item has been read, so a failure leaves the path at the item that
        // caused it.
        ++m_path.back().Index;
    }
    m_path.pop_back();
}

void ValueReader::ReadEntries(const ValueType& type, void* dictionary, element json) {
    type.Container->Clear(dictionary);
    if (json.is_null()) return;
    if (!json.is_object()) Fail("An object was expected.");
    for (const auto [name, item] : json.get_object())
        type.Add(dictionary, [&, name = name, item = item](void* key, void* value) {
            // Pushed before the key is read, so that an error in the key names its entry too.
            m_path.push_back({name});
            ReadKey(*type.Key, key, name);
            Read(*type.Item, value, item);
            m_path.pop_back();
        });
}

void ValueReader::ReadKey(const ValueType& type, void* key, std::string_view text) const {
    if (type.Kind == ValueKind::Text) {
        *static_cast<std::string*>(key) = text;
    } else if (type.Kind == ValueKind::Enum) {
        ReadEnum(type.Enum(), key, text);
    } else if (type.Kind == ValueKind::AsText) {
        type.Text->Parse(text, key);
    } else if (!UseNumber(type.Kind, key, [&]<class T>(T& number) { number = Parse<T>(text); })) {
        Fail("This type can't be a key in JSON.");
    }
}

void ValueReader::ReadRecord(AnyRecord record, element json) {
    if (json.is_null()) return ClearRecord(record);
    const auto members = MembersOf(record.Type);
    // The block of this record starts here. Nested records append theirs behind it later, but it
    // must be the last one while FindMembers or ReadMemberList fills it, since both locate it from
    // the end.
    const size_t first = m_foundMembers.size();
    m_foundMembers.resize(first + members.size());
    if (json.is_array() && m_style.Design)
        ReadMemberList(members.size(), json);
    else if (json.is_object())
        FindMembers(record.Type, json);
    else
        Fail("An object was expected.");
    void* object = const_cast<void*>(record.Object);
    m_path.emplace_back();
    for (size_t i = 0; i < members.size(); ++i) {
        m_path.back().Name = members[i]->JsonName;
        ReadMemberOrReport(*members[i], object, m_foundMembers[first + i]);
    }
    m_path.pop_back();
    m_foundMembers.resize(first);
    // Runs last, when the members have been read, and is left out if CallsOnDeserialization
    // returns true for this record.
    const auto finish = record.Type.Traits().OnDeserialization;
    if (finish && !(m_style.Design && m_style.Design->CallsOnDeserialization(record))) finish(object);
}

/// Starts each lookup after the previously found member, since documents nearly always list the members in order.
void ValueReader::FindMembers(const RecordType& type, element json) {
    const auto members = MembersOf(type);
    std::optional<element>* const found = m_foundMembers.data() + (m_foundMembers.size() - members.size());
    // With the members A, B and C and a document with A and C, A is found at the first try and C
    // at the second. A failed lookup goes once around and leaves this index where it was. For a
    // repeated name the last value counts.
    size_t next = 0;
    for (const auto [name, value] : json.get_object()) {
        size_t tried = 0;
        for (; tried < members.size(); ++tried) {
            const size_t index = next;
            next = next + 1 < members.size() ? next + 1 : 0;
            if (members[index]->JsonName != name) continue;
            found[index] = value;
            break;
        }
        if (tried < members.size()) continue;
        // An unknown name is an error only in a design. Elsewhere it may still match an
        // alternative name, and is ignored if it doesn't.
        if (!m_style.Design) {
            MatchAlternativeName(members, found, name, value);
            continue;
        }
        m_path.push_back({name});
        m_style.Design->Report(WithPath("There is no such field."));
        m_path.pop_back();
    }
}

/// Some services write names in lower case, or use the member's own name instead of the agreed JSON name.
void ValueReader::MatchAlternativeName(std::span<const Member* const> members, std::optional<element>* found,
                                       std::string_view name, element value) {
    // An entry that is already filled stays, while an exact name that comes later still replaces
    // an alternative one. The exact spelling therefore wins in either order.
    for (size_t i = 0; i < members.size(); ++i)
        if (!found[i] && (members[i]->Name == name || EqualsIgnoreCase(members[i]->JsonName, name)))
            return void(found[i] = value);
}

/// Reads a record that is written as a list with all its values in order.
void ValueReader::ReadMemberList(size_t count, element json) {
    const simdjson::dom::array values = json.get_array();
    // Without names, the position alone assigns the values, so the list needs one for each member.
    if (values.size() != count) Fail(std::to_string(count) + " values were expected.");
    std::ranges::copy(values, m_foundMembers.end() - count);
}

void ValueReader::ReadMemberOrReport(const Member& member, void* record, std::optional<element> json) {
    // An error skips the code that pops the path and shrinks the member stack, so both sizes are
    // noted here and restored after reporting. ReportError has to come first, because it still
    // needs the full path.
    const size_t depth = m_path.size(), foundCount = m_foundMembers.size();
    try {
        if (member.Is(MemberMarks::Required) && (!json || json->is_null())) Fail("A value is required.");
        // A member that the JSON leaves out keeps its value, while null is passed on and handled
        // according to the type.
        if (json) ReadMember(member, record, *json);
    } catch (...) {
        if (!m_style.Design) throw;
        ReportError(std::current_exception());
        m_path.resize(depth);
        m_foundMembers.resize(foundCount);
    }
}

void ValueReader::ReadMember(const Member& member, void* record, element json) {
    if (member.Access) return SetProperty(member, record, json);
    member.Set(record, [&](void* value) { Read(*member.Type, value, json); });
}

void ValueReader::SetProperty(const Member& member, void* record, element json) {
    // Tells two sources of errors apart: while it is false, reading the value failed and the error
    // goes on unchanged; afterwards setting the property failed, and the error is wrapped with the
    // property's name.
    bool isRead = false;
    try {
        member.Set(record, [&](void* value) {
            Read(*member.Type, value, json);
            isRead = true;
        });
    } catch (...) {
        if (!isRead) throw;
        const std::string name(member.Name);
        throw ArgumentException("Failed in setting value to property " + name + " for " + member.DeclaringType->Name(),
                                name, std::current_exception());
    }
}
}

bool ReadJson(std::string_view text, const ValueType& type, void* value, const JsonStyle& style, JsonSource source) {
    if (Trim(text).empty()) return false;
    const Document document(text, source);
    // Null leaves the value untouched, like an empty text, but a holder has to see it in order to
    // be reset.
    if (document.Root().is_null() && type.Kind != ValueKind::Holder) return false;
    ValueReader(style).Read(type, value, document.Root());
    return true;
}

/// Adds the members of `source` to `target`. Objects that exist in both are merged too.
static void Merge(Json& target, const Json& source) {
    if (target.IsNull()) {
        target = source;
        return;
    }
    if (!target.As<Json::Object>() || !source.As<Json::Object>())
        throw FormatException("Another file already defines this value.");
    for (const auto& [name, value] : source.Members()) {
        // Works on a copy, since a missing name gives the shared constant null. Merging
        // {"a":{"x":1}} and {"a":{"y":2}} gives one "a" with both members, but a second "x"
        // throws.
        Json member = target[name];
        Merge(member, value);
        target.Set(name, std::move(member));
    }
}

[[noreturn]] static void ThrowDamaged(const std::filesystem::path& file, const Exception& error) {
    throw FormatException("'" + file.string() + "' is damaged. " + error.Message());
}

static std::string ReadFolder(const std::filesystem::path& folder) {
    Json merged;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        const std::string text = ReadTextFile(entry);
        try {
            // Each file is parsed on its own, so the line in an error message refers to that file.
            Merge(merged, Json::Parse(text, JsonSource::HandWritten));
        } catch (const Exception& error) {
            ThrowDamaged(entry, error);
        }
    }
    // Goes back to text so that ReadJsonFile can treat a folder like a single file.
    return merged.ToString();
}

void ReadJsonFile(AnyRecord record, const std::filesystem::path& file) {
    // Stays outside the try block, because ReadFolder already names the damaged file; inside, the
    // folder would be reported as damaged on top of that.
    const std::string text = is_directory(file) ? ReadFolder(file) : ReadTextFile(file);
    try {
        const Document document(text, JsonSource::HandWritten);
        if (document.Root().is_null()) ThrowNoJsonValue();
        ValueReader({}).ReadRecord(record, document.Root());
    } catch (const Exception& error) {
        ThrowDamaged(file, error);
    }
}

static void FillFrom(std::string_view text, AnyRecord record, ValueReader reader) {
    const Document document(text, JsonSource::Machine);
    if (document.Root().is_null()) ThrowNoJsonValue();
    reader.ReadRecord(record, document.Root());
}
void Populate(AnyRecord record, std::string_view text, const JsonStyle& style) {
    FillFrom(text, record, ValueReader(style));
}
void PopulateFull(AnyRecord record, std::string_view text) {
    FillFrom(text, record, ValueReader({}, ValueReader::Members::All));
}

// The temporary Document lives until ToTree has copied all names and texts out of it, so the
// result doesn't depend on the parser.
Json Json::Parse(std::string_view text, JsonSource source) { return ToTree(Document(text, source).Root()); }

}
