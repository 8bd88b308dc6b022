/*
 * Checks once whether the settings of the external services can be loaded, and turns the outcome
 * of tasks into log lines. Setup and LogFirebaseTask don't depend on each other.
 */
#include "services/support/DefaultFirebaseApplication.h"

#include "engine/resources/Resources.h"
#include "logging/Logger.h"
#include "services/support/ExternalServices.h"

Duskel::Async::Task<std::string> DefaultFirebaseApplication::Setup() {
    // A failure is kept as well, so later calls return it without trying again.
    if (!SetupError)
        SetupError = engine::Resources::Load<ExternalServices>(ExternalServices::Path)
                         ? ""
                         : "Failed to resolve firebase dependencies, status: UnavailableMissing";
    return *SetupError;
}

Duskel::Async::FireAndForget DefaultFirebaseApplication::LogFirebaseTask(Duskel::Async::Task<> task,
                                                                         std::string message) {
    using BX::Core::Logger;
    // Nobody awaits this coroutine, so exceptions of the task have to end here.
    try {
        co_await task;
        Logger::Log(message + " completed");
    } catch (const base::OperationCanceledException&) {
        Logger::Log(message + " canceled.");
    } catch (...) {
        Logger::Log(message + " encountered an error.");
        Logger::Log(base::ErrorText(std::current_exception()));
    }
}
