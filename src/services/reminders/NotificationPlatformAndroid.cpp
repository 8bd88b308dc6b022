/*
 * Translates between the general notification interface and the desktop notices that display it.
 * For an outgoing notification, the caller fills the object from CreateNotification, and
 * ScheduleNotification copies its record, picks an icon file, sends the copy and stores the
 * returned ID. In the other direction, a received notice is wrapped in a NotificationAndroid and
 * passed on through EventNotificationReceived.
 */
#include "services/reminders/NotificationPlatformAndroid.h"

#include "base/Errors.h"
#include "engine/device/Folders.h"

namespace ZR_Client::Common::Android {

INotification::Number NotificationAndroid::BadgeNumber() const {
    return m_notice.Number == NoNumber ? std::nullopt : Number(m_notice.Number);
}
void NotificationAndroid::SetDeliveryTime(std::optional<base::DateTime> time) {
    if (!time) throw base::ArgumentNullException("value");
    m_notice.FireTime = *time;
}

NotificationPlatformAndroid::NotificationPlatformAndroid() {
    m_subscriptions.Add(m_notices->EventReceived, [this](int32_t id, const Notice& notice) {
        // The new object is held only by this temporary, so a handler must not keep the reference
        // after it returns.
        EventNotificationReceived.SafeInvoke(*base::Make<NotificationAndroid>(notice, id));
    });
}
void NotificationPlatformAndroid::Dispose() {
    // The handler captures `this`, so it is removed before the notices are disposed.
    m_subscriptions.Clear();
    m_notices->Dispose();
}

base::Ref<INotification> NotificationPlatformAndroid::CreateNotification() {
    return base::Make<NotificationAndroid>(DefaultChannelId);
}

std::string NotificationPlatformAndroid::GetLastNotificationEventId() {
    const auto clicked = m_notices->PopClicked();
    // Empty both when nothing was clicked and when the clicked notice has no data.
    return clicked ? clicked->IntentData : "";
}

void NotificationPlatformAndroid::ScheduleNotification(const base::Ref<INotification>& notification) {
    if (!notification) throw base::ArgumentNullException("gameNotification");
    const auto android = base::As<NotificationAndroid>(notification);
    if (!android) // the text has an old name for NotificationAndroid
        throw base::InvalidOperationException(
            "Notification provided to ScheduleNotification isn't an AndroidGameNotification.");
    ScheduleNotification(*android);
}

/// Returns the image file for a resource path, because the desktop can't load the game's resources. Other icons are
/// returned unchanged.
static std::string GetIconFile(const std::string& icon) {
    std::error_code error;
    // The first match wins: "icons/a" is looked up as icons/a.png in the resources, then in the
    // generated resources. With `error` passed, a failed lookup counts as not found instead of
    // throwing.
    for (const auto& folder : {engine::Folders::Resources(), engine::Folders::Generated() / "resources"})
        if (const auto file = folder / (icon + ".png"); exists(file, error)) return file;
    return icon;
}

void NotificationPlatformAndroid::ScheduleNotification(NotificationAndroid& notification) {
    // A copy, so that the notification keeps its resource path and only the sent notice gets the
    // file path.
    Notice notice = notification.Record();
    notice.Icon = GetIconFile(notification.LargeIcon().empty() ? notification.SmallIcon() : notification.LargeIcon());
    notification.SetId(m_notices->Send(std::move(notice), notification.Id()));
    notification.OnScheduled();
}

}
