/*
 * Carries messages and closing reasons over one ENet peer. SendAsync maps a message's delivery
 * method and sequence channel to an ENet channel, and OnPacket reverses this for received packets.
 * Channel 0 instead carries the greeting that completes a client's connecting, or a closing
 * reason, which is kept in m_reason. OnDisconnected then forgets the peer and releases whoever
 * waits, and ReceiveAsync turns m_reason into a close state or an exception.
 */
#include "net/udp/RudpTransport.h"

#include "base/Text.h"
#include "net/core/NetExceptions.h"
#include "net/udp/RudpDisconnectReason.h"
#include "net/udp/RudpTransportHost.h"

#include <enet/enet.h>

namespace BX::Network::Rudp {

using base::Format;
using base::Ref;
using Duskel::Async::Task;

namespace {
// Channel 0 is for texts between the transports. Each delivery method has 32 other channels, one per sequence channel.
constexpr int32_t SequenceChannels = 32;
// The order is part of the protocol: both sides compute channel numbers from the index in this
// list.
constexpr DeliveryMethod Methods[] = {DeliveryMethod::Unreliable, DeliveryMethod::ReliableUnordered,
                                      DeliveryMethod::ReliableOrdered};
static_assert(RudpTransport::ChannelCount == 1 + std::size(Methods) * SequenceChannels);

constexpr std::string_view Greeting = "bx.network";
constexpr size_t MaxTextSize = 256;

std::optional<uint8_t> ChannelOf(const NetMessageRaw& message) {
    if (message.SequenceChannel < 0 || message.SequenceChannel >= SequenceChannels) return std::nullopt;
    // ReliableOrdered has index 2, so its sequence channel 5 becomes 1 + 2 * 32 + 5 = 70. An
    // unlisted method gets index 3 and thus a channel above 96, which ENet refuses.
    const auto method = std::ranges::find(Methods, message.DeliveryMethod) - Methods;
    return static_cast<uint8_t>(1 + method * SequenceChannels + message.SequenceChannel);
}

ENetPacket* MakePacket(const NetMessageRaw& message) {
    const base::ByteView bytes = message.Bytes.Written();
    // ENet copies the bytes. Without the fragment flag, it would send an unreliable message that
    // exceeds the MTU as a reliable one.
    return enet_packet_create(bytes.data(), bytes.size(),
                              IsReliable(message.DeliveryMethod) ? ENET_PACKET_FLAG_RELIABLE
                                                                 : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT);
}

bool TrySend(ENetPeer& peer, uint8_t channel, ENetPacket* packet) {
    if (enet_peer_send(&peer, channel, packet) == 0) return true;
    // ENet takes ownership of the packet only if sending succeeds.
    enet_packet_destroy(packet);
    return false;
}
}

RudpTransport::RudpTransport(Ref<RudpTransportHost> host, ENetPeer& peer, std::string url, base::TimeSpan closeTimeout)
    : NetTransport(std::move(url), closeTimeout, Aldermoor::Logging::AotLog::ForContext<RudpTransport>()),
      m_host(std::move(host)), m_peer(&peer) {}

// ---- Connecting and disconnecting

void RudpTransport::SendText(ENetPeer& peer, std::string_view text) {
    TrySend(peer, 0, enet_packet_create(text.data(), text.size(), ENET_PACKET_FLAG_RELIABLE));
}

void RudpTransport::Accept() {
    SendText(*m_peer, Greeting);
    m_whenAccepted.SetResult();
}

void RudpTransport::SendClose(NetTransportCloseStatus status, const std::optional<std::string>& description) {
    if (!m_peer) return; // the peer has disconnected first
    // An ordinary disconnect is reported with an empty reason, so OnDisconnected keeps this one
    // for ReceiveAsync.
    m_reason = ToRudpDisconnectReason(status, description);
    SendText(*m_peer, m_reason);
    enet_peer_disconnect_later(m_peer, /*data*/ 0); // after everything has arrived
}

void RudpTransport::OnDisconnected(std::string_view reason) {
    // ENet may reuse the peer for another connection, so it must not be touched from here on.
    m_peer = nullptr;
    if (!reason.empty()) m_reason = reason;
    if (!m_whenAccepted.Task().IsCompleted()) m_whenAccepted.SetException(RudpDisconnectException(m_reason));
    // Releases a FlushAsync whose packets will no longer be sent.
    m_whenSent->TryComplete();
    m_whenDisconnected.SetResult();
}

void RudpTransport::AbortWire() noexcept {
    // The peer may disconnect before the posted function runs, so m_peer is only checked there.
    NetworkThread::Instance()->Post([self = Ref(this)] {
        if (self->m_peer) self->m_host->Abort(*self->m_peer, AbortedReason);
    });
}

// ---- Messages

Task<> RudpTransport::SendAsync(Ref<SendMessageTask> message) {
    const std::optional<uint8_t> channel = ChannelOf(*message->Bytes);
    if (m_peer && channel && TrySend(*m_peer, *channel, MakePacket(*message->Bytes))) return {};
    // After SendClose, m_peer is still set but ENet refuses new packets, so the peer's state
    // decides which error is reported.
    const bool isConnected = m_peer && m_peer->state == ENET_PEER_STATE_CONNECTED;
    throw NetMessageSendException(
        Format("Failed to send '{0}' to channel {1}. ", message->MessageType().Name(),
               message->Bytes->SequenceChannel) +
        (isConnected ? "There is no such channel, or the message is too big." : "Disconnected from " + Url() + "."));
}

/// On a server, this is the total for all clients. So while other clients receive data, closing a connection never
/// times out. If its client no longer answers, RudpTransportHost::CheckSilence ends the connection.
uint64_t RudpTransport::SentBytes() const noexcept { return m_host->SentBytes(); }

// Reliable packets that were sent but not yet acknowledged don't count: ENet moves them to
// sentReliableCommands.
bool RudpTransport::HasUnsent() const { return m_peer && !enet_list_empty(&m_peer->outgoingCommands); }

Task<> RudpTransport::FlushAsync() {
    m_host->Flush();
    if (!HasUnsent()) return {};
    m_whenSent->Reuse();
    return *m_whenSent;
}

void RudpTransport::OnServed() {
    if (!m_whenSent->IsCompleted() && !HasUnsent()) m_whenSent->TryComplete();
}

Task<> RudpTransport::OnPacket(uint8_t channel, base::ByteView bytes) {
    if (channel == 0) {
        const std::string_view text = base::AsText(bytes).substr(0, MaxTextSize);
        if (text == Greeting)
            m_whenAccepted.TrySetResult();
        else
            m_reason = base::ToValidUtf8(std::string(text));
        return {};
    }
    // Reverses ChannelOf: for channel 70, 69 / 32 = 2 is ReliableOrdered and 69 % 32 = 5 the
    // sequence channel.
    auto message = NetMessageRaw::Rent(Methods[(channel - 1) / SequenceChannels], (channel - 1) % SequenceChannels);
    message->Bytes.WriteBytes(bytes);
    return Deliver(std::move(message));
}

Task<NetTransportState> RudpTransport::ReceiveAsync() {
    co_await m_whenDisconnected.Task();
    if (auto closed = TryParseRudpDisconnectReason(m_reason)) co_return std::move(*closed);
    throw RudpDisconnectException(m_reason == AbortedReason
                                      ? "Remote endpoint aborted connection."
                                      : "Remote endpoint disconnected with unknown reason: '" + m_reason + "'.");
}

}
