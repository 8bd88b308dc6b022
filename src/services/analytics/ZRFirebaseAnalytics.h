#pragma once

#include "async/Task.h"
#include "base/DateTime.h"
#include "services/analytics/IAnalytics.h"

#include <set>

/// Sends events about the player to the analytics service. Nothing is sent before InitAsync or after Dispose.
class ZRFirebaseAnalytics final : public base::Object, public IAnalytics {
public:
    /// In gold. Smaller purchases of silver aren't reported.
    static constexpr int32_t SilverConvertionLogThreshold = 100;
    static constexpr int32_t SessionTimeoutInMinutes = 30; ///< a new session begins after this time without events

    static Duskel::Async::Task<> InitAsync();
    static void Dispose() { s_current = nullptr; }

    void SetUserId(int32_t accountID) override { m_user = accountID; }
    void SetSignupMethod(const std::string& method) override { m_signupMethod = method; }
    void LogEvent(const std::string& name, const EventParams& params) override;

private:
    [[clang::no_destroy]] static inline base::Ref<ZRFirebaseAnalytics> s_current;

    int32_t m_user = 0;
    std::string m_signupMethod;
    int32_t m_session = 0;
    base::DateTime m_lastEvent;
    std::set<std::string, std::less<>> m_loggedSingleEvents;
    BX::Core::Registered<IAnalytics> m_registered{*this};
};
