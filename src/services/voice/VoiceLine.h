#pragma once

#include "base/Cancellation.h"
#include "base/SyncContext.h"
#include "net/udp/RudpConfiguration.h"
#include "services/voice/VoiceWire.h"

/// The connection to a relay. It belongs to the thread that opens it, and goes on until Close, or until it is lost.
class VoiceLine final : public base::Object {
public:
    struct Listener {
        std::function<void(const VoiceNote&)> OnNote;
        std::function<void()> OnEnd;              ///< nobody closed it
        std::function<void(VoicePacket)> OnVoice; ///< on the network thread
    };
    explicit VoiceLine(Listener listener) : m_listener(std::move(listener)) {}
    static base::Ref<VoiceLine> Open(BX::Network::Rudp::RudpConfiguration relay, Listener listener);
    /// Tests try a bad network.
    static inline BX::Network::Rudp::SimulationOptions Simulation;
    /// Nothing more comes from it.
    void Close();

    // Any thread. What is said before it is open waits.
    void Say(VoiceNote note);
    void Say(VoicePacket packet);

private:
    Duskel::Async::FireAndForget Run(BX::Network::Rudp::RudpConfiguration relay);
    Duskel::Async::Task<> Receive(BX::Network::Rudp::RudpConfiguration relay);
    void Take(const BX::Network::NetMessageRaw& message);
    void Tell(std::function<void()> what);

    const Listener m_listener;
    const base::Ref<base::SyncContext> m_owner{base::SyncContext::Current()};
    base::CancellationSource m_closed;
    // Only the network thread uses these.
    base::Ref<BX::Network::INetTransport> m_transport;
    std::vector<VoiceNote> m_waiting;
};
