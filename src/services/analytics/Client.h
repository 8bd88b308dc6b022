#pragma once

#include "app/crashes/CrashReporter.h"
#include "app/profile/SmallSettings.h"
#include "core/utils/Singleton.h"

namespace BX::Analytics::Client {

/// What the analytics of this client need of the game. Who has it registers himself with Client::Init.
struct IClient : IAnalyticsService {
    /// The token under which messages reach this device from outside. It may come at once, later or never.
    virtual void RegisterRemoteNotification(Handler<std::string> onToken) = 0;
    /// Where the link wanted to lead that brought the player to the game, and all that is known of it.
    virtual void FetchDeferredAppLinkData(Handler<std::string, std::string> onLink) = 0;
    virtual void SaveProfile() = 0;
    virtual ::DeviceInfoSettings& DeviceInfoSettings() = 0;
    virtual std::string QualityName() const = 0;
};

struct Client {
    /// Throws InvalidOperationException when there is one already.
    static void Init(IClient& client);
    static void DeInit();
};

/// Messages from outside that reach the player also while he doesn't play.
struct IPushNotifications {
    virtual ~IPushNotifications() = default;
    /// Asks for a token, if the player wants notifications.
    virtual void RegisterRemoteNotification() = 0;
    ActionNative<std::string> EventPushTokenRecieved; ///< on the main thread
};

/// Knows the link that has brought the player to the game.
struct IAppLinks {
    struct Link {
        std::string Url, TargetUrl, RawResult;
    };
    virtual ~IAppLinks() = default;
    /// Answers on the main thread.
    virtual void FetchDeferredAppLinkData(Handler<const Link&> onLink) = 0;
};

}
