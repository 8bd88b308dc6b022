#include "net/udp/RudpDisconnectReason.h"
#include "net/udp/RudpTransport.h"

#include <enet/enet.h>

using namespace BX::Network::Rudp;

/// A packet from a server. The first byte of the input selects the channel: 0 for the transport's own texts, all others
/// for messages. If the packet is a valid disconnect reason, it must stay the same when it is written and read again.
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
