#pragma once

#include "base/Json.h"
#include "base/ValueType.h"

#include <filesystem>

namespace base {

/// A designer's file, in which members refer to objects by name.
class IDesignFile {
public:
    virtual ~IDesignFile() = default;
    /// Sets the reference. Throws if there is no such object or if it has the wrong class.
    virtual void ResolveReference(const ReferenceAccess& access, void* reference, std::string_view name) = 0;
    /// Reports an error in the file: "m_bars[2].Color: There is no such field." The member keeps its value, and reading
    /// continues.
    virtual void Report(std::string mistake) = 0;
    /// True if this object calls the record's OnDeserialization itself, after all records have been read.
    virtual bool CallsOnDeserialization(AnyRecord) { return false; }
};

/// Output options for values with more than one JSON form. When reading, all forms are accepted.
struct JsonStyle {
    JsonWriter::Layout Layout = JsonWriter::Layout::Indented;
    bool HasEnumNames = true; // otherwise numbers
    bool HasDateTicks = true; // in UTC, 100 ns each, since the year 1; otherwise ISO 8601 text
    /// Set when reading designers' files. There, unknown members are errors, and a record can be written as a list of
    /// its values. In all other files, members that only refer to an object are null.
    IDesignFile* Design = nullptr;
};

/// For messages, which people don't read.
inline constexpr JsonStyle CompactJson{.Layout = JsonWriter::Layout::OneLine};

std::string ToJson(AnyRecord record, const JsonStyle& style);
std::string ToJson(const ValueType& type, const void* value, const JsonStyle& style);
/// Fills the value from the text. Returns false and leaves the value unchanged if the text is empty or null. Members
/// that are missing in the text keep their values; lists are emptied first. Throws JsonException if the text is invalid
/// or doesn't fit the type, and passes on errors of setters and callbacks. The value may then be partly filled.
bool ReadJson(std::string_view text, const ValueType& type, void* value, const JsonStyle& style, JsonSource source);
/// Fills a record. Also throws if the text is empty or null.
void Populate(AnyRecord record, std::string_view text, const JsonStyle& style);
[[noreturn]] void ThrowNoJsonValue();

/// Fills a record from a file of the program, which may be hand-written, or from a folder of files that each contain
/// some of the members. Throws FormatException with the file's name if it is damaged or empty, or if a Required member
/// is missing.
void ReadJsonFile(AnyRecord record, const std::filesystem::path& file);

template <class T> std::string ToJson(const T& value, const JsonStyle& style = {}) {
    return ToJson(ValueTypeOf<T>, &value, style);
}
/// Fills an existing value. Also throws JsonException if the text is empty or null.
template <class T> T& Populate(T& target, std::string_view text, const JsonStyle& style = {}) {
    if (!ReadJson(text, ValueTypeOf<T>, &target, style, JsonSource::Machine)) ThrowNoJsonValue();
    return target;
}
/// Returns a new value, or T() if the text is empty or null. Use std::optional<T> to distinguish these cases.
template <class T>
T FromJson(std::string_view text, const JsonStyle& style = {}, JsonSource source = JsonSource::Machine) {
    T value{};
    ReadJson(text, ValueTypeOf<T>, &value, style, source);
    return value;
}

}
