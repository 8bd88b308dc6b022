#pragma once

#include "base/Errors.h"

#include <chrono>
#include <mutex>
#include <set>

namespace base {

/// Limits how often an error is reported that may occur in every frame. Thread-safe.
class ErrorThrottle {
public:
    /// True once per minute for errors with the same message.
    bool IsNew(const std::exception_ptr& error) {
        const auto now = std::chrono::steady_clock::now();
        std::lock_guard guard(m_lock);
        if (now - m_begin > std::chrono::minutes(1)) {
            m_begin = now;
            m_reportedErrors.clear();
        }
        return m_reportedErrors.insert(ErrorTypeName(error) + ErrorMessage(error)).second;
    }

private:
    std::mutex m_lock;
    std::chrono::steady_clock::time_point m_begin;
    std::set<std::string> m_reportedErrors;
};

}
