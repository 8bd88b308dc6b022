#pragma once

#include "app/crashes/CrashReporter.h"
#include "app/profile/SmallSettings.h"
#include "core/utils/Singleton.h"

namespace BX::Analytics::Client {

/// The functions of the game that the analytics use. The implementation registers itself with Client::Init.
struct IClient : IAnalyticsService {
    /// Requests the token for push messages to this device. The callback can be called immediately, later or never.
    virtual void RegisterRemoteNotification(Handler<std::string> onToken) = 0;
    /// Passes the target of the link that led the player to the game, and the raw data about that link.
    virtual void FetchDeferredAppLinkData(Handler<std::string, std::string> onLink) = 0;
    virtual void SaveProfile() = 0;
    virtual ::DeviceInfoSettings& DeviceInfoSettings() = 0;
    virtual std::string QualityName() const = 0;
};

struct Client {
    /// Throws InvalidOperationException if a client is already registered.
    static void Init(IClient& client);
    static void DeInit();
};

/// Push messages, which reach players even while they aren't playing.
struct IPushNotifications {
    virtual ~IPushNotifications() = default;
    /// Requests a token, if the player allows notifications.
    virtual void RegisterRemoteNotification() = 0;
    ActionNative<std::string> EventPushTokenRecieved; ///< raised on the main thread
};

/// Finds the link that led the player to the game.
struct IAppLinks {
    struct Link {
        std::string Url, TargetUrl, RawResult;
    };
    virtual ~IAppLinks() = default;
    /// The handler is called on the main thread.
    virtual void FetchDeferredAppLinkData(Handler<const Link&> onLink) = 0;
};

}
