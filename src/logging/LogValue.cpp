#include "logging/LogValue.h"

#include "base/Errors.h"

namespace Aldermoor::Logging {

namespace {
std::string Quote(std::string_view text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (static_cast<unsigned char>(c) < ' ') {
            char escape[8];
            std::snprintf(escape, sizeof escape, "\\u%04x", c);
            quoted += c == '\n' ? "\\n" : escape;
            continue;
        }
        if (c == '"' || c == '\\') quoted += '\\';
        quoted += c;
    }
    return quoted += '"';
}

/// The text form of each kind of value.
struct TextForm {
    TextStyle Style;
    bool Json = Style == TextStyle::Json;

    std::string operator()(std::monostate) { return "null"; }
    std::string operator()(bool value) { return !Json ? base::ToText(value) : value ? "true" : "false"; }
    template <class T>
        requires std::is_arithmetic_v<T>
    std::string operator()(T value) {
        return base::ToText(value);
    }
    std::string operator()(const std::string& text) { return Style == TextStyle::Plain ? text : Quote(text); }
    std::string operator()(const std::exception_ptr& error) { return (*this)(base::ErrorText(error)); }
    std::string operator()(const LogValue::Sequence& elements) {
        std::string text;
        for (const LogValue& element : elements) text += Separator(text) + Inner(element);
        return "[" + text + "]";
    }
    std::string operator()(const LogValue::Structure& members) {
        std::string text;
        for (const LogProperty& member : members) {
            text += Separator(text);
            text += (Json ? Quote(member.Name) + ":" : member.Name + ": ") + Inner(member.Value);
        }
        return Json ? "{" + text + "}" : "{ " + text + " }";
    }

    std::string Inner(const LogValue& value) { return value.ToString(Json ? TextStyle::Json : TextStyle::Quoted); }
    const char* Separator(const std::string& before) { return before.empty() ? "" : Json ? "," : ", "; }
};
}

std::string LogValue::ToString(TextStyle style) const { return std::visit(TextForm{style}, m_value); }

LogValue::LogValue(std::nullptr_t) noexcept {}
LogValue::LogValue(std::string text) noexcept : m_value(std::move(text)) {}
LogValue::LogValue(std::string_view text) : m_value(std::string(text)) {}
LogValue::LogValue(const char* text) {
    if (text) m_value = std::string(text);
}
LogValue::LogValue(Sequence elements) noexcept : m_value(std::move(elements)) {}
LogValue::LogValue(Structure members) noexcept : m_value(std::move(members)) {}
LogValue::LogValue(std::exception_ptr error) noexcept {
    if (error) m_value = std::move(error);
}

LogValue::LogValue(Exact<bool> value) noexcept : m_value(value.Value) {}
LogValue::LogValue(Exact<int64_t> value) noexcept : m_value(value.Value) {}
LogValue::LogValue(Exact<uint64_t> value) noexcept : m_value(value.Value) {}
LogValue::LogValue(float value) noexcept : m_value(value) {}
LogValue::LogValue(double value) noexcept : m_value(value) {}

LogValue::LogValue(const LogValue&) = default;
LogValue::LogValue(LogValue&&) noexcept = default;
LogValue::~LogValue() = default;
LogValue& LogValue::operator=(LogValue other) noexcept {
    m_value = std::move(other.m_value);
    return *this;
}

}
