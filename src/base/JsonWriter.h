#pragma once

#include "base/BinaryWriter.h"

#include <charconv>
#include <string>

namespace base {

/// Writes JSON text value by value, including commas, line breaks and escapes. The caller is responsible for the
/// structure: in an object, every value needs a Key first.
class JsonWriter {
public:
    enum class Layout { OneLine, Indented };
    explicit JsonWriter(Layout layout) : m_isIndented(layout == Layout::Indented) {}

    void BeginObject() { Begin('{'); }
    void EndObject() { End('}'); }
    void BeginArray() { Begin('['); }
    void EndArray() { End(']'); }
    void Key(std::string_view name);
    /// For a key that needs no escaping.
    void PlainKey(std::string_view name);

    void Null() { Raw("null"); }
    void Bool(bool value) { Raw(value ? "true" : "false"); }
    void Number(std::integral auto value) {
        char digits[20];
        Raw({digits, std::to_chars(digits, std::end(digits), +value).ptr});
    }
    /// Writes the shortest text that parses back to the same value. NaN and infinite values are written as strings,
    /// such as "NaN".
    void Number(float value);
    void Number(double value);
    void Text(std::string_view value);
    /// Writes a value that is already JSON text.
    void Raw(std::string_view json);

    /// Everything written so far; valid until the next write.
    std::string_view Written() const noexcept { return AsText(m_text.Written()); }
    /// Returns a copy of the text in which invalid UTF-8 is replaced with U+FFFD, so that every reader accepts it.
    std::string ToString() const;

private:
    void Begin(char bracket);
    void End(char bracket);
    void BeginValue();
    void BreakLine();
    void Quote(std::string_view value);
    void EndKey();
    void Add(std::string_view json) { m_text.WriteBytes(AsBytes(json)); }
    void Add(char character) { m_text.Write(static_cast<uint8_t>(character)); }

    BinaryWriter m_text;
    bool m_isIndented;
    bool m_isAfterKey = false;
    bool m_isFirst = true; // of the current object or array
    size_t m_depth = 0;
};

}
