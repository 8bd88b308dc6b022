#pragma once

#include "logging/EngineLog.h"

namespace engine {

/// The log of the engine. What Debug writes, and every error that nobody caught, goes to the structured log and to all
/// who listen to IEngineLog::EventMessageReceived, on the thread that logged. They may log too; an error of theirs ends
/// in the structured log.
struct Log {
    /// Installs it for the rest of the program, since other threads may log until the very end. Later calls do nothing.
    static void Start();

    /// Gets every message. Who puts another in its place hands messages on to the one before.
    static std::atomic<ILogHandler*> Handler;
};

}
