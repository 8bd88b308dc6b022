#pragma once

#include "base/Errors.h"
#include "base/Unhandled.h"

/// The errors that nothing has handled since this list was created.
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
