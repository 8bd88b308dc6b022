#pragma once

#include "async/Task.h"

#include <optional>
#include <string>

/// Checks the requirements for analytics and push messages, once per run.
struct DefaultFirebaseApplication {
    /// nullopt before the check, empty if it succeeded.
    [[clang::no_destroy]] static inline std::optional<std::string> SetupError;
    /// Runs the check and returns its error.
    static Duskel::Async::Task<std::string> Setup();
    /// Logs the result of the task.
    static Duskel::Async::FireAndForget LogFirebaseTask(Duskel::Async::Task<> task, std::string message);
};

/// A service that needs this check.
struct IFirebasePlatform {
    virtual ~IFirebasePlatform() = default;
    /// Runs the check, and sets up the service if there is no error. Returns the error, or an empty text.
    virtual Duskel::Async::Task<std::string> Setup() = 0;
};
