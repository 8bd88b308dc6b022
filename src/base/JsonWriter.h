#pragma once

#include "base/BinaryWriter.h"

#include <charconv>
#include <string>

namespace base {

/// Writes JSON text value by value. It takes care of commas, line breaks and escapes; what stands where is the caller's
/// business: in an object a Key stands before each value.
class JsonWriter {
public:
    enum class Layout { OneLine, Indented };
    explicit JsonWriter(Layout layout) : m_isIndented(layout == Layout::Indented) {}

    void BeginObject() { Begin('{'); }
    void EndObject() { End('}'); }
    void BeginArray() { Begin('['); }
    void EndArray() { End(']'); }
    void Key(std::string_view name);
    /// A key that is known to need no escapes.
    void PlainKey(std::string_view name);

    void Null() { Raw("null"); }
    void Bool(bool value) { Raw(value ? "true" : "false"); }
    void Number(std::integral auto value) {
        char digits[20];
        Raw({digits, std::to_chars(digits, std::end(digits), +value).ptr});
    }
    /// The shortest text that reads back as the value. What is no number is written as a text: "NaN".
    void Number(float value);
    void Number(double value);
    void Text(std::string_view value);
    /// A value that is JSON text already.
    void Raw(std::string_view json);

    /// What was written, until the next write.
    std::string_view Written() const noexcept { return AsText(m_text.Written()); }
    /// The same. Bytes in it that are no UTF-8 have become U+FFFD, so that every reader takes the text.
    std::string Take() const;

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
    bool m_isFirst = true; // in the current object or array
    size_t m_depth = 0;
};

}
