/*
 * Stores what is logged as one of a few alternatives of a variant and turns it into text or JSON
 * on demand. The constructors choose the alternative while the object is still at hand. Later,
 * ToString and ToJson visit it with a function object that has an overload for each special case.
 */
#include "logging/LogValue.h"

#include "base/Errors.h"
#include "base/Json.h"
#include "base/Text.h"

namespace Aldermoor::Logging {

LogValue::LogValue(std::nullptr_t) noexcept {}
LogValue::LogValue(std::string text) noexcept : m_value(std::move(text)) {}
LogValue::LogValue(std::string_view text) : m_value(std::string(text)) {}
LogValue::LogValue(const char* text) {
    // A null pointer leaves the first alternative, which counts as null. A std::string can't be
    // constructed from it.
    if (text) m_value = std::string(text);
}

// Copies of the value share this constant tree instead of duplicating it.
LogValue::LogValue(base::Json value) : m_value(std::make_shared<const base::Json>(std::move(value))) {}

LogValue::LogValue(base::AnyRecord record) noexcept {
    try {
        *this = base::Json::Parse(base::RecordText(record));
    } catch (...) {
        *this = base::ErrorMessage(std::current_exception());
    }
}

LogValue::LogValue(base::FormatArgument object) noexcept {
    try {
        // The text is appended directly to the stored string. If that fails midway, the error
        // message replaces the partial text.
        object.AppendTo(m_value.emplace<std::string>());
    } catch (...) {
        *this = base::ErrorMessage(std::current_exception());
    }
}

LogValue::LogValue(std::exception_ptr error) noexcept {
    if (error) m_value = std::move(error);
}

// Widest maps int to int64_t and uint8_t to uint64_t, for example. The body is only visible here,
// so a type without an instantiation below wouldn't link.
template <class T> LogValue::LogValue(Number<T> number) noexcept : m_value(number.Value) {}
template LogValue::LogValue(Number<bool>) noexcept;
template LogValue::LogValue(Number<int64_t>) noexcept;
template LogValue::LogValue(Number<uint64_t>) noexcept;
template LogValue::LogValue(Number<float>) noexcept;
template LogValue::LogValue(Number<double>) noexcept;

LogValue::LogValue(const LogValue&) = default;
LogValue::LogValue(LogValue&&) noexcept = default;
LogValue& LogValue::operator=(const LogValue&) = default;
LogValue& LogValue::operator=(LogValue&&) noexcept = default;
LogValue::~LogValue() = default;

namespace {
// For an exact match, the overloads with a concrete type are preferred to the generic one.
struct AsText {
    std::string operator()(std::monostate) const { return "null"; }
    std::string operator()(const auto& value) const { return base::ToText(value); }
    std::string operator()(const std::exception_ptr& error) const { return base::ErrorText(error); }
    std::string operator()(const std::shared_ptr<const base::Json>& json) const { return json->ToString(); }
};

struct AsJson {
    base::Json operator()(std::monostate) const { return nullptr; }
    base::Json operator()(const auto& value) const { return value; }
    /// Gives 0.1 instead of 0.10000000149.
    base::Json operator()(float value) const { return base::Parse<double>(base::ToText(value)); }
    base::Json operator()(const std::exception_ptr& error) const { return base::ErrorText(error); }
    base::Json operator()(const std::shared_ptr<const base::Json>& json) const { return *json; }
};
}

std::string LogValue::ToString() const { return std::visit(AsText(), m_value); }

base::Json LogValue::ToJson() const { return std::visit(AsJson(), m_value); }

}
