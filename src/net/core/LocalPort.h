#pragma once

#include "base/Errors.h"
#include "net/core/Socket.h"

namespace BX::Network {

BASE_EXCEPTION(PortTakenException, base::IOException, "Another program uses the port.")

/// Opens a port that only programs of this machine reach, and takes up to 128 who wait. 0 is any free one; throws
/// PortTakenException when somebody else has it. The handle is for a Socket.
int Listen(uint16_t port = 0);
/// The next one who connects, as a handle. None while nobody does: then wait until the port is readable.
std::optional<int> TryAccept(Socket& listening);
/// "http://127.0.0.1:40123"
std::string UrlOf(const Socket& listening);

}
