#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/utils/ITickable.h"
#include "services/reminders/NotificationPlatformManager.h"

namespace Vevozu::Engine {
class MainManagerCore;
}

namespace ZR_Client::Notifications {

/// Reminds players of their village while they are away. When the player leaves the game or switches to another window,
/// each type of notification schedules its texts; when the player returns, all of them are removed. Reports to the host
/// which notification the player clicked.
class LocalNotificationManager final
    : public BX::Core::Engine::SingletonSceneObjectManual<LocalNotificationManager, Vevozu::Engine::MainManagerCore*>,
      public BX::Core::ITickable {
public:
    // Clicks are stored under these names until they are reported to the host.
    static constexpr char NotificationCountString[] = "NotificationCount";
    static constexpr char NotificationEventString[] = "NotificationEvent";

    /// The data of the last notification that was clicked. Kept when the game restarts within this process.
    static inline std::string LastNotificationIntentEvent;

    /// True while notifications are scheduled.
    bool LocalNotificationsEnabled() const noexcept { return m_localNotificationsEnabled; }
    bool IsInForeground() const noexcept { return m_isInForeground; }
    bool IsInGame() const;
    const base::Ref<NotificationPlatformManager>& PlatformManager() const noexcept { return m_platformManager; }

    /// Reports all new clicks to the host. Called when the village is loaded.
    void SendClickedNotificationEvents();
    RECORD(LocalNotificationManager)

private:
    Duskel::Async::Task<> InitAsync(Vevozu::Engine::MainManagerCore* program) override;
    Duskel::Async::Task<> DisposeAsync() override;
    void Tick() override { m_platformManager->Tick(); }

    void HandleQuit();
    void HandlePause(bool isPaused);
    void HandleFocus(bool isFocused);
    void UpdateState(bool handleClickedNotifications);
    void Leave();
    void ScheduleAll();
    void CancelAll(bool forced);   ///< with `forced`, even those that an earlier run of the game has scheduled
    void CancelAndDismissAll();    ///< removes all notifications, shown or scheduled
    void CancelAllByIdentifiers(); ///< removes those whose IDs are stored in the profile
    void CheckForClickedNotifications();
    void OnNotificationScheduled(Common::PendingNotification& pending);

    base::Ref<NotificationSettings> _notificationSettings;
    bool m_isPaused = false, m_isFocused = true;
    bool m_localNotificationsEnabled = false, m_isInForeground = false;
    base::Ref<NotificationPlatformManager> m_platformManager;
    Subscriptions m_subscriptions;
};

}
