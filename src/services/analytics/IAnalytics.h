#pragma once

#include "core/utils/Singleton.h"
#include "services/analytics/EventNames.h"

#include <string>
#include <variant>
#include <vector>

// Services outside of the game that count what players do. Each registers itself as SingletonManual of its interface;
// without it nobody is told.

struct EventParam {
    std::string Name;
    std::variant<int64_t, std::string, float> Value;
};
using EventParams = std::vector<EventParam>;

struct IAnalytics {
    virtual ~IAnalytics() = default;
    virtual void LogEvent(const std::string& name, const EventParams& params) = 0;
    /// Events count for this account from now on, since it is logged in.
    virtual void SetUserId(int32_t accountID) = 0;
    /// How he has logged in.
    virtual void SetSignupMethod(const std::string& method) = 0;
};

/// Tells analytics: LogEvent("building_upgrade_start", {{"building", "Smithy"}, {"level", 3}}).
inline void LogEvent(const std::string& name, const EventParams& params = {}) {
    if (const auto analytics = BX::Core::SingletonManual<IAnalytics>::Instance()) analytics->LogEvent(name, params);
}

/// Knows which advert has brought a player, and wants to know how far he comes.
struct IAttribution {
    virtual ~IAttribution() = default;
    virtual void TrackEvent(const std::string& name, const EventParams& params) = 0;
    virtual void TrackLevelUp(int32_t level) = 0;
    /// The player is in his village. Some of the game's makers want to know who stays long or pays.
    virtual void TrackLoyalUserCriteria(int32_t level, int32_t daysSinceRegistration, int32_t vipPoints) = 0;
};

inline void TrackEvent(const std::string& name, const EventParams& params = {}) {
    if (const auto attribution = BX::Core::SingletonManual<IAttribution>::Instance())
        attribution->TrackEvent(name, params);
}
