#pragma once

#include "WaitUntil.h"
#include "async/Task.h"
#include "async/ThreadSyncContext.h"
#include "base/Thread.h"
#include "engine/Headless.h"

/// A running application without a window. Asynchronous tasks continue in its frames.
struct AsyncHeadless : engine::Headless {
    /// Runs frames until the task has finished, and rethrows its error.
    void Await(Duskel::Async::Task<> task) {
        const auto waiting = AwaitTask(std::move(task));
        StepUntil([&] { return waiting.IsCompleted(); });
        waiting.GetResult();
    }
    /// Runs frames until the condition is true. The test fails if that takes minutes.
    void StepUntil(const std::function<bool()>& condition) {
        WaitUntil([&] {
            if (condition()) return true;
            base::Thread::Sleep(std::chrono::milliseconds(1)); // gives other threads time
            m_context->Tick();
            App->Step(0.02);
            return false;
        });
    }

private:
    /// Some awaitables, such as Yield(), only finish for a coroutine that awaits them.
    static Duskel::Async::Task<> AwaitTask(Duskel::Async::Task<> task) { co_await std::move(task); }

    const base::Ref<Duskel::Async::ThreadSyncContext> m_context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_scope{m_context};
};
