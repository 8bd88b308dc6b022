#pragma once

#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "core/serialization/IBinaryData.h"
#include "net/core/NetMessageTypeInfo.h"

#include <concepts>
#include <optional>

// All communication with servers consists of messages: records of a class derived from CmdDesc. A simplified example:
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
//   auto message = CmdDesc::Get<CmdFindGameDesc>();                                 where it is sent
//   message->MpuID = account.ID;
//   connection.Send(std::move(message));
//
// Messages are pooled. Keep a base::Ref as long as you need one: when the last reference is released, the message is
// reset and returns to its pool.

namespace BX::Network {

class ICmdRequestDesc;
class NetworkConnection;

/// How a message was sent.
struct NetMessageSendInfo {
    NetMessageSendInfo() noexcept = default;
    /// Throws ArgumentException for a time that isn't in UTC, and for PreserveNewest without a time.
    explicit NetMessageSendInfo(NetMessageSendModes modes, std::optional<base::DateTime> timestamp = {});

    NetMessageSendModes Modes{};
    std::optional<base::DateTime> Timestamp;
};

/// How a message was received.
struct NetMessageReceiveInfo {
    base::Weak<NetworkConnection> Connection; ///< weak, since the connection's queues may hold this message
    int64_t ConnectionId = 0;
    bool IsLoopback = false;           ///< sent by this process itself
    base::CancellationToken OnAborted; ///< cancelled when the connection is aborted or stops listening
    base::DateTime Timestamp;          ///< in UTC
    std::optional<base::CancellationSource> Cancellation; ///< only for classes with a HandleTimeout

    /// Cancelled when the handling of the message should stop.
    base::CancellationToken CancellationToken() const { return Cancellation ? Cancellation->Token() : OnAborted; }
};

class CmdDesc : public base::Object, public base::IRecord, public Core::IBinaryData {
public:
    /// The version of the messages, which both sides compare. Set where the game declares its messages.
    static inline int32_t Version = 1;

    /// Returns a pooled message of this class, with a new ID if it is a request.
    template <std::derived_from<CmdDesc> M> static base::Ref<M> Get();

    // These throw InvalidOperationException if the information isn't available: in a message that isn't from a pool,
    // wasn't received or wasn't sent.
    const NetMessageTypeInfo& TypeInfo() const;
    const NetMessageReceiveInfo& ReceiveInfo() const;
    const NetMessageSendInfo& SendInfo() const;
    bool IsReceived() const noexcept { return m_receiveInfo.has_value(); }

    /// How this message is sent or was received.
    Network::DeliveryMethod DeliveryMethod{};
    int32_t SequenceChannel = 0;

    /// Returns the message as a request or an answer, or null if it is neither.
    virtual ICmdRequestDesc* AsRequestOrAnswer() noexcept { return nullptr; }

    /// Returns the class and its number, such as "CmdPingDesc[1]", or, with the format "json", everything except the
    /// secret members.
    std::string ToString(std::string_view format = {}) const;

    /// Called when a message has been read: from now on, it counts as received. Sets the time and the cancellation.
    void InitializeReceiveInfo(NetMessageReceiveInfo info);
    void InitializeSendInfo(const NetMessageSendInfo& info) { m_sendInfo = info; }

    WIRE_RECORD(CmdDesc)

protected:
    CmdDesc() noexcept = default;
    /// Called before the message returns to its pool. The members listed in DESCRIBE are already reset.
    virtual void Clear() {}

private:
    friend class NetMessagePool;
    void OnUnreferenced() const noexcept override;
    void Reset();

    const NetMessageTypeInfo* m_typeInfo = nullptr;
    std::optional<NetMessageReceiveInfo> m_receiveInfo;
    std::optional<NetMessageSendInfo> m_sendInfo;
};

/// Requests and answers. An answer has the ID of its request.
class ICmdRequestDesc : public CmdDesc {
public:
    /// Throws InvalidOperationException if it isn't set.
    uint32_t RequestID() const;
    void SetRequestID(uint32_t requestId) noexcept { m_requestId = requestId; }
    ICmdRequestDesc* AsRequestOrAnswer() noexcept final { return this; }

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

/// The base of all answers. Used directly, it only confirms that the request was executed.
class CmdResponseDesc : public ICmdRequestDesc {
public:
    WIRE_RECORD(CmdResponseDesc)
};

namespace NetMessageModule {

/// Returns a pooled message of a class that is only known at run time, with a new ID if it is a request.
base::Ref<CmdDesc> RentNetMessage(const NetMessageTypeInfo& type);

/// Frees all idle messages, and logs how well the sizes of the pools fit.
void ResetNetMessagePool();

}

template <std::derived_from<CmdDesc> M> base::Ref<M> CmdDesc::Get() {
    base::Ref<CmdDesc> message = NetMessageModule::RentNetMessage(NetMessageModule::GetNetMessageTypeInfo<M>());
    M* typed = static_cast<M*>(message.Get());
    return base::Ref<M>::Adopt(typed, message.Detach());
}

}
