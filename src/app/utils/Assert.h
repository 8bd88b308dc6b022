#pragma once

#include "core/diagnostics/Assert.h"
#include "logging/Debug.h"

#include <concepts>

namespace BX::Core::Engine {

/// Reports failed assertions together with the object that they are about. A message may be a function, which is only
/// called if the assertion fails.
struct Assert {
    /// Only logs the message, despite its name.
    static void Throw(const std::string& message, const base::Object* context = nullptr) {
        Debug::LogAssert(message, context);
    }

    /// Only logs the failure; the caller continues.
    static void Test(bool comparison, const base::Object* context = nullptr) { Test(comparison, "ASSERTED!", context); }
    template <class M>
    static void Test(bool comparison, const M& message,
                     const base::Object* context = nullptr) requires(!std::convertible_to<M, const base::Object*>) {
        if (!comparison) Throw(TextOf(message), context);
    }

    /// Logs the failure and throws AssertException.
    static void TestStrong(bool comparison, const base::Object* context = nullptr) {
        TestStrong(comparison, "ASSERTED!", context);
    }
    template <class M>
    static void
    TestStrong(bool comparison, const M& message,
               const base::Object* context = nullptr) requires(!std::convertible_to<M, const base::Object*>) {
        if (comparison) return;
        const auto error = std::make_exception_ptr(AssertException(TextOf(message)));
        Debug::LogException(error, context);
        std::rethrow_exception(error);
    }

private:
    template <class M> static std::string TextOf(const M& message) {
        if constexpr (std::invocable<M>)
            return message();
        else
            return std::string(message);
    }
};

}
