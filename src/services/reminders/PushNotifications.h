#pragma once

#include "core/utils/Singleton.h"
#include "services/analytics/Client.h"

/// Brings the player news while he looks at something else, in his language: once he is in his village, and knows from
/// the first battle what the game is. Main thread only.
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
