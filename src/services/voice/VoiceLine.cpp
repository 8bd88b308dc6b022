/*
 * Keeps a relay connection going on the network thread, from connecting to disposal. Run drives
 * it: Receive connects, sends the notes that had to wait and reads messages until there are no
 * more, and then Run cleans up and announces the end. Say can be called early, since it only posts
 * work to that thread. Incoming notes go to the owner's thread through Tell, but voices are
 * delivered directly.
 */
#include "services/voice/VoiceLine.h"

#include "logging/AotLog.h"
#include "net/core/NetworkThread.h"
#include "net/udp/RudpClient.h"

using Aldermoor::Logging::AotLog;
using BX::Network::NetworkThread;
using BX::Network::Rudp::RudpConfiguration;
using Duskel::Async::Task;

base::Ref<VoiceLine> VoiceLine::Open(RudpConfiguration relay, Listener listener) {
    auto line = base::Make<VoiceLine>(std::move(listener));
    // `relay` is a copy, so the caller's configuration stays as it was.
    relay.Purpose = VoiceWire::Purpose;
    relay.SimulationOptions = Simulation;
    line->Run(std::move(relay));
    return line;
}

void VoiceLine::Close() { m_closed.Cancel(); }

// ---- Sending

void VoiceLine::Say(VoiceNote note) {
    NetworkThread::Instance()->Post([self = base::Ref(this), note = std::move(note)]() mutable {
        if (self->m_transport)
            VoiceWire::Send(*self->m_transport, note);
        else
            self->m_waiting.push_back(std::move(note));
    });
}
void VoiceLine::Say(VoicePacket packet) {
    NetworkThread::Instance()->Post([self = base::Ref(this), packet = std::move(packet)] {
        if (self->m_transport) VoiceWire::Send(*self->m_transport, packet);
    });
}

// ---- Receiving

/// Calls the listener on the owner's thread, unless the connection was closed.
void VoiceLine::Tell(std::function<void()> what) {
    if (m_closed.IsCancellationRequested()) return;                   // the owner may be gone, too
    m_owner->Post([line = base::Weak(this), what = std::move(what)] { // the owner's thread may not accept any more work
        // Holding `self` during the call also protects the raw `this` that the callbacks capture.
        if (const auto self = line.Lock(); self && !self->m_closed.IsCancellationRequested()) what();
    });
}

void VoiceLine::Take(const BX::Network::NetMessageRaw& message) {
    // Handled without a switch of threads, so OnVoice can still run shortly after Close.
    if (VoiceWire::IsVoice(message)) return m_listener.OnVoice(VoiceWire::ReadPacket(message));
    Tell([this, note = VoiceWire::ReadNote(message)] { m_listener.OnNote(note); });
}

Task<> VoiceLine::Receive(RudpConfiguration relay) {
    const auto client = base::Make<BX::Network::Rudp::RudpClient>(std::move(relay));
    m_transport = co_await client->ConnectAsync(m_closed.Token());
    for (const VoiceNote& note : std::exchange(m_waiting, {})) VoiceWire::Send(*m_transport, note);
    // Registered only once there is a transport; before that, the token passed to ConnectAsync
    // covers a Close.
    const auto closing = m_closed.Token().Register([transport = m_transport] {
        NetworkThread::Instance()->Post([transport] { Duskel::Async::Ignore(transport->DisposeAsync()); });
    });
    auto& messages = m_transport->ReceivedMessages();
    // One wait may announce several messages, so the inner loop reads until none is left.
    while (co_await messages.WaitToReadAsync())
        for (base::Ref<BX::Network::NetMessageRaw> message; messages.TryRead(message);) Take(*message);
}

Duskel::Async::FireAndForget VoiceLine::Run(RudpConfiguration relay) {
    co_await NetworkThread::Enter();
    try {
        co_await Receive(std::move(relay));
    } catch (const base::OperationCanceledException&) {
    } catch (const base::Exception&) {
        AotLog::Warning(std::current_exception(), "The line for voices is broken.");
    }
    // Stands after the handlers, because C++ doesn't allow co_await inside a catch block.
    if (const auto transport = std::exchange(m_transport, nullptr)) co_await transport->DisposeAsync();
    // Also reached after Close, but Tell then drops the call, so OnEnd reports only a failed or
    // lost connection.
    Tell([this] { m_listener.OnEnd(); });
}
