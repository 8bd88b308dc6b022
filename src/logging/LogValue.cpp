#include "logging/LogValue.h"

#include "base/Errors.h"

namespace Aldermoor::Logging {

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
LogValue::LogValue(Exact<double> value) noexcept : m_value(value.Value) {}

LogValue::LogValue(const LogValue&) = default;
LogValue::LogValue(LogValue&&) noexcept = default;
LogValue::~LogValue() = default;
LogValue& LogValue::operator=(LogValue other) noexcept {
    m_value = std::move(other.m_value);
    return *this;
}

}
