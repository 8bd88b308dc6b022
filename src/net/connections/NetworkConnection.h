#pragma once

#include "logging/Logger.h"
#include "net/connections/HandleNetMessage.h"
#include "net/connections/NetTransportState.h"
#include "net/core/CmdHandler.h"
#include "net/core/HandleFailure.h"
#include "net/core/INetTrafficConsumer.h"
#include "net/core/NetMessageHandlerContainer.h"

#include <typeindex>
#include <unordered_map>

namespace BX::Network {

using Aldermoor::Logging::AotLogger;
struct NetworkDisconnectInfo;
class SendMessageTask;

/// The reaction of a client connection if a message handler fails with an error that can't be ignored. Log: logs the
/// error and disconnects. Throw: also raises the error on the context where the connection handles its messages.
ENUM(ExceptionHandlePolicy, int32_t, Log, Throw)

/// Holds one object of each class. Thread-safe.
class ConnectionData {
public:
    /// Creates the object if it doesn't exist.
    template <class T> base::Ref<T> Get() {
        std::lock_guard guard(m_mutex);
        base::Ref<base::Object>& object = m_objects[typeid(T)];
        if (!object) object = base::Make<T>();
        return base::Ref<T>(static_cast<T*>(object.Get()));
    }
    /// Returns null if there is none.
    template <class T> base::Ref<T> Find() const {
        std::lock_guard guard(m_mutex);
        const auto found = m_objects.find(typeid(T));
        return found == m_objects.end() ? base::Ref<T>() : base::Ref<T>(static_cast<T*>(found->second.Get()));
    }
    /// Null removes the object.
    template <class T> void Set(base::Ref<T> object) {
        std::lock_guard guard(m_mutex);
        m_objects[typeid(T)] = std::move(object);
    }

private:
    mutable std::mutex m_mutex;
    std::unordered_map<std::type_index, base::Ref<base::Object>> m_objects;
};

/// The base of all connections, whatever their transport: sending, requests, and handlers for received messages.
/// Thread-safe unless stated otherwise.
///
/// A received message passes through the middlewares, the last added first, then to the handler classes, to the request
/// that it answers, and to the handlers that this connection has for its class. All of them get it. A client connection
/// ends if a message isn't handled, or if a handler fails with anything but HandleFailure::NotValid.
class NetworkConnection : public base::Object {
public:
    /// Unique within the process.
    const int64_t Id;
    // Must be set before connecting:
    Network::ExceptionHandlePolicy ExceptionHandlePolicy{};
    std::unique_ptr<INetTrafficConsumer> TrafficConsumer = std::make_unique<INetTrafficConsumer>();
    /// Each server has its own set, and shares it with the connections that it accepts.
    base::Ref<CmdHandlerContainer> HandlerClasses = CmdHandlerContainer::ProgramHandlers();

    /// Objects that other layers attach to the connection.
    ConnectionData Data;

    // ---- Sending

    /// Completes when the transport has sent the message, or fails with NetMessageSendException.
    Duskel::Async::Task<> SendAsync(base::Ref<CmdDesc> message, base::CancellationToken token = {}) {
        return DoSendAsync(std::move(message), std::move(token), Outcome::Awaited);
    }
    /// Like SendAsync, but logs errors instead of returning them.
    void Send(base::Ref<CmdDesc> message) { (void)DoSendAsync(std::move(message), {}, Outcome::Logged); }

    /// Sends a request and returns its answer. Fails with NetMessageSendException if the request wasn't sent, and with
    /// NetMessageReceiveException if the connection ends before the answer arrives. The token is the only timeout.
    template <class TResponse>
    Duskel::Async::Task<base::Ref<TResponse>> RequestAsync(base::Ref<CmdRequestDesc<>> request,
                                                           base::CancellationToken token = {}) {
        const NetMessageTypeInfo& type = NetMessageModule::GetNetMessageTypeInfo<TResponse>();
        // OnThreadPool only switches threads if the task completes with a current context, and DoRequestAsync completes
        // without one. So answers can't overtake each other.
        base::Ref<CmdDesc> response =
            co_await Duskel::Async::OnThreadPool(DoRequestAsync(std::move(request), &type, std::move(token)));
        auto* typed = static_cast<TResponse*>(response.Get());
        co_return base::Ref<TResponse>::Adopt(typed, response.Detach());
    }
    /// Sends a request whose class defines the type of its answer.
    template <class TRequest>
    requires requires { typename TRequest::Response; }
    auto RequestAsync(base::Ref<TRequest> request, base::CancellationToken token = {}) {
        return RequestAsync<typename TRequest::Response>(base::Ref<CmdRequestDesc<>>(std::move(request)),
                                                         std::move(token));
    }

    // ---- Handlers for received messages

    template <std::derived_from<CmdDesc> T> void AddHandler(std::type_identity_t<Handler<T&>> handle) {
        DoAddHandler<T>(/*validate*/ {}, std::move(handle), /*oneOff*/ false);
    }
    /// Returns false if it wasn't added.
    template <std::derived_from<CmdDesc> T> bool RemoveHandler(std::type_identity_t<Handler<T&>> handle) {
        return DoRemoveHandler<T>(/*validate*/ {}, std::move(handle), false);
    }
    /// `validate` is called first, and may throw a HandleFailure. With `oneOff`, the handler is removed after one
    /// message.
    template <std::derived_from<CmdDesc> T>
    void DoAddHandler(std::type_identity_t<Handler<T&>> validate, std::type_identity_t<Handler<T&>> handle,
                      bool oneOff) {
        if (!handle) throw base::ArgumentNullException("handle");
        if (!GetHandlerContainer<T>().template TryAddGeneric<T>(std::move(validate), std::move(handle), oneOff))
            throw base::InvalidOperationException("Already added.");
    }
    template <std::derived_from<CmdDesc> T>
    bool DoRemoveHandler(std::type_identity_t<Handler<T&>> validate, std::type_identity_t<Handler<T&>> handle,
                         bool oneOff) {
        if (!handle) throw base::ArgumentNullException("handle");
        return GetHandlerContainer<T>().template TryRemoveGeneric<T>(std::move(validate), std::move(handle), oneOff);
    }
    void UseMiddleware(NetMessageHandleMiddleware middleware);

    /// Handles a received message. Returns false if an error ends the connection and nothing more may be handled.
    /// Throws NetMessageHandleException instead if the policy is Throw.
    Duskel::Async::Task<bool> HandleAsync(base::Ref<CmdDesc> message);
    /// Only passes the message to the middlewares and everything after them, without acting on the result.
    Duskel::Async::Task<NetMessageHandleResult> TryHandle(base::Ref<CmdDesc> message) const;
    /// Runs everything after the middlewares except the handler classes.
    NetMessageHandleResult TryRaiseConnectionHandlersAndResponses(const base::Ref<CmdDesc>& message);

    // ---- The connection itself

    // These two may throw InvalidOperationException before the connection is open.
    virtual base::DateTime ConnectTimestamp() const = 0;
    virtual const std::string& Url() const = 0;
    /// Starts disconnecting. The description may have up to 123 bytes.
    virtual void Disconnect(NetTransportCloseStatus status, std::optional<std::string> description = {}) = 0;

    /// The log lines contain information about this connection; those of CreateMessageLogger also about the message.
    const AotLogger& Logger() const noexcept { return m_logger; }
    AotLogger CreateMessageLogger(const base::Ref<CmdDesc>& message) const;
    /// Returns a logger for lines of this type about the handling of a message. It writes nothing if the filter of
    /// MPLogger excludes them.
    AotLogger CreateMessageLogger(const base::Ref<CmdDesc>& message, Core::LogType type) const;

protected:
    enum class Outcome : uint8_t { Awaited, Logged };

    NetworkConnection();
    ~NetworkConnection() override;
    virtual Duskel::Async::Task<> DoSendAsync(base::Ref<CmdDesc> message, base::CancellationToken token,
                                              Outcome outcome) = 0;
    /// Called by the constructor of the derived class.
    void SetLogger(AotLogger logger) { m_logger = std::move(logger); }

    // Called if a message had no handler, or if a handler failed. The error has already been logged.
    virtual void OnNotHandled(const CmdDesc& message) = 0;
    /// `rejection` is the first one among the errors, or null. Returns the result of HandleAsync.
    virtual bool OnHandleFailed(const CmdDesc& message, std::exception_ptr error,
                                const HandleFailure::Rejected* rejection) = 0;

    /// Fails all waiting requests, since their answers won't arrive any more.
    void FailRequests(const std::string& reason);

private:
    struct Request;
    Duskel::Async::Task<base::Ref<CmdDesc>> DoRequestAsync(base::Ref<CmdRequestDesc<>> request,
                                                           const NetMessageTypeInfo* response,
                                                           base::CancellationToken token);
    void AddRequest(Request request);
    std::optional<Request> PopRequest(uint32_t id, const NetMessageTypeInfo& response);
    bool TryAnswer(const base::Ref<CmdDesc>& message);

    template <class T> NetMessageHandlerContainer& GetHandlerContainer() {
        return GetHandlerContainer(NetMessageModule::GetNetMessageTypeInfo<T>());
    }
    NetMessageHandlerContainer& GetHandlerContainer(const NetMessageTypeInfo& type);
    NetMessageHandlerContainer* FindHandlerContainer(const NetMessageTypeInfo& type) const;

    Duskel::Async::Task<bool> FinishHandlingAsync(base::Ref<CmdDesc> message,
                                                  Duskel::Async::Task<NetMessageHandleResult> handling);
    bool ProcessHandleResult(const base::Ref<CmdDesc>& message, const NetMessageHandleResult& result);
    bool ProcessFailures(const base::Ref<CmdDesc>& message, const std::vector<std::exception_ptr>& failures);
    bool CanIgnore(const base::Ref<CmdDesc>& message, const std::exception_ptr& failure) const;

    mutable std::mutex m_mutex;
    std::unordered_map<const NetMessageTypeInfo*, std::unique_ptr<NetMessageHandlerContainer>> m_handlerContainers;
    HandleNetMessage m_tryHandleMessage;
    std::vector<Request> m_requests;
    AotLogger m_logger;
};

}
