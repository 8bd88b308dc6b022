/*
 * Runs a relay connection on the network thread and passes what arrives to a listener. Open starts
 * Run, which switches to that thread, lets Receive connect and read until the messages end, then
 * disposes the transport and reports the end. Both Send methods post to the same thread, so the
 * transport and the queue need no lock. Control messages and the end return to the owner's thread
 * through NotifyOwner, while voice packets skip that detour.
 */
#include "services/voice/VoiceConnection.h"

#include "logging/AotLog.h"
#include "net/core/NetworkThread.h"
#include "net/udp/RudpClient.h"

using Aldermoor::Logging::AotLog;
using BX::Network::NetworkThread;
using BX::Network::Rudp::RudpConfiguration;
using Duskel::Async::Task;

base::Ref<VoiceConnection> VoiceConnection::Open(RudpConfiguration relay, Listener listener) {
    auto connection = base::Make<VoiceConnection>(std::move(listener));
    relay.Purpose = VoiceProtocol::Purpose;
    relay.SimulationOptions = Simulation;
    connection->Run(std::move(relay));
    return connection;
}

void VoiceConnection::Close() { m_cancellation.Cancel(); }

// ---- Sending

void VoiceConnection::Send(VoiceControlMessage message) {
    // The strong reference keeps the connection alive until the network thread has run this.
    NetworkThread::Instance()->Post([self = base::Ref(this), message = std::move(message)]() mutable {
        if (self->m_transport)
            VoiceProtocol::Send(*self->m_transport, message);
        else
            self->m_pendingMessages.push_back(std::move(message));
    });
}
void VoiceConnection::Send(VoicePacket packet) {
    NetworkThread::Instance()->Post([self = base::Ref(this), packet = std::move(packet)] {
        if (self->m_transport) VoiceProtocol::Send(*self->m_transport, packet);
    });
}

// ---- Receiving

/// Calls the listener on the owner's thread, unless the connection was closed.
void VoiceConnection::NotifyOwner(std::function<void()> callback) {
    if (m_cancellation.IsCancellationRequested()) return; // m_owner may be closed, too, and Post would throw
    // If the owner's thread never runs this, a strong reference would keep the connection in memory.
    m_owner->Post([weakSelf = base::Weak(this), callback = std::move(callback)] {
        // Checked a second time, because Close may have been called between the post and this
        // moment.
        if (const auto self = weakSelf.Lock(); self && !self->m_cancellation.IsCancellationRequested()) callback();
    });
}

void VoiceConnection::HandleMessage(const BX::Network::NetMessageRaw& message) {
    if (VoiceProtocol::IsVoicePacket(message)) return m_listener.OnVoice(VoiceProtocol::ReadPacket(message));
    // The raw `this` is valid inside the callback, because NotifyOwner runs it only while holding
    // a reference to the connection.
    NotifyOwner([this, controlMessage = VoiceProtocol::ReadControlMessage(message)] {
        m_listener.OnControlMessage(controlMessage);
    });
}

Task<> VoiceConnection::Receive(RudpConfiguration relay) {
    const auto client = base::Make<BX::Network::Rudp::RudpClient>(std::move(relay));
    m_transport = co_await client->ConnectAsync(m_cancellation.Token());
    // Nothing is awaited between setting m_transport and emptying the queue, so a message posted
    // meanwhile can't overtake the older ones.
    for (const VoiceControlMessage& message : std::exchange(m_pendingMessages, {}))
        VoiceProtocol::Send(*m_transport, message);
    // Close runs on the caller's thread, but the transport belongs to the network thread, so
    // disposing it is posted there.
    const auto closing = m_cancellation.Token().Register([transport = m_transport] {
        NetworkThread::Instance()->Post([transport] { Duskel::Async::Ignore(transport->DisposeAsync()); });
    });
    auto& messages = m_transport->ReceivedMessages();
    while (co_await messages.WaitToReadAsync())
        for (base::Ref<BX::Network::NetMessageRaw> message; messages.TryRead(message);) HandleMessage(*message);
}

Duskel::Async::FireAndForget VoiceConnection::Run(RudpConfiguration relay) {
    co_await NetworkThread::Enter();
    try {
        co_await Receive(std::move(relay));
    } catch (const base::OperationCanceledException&) {
    } catch (const base::Exception&) {
        AotLog::Warning(std::current_exception(), "The voice connection has failed.");
    }
    // m_transport is cleared before the wait, so voice packets posted during it are dropped
    // instead of reaching a transport that is being disposed.
    if (const auto transport = std::exchange(m_transport, nullptr)) co_await transport->DisposeAsync();
    NotifyOwner([this] { m_listener.OnEnd(); });
}
