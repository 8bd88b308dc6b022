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

/// What a connection does when it can't go on with the error of a handler. Log: it writes the error down and ends by
/// itself. Throw: the error is also raised on the context where the connection handles its messages.
ENUM(ExceptionHandlePolicy, int32_t, Log, Throw)

/// One object of each class. Any thread.
class ConnectionData {
public:
    /// Makes it at the first use.
    template <class T> base::Ref<T> Get() {
        std::lock_guard guard(m_mutex);
        base::Ref<base::Object>& kept = m_objects[typeid(T)];
        if (!kept) kept = base::Make<T>();
        return base::Ref<T>(static_cast<T*>(kept.Get()));
    }
    /// Null for none.
    template <class T> base::Ref<T> Find() const {
        std::lock_guard guard(m_mutex);
        const auto found = m_objects.find(typeid(T));
        return found == m_objects.end() ? base::Ref<T>() : base::Ref<T>(static_cast<T*>(found->second.Get()));
    }
    /// Null takes it away.
    template <class T> void Set(base::Ref<T> object) {
        std::lock_guard guard(m_mutex);
        m_objects[typeid(T)] = std::move(object);
    }

private:
    mutable std::mutex m_mutex;
    std::unordered_map<std::type_index, base::Ref<base::Object>> m_objects;
};

/// What all connections share, whatever carries their bytes: sending, requests, and who handles what is received. Any
/// thread, unless it says otherwise.
///
/// A received message goes through the middlewares, the one added last first, then to the handler classes, to the
/// request that it answers, and to the handlers of its class that were added here. All of them see it. A message that
/// nobody handles ends a client's connection, and so does the error of a handler, unless it is a
/// HandleFailure::NotValid.
class NetworkConnection : public base::Object {
public:
    /// No other connection of this process has the same.
    const int64_t Id;
    // To be set before it connects:
    Network::ExceptionHandlePolicy ExceptionHandlePolicy{};
    std::unique_ptr<INetTrafficConsumer> TrafficConsumer = std::make_unique<INetTrafficConsumer>();
    /// A server and the connections that it accepts share another set.
    base::Ref<CmdHandlerContainer> HandlerClasses = CmdHandlerContainer::OfProgram();

    /// What other layers keep with the connection.
    ConnectionData Data;

    // ---- Sending

    /// Ends when the transport has sent the message, or fails with NetMessageSendException.
    Duskel::Async::Task<> SendAsync(base::Ref<CmdDesc> message, base::CancellationToken token = {}) {
        return DoSendAsync(std::move(message), std::move(token), Outcome::Awaited);
    }
    /// The same for who doesn't wait: a failure is logged.
    void Send(base::Ref<CmdDesc> message) { (void)DoSendAsync(std::move(message), {}, Outcome::Logged); }

    /// Sends the request and gives its answer. Fails with NetMessageSendException when the request wasn't sent, and
    /// with NetMessageReceiveException when the connection ends before the answer has come. There is no other limit of
    /// time than the token.
    template <class TResponse>
    Duskel::Async::Task<base::Ref<TResponse>> RequestAsync(base::Ref<CmdRequestDesc<>> request,
                                                           base::CancellationToken token = {}) {
        const NetMessageTypeInfo& type = NetMessageModule::GetNetMessageTypeInfo<TResponse>();
        base::Ref<CmdDesc> response =
            co_await Duskel::Async::Anywhere(AskAsync(std::move(request), &type, std::move(token)));
        auto* typed = static_cast<TResponse*>(response.Get());
        co_return base::Ref<TResponse>::Adopt(typed, response.Detach());
    }
    /// Sends a request whose class names its answer.
    template <class TRequest>
    requires requires { typename TRequest::Response; }
    auto RequestAsync(base::Ref<TRequest> request, base::CancellationToken token = {}) {
        return RequestAsync<typename TRequest::Response>(base::Ref<CmdRequestDesc<>>(std::move(request)),
                                                         std::move(token));
    }

    // ---- Who handles what is received

    template <std::derived_from<CmdDesc> T> void AddHandler(std::type_identity_t<Handler<T&>> handle) {
        DoAddHandler<T>({}, std::move(handle), false);
    }
    /// False when it wasn't there.
    template <std::derived_from<CmdDesc> T> bool RemoveHandler(std::type_identity_t<Handler<T&>> handle) {
        return DoRemoveHandler<T>({}, std::move(handle), false);
    }
    /// `validate` comes first, and may throw a HandleFailure. With `oneOff` the handler serves a single message.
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

    /// Lets a received message be handled. False when an error ends the connection, and nothing more must be handled.
    /// Throws NetMessageHandleException instead if the policy is to throw.
    Duskel::Async::Task<bool> HandleAsync(base::Ref<CmdDesc> message);
    /// Only shows it to everybody: the middlewares, and what comes behind them.
    Duskel::Async::Task<NetMessageHandleResult> TryHandle(base::Ref<CmdDesc> message) const;
    /// What comes behind the middlewares, but for the handler classes.
    NetMessageHandleResult TryRaiseConnectionHandlersAndResponses(const base::Ref<CmdDesc>& message);

    // ---- The connection itself

    /// Throw InvalidOperationException before it was connected.
    virtual base::DateTime ConnectTimestamp() const = 0;
    virtual const std::string& Url() const = 0;
    /// Begins to end it. The description may have up to 123 bytes.
    virtual void Disconnect(NetTransportCloseStatus status, std::optional<std::string> description = {}) = 0;

    /// Its lines tell of this connection, and those of the second also of the message.
    const AotLogger& Logger() const noexcept { return m_logger; }
    AotLogger CreateMessageLogger(const base::Ref<CmdDesc>& message) const;
    /// Writes a line of this type about what becomes of a message. Silent where the MPLogger's filter leaves it out.
    AotLogger CreateMessageLogger(const base::Ref<CmdDesc>& message, Core::LogType type) const;

protected:
    enum class Outcome : uint8_t { Awaited, Logged };

    NetworkConnection();
    ~NetworkConnection() override;
    virtual Duskel::Async::Task<> DoSendAsync(base::Ref<CmdDesc> message, base::CancellationToken token,
                                              Outcome outcome) = 0;
    /// The constructor of the derived class calls it.
    void SetLogger(AotLogger logger) { m_logger = std::move(logger); }

    // What follows when a message can't be handled. The log has it already.
    virtual void OnNotHandled(const CmdDesc& message) = 0;
    /// `rejection` is the first one among the errors, or null. Gives what HandleAsync does.
    virtual bool OnHandleFailed(const CmdDesc& message, std::exception_ptr error,
                                const HandleFailure::Rejected* rejection) = 0;

    /// No answer will come any more.
    void FailRequests(const std::string& reason);

private:
    struct Request;
    Duskel::Async::Task<base::Ref<CmdDesc>> AskAsync(base::Ref<CmdRequestDesc<>> request,
                                                     const NetMessageTypeInfo* response, base::CancellationToken token);
    void AddRequest(Request request);
    std::optional<Request> TakeRequest(uint32_t id, const NetMessageTypeInfo& response);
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
    bool MayIgnore(const base::Ref<CmdDesc>& message, const std::exception_ptr& failure) const;

    mutable std::mutex m_mutex;
    std::unordered_map<const NetMessageTypeInfo*, std::unique_ptr<NetMessageHandlerContainer>> m_handlerContainers;
    HandleNetMessage m_tryHandleMessage;
    std::vector<Request> m_requests;
    AotLogger m_logger;
};

}
