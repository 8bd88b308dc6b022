#pragma once

#include "base/DateTime.h"
#include "core/events/Event.h"

// The platform that shows notifications, as the rest of the game sees it.

namespace ZR_Client::Common {

class INotification : public base::Object {
public:
    using Number = std::optional<int32_t>;
    using Text = std::string;

    virtual Number Id() const = 0;
    virtual void SetId(Number id) = 0;
    virtual Text Title() const = 0;
    virtual void SetTitle(Text title) = 0;
    virtual Text Body() const = 0;
    virtual void SetBody(Text body) = 0;
    virtual Text Subtitle() const = 0;
    virtual void SetSubtitle(Text subtitle) = 0;
    virtual Text Group() const = 0;
    virtual void SetGroup(Text group) = 0;
    virtual Number BadgeNumber() const = 0;
    virtual void SetBadgeNumber(Number number) = 0;
    virtual std::optional<base::DateTime> DeliveryTime() const = 0; ///< in local time, like all times here
    virtual void SetDeliveryTime(std::optional<base::DateTime> time) = 0;
    virtual bool Scheduled() const = 0; ///< the platform has accepted it
    virtual Text SmallIcon() const = 0;
    virtual void SetSmallIcon(Text icon) = 0;
    virtual Text LargeIcon() const = 0;
    virtual void SetLargeIcon(Text icon) = 0;
    virtual Text CustomData() const = 0; ///< returned when the player clicks on the notification
    virtual void SetCustomData(Text data) = 0;
};

class INotificationPlatform : public base::Object {
public:
    /// Raised when a notification is shown while the game runs.
    ActionNative<INotification&> EventNotificationReceived;

    virtual base::Ref<INotification> CreateNotification() = 0;
    /// The custom data of the notification that the player clicked to open the game, or empty.
    virtual std::string GetLastNotificationEventId() = 0;
    virtual void ScheduleNotification(const base::Ref<INotification>& notification) = 0;
    virtual void CancelNotification(int32_t id) = 0;  ///< removes one that isn't shown yet
    virtual void DismissNotification(int32_t id) = 0; ///< removes one that was already shown
    virtual void CancelAllScheduledNotifications() = 0;
    virtual void DismissAllDisplayedNotifications() = 0;
    virtual void OnForeground() = 0;
    virtual void OnBackground() = 0;
    virtual void Dispose() = 0;
};

/// A notification that was sent to the platform or is still queued.
class PendingNotification : public base::Object {
public:
    explicit PendingNotification(base::Ref<INotification> notification);

    const base::Ref<INotification> Notification;
    bool Reschedule = false; ///< schedule it again if it was cancelled because the player came back
};
using PendingNotifications = BXList<base::Ref<PendingNotification>>;

class INotificationStorage : public base::Object {
public:
    virtual void Serialize(const PendingNotifications& notifications) = 0;
    /// The platform creates the notifications. Returns nullopt if nothing is stored.
    virtual std::optional<BXList<base::Ref<INotification>>> Deserialize(INotificationPlatform& platform) = 0;
};

/// A group of notifications that players can configure together, if their system supports it.
struct NotificationChannel {
    INNER_ENUM(NotificationStyle, int32_t, None = 0, NoSound = 2, Default = 3, Popup = 4)
    INNER_ENUM(PrivacyMode, int32_t, Secret = -1, Private = 0, Public = 1)

    std::string Id, Name, Description;
    bool ShowsBadge = true, ShowLights = false, Vibrates = true;
    bool HighPriority = false; ///< also shown in "do not disturb" mode
    NotificationStyle Style = NotificationStyle::Popup;
    PrivacyMode Privacy = PrivacyMode::Public; ///< on the lock screen
    BXList<int32_t> VibrationPattern;
};

}
