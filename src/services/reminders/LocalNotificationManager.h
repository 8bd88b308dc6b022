#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/utils/ITickable.h"
#include "services/reminders/NotificationPlatformManager.h"

namespace Vevozu::Engine {
class MainManagerCore;
}

namespace ZR_Client::Notifications {

/// Reminds the player of his village while he is away. When he leaves the game, or looks at something else, each kind
/// of notification says what he is to hear and when; when he is back, all of them go. The host learns which one has
/// brought him.
class LocalNotificationManager final
    : public BX::Core::Engine::SingletonSceneObjectManual<LocalNotificationManager, Vevozu::Engine::MainManagerCore*>,
      public BX::Core::ITickable {
public:
    static constexpr char NotificationCountString[] = "NotificationCount";
    static constexpr char NotificationEventString[] = "NotificationEvent";

    /// The last one that was clicked, also after a restart of the game.
    static inline std::string LastNotificationIntentEvent;

    bool LocalNotificationsEnabled() const noexcept { return m_localNotificationsEnabled; } ///< they are on their way
    bool IsInForeground() const noexcept { return m_isInForeground; }
    bool IsInGame() const;
    const base::Ref<NotificationPlatformManager>& PlatformManager() const noexcept { return m_platformManager; }

    /// Tells the host of the clicks that he hasn't heard of, once the village is there.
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
    void CancelAll(bool forced);
    void Withdraw(); ///< all, whether shown or still to come
    void CancelAllByIdentifiers();
    void CheckForClickedNotifications();
    void OnNotificationScheduled(Common::PendingNotification& pending);

    base::Ref<NotificationSettings> _notificationSettings;
    bool m_isPaused = false, m_isFocused = true;
    bool m_localNotificationsEnabled = false, m_isInForeground = false;
    base::Ref<NotificationPlatformManager> m_platformManager;
    Subscriptions m_subscriptions;
};

}
