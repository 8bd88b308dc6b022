/*
 * Runs a shutdown step, either awaited or called directly, and turns its failure into a log entry
 * so that the caller continues with the next step.
 */
#include "app/singletons/EndSafely.h"

#include "app/singletons/EngineAsync.h"
#include "logging/AotLog.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;

// Call it only inside a catch block: elsewhere, std::current_exception() is null.
static void LogFailure() { AotLog::Error(std::current_exception(), "A part of the game failed to shut down."); }

Task<> EndSafely(Task<> end) {
    try {
        co_await end;
    } catch (const Duskel::Async::TaskAbandonedException&) {
        throw; // not a failure: everything was stopped, so the callers end silently, too
    } catch (...) {
        LogFailure();
    }
}

void EndSafely(const std::function<void()>& end) {
    try {
        end();
    } catch (...) {
        LogFailure();
    }
}

}
