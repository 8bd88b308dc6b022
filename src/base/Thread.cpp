#include "base/Thread.h"

#include "base/CrashStack.h"
#include "base/Errors.h"
#include "base/Unhandled.h"

#include <pthread.h>

namespace base {

namespace {
thread_local Thread* t_current = nullptr; // owns a reference
std::atomic<int32_t> s_lastId = 0;
}

Thread::Thread(std::string name) : m_id(++s_lastId), m_name(std::move(name)) {}

Ref<Thread> Thread::Start(std::string name, Action work) {
    auto thread = Ref<Thread>::Adopt(new Thread(std::move(name)));
    std::thread([thread, work = std::move(work)]() mutable {
        const CrashStack crashStack;
        pthread_setname_np(pthread_self(), thread->Name().substr(0, 15).c_str());
        Attach(std::move(thread));
        Unhandled::Run(UnhandledKind::Thread, work);
    }).detach();
    return thread;
}

Thread& Thread::Current() {
    if (!t_current) [[unlikely]]
        Attach(Ref<Thread>::Adopt(new Thread("")));
    return *t_current;
}

void Thread::Attach(Ref<Thread> thread) {
    struct Detacher {
        ~Detacher() {
            const auto ended = Ref<Thread>::Adopt(std::exchange(t_current, nullptr));
            ended->MarkStopped();
        }
    };
    t_current = thread.Get();
    thread.Detach();                // t_current owns the reference now
    thread_local Detacher detacher; // destroyed when the thread ends
}

void Thread::MarkStopped() noexcept {
    m_state.store(ThreadState::Stopped, std::memory_order_release);
    m_stoppedEvent.Set();
}

void Thread::Interrupt() {
    m_isInterrupted = true;
    std::unique_lock guard(m_waitMutex);
    while (m_wait) {
        // The notification only reaches a thread that has released the wait's mutex. But never block on this mutex
        // here: a thread that enters or leaves a wait holds it while it locks m_waitMutex.
        std::mutex& mutex = *m_wait->m_lock.mutex();
        if (mutex.try_lock()) {
            mutex.unlock();
            m_wait->m_condition.notify_all();
            return;
        }
        guard.unlock();
        std::this_thread::yield();
        guard.lock();
    }
}

void Thread::Abort() { throw NotSupportedException("Threads can't be aborted."); }

void Thread::Sleep(std::chrono::nanoseconds duration) { ManualResetEvent().Wait(duration); }

Thread::BlockingWait::BlockingWait(std::unique_lock<std::mutex>& lock, std::condition_variable& changed)
    : m_thread(Current()), m_lock(lock), m_condition(changed) {
    std::lock_guard guard(m_thread.m_waitMutex);
    m_thread.m_wait = this;
    m_thread.m_state.store(ThreadState::Waiting, std::memory_order_release);
}

Thread::BlockingWait::~BlockingWait() {
    std::lock_guard guard(m_thread.m_waitMutex);
    m_thread.m_wait = nullptr;
    m_thread.m_state.store(ThreadState::Running, std::memory_order_release);
}

bool Thread::BlockingWait::Block(Clock::time_point deadline) {
    if (m_thread.m_isInterrupted.exchange(false)) throw ThreadInterruptedException();
    if (deadline != Never) return m_condition.wait_until(m_lock, deadline) == std::cv_status::no_timeout;
    m_condition.wait(m_lock);
    return true;
}

void ManualResetEvent::Set() noexcept {
    std::lock_guard guard(m_mutex);
    m_isSet = true;
    m_condition.notify_all(); // inside the lock, since a waiter may destroy the event as soon as it gets the lock
}

void ManualResetEvent::Reset() noexcept {
    std::lock_guard guard(m_mutex);
    m_isSet = false;
}

void ManualResetEvent::Wait() {
    std::unique_lock lock(m_mutex);
    Thread::WaitUntil(lock, m_condition, [this] { return m_isSet; });
}

bool ManualResetEvent::Wait(std::chrono::nanoseconds timeout) {
    std::unique_lock lock(m_mutex);
    return Thread::WaitUntil(
        lock, m_condition, [this] { return m_isSet; }, Thread::After(timeout));
}

void ManualResetEvent::WaitUninterrupted() noexcept {
    std::unique_lock lock(m_mutex);
    m_condition.wait(lock, [this] { return m_isSet; });
}

}
