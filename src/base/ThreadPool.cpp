#include "base/ThreadPool.h"

#include "base/RingQueue.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

namespace base {

using namespace std::chrono_literals;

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
    bool IsIdle() {
        std::lock_guard guard(m_mutex);
        return m_jobs.IsEmpty() && m_idleWorkers == m_workers;
    }

private:
    static constexpr auto Patience = std::chrono::milliseconds(20); // before a worker is added to blocked ones
    static constexpr size_t MaxWorkers = 500;

    struct Worker {
        std::condition_variable Woken;
        bool IsAsleep = false;
        Worker* NextAsleep = nullptr;
    };

    Pool() {
        Thread::Start("pool supervisor", [this] { Supervise(); });
        std::atexit([] { Get().End(); });
    }

    /// No job begins any more, and those that are about to end do so before what they use goes with the program.
    void End() {
        for (auto waited = 0ms; waited < Patience; waited += 1ms) {
            {
                std::lock_guard guard(m_mutex);
                m_isEnding = true;
                if (m_idleWorkers == m_workers) return;
            }
            std::this_thread::sleep_for(1ms);
        }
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
        Worker* worker = m_isWaking || m_jobs.IsEmpty() ? nullptr : m_lastAsleep;
        if (worker) {
            m_lastAsleep = worker->NextAsleep;
            worker->IsAsleep = false;
            m_isWaking = true;
        }
        lock.unlock();
        if (worker) worker->Woken.notify_one();
    }

    void Work() {
        std::unique_lock lock(m_mutex);
        Worker& self = m_unused ? *std::exchange(m_unused, m_unused->NextAsleep) : *new Worker;
        for (;;) {
            while (m_jobs.IsEmpty() || m_isEnding) Sleep(self, lock);
            --m_idleWorkers;
            ++m_started;
            Action job = m_jobs.Pop();
            UnlockAndWake(lock);
            Unhandled::Run(UnhandledKind::PoolJob, job);
            job = nullptr;
            lock.lock();
            ++m_idleWorkers;
            if (m_jobs.IsEmpty() && m_workers > m_usualWorkers && !m_isEnding) break; // was added to blocked ones
        }
        --m_workers;
        --m_idleWorkers;
        self.NextAsleep = std::exchange(m_unused, &self);
    }

    void Sleep(Worker& self, std::unique_lock<std::mutex>& lock) {
        self.IsAsleep = true;
        self.NextAsleep = std::exchange(m_lastAsleep, &self);
        self.Woken.wait(lock, [&] { return !self.IsAsleep; });
        m_isWaking = false;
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
    std::condition_variable m_becameShort;
    RingQueue<Action> m_jobs;
    size_t m_workers = 0;
    Worker* m_lastAsleep = nullptr; // woken first, since its caches are warm
    Worker* m_unused = nullptr;     // of those that have gone: somebody may still be about to wake them
    bool m_isWaking = false;
    size_t m_idleWorkers = 0; // also those that were woken or started and didn't get to their job yet
    uint64_t m_started = 0;
    bool m_isEnding = false;
};
}

void ThreadPool::Post(Action job) { Pool::Get().Post(std::move(job)); }
bool ThreadPool::IsIdle() { return Pool::Get().IsIdle(); }

}
