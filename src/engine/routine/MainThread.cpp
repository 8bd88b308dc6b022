/*
 * Hands work from any thread to the main thread. Post fills a queue guarded by s_mutex, and Run
 * empties it once per call before it steps the long work, which belongs to the main thread alone.
 * Open must come first, since Post drops work while no main thread is set.
 */
#include "engine/routine/MainThread.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/ThreadPool.h"
#include "base/Unhandled.h"
#include "engine/routine/MainThreadWork.h"

#include <deque>

namespace engine {

namespace {
std::atomic<std::thread::id> s_mainThread{};
constinit std::mutex s_mutex;
[[clang::no_destroy]] constinit std::vector<base::Action> s_work; // empty while no application is running
[[clang::no_destroy]] std::deque<AnyRoutine> s_longWork;
constinit std::atomic<int32_t> s_preparingCount = 0;
constinit base::TimeSpan s_expectedUntil; // when the operation announced by Expect should end
// 1/250 s is 4 ms. The time is checked only between steps: if each takes 3 ms, the second starts
// at 3 ms and ends at 6 ms, and the third waits for the next frame.
constexpr base::TimeSpan TimeForLongWork(base::TimeSpan::TicksPerSecond / 250); // per frame
}

bool MainThread::IsCurrent() noexcept { return s_mainThread == std::this_thread::get_id(); }

void MainThread::Check() {
    if (!IsCurrent())
        throw base::InvalidOperationException("This can only be used on the main thread of a running application.");
}

void MainThread::Post(base::Action work) {
    std::lock_guard guard(s_mutex);
    // Checked under the lock, so that no work can slip into the queue after Close has emptied it.
    if (s_mainThread.load() != std::thread::id()) s_work.push_back(std::move(work));
}

void MainThreadWork::Open() {
    std::lock_guard guard(s_mutex);
    s_mainThread = std::this_thread::get_id();
}

void MainThreadWork::Close() {
    // Destroying work can run code that calls Post, which would deadlock if the lock were still
    // held.
    std::vector<base::Action> unrun; // these are destroyed after the lock is released
    std::deque<AnyRoutine> unfinished;
    std::lock_guard guard(s_mutex);
    s_mainThread = std::thread::id();
    unrun.swap(s_work);
    unfinished.swap(s_longWork);
}

void MainThreadWork::Run() {
    std::vector<base::Action> work;
    {
        std::lock_guard guard(s_mutex);
        // Actions run without the lock and may call Post themselves. What they post waits for the
        // next Run.
        work.swap(s_work);
    }
    for (base::Action& action : work) base::Unhandled::Run(base::UnhandledKind::Frame, action);
    const base::Clock& clock = base::Clock::Device();
    for (const base::TimeSpan start = clock.Elapsed();
         !s_longWork.empty() && (IsDeterministic || clock.Elapsed() - start < TimeForLongWork);) {
        bool hasEnded = true; // stays true if the step fails
        // Only the front routine is stepped, so the next one starts when it has ended. A step may
        // call Add, since appending to a deque leaves references to its elements valid.
        base::Unhandled::Run(base::UnhandledKind::Frame, [&] { hasEnded = !s_longWork.front().Step(); });
        if (hasEnded) s_longWork.pop_front();
    }
}

void MainThreadWork::Add(AnyRoutine longWork) { s_longWork.push_back(std::move(longWork)); }

void MainThreadWork::Prepare(base::Action work) {
    if (IsDeterministic) return base::Unhandled::Run(base::UnhandledKind::PoolJob, work);
    // Counted before posting, so that IsExpected is true from the moment this returns until the
    // job ends.
    ++s_preparingCount;
    base::ThreadPool::Post([work = std::move(work)]() mutable {
        base::Unhandled::Run(base::UnhandledKind::PoolJob, work);
        --s_preparingCount;
    });
}

// Replaces the previous end, even with an earlier one.
void MainThreadWork::Expect(base::TimeSpan time) { s_expectedUntil = base::Clock::Device().Elapsed() + time; }

bool MainThreadWork::IsExpected() noexcept {
    return s_preparingCount > 0 || !s_longWork.empty() || base::Clock::Device().Elapsed() < s_expectedUntil;
}
}
