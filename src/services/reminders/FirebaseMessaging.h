#pragma once

#include "core/collections/BXList.h"
#include "services/reminders/PushService.h"
#include "services/support/DefaultFirebaseApplication.h"

namespace ZR_Client::Common {

struct IFirebaseMessagingPlatform {
    virtual ~IFirebaseMessagingPlatform() = default;
    /// Asks the player for permission if necessary. The callback gets the token of this device as soon as there is one.
    virtual void RegisterNotifications(Handler<const std::string&> callback) = 0;
    virtual void RegisterTopic(const std::string& topic, bool subscribe) = 0;
    /// True if the player has given permission.
    virtual bool AreNotificationsAccepted() const = 0;
};

namespace Mobile {

/// Passes the token of the push service to the callbacks that wait for it.
class FirebaseMessagingPlatformMobile final : public base::Object,
                                              public IFirebaseMessagingPlatform,
                                              public IFirebasePlatform {
public:
    /// The name of the build option of test versions. Nothing uses this constant at the moment.
    static constexpr const char* TopicTestingDefine = "LOGGER_DEBUG_ENABLE";

    explicit FirebaseMessagingPlatformMobile(bool enableMessagingOnStartup)
        : m_enableMessagingOnStartup(enableMessagingOnStartup) {}

    Duskel::Async::Task<std::string> Setup() override;
    void RegisterNotifications(Handler<const std::string&> callback) override;
    void RegisterTopic(const std::string& topic, bool subscribe) override;
    bool AreNotificationsAccepted() const override { return m_isAccepted; }
    /// Starts or stops receiving tokens from the service.
    void EnableMessaging(bool enable);
    void Dispose();

    // For the topic of test versions. Nothing calls these at the moment.
    void SubscribeToTestingTopic();
    static void ModifyTestingTopic(std::string& topic) { topic = "Testing" + topic; }

private:
    void OnTokenReceived(const std::string& token);
    Duskel::Async::FireAndForget RequestPermission();

    const bool m_enableMessagingOnStartup;
    BXList<Handler<const std::string&>> m_tokenCallbacks;
    std::string m_messagingNotificationToken;
    bool m_messagingEnabled = false, m_isAccepted = false;
    const base::Ref<PushService> m_service = base::Make<PushService>();
};

}
}

/// Push messages for the rest of the game. All calls are ignored before the setup, and if it has failed.
struct ZRFirebaseMessaging {
    static Duskel::Async::Task<> InitAsync();
    static void Dispose();
    static void RegisterNotifications(Handler<const std::string&> callback);
    static void RegisterTopic(const std::string& topic, bool subscribe);
    static bool AreNotificationsAccepted();
};
