#pragma once

#include "core/utils/Singleton.h"
#include "services/analytics/Client.h"

/// Subscribes players to news in their language, which is shown while the game is in the background. Does nothing
/// until the player is in the village and has completed the first battle. Main thread only.
class PushNotifications final : public BX::Core::Singleton<PushNotifications>,
                                public BX::Analytics::Client::IPushNotifications {
public:
    void RegisterRemoteNotification() override;
    void RegisterLanguageTopics();
    bool ShouldReceiveNotifications() const;

private:
    void Init() override;
    void TokenReceived(const std::string& token);

    Subscriptions m_subscriptions;
    const BX::Core::Registered<IPushNotifications> m_registered{*this};
};
