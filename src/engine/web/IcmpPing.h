#pragma once

#include "base/Object.h"

#include <string>

namespace engine {

/// Pings a host once and measures the time. Starts immediately and never blocks.
class IcmpPing {
public:
    static constexpr int32_t None = -1;

    /// Takes a host name or an address.
    explicit IcmpPing(std::string host);

    const std::string& Host() const noexcept { return m_host; }
    /// True when the answer has arrived or the ping has failed, for example after 5 seconds without an answer.
    bool IsDone() const noexcept;
    /// The round-trip time. None until it is done, if there was no reply, or if the system doesn't allow pings.
    int32_t Milliseconds() const noexcept;

private:
    struct Answer;
    std::string m_host;
    base::Ref<Answer> m_answer;
};

}
