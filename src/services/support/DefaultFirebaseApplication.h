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
};
