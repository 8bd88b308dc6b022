#pragma once

#include "async/LightweightTask.h"
#include "net/core/CmdDesc.h"
#include "net/core/NetMessageRaw.h"
#include "net/core/PooledTask.h"

namespace BX::Network {

/// A message to send. Completes when the transport has sent it, or when it won't be sent any more.
///
/// It can be cancelled while it waits in a queue. Code that takes it from the queue to complete it or to work on it has
/// to capture it first, and is then its only owner.
class SendMessageTask final
    : public PooledTask<SendMessageTask, Duskel::Async::LightweightTask<Duskel::Async::EmptyTaskResult>> {
public:
    static base::Ref<SendMessageTask> Rent(base::Ref<CmdDesc> message, base::CancellationToken token);

    const NetMessageTypeInfo& MessageType() const noexcept { return *m_type; }
    Network::DeliveryMethod DeliveryMethod() const noexcept { return m_deliveryMethod; }
    int32_t SequenceChannel() const noexcept { return m_sequenceChannel; }

    /// Allows cancellation from now on.
    void RegisterCancellation();
    /// Prevents cancellation from now on. Returns false if the task has already completed; the caller must not use it
    /// any more then.
    bool TryCapture();

    base::Ref<CmdDesc> Message;     ///< until it is serialised into Bytes
    base::Ref<NetMessageRaw> Bytes; ///< for the transport
    /// The connection that logs a failure if the sender doesn't wait for the result.
    base::Ref<const NetworkConnection> LogsTo;

private:
    friend base::Ref<SendMessageTask> base::Make<SendMessageTask>();
    SendMessageTask() = default;
    void OnCompleted(const Duskel::Async::TaskOutcome<Duskel::Async::EmptyTaskResult>& outcome) override;
    void ReleaseResources() noexcept override;

    const NetMessageTypeInfo* m_type = nullptr;
    Network::DeliveryMethod m_deliveryMethod{};
    int32_t m_sequenceChannel = 0;
    base::CancellationToken m_token;
    base::CancellationRegistration m_cancellation;
};

}
