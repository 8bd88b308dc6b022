#pragma once

#include "base/Errors.h"
#include "net/connections/NetTransportState.h"

// The reason for the end of a connection is sent as text. The side that closes it sends a NetTransportCloseStatus and
// an optional description: "ProtocolError:bad". Any other text means that the connection was lost.

namespace BX::Network::Rudp {

/// The text if a side drops the connection at once instead of closing it.
inline constexpr std::string_view AbortedReason = "Aborted";

std::string ToRudpDisconnectReason(NetTransportCloseStatus status, const std::optional<std::string>& description);
/// Returns how the connection was closed, or nullopt if it was lost.
std::optional<NetTransportState> TryParseRudpDisconnectReason(std::string_view reason);

/// The peer or the network has ended the connection.
BASE_EXCEPTION(RudpDisconnectException, base::IOException, "Remote endpoint disconnected.")

}
