#pragma once

#include "base/Cancellation.h"
#include "base/SyncContext.h"
#include "net/udp/RudpConfiguration.h"
#include "services/voice/VoiceWire.h"

/// The connection to a relay. It belongs to the thread that opens it, and stays open until Close is called or the
/// connection is lost.
class VoiceConnection final : public base::Object {
public:
    struct Listener {
        std::function<void(const VoiceControlMessage&)> OnControlMessage;
        std::function<void()> OnEnd;              ///< the connection was lost, not closed
        std::function<void(VoicePacket)> OnVoice; ///< on the network thread
    };
    explicit VoiceConnection(Listener listener) : m_listener(std::move(listener)) {}
    static base::Ref<VoiceConnection> Open(BX::Network::Rudp::RudpConfiguration relay, Listener listener);
    /// Lets tests simulate a bad network.
    static inline BX::Network::Rudp::SimulationOptions Simulation;
    /// After this, only OnVoice may still be called, for a moment.
    void Close();

    // Any thread can call these. Until the connection is open, control messages are queued, and voices are lost.
    void Send(VoiceControlMessage message);
    void Send(VoicePacket packet);

private:
    Duskel::Async::FireAndForget Run(BX::Network::Rudp::RudpConfiguration relay);
    Duskel::Async::Task<> Receive(BX::Network::Rudp::RudpConfiguration relay);
    void HandleMessage(const BX::Network::NetMessageRaw& message);
    void NotifyOwner(std::function<void()> callback);

    const Listener m_listener;
    const base::Ref<base::SyncContext> m_owner{base::SyncContext::Current()};
    base::CancellationSource m_cancellation;
    // Used only by the network thread.
    base::Ref<BX::Network::INetTransport> m_transport;
    std::vector<VoiceControlMessage> m_pendingMessages;
};
