#pragma once

#include "async/Task.h"

#include <optional>
#include <string>

/// What analytics and pushes need before they begin. It is looked at once in the life of the program.
struct DefaultFirebaseApplication {
    /// None before the first look, and empty when all is well.
    [[clang::no_destroy]] static inline std::optional<std::string> SetupError;
    /// Gives that error.
    static Duskel::Async::Task<std::string> Setup();
    /// The log tells how it has ended.
    static Duskel::Async::FireAndForget LogFirebaseTask(Duskel::Async::Task<> task, std::string message);
};

/// A part of the game that needs it.
struct IFirebasePlatform {
    virtual ~IFirebasePlatform() = default;
    /// Gives the error, or an empty text.
    virtual Duskel::Async::Task<std::string> Setup() = 0;
};
