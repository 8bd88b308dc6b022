#include "net/udp/RudpDisconnectReason.h"
#include "net/udp/RudpTransport.h"

#include <enet/enet.h>

using namespace BX::Network::Rudp;

/// Any first packet from a server must be handled: as a text for the transport on channel 0, as a message on all
/// others. A disconnect reason must be the same after writing and reading it again, or invalid from the start.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    ENetPeer peer{};
    const auto transport = base::Make<RudpTransport>(nullptr, peer, "", base::TimeSpan::FromSeconds(1));
    const base::ByteView packet(data + 1, size - 1);
    transport->OnPacket(data[0] % RudpTransport::ChannelCount, packet).GetResult();

    const auto state = TryParseRudpDisconnectReason(base::AsText(packet));
    if (!state) return 0;
    const auto again =
        TryParseRudpDisconnectReason(ToRudpDisconnectReason(state->CloseStatus, state->RemoteDescription));
    if (!again || again->CloseStatus != state->CloseStatus || again->RemoteDescription != state->RemoteDescription)
        std::abort();
    return 0;
}
