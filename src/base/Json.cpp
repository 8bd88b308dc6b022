/*
 * Reads, changes and writes the tree of values behind Json. Lookups return references and fall
 * back to shared empty objects, so chained lookups work on missing values without checks.
 * Conversions go through JsonScalar, so a tree converts values by the same rules as JSON that is
 * read straight into records. Writing visits the variant and recurses through WriteTo for nested
 * items and members.
 */
#include "base/Json.h"

#include "base/JsonScalar.h"

namespace base {

namespace {
const Json Null;
const Json::Array NoItems;
const Json::Object NoMembers;
}

template <class T> std::optional<T> Json::TryGet() const {
    return std::visit(
        [](const auto& value) -> std::optional<T> {
            // Only std::string takes this branch: it becomes a view first, the form in which
            // JsonScalar holds text. Arrays and objects fit neither branch and give nullopt.
            if constexpr (requires { JsonScalar(std::string_view(value)); })
                return ConvertJson<T>(std::string_view(value));
            else if constexpr (requires { JsonScalar(value); })
                return ConvertJson<T>(value);
            else
                return std::nullopt;
        },
        m_value);
}
// The template's body is visible only in this file, so a type that isn't listed here compiles
// elsewhere but doesn't link.
template std::optional<bool> Json::TryGet() const;
template std::optional<int32_t> Json::TryGet() const;
template std::optional<uint32_t> Json::TryGet() const;
template std::optional<int64_t> Json::TryGet() const;
template std::optional<uint64_t> Json::TryGet() const;
template std::optional<float> Json::TryGet() const;
template std::optional<double> Json::TryGet() const;
template std::optional<std::string> Json::TryGet() const;

const Json::Array& Json::Items() const {
    const auto* items = std::get_if<Array>(&m_value);
    return items ? *items : NoItems;
}

const Json::Object& Json::Members() const {
    const auto* members = std::get_if<Object>(&m_value);
    return members ? *members : NoMembers;
}

const Json& Json::operator[](std::string_view name) const {
    const auto found = std::ranges::find(Members(), name, &NamedValue<Json>::Name);
    return found == Members().end() ? Null : found->Value;
}

const Json& Json::operator[](size_t index) const { return index < Items().size() ? Items()[index] : Null; }

Json& Json::Set(std::string_view name, Json value) {
    if (IsNull()) m_value = Object();
    auto* members = std::get_if<Object>(&m_value);
    if (!members) throw InvalidOperationException("Only a JSON object has members.");
    const auto found = std::ranges::find(*members, name, &NamedValue<Json>::Name);
    // Replacing keeps the member's position. The returned reference lasts until a later Set adds a
    // member, which may move the vector's storage.
    if (found != members->end()) return found->Value = std::move(value);
    return members->emplace_back(NamedValue<Json>{std::string(name), std::move(value)}).Value;
}

namespace {
struct TreeWriter {
    JsonWriter& Writer;

    void operator()(std::monostate) { Writer.Null(); }
    void operator()(bool value) { Writer.Bool(value); }
    void operator()(const std::string& value) { Writer.Text(value); }
    void operator()(const Json::Array& items) {
        Writer.BeginArray();
        for (const Json& item : items) item.WriteTo(Writer);
        Writer.EndArray();
    }
    void operator()(const Json::Object& members) {
        Writer.BeginObject();
        for (const auto& [name, value] : members) {
            Writer.Key(name);
            value.WriteTo(Writer);
        }
        Writer.EndObject();
    }
    // Takes int64_t, uint64_t and double. For bool the overload above wins, since a non-template
    // is preferred for an equal match.
    void operator()(auto number) { Writer.Number(number); }
};
}

void Json::WriteTo(JsonWriter& writer) const { std::visit(TreeWriter{writer}, m_value); }

std::string Json::ToString(JsonWriter::Layout layout) const {
    JsonWriter writer(layout);
    WriteTo(writer);
    return writer.ToString();
}

}
