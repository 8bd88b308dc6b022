#include "base/HttpMessage.h"

#include "base/Errors.h"
#include "base/Hex.h"
#include "base/Text.h"

#include <idn2.h>

namespace base {

namespace {
constexpr bool IsLetterOrDigit(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

constexpr bool IsOneOf(std::string_view characters, char c) { return characters.find(c) != characters.npos; }

void RequireValidHeader(const std::string& name, std::string_view value) {
    const auto fitsName = [](char c) { return IsLetterOrDigit(c) || IsOneOf("!#$%&'*+-.^_`|~", c); };
    if (name.empty() || !std::ranges::all_of(name, fitsName))
        throw FormatException("The header name '" + name + "' is not valid.");
    if (value.find_first_of(std::string_view("\r\n\0", 3)) != value.npos)
        throw FormatException("The value of header '" + name + "' contains a line break or a null character.");
}

auto HasName(std::string_view name) {
    return [name](const HttpHeaders::Field& field) { return EqualsIgnoreCase(field.Name, name); };
}

std::string EscapeFormText(std::string_view text) {
    std::string escaped;
    for (const char& c : text) {
        if (IsLetterOrDigit(c) || IsOneOf("-_.*", c))
            escaped += c;
        else
            escaped += c == ' ' ? "+" : "%" + ToHex(AsBytes({&c, 1}));
    }
    return escaped;
}
}

void HttpHeaders::Add(std::string name, std::string value) {
    RequireValidHeader(name, value);
    m_fields.push_back({std::move(name), std::move(value)});
}

void HttpHeaders::Set(std::string name, std::string value) {
    RequireValidHeader(name, value);
    const auto existing = std::ranges::find_if(m_fields, HasName(name));
    if (existing == m_fields.end())
        m_fields.push_back({std::move(name), std::move(value)});
    else
        existing->Value = std::move(value);
}

const std::string* HttpHeaders::Find(std::string_view name) const {
    const auto found = std::ranges::find_if(m_fields, HasName(name));
    return found == m_fields.end() ? nullptr : &found->Value;
}

std::string ToText(const HttpForm& form) {
    std::string text;
    for (const auto& [name, value] : form)
        text += (text.empty() ? "" : "&") + EscapeFormText(name) + "=" + EscapeFormText(value);
    return text;
}

std::string ToAsciiHost(const std::string& host) {
    char* ascii = nullptr;
    const int error = idn2_to_ascii_8z(host.c_str(), &ascii, IDN2_NONTRANSITIONAL);
    const std::unique_ptr<char, decltype(&idn2_free)> owner(ascii, idn2_free);
    return error == IDN2_OK ? ascii : host;
}

HttpRequest HttpRequest::Get(std::string url) {
    HttpRequest request;
    request.Url = std::move(url);
    return request;
}

HttpRequest HttpRequest::Post(std::string url, const HttpForm& form) {
    HttpRequest request = Get(std::move(url));
    request.Method = "POST";
    request.Headers.Add("Content-Type", "application/x-www-form-urlencoded");
    request.Body = ToBytes(AsBytes(ToText(form)));
    return request;
}

}
