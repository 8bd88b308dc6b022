#include "base/ThreadPool.h"

#include "base/RingQueue.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

namespace base {

namespace {
class Pool {
public:
    static Pool& Get() {
        static Pool& pool = *new Pool;
        return pool;
    }

    void Post(Action job) {
        std::unique_lock lock(m_mutex);
        m_jobs.Push(std::move(job));
        if (IsShort() && m_workers < m_usualWorkers) AddWorker();
        if (IsShort()) m_becameShort.notify_one();
        UnlockAndWake(lock);
    }

private:
    static constexpr auto Patience = std::chrono::milliseconds(20); // before a worker is added to blocked ones
    static constexpr auto IdleTime = std::chrono::seconds(10);      // before an added worker ends
    static constexpr size_t MaxWorkers = 500;

    Pool() {
        Thread::Start("pool supervisor", [this] { Supervise(); });
    }

    /// Some jobs have no worker that will take them at once.
    bool IsShort() const { return m_jobs.Size() > m_idleWorkers; }

    void AddWorker() {
        try {
            Thread::Start("pool", [this] { Work(); });
        } catch (const std::system_error&) {
            return; // no more threads to be had: the present ones do the work, and the supervisor tries again
        }
        ++m_workers;
        ++m_idleWorkers;
    }

    /// Wakes one worker at a time, which wakes the next when it finds more to do. Many short jobs so wake few workers.
    void UnlockAndWake(std::unique_lock<std::mutex>& lock) {
        const bool wakes = !m_isWaking && m_sleepers > 0 && !m_jobs.IsEmpty();
        m_isWaking |= wakes;
        lock.unlock();
        if (wakes) m_jobCame.notify_one();
    }

    void Work() {
        std::unique_lock lock(m_mutex);
        while (WaitForJob(lock)) {
            --m_idleWorkers;
            ++m_started;
            Action job = m_jobs.Pop();
            UnlockAndWake(lock);
            Unhandled::Run(UnhandledKind::PoolJob, job);
            job = nullptr;
            lock.lock();
            ++m_idleWorkers;
        }
        --m_workers;
        --m_idleWorkers;
    }

    /// False when the worker is one too many.
    bool WaitForJob(std::unique_lock<std::mutex>& lock) {
        while (m_jobs.IsEmpty()) {
            ++m_sleepers;
            const bool isWoken = m_jobCame.wait_for(lock, IdleTime) == std::cv_status::no_timeout;
            --m_sleepers;
            m_isWaking = false;
            if (!isWoken && m_jobs.IsEmpty() && m_workers > m_usualWorkers) return false;
        }
        return true;
    }

    void Supervise() {
        std::unique_lock lock(m_mutex);
        for (;;) {
            m_becameShort.wait(lock, [this] { return IsShort(); });
            const uint64_t started = m_started;
            lock.unlock();
            std::this_thread::sleep_for(Patience);
            lock.lock();
            if (IsShort() && m_started == started && m_workers < MaxWorkers) AddWorker();
        }
    }

    const size_t m_usualWorkers = std::max(4u, std::thread::hardware_concurrency());
    std::mutex m_mutex;
    std::condition_variable m_jobCame;
    std::condition_variable m_becameShort;
    RingQueue<Action> m_jobs;
    size_t m_workers = 0;
    size_t m_sleepers = 0;
    bool m_isWaking = false;
    size_t m_idleWorkers = 0; // also those that were woken or started and didn't get to their job yet
    uint64_t m_started = 0;
};
}

void ThreadPool::Post(Action job) { Pool::Get().Post(std::move(job)); }

}
