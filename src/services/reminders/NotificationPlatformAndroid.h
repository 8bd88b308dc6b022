/*
 * Adapts notifications to the Notice records of the desktop. A NotificationAndroid writes most
 * properties straight into its Notice and keeps the icons, the ID and the scheduled flag beside
 * it, because they are handled separately when it is sent. The platform owns the DesktopNotices
 * object and forwards cancelling and dismissing to it by ID. DefaultChannelId has to be set before
 * CreateNotification is called, since new notifications take their channel from it.
 */
#pragma once

#include "services/reminders/DesktopNotices.h"

// Notifications with the features of Android: each one has a channel and an ID. Here, the desktop shows them.

namespace ZR_Client::Common::Android {

class NotificationAndroid final : public INotification {
public:
    explicit NotificationAndroid(Text channel) { m_notice.Channel = std::move(channel); }
    /// For a notification that the desktop has shown.
    NotificationAndroid(Notice notice, int32_t deliveredId) : m_notice(std::move(notice)), m_id(deliveredId) {}

    const Notice& Record() const noexcept { return m_notice; }
    const Text& DeliveredChannel() const noexcept { return m_notice.Channel; }
    // Nothing in this class resets the flag, so a notification still counts as scheduled after it
    // was cancelled by its ID.
    void OnScheduled() noexcept { m_isScheduled = true; }

    Number Id() const override { return m_id; }
    void SetId(Number id) override { m_id = id; }
    Text Title() const override { return m_notice.Title; }
    void SetTitle(Text title) override { m_notice.Title = std::move(title); }
    Text Body() const override { return m_notice.Text; }
    void SetBody(Text body) override { m_notice.Text = std::move(body); }
    Text Subtitle() const override { return {}; } ///< not supported
    void SetSubtitle(Text) override {}
    Text Group() const override { return DeliveredChannel(); }
    // The group and the channel are the same field, so this replaces the channel given to the
    // constructor.
    void SetGroup(Text group) override { m_notice.Channel = std::move(group); }
    Number BadgeNumber() const override;
    // An empty number is stored as NoNumber, which BadgeNumber turns back into an empty one. Zero
    // stays a real number.
    void SetBadgeNumber(Number number) override { m_notice.Number = number.value_or(NoNumber); }
    std::optional<base::DateTime> DeliveryTime() const override { return m_notice.FireTime; } ///< always set
    void SetDeliveryTime(std::optional<base::DateTime> time) override;
    bool Scheduled() const override { return m_isScheduled; }
    Text SmallIcon() const override { return m_smallIcon; }
    void SetSmallIcon(Text icon) override { m_smallIcon = std::move(icon); }
    Text LargeIcon() const override { return m_largeIcon; }
    void SetLargeIcon(Text icon) override { m_largeIcon = std::move(icon); }
    Text CustomData() const override { return m_notice.IntentData; }
    void SetCustomData(Text data) override { m_notice.IntentData = std::move(data); }

private:
    // Marks a missing number, because the Notice holds a plain integer. An explicit -1 therefore
    // also reads back as empty.
    static constexpr int32_t NoNumber = -1;

    Notice m_notice;
    // Both are kept as resource paths. A notice has one icon: the large one if it is set,
    // otherwise the small one.
    Text m_smallIcon, m_largeIcon;
    // Empty until SetId is called or the notification is sent.
    Number m_id;
    bool m_isScheduled = false;
};

class NotificationPlatformAndroid final : public INotificationPlatform {
public:
    NotificationPlatformAndroid();

    std::string DefaultChannelId; ///< for new notifications
    DesktopNotices& Notices() const { return *m_notices; }

    base::Ref<INotification> CreateNotification() override;
    std::string GetLastNotificationEventId() override;
    /// Throws InvalidOperationException if the notification was created by another platform.
    void ScheduleNotification(const base::Ref<INotification>& notification) override;
    // For callers that have the concrete type; the other overload checks for null and for the
    // type, then calls this one. It changes the notification, which gets its ID and its scheduled
    // flag here.
    void ScheduleNotification(NotificationAndroid& notification);
    void CancelNotification(int32_t id) override { m_notices->CancelScheduled(id); }
    void DismissNotification(int32_t id) override { m_notices->CancelDisplayed(id); }
    void CancelAllScheduledNotifications() override { m_notices->CancelAllScheduled(); }
    void DismissAllDisplayedNotifications() override { m_notices->CancelAllDisplayed(); }
    void OnForeground() override {}
    void OnBackground() override { m_notices->StartReminders(); }
    void Dispose() override;

private:
    // Declared before the subscriptions, so it is destroyed after them.
    const base::Ref<DesktopNotices> m_notices = base::Make<DesktopNotices>();
    Subscriptions m_subscriptions;
};

}
