#pragma once

#include "base/SyncContext.h"

#include <deque>
#include <mutex>
#include <utility>

namespace Duskel::Async {

/// A context that runs its queue only when the test calls Run. It is the current context of the thread that created it,
/// for as long as it exists. Work that is still queued at the end, or posted later, never runs.
class TestContext {
public:
    TestContext() = default;
    TestContext(const TestContext&) = delete;
    ~TestContext() { m_queue->Close(); }
    /// Runs the queued work, including work that is queued meanwhile.
    void Run() {
        while (base::Action work = m_queue->Pop()) work();
    }

private:
    class Queue : public base::SyncContext {
    public:
        void Post(base::Action work) override {
            std::lock_guard guard(m_mutex);
            if (m_isOpen) m_work.push_back(std::move(work));
        }
        void Send(base::Action work) override { work(); }
        base::Action Pop() {
            std::lock_guard guard(m_mutex);
            if (m_work.empty()) return nullptr;
            base::Action work = std::move(m_work.front());
            m_work.pop_front();
            return work;
        }

        /// Releases the queued work, since it may keep the queue alive.
        void Close() {
            std::unique_lock guard(m_mutex);
            m_isOpen = false;
            const auto unfinished = std::exchange(m_work, {});
            guard.unlock(); // before the work is destroyed, which may post more
        }

    private:
        std::mutex m_mutex;
        std::deque<base::Action> m_work;
        bool m_isOpen = true;
    };

    base::Ref<Queue> m_queue = base::Make<Queue>();
    base::SyncContextScope m_scope{m_queue};
};

}
