#include "net/connections/SendMessageTask.h"

#include "net/connections/NetworkConnection.h"
#include "net/core/ObjectPoolCore.h"

namespace BX::Network {

namespace {
/// Never destroyed, since other threads may still send while the process ends.
ObjectPoolCore<SendMessageTask>& Pool() {
    static auto& pool = *new ObjectPoolCore<SendMessageTask>;
    return pool;
}
}

base::Ref<SendMessageTask> SendMessageTask::Rent(base::Ref<CmdDesc> message, base::CancellationToken token) {
    SendMessageTask* idle = Pool().MayGet();
    if (idle) idle->Revive();
    auto task = idle ? base::Ref<SendMessageTask>::Adopt(idle) : base::Make<SendMessageTask>();
    task->m_type = &message->TypeInfo();
    task->m_deliveryMethod = message->DeliveryMethod;
    task->m_sequenceChannel = message->SequenceChannel;
    task->m_token = std::move(token);
    task->Message = std::move(message);
    return task;
}

void SendMessageTask::RegisterCancellation() {
    if (!m_token.CanBeCanceled()) return;
    m_cancellation = m_token.Register([self = base::Weak(this), token = m_token] {
        if (const auto task = self.Lock()) task->TryCancel(token);
    });
}

bool SendMessageTask::TryCapture() {
    m_cancellation.Dispose();
    return !IsCompleted();
}

void SendMessageTask::OnCompleted(const Duskel::Async::TaskOutcome<Duskel::Async::EmptyTaskResult>& outcome) {
    if (LogsTo && outcome.CompletionCase == Duskel::Async::TaskCompletionCase::Faulted)
        LogsTo->Logger().Warning(outcome.ExceptionObject, "Failed to send network message.");
}

void SendMessageTask::Free() noexcept {
    m_cancellation.Dispose();
    m_token = {};
    Message = nullptr;
    Bytes = nullptr;
    LogsTo = nullptr;
    Reuse();
    if (!Pool().TryReturn(this)) delete this;
}

}
