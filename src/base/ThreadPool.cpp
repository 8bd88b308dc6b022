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
        if (IsShortOfWorkers() && m_workers < m_defaultWorkers) AddWorker();
        if (IsShortOfWorkers()) m_workerNeeded.notify_one();
        UnlockAndWake(lock);
    }
    bool IsIdle() {
        std::lock_guard guard(m_mutex);
        return m_jobs.IsEmpty() && m_idleWorkers == m_workers;
    }

private:
    static constexpr auto StallTimeout = std::chrono::milliseconds(20); // until a worker is added because others block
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

    /// Starts no more jobs, and gives running jobs a moment to finish before static data that they use is destroyed.
    void End() {
        for (auto waited = 0ms; waited < StallTimeout; waited += 1ms) {
            {
                std::lock_guard guard(m_mutex);
                m_isEnding = true;
                if (m_idleWorkers == m_workers) return;
            }
            std::this_thread::sleep_for(1ms);
        }
    }

    /// True if there are more jobs than idle workers.
    bool IsShortOfWorkers() const { return m_jobs.Size() > m_idleWorkers; }

    void AddWorker() {
        try {
            Thread::Start("pool", [this] { Work(); });
        } catch (const std::system_error&) {
            return; // the system has no more threads: the existing workers continue, and the supervisor tries again
        }
        ++m_workers;
        ++m_idleWorkers;
    }

    /// Wakes only one worker, which wakes the next if it finds more work. This way, many short jobs wake only a few
    /// workers.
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
        Worker& self = m_endedWorkers ? *std::exchange(m_endedWorkers, m_endedWorkers->NextAsleep) : *new Worker;
        for (;;) {
            while (m_jobs.IsEmpty() || m_isEnding) Sleep(self, lock);
            --m_idleWorkers;
            ++m_startedJobs;
            Action job = m_jobs.Pop();
            UnlockAndWake(lock);
            Unhandled::Run(UnhandledKind::PoolJob, job);
            job = nullptr;
            lock.lock();
            ++m_idleWorkers;
            if (m_jobs.IsEmpty() && m_workers > m_defaultWorkers && !m_isEnding)
                break; // extra workers are no longer needed
        }
        --m_workers;
        --m_idleWorkers;
        self.NextAsleep = std::exchange(m_endedWorkers, &self);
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
            m_workerNeeded.wait(lock, [this] { return IsShortOfWorkers(); });
            const uint64_t started = m_startedJobs;
            lock.unlock();
            std::this_thread::sleep_for(StallTimeout);
            lock.lock();
            if (IsShortOfWorkers() && m_startedJobs == started && m_workers < MaxWorkers) AddWorker();
        }
    }

    const size_t m_defaultWorkers = std::max(4u, std::thread::hardware_concurrency());
    std::mutex m_mutex;
    std::condition_variable m_workerNeeded;
    RingQueue<Action> m_jobs;
    size_t m_workers = 0;
    Worker* m_lastAsleep = nullptr;   // woken first, since its caches are warm
    Worker* m_endedWorkers = nullptr; // of ended threads; kept, since a late notify_one may still use them
    bool m_isWaking = false;          // a worker was woken, but hasn't continued yet
    size_t m_idleWorkers = 0;         // including those that were woken or started but haven't taken a job yet
    uint64_t m_startedJobs = 0;
    bool m_isEnding = false;
};
}

void ThreadPool::Post(Action job) { Pool::Get().Post(std::move(job)); }
bool ThreadPool::IsIdle() { return Pool::Get().IsIdle(); }

}
