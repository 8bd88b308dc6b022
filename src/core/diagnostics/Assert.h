#pragma once

#include "base/Errors.h"

#include <optional>

namespace BX::Core {

using MaybeText = std::optional<std::string_view>;

/// Logs a failed assertion that the game can survive. The caller continues.
struct Assert {
    static void Throw(std::string_view message) noexcept;
};

/// Thrown by the engine's strong assertions after they have been logged.
class AssertException : public base::Exception {
public:
    explicit AssertException(std::string message) : Exception(std::move(message)) {}
};

/// Thrown by the checks in Guards.h. The message is built from the three texts, each of which may be missing.
class AssertionException : public base::Exception {
public:
    explicit AssertionException(MaybeText assertion, MaybeText because = {}, MaybeText additionalInfo = {},
                                std::exception_ptr innerException = nullptr);

    /// The condition that should be true.
    const std::optional<std::string> Assertion;
    const std::optional<std::string> Because;
    const std::optional<std::string> AdditionalInfo;
};

}
