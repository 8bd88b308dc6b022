#include "base/JsonWriter.h"

#include "base/Format.h"
#include "base/Text.h"

#include <charconv>

namespace base {

void JsonWriter::Begin(char bracket) {
    BeginValue();
    m_text += bracket;
    ++m_depth;
    m_isFirst = true;
}

void JsonWriter::End(char bracket) {
    --m_depth;
    if (!m_isFirst) BreakLine();
    m_text += bracket;
    m_isFirst = false;
}

void JsonWriter::Key(std::string_view name) {
    BeginValue();
    Quote(name);
    m_text += m_isIndented ? ": " : ":";
    m_isAfterKey = true;
}

void JsonWriter::BeginValue() {
    if (std::exchange(m_isAfterKey, false)) return;
    if (!std::exchange(m_isFirst, false)) m_text += ',';
    if (m_depth) BreakLine();
}

void JsonWriter::BreakLine() {
    if (!m_isIndented) return;
    m_text += '\n';
    m_text.append(2 * m_depth, ' ');
}

void JsonWriter::Raw(std::string_view json) {
    BeginValue();
    m_text += json;
}

namespace {
template <class T> std::string FloatText(T value) {
    if (!std::isfinite(value)) return '"' + ToText(value) + '"';
    char digits[32];
    std::string text(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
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
    return static_cast<unsigned char>(character) < ' ' || character == '"' || character == '\\';
}
}

void JsonWriter::Number(float value) { Raw(FloatText(value)); }
void JsonWriter::Number(double value) { Raw(FloatText(value)); }

std::string JsonWriter::Take() { return ToValidUtf8(std::move(m_text)); }

void JsonWriter::Text(std::string_view value) {
    BeginValue();
    Quote(value);
}

void JsonWriter::Quote(std::string_view value) {
    m_text += '"';
    for (size_t start = 0; start < value.size();) {
        const auto end = std::find_if(value.begin() + start, value.end(), NeedsEscape) - value.begin();
        m_text += value.substr(start, end - start);
        if (static_cast<size_t>(end) < value.size()) m_text += Escape(value[end]);
        start = end + 1;
    }
    m_text += '"';
}

}
