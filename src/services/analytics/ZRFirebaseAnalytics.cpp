/*
 * Adds the session, the account and the sign-up method to each event and passes it to EventOutbox
 * for the "analytics" service.
 */
#include "services/analytics/ZRFirebaseAnalytics.h"

#include "base/Clock.h"
#include "logging/Debug.h"
#include "services/analytics/EventNames.h"
#include "services/analytics/EventOutbox.h"
#include "services/support/DefaultFirebaseApplication.h"

Duskel::Async::Task<> ZRFirebaseAnalytics::InitAsync() {
    // Created before the wait, so that events logged during Setup are accepted; if Setup reports
    // an error, the object is released again.
    s_current = base::Make<ZRFirebaseAnalytics>();
    const std::string error = co_await DefaultFirebaseApplication::Setup();
    if (error.empty()) co_return;
    Debug::LogError(error);
    Dispose();
}

void ZRFirebaseAnalytics::LogEvent(const std::string& name, const EventParams& params) {
    if (std::ranges::count(ZRFirebaseEvents::SingleEvents, name) > 0 && !m_loggedSingleEvents.insert(name).second)
        return;
    const base::DateTime now = base::Clock::Device().UtcNow();
    // Each event moves the start of the timeout. A gap of 31 minutes begins a new session, one of
    // exactly 30 doesn't. Repeated single events have returned above and so don't prolong a
    // session.
    if (now - std::exchange(m_lastEvent, now) > base::TimeSpan::FromMinutes(SessionTimeoutInMinutes)) ++m_session;
    base::Json event = EventOutbox::Describe(name, params);
    event.Set("session", m_session);
    // 0 means that no account has been set yet.
    if (m_user) event.Set("user", m_user);
    if (!m_signupMethod.empty()) event.Set("sign_up_method", m_signupMethod);
    EventOutbox::Instance().Add("analytics", std::move(event));
}
