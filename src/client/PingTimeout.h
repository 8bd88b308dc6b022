#pragma once

#include "engine/web/IcmpPing.h"
#include "game/battle/session/TimeManager.h"

/// A ping to a host, with a short timeout.
class PingTimeout {
public:
    static constexpr int32_t Timeout = 1500; // milliseconds

    explicit PingTimeout(std::string address, int32_t timeout = Timeout)
        : EnginePing(std::move(address)),
          m_endTime(TimeManager::RealtimeSinceStartup() + static_cast<float>(timeout) / 1000) {}

    const engine::IcmpPing EnginePing;
    bool IsDone() const { return EnginePing.IsDone() || TimeManager::RealtimeSinceStartup() > m_endTime; }
    /// In milliseconds; -1 without an answer.
    int32_t Time() const { return EnginePing.IsDone() ? EnginePing.Milliseconds() : engine::IcmpPing::None; }

private:
    const float m_endTime;
};
