/*
 * Carries a message from the sender's queue to the transport in a pooled task, which
 * RegisterCancellation opens to cancellation and TryCapture closes to it again.
 */
#include "net/connections/SendMessageTask.h"

#include "net/connections/NetworkConnection.h"

namespace BX::Network {

base::Ref<SendMessageTask> SendMessageTask::Rent(base::Ref<CmdDesc> message, base::CancellationToken token) {
    auto task = Acquire();
    // Copied from the message, so that they stay available after Message has been cleared.
    task->m_type = &message->TypeInfo();
    task->m_deliveryMethod = message->DeliveryMethod;
    task->m_sequenceChannel = message->SequenceChannel;
    task->m_token = std::move(token);
    task->Message = std::move(message);
    return task;
}

void SendMessageTask::RegisterCancellation() {
    if (!m_token.CanBeCanceled()) return;
    // The weak reference keeps the registration from prolonging the task's life.
    m_cancellation = m_token.Register([self = base::Weak(this), token = m_token] {
        if (const auto task = self.Lock()) task->TryCancel(token);
    });
}

bool SendMessageTask::TryCapture() {
    // Ends the registration before the check; in the reverse order, a cancellation could still
    // complete the task in between.
    m_cancellation.Dispose();
    return !IsCompleted();
}

void SendMessageTask::OnCompleted(const Duskel::Async::TaskOutcome<Duskel::Async::EmptyTaskResult>& outcome) {
    if (LogsTo && outcome.CompletionCase == Duskel::Async::TaskCompletionCase::Faulted)
        LogsTo->Logger().Warning(outcome.ExceptionObject, "Failed to send network message.");
}

void SendMessageTask::ReleaseResources() noexcept {
    m_cancellation.Dispose();
    m_token = {};
    Message = nullptr;
    Bytes = nullptr;
    LogsTo = nullptr;
}

}
