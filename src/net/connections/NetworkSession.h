#pragma once

#include "base/Json.h"
#include "net/connections/NetworkConnection.h"

namespace BX::Network {

class NetworkSession;

/// Adds handlers to a session when it connects, and removes them when it disconnects. Remove the listener from the
/// session before you destroy the listener.
class INetworkEventsListener {
public:
    virtual ~INetworkEventsListener() = default;
    virtual void SetNetworkHandlers(NetworkSession& session) = 0;
    virtual void RemoveNetworkHandlers(NetworkSession& session) = 0;
};

/// A connection as seen by game code: from connecting to disconnecting.
class NetworkSession : public NetworkConnection {
public:
    /// Throws OverflowException if the Id doesn't fit.
    int32_t ConnectionID() const;

    // Thread-safe. SetNetworkHandlers is called when the session connects, or when the listener is added to a connected
    // session. After that, RemoveNetworkHandlers is called when the session disconnects or the listener is removed. If
    // SetNetworkHandlers is still running at that time, RemoveNetworkHandlers is called when it ends.
    // RemoveNetworkListener doesn't wait for this call, so the listener must outlive the call.

    /// Throws InvalidOperationException if it was already added.
    void AddNetworkListener(INetworkEventsListener& listener);
    /// Throws InvalidOperationException if it wasn't added.
    void RemoveNetworkListener(INetworkEventsListener& listener);
    bool Connected() const noexcept { return m_connected; }

    using NetworkConnection::Send;
    void Send(base::Ref<CmdDesc> message, Network::DeliveryMethod deliveryMethod, int32_t sequenceChannel);

    /// From now on, every log line of the connection includes the members of this record, instead of those of the
    /// previous record.
    void SetLogDetails(std::optional<base::AnyRecord> details);

    /// For the users of the session.
    base::Ref<base::Object> Context;

protected:
    NetworkSession();
    /// Adds the properties for log lines. Thread-safe.
    virtual void Describe(base::Json& properties) const;

    // These notify the listeners when the connection starts or ends. Errors of listeners are logged. With the policy
    // Throw, the first error is thrown instead: by SetConnected immediately, without notifying the remaining listeners,
    // and by SetDisconnected after notifying all of them.

    void SetConnected();
    /// Also fails all waiting requests.
    void SetDisconnected(const std::string& reason);

    /// Runs listeners and event handlers. Depending on the policy, their errors are logged or passed on to the caller.
    template <class F, class... A>
    void CallUserCode(F call, std::string_view messageTemplate, const A&... values) const {
        try {
            call();
        } catch (...) {
            if (ExceptionHandlePolicy == Network::ExceptionHandlePolicy::Throw) throw;
            Logger().Fatal(std::current_exception(), messageTemplate, values...);
        }
    }

private:
    class Enricher;
    struct Listener;
    std::vector<base::Ref<Listener>> ChangeConnected(bool connected);
    void NotifyConnected(Listener& listener);
    void NotifyDisconnected(Listener& listener);
    void CallListener(void (INetworkEventsListener::*call)(NetworkSession&), Listener& listener,
                      std::string_view messageTemplate);

    std::mutex m_connectedMutex;
    std::vector<base::Ref<Listener>> m_listeners;
    std::atomic<bool> m_connected = false;
    mutable std::mutex m_logDetailsMutex;
    base::Json m_logDetails;
};

struct ThreadSafeUtils {
    /// Runs the action. Returns false and logs a warning if the session was already disposed.
    static bool SilentNetworkSession(NetworkSession& session, const std::function<void(NetworkSession&)>& action);
};

}
