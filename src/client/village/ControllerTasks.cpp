/*
 * Turns a moment of the game's clock into a task: WaitUntil sleeps towards it in short steps, and
 * BeginWait runs work after it, starting over with a new time whenever a request fails.
 */
#include "client/village/ControllerTasks.h"

#include "app/web/RequestFailure.h"
#include "async/TaskFunctions.h"
#include "village/session/GameTime.h"

using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

Task<> WaiterBehaviour::WaitUntil(base::DateTime time, base::CancellationToken token) {
    constexpr base::TimeSpan MaxDelay = std::chrono::seconds(10);
    time = time + ClockTolerance;
    do {
        // The clamp keeps a step between zero and 10 seconds. With 25 seconds to go, the tolerance
        // makes it 26, so the steps are about 10, 10 and 6.
        co_await Duskel::Async::Delay(std::clamp(time - GameTime(), base::TimeSpan(), MaxDelay), token);
        token.ThrowIfCancellationRequested(); // the village and its clock may have ended in the meantime
    } while (GameTime() < time);
}

FireAndForget WaiterBehaviour::BeginWait(base::DateTime time, base::CancellationToken token,
                                         std::function<Task<>()> work) {
    for (;; time = GameTime() + RetryTime) try {
            co_await WaitUntil(std::max(time, GameTime()), token); // waits at least for ClockTolerance
            token.ThrowIfCancellationRequested();
            co_await work();
            co_return;
        } catch (...) {
            if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
            if (token.IsCancellationRequested()) co_return;
        }
}
