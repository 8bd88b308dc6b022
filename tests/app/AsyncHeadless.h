#pragma once

#include "async/Task.h"
#include "async/ThreadSyncContext.h"
#include "base/Thread.h"
#include "engine/Headless.h"

/// A running application, and tasks that go on as it runs.
struct AsyncHeadless : engine::Headless {
    /// Runs frames until it has ended, and throws its error.
    void Await(const Duskel::Async::Task<>& task) {
        StepUntil([&] { return task.IsCompleted(); });
        task.GetResult();
    }
    void StepUntil(const std::function<bool()>& condition) {
        while (!condition()) {
            base::Thread::Sleep(std::chrono::milliseconds(1)); // for the work on other threads
            m_context->Tick();
            App->Step(0.02);
        }
    }

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
};
