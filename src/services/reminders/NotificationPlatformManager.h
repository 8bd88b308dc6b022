#pragma once

#include "services/reminders/NotificationSettings.h"

namespace ZR_Client::Notifications {

/// Stands between the kinds of notifications and what shows them. It sends them at once or when the player leaves, and
/// sees to it that none is left when he is back, as designers have decided. Main thread.
///
/// After Dispose, and where nothing can show them, all of this does nothing.
class NotificationPlatformManager final : public base::Object {
public:
    /// Without a storage, the file that the settings name; without a platform, the desktop.
    explicit NotificationPlatformManager(base::Ref<NotificationSettings> settings,
                                         base::Ref<Common::INotificationStorage> storage = nullptr,
                                         base::Ref<Common::INotificationPlatform> platform = nullptr);

    bool InForeground = true;
    const Common::PendingNotifications& PendingNotifications() const noexcept { return m_pending; }
    const base::Ref<Common::INotificationStorage>& Storage() const noexcept { return m_storage; }
    const base::Ref<Common::INotificationPlatform>& Platform() const noexcept { return m_platform; }
    const base::Ref<NotificationSettings>& Settings() const noexcept { return m_settings; }

    ActionNative<Common::PendingNotification&> EventLocalNotificationDelivered; ///< while the player is here
    ActionNative<Common::PendingNotification&> EventLocalNotificationExpired;   ///< its time came before he left
    ActionNative<Common::PendingNotification&> EventLocalNotificationScheduled;

    base::Ref<Common::INotification> CreateNotification();
    base::Ref<Common::PendingNotification> ScheduleNotification(const base::Ref<Common::INotification>& notification);
    void CancelNotification(int32_t id);
    void CancelAllNotifications();
    void DismissNotification(int32_t id);
    void DismissAllNotifications();
    std::string GetLastNotificationEventId();

    /// The player has come, or gone.
    void OnApplicationForeground(bool inForeground);
    /// Each frame.
    void Tick();
    void Dispose();

private:
    bool Has(NotificationHandleMode flag) const {
        return NotificationhandleModeUtils::HasTargetFlag(m_settings->HandleMode(), flag);
    }
    void OnForegrounding();
    void OnBackgrounding();
    void SendQueue();
    bool NumberQueue();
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
