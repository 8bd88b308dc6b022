#pragma once

#include "base/Errors.h"

#include <optional>

namespace BX::Core {

using MaybeText = std::optional<std::string_view>;

/// A broken expectation that the game can survive: it is logged, and the caller goes on.
struct Assert {
    static void Throw(std::string_view message) noexcept;
};

/// Thrown by the engine-side strong assertions after they have been logged.
class AssertException : public base::Exception {
public:
    explicit AssertException(std::string message) : Exception(std::move(message)) {}
};

/// Thrown by the guards. The message is made of the three texts, each of which may be missing.
class AssertionException : public base::Exception {
public:
    explicit AssertionException(MaybeText assertion, MaybeText because = {}, MaybeText additionalInfo = {},
                                std::exception_ptr innerException = nullptr);

    /// What should hold.
    const std::optional<std::string> Assertion;
    const std::optional<std::string> Because;
    const std::optional<std::string> AdditionalInfo;
};

}
