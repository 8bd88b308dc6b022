#include "app/singletons/EndSafely.h"

#include "app/singletons/EngineAsync.h"
#include "logging/AotLog.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;

static void Report() { AotLog::Error(std::current_exception(), "A service failed while it was shutting down."); }

Task<> EndSafely(Task<> end) {
    try {
        co_await end;
    } catch (const Duskel::Async::TaskAbandonedException&) {
        throw;
    } catch (...) {
        Report();
    }
}

void EndSafely(const std::function<void()>& end) {
    try {
        end();
    } catch (...) {
        Report();
    }
}

}
