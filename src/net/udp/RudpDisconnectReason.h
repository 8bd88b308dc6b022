#pragma once

#include "base/Errors.h"
#include "net/connections/NetTransportState.h"

// The reason for the end of a connection is sent as text. The side that closes it sends, for example,
// "ProtocolError:bad", with an optional description. Any other text means that the connection was lost.

namespace BX::Network::Rudp {

inline constexpr std::string_view AbortedReason = "Aborted";

std::string ToRudpDisconnectReason(NetTransportCloseStatus status, const std::optional<std::string>& description);
/// Returns the resulting state on the other side, or nullopt if the text isn't one for closing a connection.
std::optional<NetTransportState> TryParseRudpDisconnectReason(std::string_view reason);

/// The peer or the network has ended the connection.
BASE_EXCEPTION(RudpDisconnectException, base::IOException, "Remote endpoint disconnected.")

}
