/*
 * Builds JSON text by appending to one buffer, with separators decided by two flags: whether a key
 * was just written, and whether the current object or array is still empty. Keys, values and
 * opening brackets all pass through BeginValue, which reads and clears these flags before anything
 * is added.
 */
#include "base/JsonWriter.h"

#include "base/Format.h"
#include "base/Text.h"

#include <charconv>

namespace base {

void JsonWriter::Begin(char bracket) {
    BeginValue();
    Add(bracket);
    ++m_depth;
    m_isFirst = true;
}

void JsonWriter::End(char bracket) {
    --m_depth;
    if (!m_isFirst) BreakLine();
    Add(bracket);
    // An empty container leaves the flag set; without this, the parent's next value would get no
    // comma.
    m_isFirst = false;
}

void JsonWriter::Key(std::string_view name) {
    BeginValue();
    Quote(name);
    EndKey();
}

void JsonWriter::PlainKey(std::string_view name) {
    BeginValue();
    Add('"');
    Add(name);
    Add('"');
    EndKey();
}

void JsonWriter::EndKey() {
    Add(':');
    if (m_isIndented) Add(' ');
    m_isAfterKey = true;
}

void JsonWriter::BeginValue() {
    // A value after its key stays on the key's line and needs no comma.
    if (std::exchange(m_isAfterKey, false)) return;
    if (!std::exchange(m_isFirst, false)) Add(',');
    if (m_depth) BreakLine();
}

void JsonWriter::BreakLine() {
    if (!m_isIndented) return;
    Add('\n');
    for (size_t i = 0; i < m_depth; ++i) Add("  ");
}

void JsonWriter::Raw(std::string_view json) {
    BeginValue();
    Add(json);
}

namespace {
template <class T> std::string FloatText(T value) {
    if (!std::isfinite(value)) return '"' + ToText(value) + '"';
    char digits[32];
    std::string text(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
    // Keeps whole numbers recognizable as floating point: 1 becomes "1.0", while "1e+20" stays as
    // it is.
    if (text.find_first_of(".e") == text.npos) text += ".0";
    return text;
}

std::string Escape(char character) {
    switch (character) {
    case '"': return "\\\"";
    case '\\': return "\\\\";
    case '\n': return "\\n";
    case '\r': return "\\r";
    case '\t': return "\\t";
    default: return Format("\\u{0:x4}", int{character});
    }
}

bool NeedsEscape(char character) {
    // Without the cast, UTF-8 bytes from 0x80 would be negative where char is signed, and be
    // escaped as control characters.
    return static_cast<unsigned char>(character) < ' ' || character == '"' || character == '\\';
}
}

void JsonWriter::Number(float value) { Raw(FloatText(value)); }
void JsonWriter::Number(double value) { Raw(FloatText(value)); }

std::string JsonWriter::ToString() const { return ToValidUtf8(std::string(Written())); }

void JsonWriter::Text(std::string_view value) {
    BeginValue();
    Quote(value);
}

void JsonWriter::Quote(std::string_view value) {
    Add('"');
    for (size_t start = 0; start < value.size();) {
        // Copies unescaped runs whole: for a"b it adds a, then the escaped quote, then b.
        const auto end = std::find_if(value.begin() + start, value.end(), NeedsEscape) - value.begin();
        Add(value.substr(start, end - start));
        if (static_cast<size_t>(end) < value.size()) Add(Escape(value[end]));
        start = end + 1;
    }
    Add('"');
}

}
