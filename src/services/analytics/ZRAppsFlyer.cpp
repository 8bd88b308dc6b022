/*
 * Turns the player's progress into events for the "attribution" service and hands them to
 * EventOutbox, which does the sending. InitAsync registers the object as IAttribution, and the
 * other methods all report through TrackEvent, which filters repeats. What was sent once is
 * remembered in memory for single events and in LocalPrefs for the loyalty criteria.
 */
#include "services/analytics/ZRAppsFlyer.h"

#include "base/Describe.h"
#include "core/storage/ILocalPrefs.h"
#include "logging/AotLog.h"
#include "services/analytics/EventNames.h"
#include "services/analytics/EventOutbox.h"

using Duskel::Async::Task;

DESCRIBE(ZRAppsFlyer::LoyalUserCriteria, Name, Level, DaysSinceRegistration, VipPoints)
DESCRIBE(ZRAppsFlyer, Base<engine::Component>, _loyalUserCriteriaEntries)

Task<> ZRAppsFlyer::InitAsync() {
    m_registered.emplace(*this);
    TrackEvent(ZRAppsFlyerEvents::InstallBegin, {});
    return {};
}

Task<> ZRAppsFlyer::DisposeAsync() {
    m_registered.reset();
    // Single events can be sent again if the object is initialised anew.
    m_loggedSingleEvents.clear();
    return {};
}

void ZRAppsFlyer::TrackEvent(const std::string& name, const EventParams& params) {
    if (ZRAppsFlyerEvents::IsSingleEvent(name) && !m_loggedSingleEvents.insert(name).second) return;
    if (m_isDebugMode) Aldermoor::Logging::AotLog::Information("Attribution: {Event}", name);
    EventOutbox::Instance().Add("attribution", EventOutbox::Describe(name, params));
}

void ZRAppsFlyer::TrackLevelUp(int32_t level) {
    // Reports levels 2, 5, 10, 15 and so on: level 5 gives "levelup_5", level 7 nothing.
    if (level == 2 || level % 5 == 0) TrackEvent(base::Format("{0}_{1}", ZRAppsFlyerEvents::LevelUp, level), {});
}

void ZRAppsFlyer::TrackLoyalUserCriteria(int32_t level, int32_t daysSinceRegistration, int32_t vipPoints) {
    auto& prefs = BX::Core::Engine::LocalPrefs();
    bool hasAny = false;
    for (const auto& criteria : _loyalUserCriteriaEntries) {
        // The event's name is part of the key, so renaming a criterion makes it count as not yet
        // sent, and two entries with one name share a mark.
        const std::string key = LoyalUserCriteriaAppsFlyerPref + criteria.Name;
        // Reaching a value exactly is enough. With Level 10 and DaysSinceRegistration 7, a player
        // at level 10 qualifies on day 7 but not on day 6.
        if (prefs.GetInt(key, -1) == 1 || level < criteria.Level ||
            daysSinceRegistration < criteria.DaysSinceRegistration || vipPoints < criteria.VipPoints)
            continue;
        TrackEvent(criteria.Name, {});
        prefs.SetInt(key, 1);
        hasAny = true;
    }
    if (hasAny) prefs.Save();
}
