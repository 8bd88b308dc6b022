#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/collections/BXList.h"
#include "services/analytics/IAnalytics.h"

#include <set>

/// Tells the attribution service how far players come that an advert has brought. The launcher has it, from before the
/// player has agreed to anything: what happens until then waits for his word.
class ZRAppsFlyer final : public BX::Core::Engine::SingletonSceneObjectManual<ZRAppsFlyer>, public IAttribution {
public:
    /// What makes a player loyal: that he stays long, or pays. It is told once in his life on this device.
    struct LoyalUserCriteria : base::IRecord {
        std::string Name; ///< of the event
        // At least.
        int32_t Level = 0, DaysSinceRegistration = 0, VipPoints = 0;
        RECORD(LoyalUserCriteria)
    };
    static constexpr const char* LoyalUserCriteriaAppsFlyerPref = "LoyalUserCriteriaAppsFlyerPref";

    void TrackEvent(const std::string& name, const EventParams& params) override;
    void TrackLevelUp(int32_t level) override;
    void TrackLoyalUserCriteria(int32_t level, int32_t daysSinceRegistration, int32_t vipPoints) override;
    /// The log has each event, too.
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
