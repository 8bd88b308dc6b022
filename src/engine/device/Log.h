#pragma once

#include "logging/EngineLog.h"

namespace engine {

/// The engine's log. Everything that Debug writes, and every unhandled error that ends the game, goes to the structured
/// log and to the subscribers of IEngineLog::EventMessageReceived, on the thread that logged it. Subscribers may write
/// to the log themselves; if one fails, its error only goes to the structured log.
struct Log {
    /// Installs the log permanently, since other threads may write to it until the program exits. Further calls have no
    /// effect.
    static void Start();

    /// Receives every message. A replacement must forward the messages to the previous handler.
    static std::atomic<ILogHandler*> Handler;
};

}
