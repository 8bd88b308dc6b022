#pragma once

#include "base/Object.h"

#include <string>

namespace engine {

/// Asks a host for a sign of life, once, and takes the time. It begins with the object and never waits in a call.
class Echo {
public:
    static constexpr int32_t None = -1;

    /// The host's name or its address.
    explicit Echo(std::string host);

    const std::string& Host() const noexcept { return m_host; }
    /// True after 5 seconds at the latest.
    bool IsDone() const noexcept;
    /// None while it isn't done, when no answer came, and where the system doesn't let the program ask.
    int32_t Milliseconds() const noexcept;

private:
    struct Answer;
    std::string m_host;
    base::Ref<Answer> m_answer;
};

}
