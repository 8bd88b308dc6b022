/*
 * Gets this device's token from the push service and hands it to whoever has asked for it. The
 * functions of ZRFirebaseMessaging pass their calls on to the one object in s_messaging, and do
 * nothing while that is null. Registering asks for permission, puts the callback in a list and
 * starts the service; OnTokenReceived later empties that list. The token doesn't wait for the
 * player's answer, so a callback can get it before he has agreed.
 */
#include "services/reminders/FirebaseMessaging.h"

using Duskel::Async::Task;

namespace ZR_Client::Common::Mobile {

Task<std::string> FirebaseMessagingPlatformMobile::Setup() {
    const std::string error = co_await DefaultFirebaseApplication::Setup();
    if (error.empty() && m_enableMessagingOnStartup) EnableMessaging(true);
    co_return error;
}

void FirebaseMessagingPlatformMobile::EnableMessaging(bool enable) {
    // A repeated call must end here: a second subscription would make each token arrive twice.
    if (std::exchange(m_messagingEnabled, enable) == enable) return;
    if (enable) {
        // Subscribed before the start, so that a token that comes at once isn't missed.
        m_service->EventTokenReceived += Method<&FirebaseMessagingPlatformMobile::OnTokenReceived>(this);
        m_service->Start();
    } else {
        m_service->EventTokenReceived -= Method<&FirebaseMessagingPlatformMobile::OnTokenReceived>(this);
        m_service->Stop();
    }
}

Duskel::Async::FireAndForget FirebaseMessagingPlatformMobile::RequestPermission() {
    const Task<bool> answer = m_service->RequestPermissionAsync();
    DefaultFirebaseApplication::LogFirebaseTask(answer, "Request Permission");
    // Until the answer is there, AreNotificationsAccepted keeps its former value, which is false
    // at first.
    m_isAccepted = co_await answer;
}

void FirebaseMessagingPlatformMobile::RegisterNotifications(Handler<const std::string&> callback) {
    RequestPermission();
    // With a known token the callback runs before this method returns, and isn't kept for later
    // tokens.
    if (!m_messagingNotificationToken.empty()) return callback.SafeInvoke(m_messagingNotificationToken);
    m_tokenCallbacks.Add(std::move(callback));
    EnableMessaging(true);
}

void FirebaseMessagingPlatformMobile::OnTokenReceived(const std::string& token) {
    m_messagingNotificationToken = token;
    // The list is emptied before the first call, so each callback runs once, and one that
    // registers again doesn't change the list during the loop.
    for (const auto& callback : std::exchange(m_tokenCallbacks, {})) callback.SafeInvoke(token);
}

void FirebaseMessagingPlatformMobile::RegisterTopic(const std::string& topic, bool subscribe) {
    DefaultFirebaseApplication::LogFirebaseTask(m_service->SetTopicAsync(topic, subscribe),
                                                (subscribe ? "Subscribe to Topic: " : "Unsubscribe from Topic: ") +
                                                    topic);
}

void FirebaseMessagingPlatformMobile::SubscribeToTestingTopic() {
    DefaultFirebaseApplication::LogFirebaseTask(m_service->SetTopicAsync("Testing", /*isWanted*/ true),
                                                "Subscribe to Topic");
}

void FirebaseMessagingPlatformMobile::Dispose() {
    // Stopped first, so that no new token comes in after the fields are cleared.
    EnableMessaging(false);
    m_tokenCallbacks.Clear();
    m_messagingNotificationToken.clear();
}

}

using ZR_Client::Common::Mobile::FirebaseMessagingPlatformMobile;

// Not destroyed at the end of the program, when other static objects may already be gone.
[[clang::no_destroy]] static base::Ref<FirebaseMessagingPlatformMobile> s_messaging;

Task<> ZRFirebaseMessaging::InitAsync() {
    // s_messaging is set first, because requests can already arrive during the setup. The first call of
    // RegisterNotifications enables messaging.
    const auto platform = s_messaging = base::Make<FirebaseMessagingPlatformMobile>(/*enableMessagingOnStartup*/ false);
    const std::string error = co_await platform->Setup();
    // During the wait, Dispose or another InitAsync may have changed s_messaging. The local
    // reference keeps this platform alive until then, and the comparison keeps a late failure from
    // disposing of a newer one.
    if (!error.empty() && s_messaging == platform) Dispose();
}

void ZRFirebaseMessaging::Dispose() {
    // The pointer is cleared first, so a second call finds nothing to dispose of.
    if (const auto platform = std::exchange(s_messaging, nullptr)) platform->Dispose();
}

void ZRFirebaseMessaging::RegisterNotifications(Handler<const std::string&> callback) {
    if (s_messaging) s_messaging->RegisterNotifications(std::move(callback));
}
void ZRFirebaseMessaging::RegisterTopic(const std::string& topic, bool subscribe) {
    if (s_messaging) s_messaging->RegisterTopic(topic, subscribe);
}
bool ZRFirebaseMessaging::AreNotificationsAccepted() { return s_messaging && s_messaging->AreNotificationsAccepted(); }
