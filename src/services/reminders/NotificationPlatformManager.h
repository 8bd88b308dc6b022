#pragma once

#include "services/reminders/NotificationSettings.h"

namespace ZR_Client::Notifications {

/// Sends notifications to the platform that shows them. Depending on the settings, it does so immediately or when the
/// player leaves, and removes them when the player returns. Main thread only.
///
/// All calls are ignored after Dispose.
class NotificationPlatformManager final : public base::Object {
public:
    /// Default values: the storage is the file from the settings, the platform the desktop.
    explicit NotificationPlatformManager(base::Ref<NotificationSettings> settings,
                                         base::Ref<Common::INotificationStorage> storage = nullptr,
                                         base::Ref<Common::INotificationPlatform> platform = nullptr);

    bool InForeground = true;
    const Common::PendingNotifications& PendingNotifications() const noexcept { return m_pending; }
    const base::Ref<Common::INotificationStorage>& Storage() const noexcept { return m_storage; }
    const base::Ref<Common::INotificationPlatform>& Platform() const noexcept { return m_platform; }
    const base::Ref<NotificationSettings>& Settings() const noexcept { return m_settings; }

    ActionNative<Common::PendingNotification&> EventLocalNotificationDelivered; ///< while the game is in the foreground
    ActionNative<Common::PendingNotification&> EventLocalNotificationExpired;   ///< in Queue mode: its time has passed
    ActionNative<Common::PendingNotification&> EventLocalNotificationScheduled;

    base::Ref<Common::INotification> CreateNotification();
    base::Ref<Common::PendingNotification> ScheduleNotification(const base::Ref<Common::INotification>& notification);
    // Cancel removes what isn't shown yet, Dismiss what was already shown.
    void CancelNotification(int32_t id);
    void CancelAllNotifications();
    void DismissNotification(int32_t id);
    void DismissAllNotifications();
    /// The custom data of the notification that the player clicked to open the game, or empty.
    std::string GetLastNotificationEventId();

    /// The game has moved to the foreground or the background.
    void OnApplicationForeground(bool inForeground);
    /// Called every frame.
    void Tick();
    void Dispose();

private:
    bool Has(NotificationHandleMode flag) const {
        return NotificationhandleModeUtils::HasTargetFlag(m_settings->HandleMode(), flag);
    }
    void OnForegrounding();
    void OnBackgrounding();
    void SendQueue();
    bool AssignBadgeNumbers();
    void SaveToStorage();
    void LoadFromStorage();
    void OnNotificationReceived(Common::INotification& delivered);

    const base::Ref<NotificationSettings> m_settings;
    base::Ref<Common::INotificationStorage> m_storage;
    base::Ref<Common::INotificationPlatform> m_platform;
    Common::PendingNotifications m_pending;
    Subscriptions m_subscriptions;
};

}
