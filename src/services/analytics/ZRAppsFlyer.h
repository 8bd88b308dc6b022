#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/collections/BXList.h"
#include "services/analytics/IAnalytics.h"

#include <set>

/// Reports the progress of players to the attribution service, which knows the adverts that led them to the game. The
/// launcher creates it before the player has accepted the privacy policy; until then, events are held back.
class ZRAppsFlyer final : public BX::Core::Engine::SingletonSceneObjectManual<ZRAppsFlyer>, public IAttribution {
public:
    /// The criteria for an event that reports a loyal player. It is sent only once per device.
    struct LoyalUserCriteria : base::IRecord {
        std::string Name; ///< the name of the event
        // The player must reach all of these values.
        int32_t Level = 0, DaysSinceRegistration = 0, VipPoints = 0;
        RECORD(LoyalUserCriteria)
    };
    static constexpr const char* LoyalUserCriteriaAppsFlyerPref = "LoyalUserCriteriaAppsFlyerPref";

    void TrackEvent(const std::string& name, const EventParams& params) override;
    void TrackLevelUp(int32_t level) override;
    void TrackLoyalUserCriteria(int32_t level, int32_t daysSinceRegistration, int32_t vipPoints) override;
    /// Also logs each event.
    void SetDebugMode() { m_isDebugMode = true; }
    RECORD(ZRAppsFlyer)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;

    BXList<LoyalUserCriteria> _loyalUserCriteriaEntries;
    std::set<std::string, std::less<>> m_loggedSingleEvents;
    bool m_isDebugMode = false;
    std::optional<BX::Core::Registered<IAttribution>> m_registered;
};
