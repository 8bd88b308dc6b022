#pragma once

#include "base/Json.h"
#include "base/ValueType.h"

#include <filesystem>

namespace base {

/// A file of designers, in which texts name the objects that members refer to.
class IDesign {
public:
    virtual ~IDesign() = default;
    /// Sets the reference. Throws when there is no such object, or when it is of another class.
    virtual void Refer(const ReferenceAccess& access, void* reference, std::string_view name) = 0;
    /// Takes a mistake: "m_bars[2].Color: There is no such field." The member keeps what it has, and reading goes on.
    virtual void Report(std::string mistake) = 0;
    /// Whether it calls the record's OnDeserialization itself, once it has read all others.
    virtual bool TakesOver(AnyRecord) { return false; }
};

/// How JSON text writes what has several forms. All of them are read.
struct JsonStyle {
    JsonWriter::Layout Layout = JsonWriter::Layout::Indented;
    bool HasEnumNames = true; // or numbers
    bool HasDateTicks = true; // 100 ns of universal time since the year 1, or ISO 8601 text
    /// Set for the files of designers. Members that their class lacks are mistakes there, and a record may be given as
    /// a list of its values. Elsewhere members that only refer to an object are null.
    IDesign* Design = nullptr;
};

/// How messages are written, which nobody reads.
inline constexpr JsonStyle CompactJson{.Layout = JsonWriter::Layout::OneLine};

std::string ToJson(AnyRecord record, const JsonStyle& style);
std::string ToJson(const ValueType& type, const void* value, const JsonStyle& style);
/// Fills the value from the text; false for an empty text and for null, which leave it as it is. Members that the text
/// lacks keep their values, and lists are emptied first. Throws JsonException for a text that is no JSON or doesn't fit
/// the type; errors of setters and callbacks pass through. The value may be half filled then.
bool ReadJson(std::string_view text, const ValueType& type, void* value, const JsonStyle& style, JsonSource source);
/// Fills a record, and throws also when there is nothing to fill it from.
void Populate(AnyRecord record, std::string_view text, const JsonStyle& style);
[[noreturn]] void ThrowNoJsonValue();

/// Fills a record from a file of the program, which people may have written, or from a folder of files that have some
/// of its members each. Throws FormatException with the name of what is damaged, empty, or lacks a member that is
/// Required.
void ReadJsonFile(AnyRecord record, const std::filesystem::path& file);

template <class T> std::string ToJson(const T& value, const JsonStyle& style = {}) {
    return ToJson(ValueTypeOf<T>, &value, style);
}
/// Fills an existing value. Throws JsonException also when there is nothing to fill it from.
template <class T> T& Populate(T& target, std::string_view text, const JsonStyle& style = {}) {
    if (!ReadJson(text, ValueTypeOf<T>, &target, style, JsonSource::Machine)) ThrowNoJsonValue();
    return target;
}
/// A new value; an empty text and null give T(). A std::optional<T> tells them apart.
template <class T>
T FromJson(std::string_view text, const JsonStyle& style = {}, JsonSource source = JsonSource::Machine) {
    T value{};
    ReadJson(text, ValueTypeOf<T>, &value, style, source);
    return value;
}

}
