#include "client/village/ControllerTasks.h"

#include "app/web/RequestFailure.h"
#include "async/TaskFunctions.h"

using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

FireAndForget WaiterBehaviour::BeginWait(base::TimeSpan time, base::CancellationToken token,
                                         std::function<Task<>()> work) {
    constexpr base::TimeSpan MostTime = std::chrono::milliseconds(std::numeric_limits<int32_t>::max());
    for (;; time = RetryTime) try {
            co_await Duskel::Async::Delay(std::clamp(time, base::TimeSpan(), MostTime) + Reserve, token);
            token.ThrowIfCancellationRequested();
            co_await work();
            co_return;
        } catch (...) {
            if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
            if (token.IsCancellationRequested()) co_return;
        }
}
