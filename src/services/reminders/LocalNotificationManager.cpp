/*
 * Schedules the reminders when the player leaves the game, and takes them back when he returns.
 * Pause and focus together decide whether the game is in the foreground, and only a change of that
 * leads to Leave or to the return. m_localNotificationsEnabled tells whether this run has
 * scheduled them, while their IDs lie in the profile, where the next start finds and cancels them.
 * Clicked notifications take another path: they are noted in the local prefs until
 * SendClickedNotificationEvents reports them.
 */
#include "services/reminders/LocalNotificationManager.h"

#include "app/launch/MainManagerBase.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "core/storage/ILocalPrefs.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/app/Application.h"
#include "logging/AotLog.h"
#include "services/reminders/IReminderVillage.h"

namespace ZR_Client::Notifications {

using BX::Core::Engine::LocalPrefs;

DESCRIBE(LocalNotificationManager, Base<engine::Component>, _notificationSettings)

static BXList<int32_t>& ScheduledIds() { return Profile::Instance().MiscSettings.LocalNotificationIdentifiers; }

Duskel::Async::Task<> LocalNotificationManager::InitAsync(Vevozu::Engine::MainManagerCore* program) {
    m_platformManager = base::Make<NotificationPlatformManager>(_notificationSettings);
    m_subscriptions.Add(m_platformManager->EventLocalNotificationScheduled,
                        Method<&LocalNotificationManager::OnNotificationScheduled>(this));
    m_subscriptions.Add(program->EventApplicationQuit, Method<&LocalNotificationManager::HandleQuit>(this));
    m_subscriptions.Add(program->EventApplicationPause, Method<&LocalNotificationManager::HandlePause>(this));
    m_subscriptions.Add(program->EventApplicationFocus, Method<&LocalNotificationManager::HandleFocus>(this));
    // The events tell only of changes, so the state at the start has to be asked for.
    m_isFocused = engine::Application::HasFocus();
    CheckForClickedNotifications();
    // Forced, because m_localNotificationsEnabled knows nothing of an earlier run, and CancelAll
    // would otherwise stop at it.
    CancelAll(/*forced*/ true); // what was scheduled when the game last ended
    UpdateState(/*handleClickedNotifications*/ false);
    return {};
}

Duskel::Async::Task<> LocalNotificationManager::DisposeAsync() {
    // Unsubscribed first, so that no event reaches the platform manager after its disposal.
    m_subscriptions.Clear();
    m_platformManager->Dispose();
    return SingletonSceneObjectManual::DisposeAsync();
}

// ---- Foreground and background

bool LocalNotificationManager::IsInGame() const { return GameProgram().CurrentGameState() != GameState::Connecting; }

void LocalNotificationManager::HandleQuit() {
    if (IsInGame()) Leave();
}
void LocalNotificationManager::HandlePause(bool isPaused) {
    m_isPaused = isPaused;
    UpdateState(/*handleClickedNotifications*/ true);
}
void LocalNotificationManager::HandleFocus(bool isFocused) {
    m_isFocused = isFocused;
    UpdateState(/*handleClickedNotifications*/ true);
}

/// Switching to another window counts as leaving the game, and switching back as returning.
void LocalNotificationManager::UpdateState(bool handleClickedNotifications) {
    const bool isInForeground = m_isFocused && !m_isPaused;
    // Pause and loss of focus often come as a pair. The first makes isInForeground false and calls
    // Leave; the second finds it false already and ends here. On the way back, only the event that
    // completes both conditions counts.
    if (isInForeground == m_isInForeground) return;
    m_isInForeground = isInForeground;
    if (!isInForeground) return Leave();
    if (handleClickedNotifications) CheckForClickedNotifications();
    CancelAll(/*forced*/ false);
    m_platformManager->OnApplicationForeground(true);
}

void LocalNotificationManager::Leave() {
    // The items are scheduled first, so the platform manager already has them when it hears that
    // the game is in the background.
    ScheduleAll();
    m_platformManager->OnApplicationForeground(false);
}

/// Does nothing if the notifications are already scheduled, or if no village is loaded.
void LocalNotificationManager::ScheduleAll() {
    // Without a village the flag stays false, so the next time the player leaves, this is tried
    // again.
    if (m_localNotificationsEnabled || !BX::Core::SingletonManual<IReminderVillage>::Instance()) return;
    for (const auto& item : _notificationSettings->NotificationItems()) {
        // Each item has its own try, so one that fails doesn't keep the others from being
        // scheduled.
        try {
            item->ScheduleLocal();
        } catch (...) {
            Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to schedule the notification {Kind}.",
                                              item->Name());
        }
    }
    // Set even if some items failed, because CancelAll has to take back those that succeeded.
    m_localNotificationsEnabled = true;
}

void LocalNotificationManager::CancelAll(bool forced) {
    if (!m_localNotificationsEnabled && !forced) return;
    CancelAndDismissAll();
    m_localNotificationsEnabled = false;
}

void LocalNotificationManager::CancelAndDismissAll() {
    CancelAllByIdentifiers();
    m_platformManager->DismissAllNotifications();
    m_platformManager->CancelAllNotifications();
}

void LocalNotificationManager::CancelAllByIdentifiers() {
    for (const int32_t id : ScheduledIds()) m_platformManager->CancelNotification(id);
    // The IDs are used up now. If they stayed, the list would grow each time the player leaves.
    ScheduledIds().Clear();
}

void LocalNotificationManager::OnNotificationScheduled(Common::PendingNotification& pending) {
    // One without an ID can't be noted here, so CancelAllByIdentifiers won't reach it.
    if (const auto id = pending.Notification->Id()) ScheduledIds().Add(*id);
}

// ---- Clicked notifications

static std::string EventKey(int32_t index) {
    return LocalNotificationManager::NotificationEventString + base::ToText(index);
}

void LocalNotificationManager::CheckForClickedNotifications() {
    const std::string event = m_platformManager->GetLastNotificationEventId();
    // The platform may name the same click at each return. Comparing it with the last one noted
    // keeps it from being stored twice in a row.
    if (event.empty() || event == LastNotificationIntentEvent) return;
    auto& store = LocalPrefs();
    const int32_t count = store.GetInt(NotificationCountString);
    // The count is also the next free index: with 2 events stored under 0 and 1, this one goes
    // under 2 and the count becomes 3.
    store.SetString(EventKey(count), event);
    store.SetInt(NotificationCountString, count + 1);
    store.Save();
    LastNotificationIntentEvent = event;
    CancelAndDismissAll();
}

void LocalNotificationManager::SendClickedNotificationEvents() {
    auto& store = LocalPrefs();
    const int32_t count = store.GetInt(NotificationCountString);
    if (count == 0) return;
    for (int32_t i = 0; i < count; ++i)
        if (const std::string event = store.GetString(EventKey(i)); !event.empty())
            CallIfRegistered(&IReminderVillage::SendLogEventToHost, "notification_received", "messageId", event);
    // Setting the count to 0 is enough to empty the list. The old texts stay under their keys, but
    // they aren't read again before new events have overwritten them.
    store.SetInt(NotificationCountString, 0);
    store.Save();
}

}
