#include "base/SyncContext.h"

#include "base/Thread.h"

namespace base {

namespace {
thread_local Ref<SyncContext> t_context;

/// Sets the event when the work that owns it is destroyed.
struct SetOnDestruction {
    explicit SetOnDestruction(std::shared_ptr<ManualResetEvent> event) noexcept : Event(std::move(event)) {}
    SetOnDestruction(SetOnDestruction&&) noexcept = default;
    ~SetOnDestruction() {
        if (Event) Event->Set();
    }
    std::shared_ptr<ManualResetEvent> Event;
};
}

SyncContext* SyncContext::Current() noexcept { return t_context.Get(); }

void SyncContext::SetCurrent(Ref<SyncContext> context) noexcept { t_context = std::move(context); }

void SyncContext::PostAndWait(Action work) {
    const auto ended = std::make_shared<ManualResetEvent>(); // shared, since an interrupt may end this call first
    Post([setAtEnd = SetOnDestruction(ended), work = std::move(work)]() mutable { work(); });
    ended->Wait();
}

}
