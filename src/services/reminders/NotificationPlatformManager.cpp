/*
 * Keeps a list of pending notifications in step with the platform that shows them. In Queue mode,
 * a notification with a delivery time waits in the list until the game goes to the background;
 * otherwise it is sent at once and listed as well. Going to the background sends the queue and
 * then saves what was scheduled, and returning rebuilds the list from storage. Tick and the
 * platform's received event take entries out again and raise the matching events. A null platform
 * marks the disposed state, which the public methods check first.
 */
#include "services/reminders/NotificationPlatformManager.h"

#include "base/Clock.h"
#include "core/diagnostics/Guards.h"
#include "engine/device/Folders.h"
#include "services/reminders/DefaultNotificationStorage.h"
#include "services/reminders/NotificationPlatformAndroid.h"

namespace ZR_Client::Common {

PendingNotification::PendingNotification(base::Ref<INotification> notification)
    : Notification(std::move(notification)) {
    // Tests the member, because the parameter has been moved from by now.
    if (!Notification) throw base::ArgumentNullException("notification");
}

}

namespace ZR_Client::Notifications {

using base::Ref;
using Common::INotification;
using Common::PendingNotification;
using enum NotificationHandleMode;

/// Returns the time from now until `time`; negative if that is in the past.
static base::TimeSpan TimeUntil(base::DateTime time) { return time.ToUniversalTime() - base::Clock::Device().UtcNow(); }

/// Returns the first notification with this ID, or null.
static Ref<PendingNotification> FindPending(const Common::PendingNotifications& all, std::optional<int32_t> id) {
    const auto* found = all.Find([&](const auto& pending) { return pending->Notification->Id() == id; });
    // Copies the reference, so the result stays valid after its entry is removed from the list.
    return found ? *found : nullptr;
}

NotificationPlatformManager::NotificationPlatformManager(Ref<NotificationSettings> settings,
                                                         Ref<Common::INotificationStorage> storage,
                                                         Ref<Common::INotificationPlatform> platform)
    : m_settings(std::move(settings)), m_storage(std::move(storage)), m_platform(std::move(platform)) {
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(m_settings.Get(), "settings");
    if (!m_platform) {
        // Has the features of Android's notifications, but shows them on the desktop.
        const auto desktop = base::Make<Common::Android::NotificationPlatformAndroid>();
        // The default channel and the registered channels must be in place before OnForegrounding,
        // which may already schedule stored notifications.
        desktop->DefaultChannelId = m_settings->DefaultChannel()->Id();
        for (const auto& channel : m_settings->ChannelSettings()) desktop->Notices().Register(channel->ToChannel());
        m_platform = desktop;
    }
    m_subscriptions.Add(m_platform->EventNotificationReceived,
                        Method<&NotificationPlatformManager::OnNotificationReceived>(this));
    if (!m_storage)
        m_storage =
            base::Make<DefaultNotificationStorage>(engine::Folders::PersistentData / m_settings->DefaultStorageId());
    for (const auto& item : m_settings->NotificationItems()) item->PlatformManager = this;
    // Comes last because it uses the platform and the storage. The manager thus starts as if the
    // player had just returned.
    OnForegrounding();
}

void NotificationPlatformManager::Dispose() {
    if (!m_platform) return;
    // Items test this pointer before they schedule, so they do nothing from here on.
    for (const auto& item : m_settings->NotificationItems()) item->PlatformManager = nullptr;
    m_subscriptions.Clear();
    // Empties the member before the platform is disposed, so a call that comes back during Dispose
    // finds null and returns.
    std::exchange(m_platform, nullptr)->Dispose();
    m_pending.Clear();
    InForeground = false;
}

// ---- Single notifications

Ref<INotification> NotificationPlatformManager::CreateNotification() {
    return m_platform ? m_platform->CreateNotification() : nullptr;
}

Ref<PendingNotification> NotificationPlatformManager::ScheduleNotification(const Ref<INotification>& notification) {
    if (!notification || !m_platform) return nullptr;
    // Without a delivery time there is nothing to wait for, so the notification is sent even in
    // Queue mode. A queued one gets its ID now, not when it is sent, so that CancelNotification
    // can already find it.
    if (!Has(Queue) || !notification->DeliveryTime())
        m_platform->ScheduleNotification(notification);
    else if (!notification->Id())
        notification->SetId(Common::DesktopNotices::NewId());
    // Notifications that were already sent are listed too, because OnNotificationReceived looks
    // them up by ID.
    auto pending = base::Make<PendingNotification>(notification);
    m_pending.Add(pending);
    EventLocalNotificationScheduled.SafeInvoke(*pending);
    return pending;
}

void NotificationPlatformManager::CancelNotification(int32_t id) {
    if (!m_platform) return;
    // A queued notification may exist only in the list, a sent one on the platform as well, so
    // both are told.
    m_platform->CancelNotification(id);
    m_pending.Remove(FindPending(m_pending, id));
}
void NotificationPlatformManager::CancelAllNotifications() {
    if (!m_platform) return;
    m_platform->CancelAllScheduledNotifications();
    m_pending.Clear();
}
void NotificationPlatformManager::DismissNotification(int32_t id) {
    if (m_platform) m_platform->DismissNotification(id);
}
void NotificationPlatformManager::DismissAllNotifications() {
    if (m_platform) m_platform->DismissAllDisplayedNotifications();
}
std::string NotificationPlatformManager::GetLastNotificationEventId() {
    return m_platform ? m_platform->GetLastNotificationEventId() : "";
}

void NotificationPlatformManager::Tick() {
    if (!m_platform || !Has(Queue)) return;
    // Runs backwards so that a removal doesn't shift entries still to be visited: removing index 2
    // leaves 0 and 1 in place.
    for (size_t i = m_pending.size(); i-- > 0;) {
        const auto pending = m_pending[i];
        const auto time = pending->Notification->DeliveryTime();
        // A notification due exactly now stays until a later call; one that was due a second ago
        // expires.
        if (!time || TimeUntil(*time) >= base::TimeSpan()) continue;
        m_pending.RemoveAt(int32_t(i));
        EventLocalNotificationExpired.SafeInvoke(*pending);
    }
}

void NotificationPlatformManager::OnNotificationReceived(INotification& delivered) {
    // What arrives in the background stays listed until OnForegrounding clears the list.
    if (!InForeground) return;
    const auto pending = FindPending(m_pending, delivered.Id());
    if (!pending) return;
    // Unlike in Tick, the entry is still in the list while the handlers run.
    EventLocalNotificationDelivered.SafeInvoke(*pending);
    m_pending.Remove(pending);
}

// ---- Foreground and background

void NotificationPlatformManager::OnApplicationForeground(bool inForeground) {
    if (!m_platform) return;
    InForeground = inForeground;
    if (inForeground)
        OnForegrounding();
    else
        OnBackgrounding();
}

void NotificationPlatformManager::OnForegrounding() {
    // The list is rebuilt from storage below. With storage disabled it stays empty, even if the
    // platform still has scheduled notifications.
    m_pending.Clear();
    m_platform->OnForeground();
    // Must come before loading, which may schedule notifications again; the other way round, those
    // would be cancelled at once.
    if (Has(ClearOnForegrounding)) m_platform->CancelAllScheduledNotifications();
    if (m_settings->StorageEnabled()) LoadFromStorage();
}

void NotificationPlatformManager::OnBackgrounding() {
    // Must come before saving, because SaveToStorage keeps only notifications marked as scheduled,
    // and queued ones get that mark here.
    if (Has(Queue)) SendQueue();
    m_platform->OnBackground();
    if (m_settings->StorageEnabled()) SaveToStorage();
}

void NotificationPlatformManager::SendQueue() {
    // Drops unsent notifications that are overdue or due too soon. With a minimum of 5 minutes,
    // one due in 3 minutes is removed and one due in 10 is kept. Those without a time or already
    // sent stay.
    m_pending.RemoveAll([&](const auto& pending) {
        const auto& notification = *pending->Notification;
        const auto time = notification.DeliveryTime();
        return !notification.Scheduled() && time && TimeUntil(*time) < m_settings->MinimumNotificationTime();
    });
    // Numbered after the removal, so dropped notifications use up no number, and before sending,
    // because the platform sends a copy of the record.
    const bool isNumbered = AssignBadgeNumbers();
    for (size_t i = m_pending.size(); i-- > 0;)
        if (!m_pending[i]->Notification->Scheduled()) m_platform->ScheduleNotification(m_pending[i]->Notification);
    // Numbers set by the caller are left alone.
    if (!isNumbered) return;
    // Removes the numbers, so that they are assigned again when the player leaves the next time.
    for (const auto& pending : m_pending)
        if (pending->Notification->DeliveryTime()) pending->Notification->SetBadgeNumber({});
}

/// Makes the game's icon show how many notifications have arrived. Does nothing if any of them has a number already.
bool NotificationPlatformManager::AssignBadgeNumbers() {
    const auto hasNumber = [](const auto& pending) { return pending->Notification->BadgeNumber().has_value(); };
    // One number set by hand turns automatic numbering off for the whole list, so the two kinds
    // never mix.
    if (!m_settings->AutoBadging() || std::ranges::any_of(m_pending, hasNumber)) return false;
    // Reorders the list itself by delivery time. Entries without a time go to the end, and equal
    // times keep their order.
    std::ranges::stable_sort(m_pending, {}, [](const auto& pending) {
        return pending->Notification->DeliveryTime().value_or(base::DateTime::MaxValue);
    });
    // Unsent notifications for 10:00, 12:00 and 15:00 get 1, 2 and 3. If the one for 12:00 was
    // already sent, it is skipped and 15:00 gets 2.
    int32_t number = 0;
    for (const auto& pending : m_pending)
        if (auto& notification = *pending->Notification; notification.DeliveryTime() && !notification.Scheduled())
            notification.SetBadgeNumber(++number);
    return true;
}

// ---- Storage

void NotificationPlatformManager::SaveToStorage() {
    Common::PendingNotifications saved;
    for (const auto& pending : m_pending) {
        const auto& notification = *pending->Notification;
        // Without ClearOnForegrounding, every scheduled notification is wanted. With it, the
        // platform's copies are cancelled on return, so only those that can be sent again are
        // worth saving: RescheduleAfterClearing must be set, and the notification needs its mark
        // and a time.
        const bool isWanted = !Has(ClearOnForegrounding) || (Has(RescheduleAfterClearing) && pending->Reschedule &&
                                                             notification.DeliveryTime().has_value());
        if (notification.Scheduled() && isWanted) saved.Add(pending);
    }
    m_storage->Serialize(saved);
}

void NotificationPlatformManager::LoadFromStorage() {
    const auto stored = m_storage->Deserialize(*m_platform);
    if (!stored || (Has(ClearOnForegrounding) && !Has(RescheduleAfterClearing))) return;
    for (const auto& notification : *stored) {
        // Skips what became due while the game was away.
        if (TimeUntil(notification->DeliveryTime().value_or(base::DateTime())) <= base::TimeSpan()) continue;
        // After clearing, the notification has to be scheduled again, and the mark is restored
        // because the storage returns plain notifications; only marked ones were saved in this
        // mode. Otherwise the platform wasn't cleared, so a list entry is enough and scheduling
        // would send a duplicate.
        if (Has(ClearOnForegrounding))
            ScheduleNotification(notification)->Reschedule = true;
        else
            m_pending.Add(base::Make<PendingNotification>(notification));
    }
}

}
