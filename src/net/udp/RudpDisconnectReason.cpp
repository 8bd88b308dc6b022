/*
 * Writes a close status and its optional description as one text and parses it back, accepting
 * only a name spelled exactly as it is written.
 */
#include "net/udp/RudpDisconnectReason.h"

namespace BX::Network::Rudp {

std::string ToRudpDisconnectReason(NetTransportCloseStatus status, const std::optional<std::string>& description) {
    return base::EnumText(status) + (description ? ":" + *description : "");
}

std::optional<NetTransportState> TryParseRudpDisconnectReason(std::string_view reason) {
    const size_t colon = reason.find(':');
    const std::string_view name = reason.substr(0, colon);
    const auto status = base::TryParseEnum<NetTransportCloseStatus>(name);
    // TryParseEnum also accepts numbers, several names, and spaces around a name.
    if (!status || base::EnumText(*status) != name) return std::nullopt;
    NetTransportState state{.CloseStatus = *status};
    // Only the first colon separates: "ProtocolError:a:b" has the description "a:b", and
    // "ProtocolError:" an empty one.
    if (colon != reason.npos) state.RemoteDescription = reason.substr(colon + 1);
    return state;
}

}
