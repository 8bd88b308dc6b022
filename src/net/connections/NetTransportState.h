#pragma once

#include "base/Enum.h"

#include <exception>
#include <optional>
#include <string>

namespace base {
class Json;
}

namespace BX::Network {

/// Why a connection is closed. Both ends learn it, with a description.
ENUM(NetTransportCloseStatus, int32_t, NormalClosure = 1, PolicyViolation, EndpointUnavailable, InternalError,
     InvalidMessageType, ProtocolError)

/// What a description may have in UTF-8.
inline constexpr size_t MaxDescriptionSize = 123;

/// Closed and Aborted are final. A closed transport has told the peer; an aborted one just ended.
ENUM(NetTransportStatus, uint8_t, Open, IsClosing, Closed, Aborted)

struct NetTransportState {
    NetTransportStatus Status{};
    // While it closes, and then:
    NetTransportCloseStatus CloseStatus{};
    std::optional<std::string> LocalDescription;  ///< what this side gave as the reason
    std::optional<std::string> RemoteDescription; ///< and the peer
    // The error that aborted the transport, if there was one:
    std::exception_ptr Exception;

    bool IsClosedOrAborted() const noexcept { return Status >= NetTransportStatus::Closed; }
    base::Json ToJson() const;
    std::string ToString() const;
};

}
