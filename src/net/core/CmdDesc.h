#pragma once

#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "core/serialization/IBinaryData.h"
#include "net/core/NetMessageTypeInfo.h"

#include <concepts>
#include <optional>

// Every exchange with a server is made of messages: records of a class derived from CmdDesc.
//
//   struct CmdFindGameDesc : CmdDesc {                                              in its header
//       int32_t MpuID = -1;
//       std::string MpuToken;
//       WIRE_RECORD(CmdFindGameDesc)
//   };
//
//   DESCRIBE(CmdFindGameDesc, Base<CmdDesc>, MpuID, Secret(MpuToken))               in its source file
//   WIRE(CmdFindGameDesc, Base<CmdDesc>, MpuID, MpuToken)
//   MESSAGE(CmdFindGameDesc, 50002)
//
//   auto message = CmdDesc::Get<CmdFindGameDesc>();                                 wherever one is sent
//   message->MpuID = account.ID;
//   connection.Send(std::move(message));
//
// Messages are pooled. Who needs one holds a base::Ref; the last one to let go returns it to its pool, with the values
// of a new message in it.

namespace BX::Network {

class ICmdRequestDesc;
class NetworkConnection;

/// How a message was sent.
struct NetMessageSendInfo {
    NetMessageSendInfo() noexcept = default;
    /// Throws ArgumentException for a time that isn't universal, and for PreserveNewest without a time.
    explicit NetMessageSendInfo(NetMessageSendModes modes, std::optional<base::DateTime> timestamp = {});

    NetMessageSendModes Modes{};
    std::optional<base::DateTime> Timestamp;
};

/// How a message was received.
struct NetMessageReceiveInfo {
    base::Weak<NetworkConnection> Connection; ///< its queues may hold this very message
    int64_t ConnectionId = 0;
    bool IsLoopback = false;                              ///< it came from this very process
    base::CancellationToken OnAborted;                    ///< of the connection
    base::DateTime Timestamp;                             ///< universal time
    std::optional<base::CancellationSource> Cancellation; ///< only for classes with a HandleTimeout

    /// Cancelled when the handling of the message should end.
    base::CancellationToken CancellationToken() const { return Cancellation ? Cancellation->Token() : OnAborted; }
};

class CmdDesc : public base::Object, public base::IRecord, public Core::IBinaryData {
public:
    /// The version of the command set, which both ends compare. The command set itself puts it here.
    static inline int32_t Version = 1;

    /// A message of that class, with a new id if it is a request.
    template <std::derived_from<CmdDesc> M> static base::Ref<M> Get();

    // All of these throw InvalidOperationException where there is nothing to tell: in a message that isn't from a pool,
    // and in one that wasn't received.
    const NetMessageTypeInfo& TypeInfo() const;
    const NetMessageReceiveInfo& ReceiveInfo() const;
    const NetMessageSendInfo& SendInfo() const;
    bool IsReceived() const noexcept { return m_receiveInfo.has_value(); }

    /// How this one is sent, or was received.
    Network::DeliveryMethod DeliveryMethod{};
    int32_t SequenceChannel = 0;

    /// The message as a request or an answer; null for all others.
    virtual ICmdRequestDesc* AsRequest() noexcept { return nullptr; }

    /// "CmdPingDesc[1]", or with the format "json" all of it but for the secret members.
    std::string ToString(std::string_view format = {}) const;

    /// Marks a message that was just read as received. The time and the cancellation are added here.
    void InitializeReceiveInfo(NetMessageReceiveInfo info);
    void InitializeSendInfo(const NetMessageSendInfo& info) { m_sendInfo = info; }

    WIRE_RECORD(CmdDesc)

protected:
    CmdDesc() noexcept = default;
    /// Called before the message goes back to its pool. What DESCRIBE lists is cleared already.
    virtual void Clear() {}

private:
    friend class NetMessagePool;
    void OnUnreferenced() const noexcept override;
    void Reset();

    const NetMessageTypeInfo* m_typeInfo = nullptr;
    std::optional<NetMessageReceiveInfo> m_receiveInfo;
    std::optional<NetMessageSendInfo> m_sendInfo;
};

/// Requests and answers. An answer has the id of its request.
class ICmdRequestDesc : public CmdDesc {
public:
    /// Throws InvalidOperationException before it is set.
    uint32_t RequestID() const;
    void SetRequestID(uint32_t requestId) noexcept { m_requestId = requestId; }
    ICmdRequestDesc* AsRequest() noexcept final { return this; }

    WIRE_RECORD(ICmdRequestDesc)

private:
    std::optional<uint32_t> m_requestId;
};

/// A request that is answered by a TResponse. Any request is a CmdRequestDesc<>.
template <class TResponse = void> class CmdRequestDesc;
template <> class CmdRequestDesc<void> : public ICmdRequestDesc {};
template <class TResponse> class CmdRequestDesc : public CmdRequestDesc<> {
public:
    using Response = TResponse;
};

/// The base of all answers, and itself the answer that says no more than that the request was served.
class CmdResponseDesc : public ICmdRequestDesc {
public:
    WIRE_RECORD(CmdResponseDesc)
};

namespace NetMessageModule {

/// A message of a class that is only known at run time, with a new id if it is a request.
base::Ref<CmdDesc> RentNetMessage(const NetMessageTypeInfo& type);

/// Frees all idle messages and writes to the log how well the pools fitted.
void ResetNetMessagePool();

}

template <std::derived_from<CmdDesc> M> base::Ref<M> CmdDesc::Get() {
    base::Ref<CmdDesc> message = NetMessageModule::RentNetMessage(NetMessageModule::GetNetMessageTypeInfo<M>());
    M* typed = static_cast<M*>(message.Get());
    return base::Ref<M>::Adopt(typed, message.Detach());
}

}
