#pragma once

#include "base/Json.h"
#include "net/connections/NetworkConnection.h"

namespace BX::Network {

class NetworkSession;

/// Has handlers on a session as long as it is connected. It must be removed before it ends.
class INetworkEventsListener {
public:
    virtual ~INetworkEventsListener() = default;
    virtual void SetNetworkHandlers(NetworkSession& session) = 0;
    virtual void RemoveNetworkHandlers(NetworkSession& session) = 0;
};

/// A connection as game code uses it: from its connect to its disconnect.
class NetworkSession : public NetworkConnection {
public:
    /// Throws OverflowException for an Id that doesn't fit.
    int32_t ConnectionID() const;

    // Any thread. A listener is told once that the session is connected, also when it comes later, and then once that
    // it isn't any more, or that the listener was removed. Nobody waits for a listener: one that is removed while it is
    // being told of the connect has its second call right after the first.

    /// Throws InvalidOperationException when it was added before.
    void AddNetworkListener(INetworkEventsListener& listener);
    /// Throws InvalidOperationException when it is not there.
    void RemoveNetworkListener(INetworkEventsListener& listener);
    bool Connected() const noexcept { return m_connected; }

    using NetworkConnection::Send;
    void Send(base::Ref<CmdDesc> message, Network::DeliveryMethod deliveryMethod, int32_t sequenceChannel);

    /// The members of the record stand in every log line of the connection from now on. None takes them away.
    void SetLogDetails(std::optional<base::AnyRecord> details);

    /// What the users of the session keep with it.
    base::Ref<base::Object> Context;

protected:
    NetworkSession();
    /// Adds what its log lines tell of it. Any thread.
    virtual void Describe(base::Json& properties) const;

    // Called when the connection begins or ends. A listener that fails is logged, or with the policy Throw ends the
    // call; those after it are then told nothing of the connect.

    void SetConnected();
    /// Fails the requests too that still wait.
    void SetDisconnected(const std::string& reason);

    /// Runs the code of others. Its error goes where the policy says: to the log, or to the caller.
    template <class F, class... A> void CallOthers(F call, std::string_view messageTemplate, const A&... values) const {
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
    /// Does something with a session that may be disposed already: false then, which is only logged.
    static bool SilentNetworkSession(NetworkSession& session, const std::function<void(NetworkSession&)>& action);
};

}
