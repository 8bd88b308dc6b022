#pragma once

#include "async/LightweightTask.h"
#include "net/core/CmdDesc.h"
#include "net/core/NetMessageRaw.h"
#include "net/core/PooledTask.h"

namespace BX::Network {

/// One message on its way out: it ends when the transport has sent it, or nobody will.
///
/// Cancelling ends it as long as it waits in a queue. Whoever takes it from there and wants to end it, or to work on
/// it, captures it first; then it is his alone.
class SendMessageTask final
    : public PooledTask<SendMessageTask, Duskel::Async::LightweightTask<Duskel::Async::EmptyTaskResult>> {
public:
    static base::Ref<SendMessageTask> Rent(base::Ref<CmdDesc> message, base::CancellationToken token);

    const NetMessageTypeInfo& MessageType() const noexcept { return *m_type; }
    Network::DeliveryMethod DeliveryMethod() const noexcept { return m_deliveryMethod; }
    int32_t SequenceChannel() const noexcept { return m_sequenceChannel; }

    /// From here on a cancellation ends it.
    void RegisterCancellation();
    /// From here on it doesn't. False when it has ended: then leave it alone.
    bool TryCapture();

    base::Ref<CmdDesc> Message;     ///< until it is written into Bytes
    base::Ref<NetMessageRaw> Bytes; ///< for the transport
    /// The connection whose log tells of a failure, where the sender doesn't wait for one.
    base::Ref<const NetworkConnection> LogsTo;

private:
    friend base::Ref<SendMessageTask> base::Make<SendMessageTask>();
    SendMessageTask() = default;
    void OnCompleted(const Duskel::Async::TaskOutcome<Duskel::Async::EmptyTaskResult>& outcome) override;
    void Forget() noexcept override;

    const NetMessageTypeInfo* m_type = nullptr;
    Network::DeliveryMethod m_deliveryMethod{};
    int32_t m_sequenceChannel = 0;
    base::CancellationToken m_token;
    base::CancellationRegistration m_cancellation;
};

}
