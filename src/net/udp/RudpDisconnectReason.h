#pragma once

#include "base/Errors.h"
#include "net/connections/NetTransportState.h"

// Why a connection ends travels as a text. The end that closes it writes "ProtocolError:bad", with whatever description
// it gives. All other texts tell that the connection broke.

namespace BX::Network::Rudp {

inline constexpr std::string_view AbortedReason = "Aborted";

std::string ToRudpDisconnectReason(NetTransportCloseStatus status, const std::optional<std::string>& description);
/// The state that follows at the other end, or none for a text that no end writes when it closes.
std::optional<NetTransportState> TryParseRudpDisconnectReason(std::string_view reason);

/// The other end, or the network, has ended the connection.
BASE_EXCEPTION(RudpDisconnectException, base::IOException, "Remote endpoint disconnected.")

}
