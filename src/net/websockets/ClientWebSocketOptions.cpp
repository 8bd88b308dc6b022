#include "net/websockets/ClientWebSocketOptions.h"

#include "base/Errors.h"
#include "base/Text.h"

namespace BX::Network::WebSockets {

namespace {
constexpr std::string_view Separators = R"(()<>@,;:\"/[]?={})";

void ValidateSubprotocol(const std::string& name) {
    // The text is fixed, but there is no "null": to use no subprotocol, don't call AddSubProtocol.
    if (base::Trim(name).empty())
        throw base::ArgumentException(
            "Empty string is not a valid subprotocol value. Please use \"null\" to specify no value.", "subProtocol");
    std::string_view rest = name;
    while (!rest.empty()) {
        const char32_t character = base::PopCharacter(rest);
        std::string invalid;
        if (character < 33 || character > 126)
            invalid = "[" + std::to_string(static_cast<uint32_t>(character)) + "]";
        else if (Separators.find(static_cast<char>(character)) != Separators.npos)
            invalid = static_cast<char>(character);
        if (!invalid.empty())
            throw base::ArgumentException("The WebSocket protocol '" + name +
                                              "' is invalid because it contains the invalid character '" + invalid +
                                              "'.",
                                          "subProtocol");
    }
}
}

void ClientWebSocketOptions::AddSubProtocol(std::string subProtocol) {
    ValidateSubprotocol(subProtocol);
    if (std::ranges::any_of(m_subProtocols, [&](auto& other) { return base::EqualsIgnoreCase(other, subProtocol); }))
        throw base::ArgumentException("Duplicate protocols are not allowed: '" + subProtocol + "'.", "subProtocol");
    m_subProtocols.push_back(std::move(subProtocol));
}

}
