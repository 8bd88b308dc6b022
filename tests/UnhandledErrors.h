#pragma once

#include "base/Errors.h"
#include "base/Unhandled.h"

/// Collects the errors that are reported as unhandled while this list exists.
class UnhandledErrors : public std::vector<std::string> {
public:
    /// `describe` makes the text of each error.
    explicit UnhandledErrors(std::string (*describe)(const std::exception_ptr&) = base::ErrorText)
        : m_subscription(
              base::Unhandled::Subscribe([this, describe](auto, const auto& error) { push_back(describe(error)); })) {}
    /// Returns the errors since the last call.
    std::vector<std::string> PopAll() { return std::exchange(static_cast<std::vector<std::string>&>(*this), {}); }

private:
    const base::Unhandled::Subscription m_subscription;
};
