#pragma once

#include "base/Enum.h"

#include <exception>
#include <optional>
#include <string>

namespace base {
class Json;
}

namespace BX::Network {

/// The reason for closing a connection. Both sides get it, with a description.
ENUM(NetTransportCloseStatus, int32_t, NormalClosure = 1, PolicyViolation, EndpointUnavailable, InternalError,
     InvalidMessageType, ProtocolError)

/// The maximum length of a description in UTF-8, in bytes.
inline constexpr size_t MaxDescriptionSize = 123;

/// Closed and Aborted are final. If a transport is aborted, the peer may not get a reason.
ENUM(NetTransportStatus, uint8_t, Open, IsClosing, Closed, Aborted)

struct NetTransportState {
    NetTransportStatus Status{};
    // Set when closing or closed:
    NetTransportCloseStatus CloseStatus{};
    std::optional<std::string> LocalDescription;  ///< the reason given by this side
    std::optional<std::string> RemoteDescription; ///< the reason given by the peer
    // The error that has aborted the transport, if any:
    std::exception_ptr Exception;

    bool IsClosedOrAborted() const noexcept { return Status >= NetTransportStatus::Closed; }
    base::Json ToJson() const;
    std::string ToString() const;
};

}
