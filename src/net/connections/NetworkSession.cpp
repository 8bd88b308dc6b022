/*
 * Tells listeners when a session starts and ends, so that each gets RemoveNetworkHandlers at most
 * once, and only after its SetNetworkHandlers call has ended. The list and the changes of the
 * connected flag are guarded by m_connectedMutex, but listeners are called without it, so calls
 * from several threads can meet. The atomic stage of each Listener then decides which thread makes
 * which call.
 */
#include "net/connections/NetworkSession.h"

#include "base/Json.h"
#include "logging/Logger.h"
#include "net/core/NetworkConnectionEnricher.h"

namespace BX::Network {

using base::Ref;

// An entry serves one connect and one disconnect: New, Notifying, Connected, Removed. If it is
// removed before connecting, it goes from New straight to Removed and its target gets no call.
struct NetworkSession::Listener : base::Object {
    explicit Listener(INetworkEventsListener& target) noexcept : Target(target) {}

    enum class Stage : uint8_t { New, Notifying, RemovedEarly, Connected, Removed }; // RemovedEarly: while Notifying
    INetworkEventsListener& Target;
    std::atomic<Stage> CurrentStage = Stage::New;

    bool Move(Stage from, Stage to) noexcept { return CurrentStage.compare_exchange_strong(from, to); }
};

class NetworkSession::Enricher : public NetworkConnectionEnricher {
public:
    explicit Enricher(const NetworkSession& session) : NetworkConnectionEnricher(session.Id), m_session(&session) {}

private:
    void GetProperties(base::Json& properties) const override {
        if (const auto session = m_session.Lock()) session->Describe(properties);
    }
    // Weak, because the session holds the logger that uses this enricher, and a strong reference
    // would keep both alive.
    const base::Weak<const NetworkSession> m_session;
};

NetworkSession::NetworkSession() { SetLogger(Aldermoor::Logging::AotLog::ForContext(base::Make<Enricher>(*this))); }

void NetworkSession::Describe(base::Json& properties) const {
    if (Connected()) properties.Set("ConnectTimestamp", ConnectTimestamp().ToString(base::DateTime::Iso8601));
    properties.Set("SourceContext", base::TypeName(typeid(*this)));
    std::lock_guard guard(m_logDetailsMutex);
    if (!m_logDetails.IsNull())
        for (const auto& [name, value] : m_logDetails.Members()) properties.Set(name, value);
}

void NetworkSession::SetLogDetails(std::optional<base::AnyRecord> details) {
    // Parsed before locking, so a failure leaves the previous details in place and log lines don't
    // wait for the parser.
    base::Json members = details ? base::Json::Parse(base::RecordText(*details)) : base::Json();
    std::lock_guard guard(m_logDetailsMutex);
    m_logDetails = std::move(members);
}

int32_t NetworkSession::ConnectionID() const {
    // 2147483647 is the last Id that fits; 2147483648 throws instead of turning negative.
    if (Id > std::numeric_limits<int32_t>::max()) throw base::OverflowException();
    return static_cast<int32_t>(Id);
}

void NetworkSession::AddNetworkListener(INetworkEventsListener& listener) {
    std::unique_lock guard(m_connectedMutex);
    if (std::ranges::any_of(m_listeners, [&](const auto& entry) { return &entry->Target == &listener; }))
        throw base::InvalidOperationException("Already added.");
    const auto added = m_listeners.emplace_back(base::Make<Listener>(listener));
    // Read under the same lock as the insertion. If SetConnected comes later, its copy of the list
    // has the new entry; if it came earlier, the flag is already true here.
    const bool connected = m_connected;
    guard.unlock();
    if (connected) NotifyConnected(*added);
}

void NetworkSession::RemoveNetworkListener(INetworkEventsListener& listener) {
    std::unique_lock guard(m_connectedMutex);
    const auto found =
        std::ranges::find_if(m_listeners, [&](const auto& entry) { return &entry->Target == &listener; });
    if (found == m_listeners.end()) throw base::InvalidOperationException("Not found.");
    const Ref<Listener> removed = std::move(*found);
    m_listeners.erase(found);
    guard.unlock();
    NotifyDisconnected(*removed);
}

std::vector<Ref<NetworkSession::Listener>> NetworkSession::ChangeConnected(bool connected) {
    std::lock_guard guard(m_connectedMutex);
    if (m_connected.exchange(connected) == connected)
        throw base::Exception(connected ? "Internal error: already connected." : "Internal error: not connected.");
    // Returns a copy, so that listeners run without the lock and may add or remove listeners
    // themselves.
    return m_listeners;
}

void NetworkSession::SetConnected() {
    for (const auto& listener : ChangeConnected(true)) NotifyConnected(*listener);
}

void NetworkSession::SetDisconnected(const std::string& reason) {
    const std::vector<Ref<Listener>> listeners = ChangeConnected(false);
    FailRequests(reason);
    std::exception_ptr failure;
    for (const auto& listener : listeners) {
        try {
            NotifyDisconnected(*listener);
        } catch (...) { // the other listeners must be notified too
            if (!failure) failure = std::current_exception();
        }
    }
    if (failure) std::rethrow_exception(failure);
}

void NetworkSession::NotifyConnected(Listener& listener) {
    using enum Listener::Stage;
    if (!listener.Move(New, Notifying)) return;
    const auto finish = [&] {
        // Fails only if NotifyDisconnected set RemovedEarly during the call and so left the
        // removal to this thread. Passing through Connected lets NotifyDisconnected make that call
        // now.
        if (listener.Move(Notifying, Connected)) return;
        listener.CurrentStage = Connected;
        NotifyDisconnected(listener);
    };
    try {
        CallListener(&INetworkEventsListener::SetNetworkHandlers, listener,
                     "Failed to execute NotifyConnected on {EventListenerType}.");
    } catch (...) {
        // Some handlers may have been added before the error. If the stage stayed at Notifying,
        // the listener would never get RemoveNetworkHandlers.
        finish();
        throw;
    }
    finish();
}

void NetworkSession::NotifyDisconnected(Listener& listener) {
    using enum Listener::Stage;
    // The checks follow the order of the stages, so if another thread advances the entry between
    // them, a later check still matches.
    if (listener.Move(New, Removed) || listener.Move(Notifying, RemovedEarly)) return;
    if (listener.Move(Connected, Removed))
        CallListener(&INetworkEventsListener::RemoveNetworkHandlers, listener,
                     "Failed to execute NotifyDisconnected on {EventListenerType}.");
}

void NetworkSession::CallListener(void (INetworkEventsListener::*call)(NetworkSession&), Listener& listener,
                                  std::string_view messageTemplate) {
    CallUserCode([&] { (listener.Target.*call)(*this); }, messageTemplate, base::TypeName(typeid(listener.Target)));
}

void NetworkSession::Send(Ref<CmdDesc> message, Network::DeliveryMethod deliveryMethod, int32_t sequenceChannel) {
    message->DeliveryMethod = deliveryMethod;
    message->SequenceChannel = sequenceChannel;
    Send(std::move(message));
}

// Exceptions other than ObjectDisposedException reach the caller. The action may have been partly
// executed when this returns false.
bool ThreadSafeUtils::SilentNetworkSession(NetworkSession& session,
                                           const std::function<void(NetworkSession&)>& action) {
    try {
        action(session);
        return true;
    } catch (const base::ObjectDisposedException&) {
        Core::Logger::LogWarning(std::current_exception());
        return false;
    }
}

}
