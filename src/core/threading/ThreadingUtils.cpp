/*
 * Runs an action once after a delay, through the runner in Settings if one is set, otherwise
 * through a timer that keeps itself alive.
 */
#include "core/threading/ThreadingUtils.h"

#include "base/Errors.h"
#include "base/Timer.h"

namespace BX::Core {

namespace {
/// The callback owns the timer and destroys it.
void RunByTimer(int32_t milliseconds, Handler<> action) {
    const auto timer = std::make_shared<std::optional<base::Timer>>();
    // The callback shares ownership of the optional that contains its own timer, so the timer
    // survives the return of this function.
    timer->emplace([timer, action = std::move(action)] {
        // Ends that cycle: the timer becomes a local, destroyed when the action returns or throws.
        const base::Timer ending = std::move(**timer);
        action();
    });
    (*timer)->Start(std::chrono::milliseconds(milliseconds));
}
}

void ThreadingUtils::RunDelayedAction(int32_t milliseconds, Handler<> action) {
    if (!action) throw base::ArgumentNullException("action");
    if (milliseconds < 0) throw base::ArgumentOutOfRangeException("milliseconds");
    (Settings::DelayedActionRunner ? Settings::DelayedActionRunner : RunByTimer)(milliseconds, std::move(action));
}

void Settings::SetMultithreadMode(bool enableMutexes, ThreadingUtils::DelayedActionDelegate runner) {
    IsMultithreadMode = true;
    IsMutexesEnabled = enableMutexes;
    DelayedActionRunner = std::move(runner);
}

}
