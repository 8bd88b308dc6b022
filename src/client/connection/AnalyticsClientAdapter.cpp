#include "client/connection/AnalyticsClientAdapter.h"

#include "app/profile/Profile.h"
#include "client/battle/session/HostLog.h"
#include "engine/render/Quality.h"
#include "logging/Debug.h"
#include "net/core/NetExceptions.h"
#include "protocol/core/CommandBases.h"

using BX::Core::SingletonManual;
using namespace BX::Analytics::Client;
using namespace BX::Network;

void AnalyticsClientAdapter::Init() { Client::Init(*this); }
void AnalyticsClientAdapter::DeInit() { Client::DeInit(); }

bool AnalyticsClientAdapter::IsConnected() const {
    const Profile* profile = Profile::TryInstance();
    const auto host = m_host.Lock();
    return profile && profile->AuthenticationSettings.IsPrivacyPolicyAccepted && host && host->Connected();
}

/// The host handles messages in order, so it has received this one when it answers the ping.
Duskel::Async::Task<> AnalyticsClientAdapter::SendAsync(base::Ref<CmdDesc> message) {
    const auto host = IsConnected() ? m_host.Lock() : nullptr;
    if (!host)
        throw base::InvalidOperationException(
            "Can't send to the analytics service: no connection, or the privacy policy isn't accepted.");
    host->Send(std::move(message));
    co_await host->RequestAsync(CmdDesc::Get<ZR_MultiplayerCore::PingRequest>());
}

/// The list is emptied before the first callback is called, and an error in one callback doesn't affect the others.
template <class... A> static void InvokeAll(BXList<Handler<A...>>& waiting, const A&... answer) {
    for (const Handler<A...>& callback : std::exchange(waiting, {})) {
        try {
            callback.SafeInvoke(answer...);
        } catch (...) {
            Debug::LogError(base::ErrorText(std::current_exception()));
        }
    }
}

/// Also registers the device, unless an earlier call is still waiting for the token.
void AnalyticsClientAdapter::RegisterRemoteNotification(Handler<std::string> onToken) {
    m_callbacks.Add(std::move(onToken));
    const auto notifications = SingletonManual<IPushNotifications>::Instance();
    if (!notifications || m_callbacks.Count() > 1) return;
    notifications->EventPushTokenRecieved += Method<&AnalyticsClientAdapter::OnPushTokenRecieved>(this);
    notifications->RegisterRemoteNotification();
}

void AnalyticsClientAdapter::OnPushTokenRecieved(const std::string& token) {
    if (const auto notifications = SingletonManual<IPushNotifications>::Instance())
        notifications->EventPushTokenRecieved -= Method<&AnalyticsClientAdapter::OnPushTokenRecieved>(this);
    InvokeAll(m_callbacks, token);
}

void AnalyticsClientAdapter::FetchDeferredAppLinkData(Handler<std::string, std::string> onLink) {
    m_appLinkCallbacks.Add(std::move(onLink));
    if (const auto links = SingletonManual<IAppLinks>::Instance())
        links->FetchDeferredAppLinkData(Method<&AnalyticsClientAdapter::OnAppLinkRecieved>(this));
}

void AnalyticsClientAdapter::OnAppLinkRecieved(const IAppLinks::Link& link) {
    InvokeAll(m_appLinkCallbacks, link.TargetUrl, link.RawResult);
    if (link.Url.empty() && link.TargetUrl.empty()) return;
    HostLog::SendLogEventToHost("deferred_app_link", {{"deferred_app_link_url", link.Url},
                                                      {"deferred_app_link_target_url", link.TargetUrl},
                                                      {"deferred_app_link_raw_result", link.RawResult}});
}

void AnalyticsClientAdapter::SaveProfile() { Profile::Instance().Save(); }
DeviceInfoSettings& AnalyticsClientAdapter::DeviceInfoSettings() { return Profile::Instance().DeviceInfoSettings; }
std::string AnalyticsClientAdapter::QualityName() const { return engine::Quality::Current().Name; }
