#pragma once

#include "core/utils/Singleton.h"
#include "services/analytics/EventNames.h"

#include <string>
#include <variant>
#include <vector>

// Interfaces of external analytics services. Each implementation registers itself as SingletonManual of its interface;
// without one, events are dropped.

struct EventParam {
    std::string Name;
    std::variant<int64_t, std::string, float> Value;
};
using EventParams = std::vector<EventParam>;

struct IAnalytics {
    virtual ~IAnalytics() = default;
    virtual void LogEvent(const std::string& name, const EventParams& params) = 0;
    /// Assigns all further events to this account. Called after the login.
    virtual void SetUserId(int32_t accountID) = 0;
    /// How the player logged in.
    virtual void SetSignupMethod(const std::string& method) = 0;
};

/// Example: LogEvent("building_upgrade_start", {{"building", "Smithy"}, {"level", 3}}).
inline void LogEvent(const std::string& name, const EventParams& params = {}) {
    if (const auto analytics = BX::Core::SingletonManual<IAnalytics>::Instance()) analytics->LogEvent(name, params);
}

/// Tracks which advert led a player to the game, and how far that player gets.
struct IAttribution {
    virtual ~IAttribution() = default;
    virtual void TrackEvent(const std::string& name, const EventParams& params) = 0;
    virtual void TrackLevelUp(int32_t level) = 0;
    /// Called when the player enters the village. Checks whether the player has become loyal, by playing for long or by
    /// paying.
    virtual void TrackLoyalUserCriteria(int32_t level, int32_t daysSinceRegistration, int32_t vipPoints) = 0;
};

inline void TrackEvent(const std::string& name, const EventParams& params = {}) {
    if (const auto attribution = BX::Core::SingletonManual<IAttribution>::Instance())
        attribution->TrackEvent(name, params);
}
