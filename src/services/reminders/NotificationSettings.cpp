/*
 * Turns the designers' settings into channels and notifications. An item's Schedule asks its
 * manager for an empty notification, fills it from the settings and any overrides, and gives it
 * back to the manager, which sends or queues it. Without a manager, or after the manager was
 * disposed, nothing is scheduled.
 */
#include "services/reminders/NotificationSettings.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "services/reminders/NotificationPlatformManager.h"

namespace ZR_Client::Notifications {

DESCRIBE(NotificationChannelSettings, Base<engine::Asset>, _id, _name, _description, _showBadge, _showLights, _vibrates,
         _highPriority, _vibrationPattern, _privacy)
DESCRIBE(NotificationItem, Base<engine::Asset>, _title, _body, _intentEvent, _smallIcon, _largeIcon, _reschedule,
         _channel)
DESCRIBE(NotificationSettings, Base<engine::Asset>, _defaultStorageId, _storageEnabled, _handleMode,
         _minimumNotificationTime, _autoBadging, _defaultChannel, _channelSettings, _notificationItems)

Common::NotificationChannel NotificationChannelSettings::ToChannel() const {
    // The texts are translated now, so a later change of language doesn't affect a channel already
    // made. The initialisers must follow the order of the struct's fields.
    Common::NotificationChannel channel{.Id = _id,
                                        .Name = StringExt::Translate(_name),
                                        .Description = StringExt::Translate(_description),
                                        .ShowsBadge = _showBadge,
                                        .ShowLights = _showLights,
                                        .Vibrates = _vibrates,
                                        .HighPriority = _highPriority,
                                        .Privacy = _privacy};
    // Converted one by one, because the channel takes 32-bit values; each duration has to fit into
    // that range.
    for (const int64_t milliseconds : _vibrationPattern) channel.VibrationPattern.Add(int32_t(milliseconds));
    return channel;
}

static std::string TextOf(const std::optional<std::string>& text, const std::string& key) {
    // A given text is used as it is, even if it is empty. An empty key gives an empty text and is
    // not looked up.
    return text ? *text : key.empty() ? "" : StringExt::Translate(key);
}

void NotificationItem::Schedule(base::DateTime deliveryTime, const std::optional<std::string>& bodyOverride,
                                const std::optional<std::string>& titleOverride, std::optional<int32_t> badgeNumber) {
    const auto notification = PlatformManager ? PlatformManager->CreateNotification() : nullptr;
    if (!notification) return;
    notification->SetTitle(TextOf(titleOverride, _title));
    notification->SetBody(TextOf(bodyOverride, _body));
    // `_channel` must be set even if the default channel is wanted; an empty ID in it selects the
    // default.
    notification->SetGroup(_channel->Id().empty() ? PlatformManager->Settings()->DefaultChannel()->Id()
                                                  : _channel->Id());
    notification->SetDeliveryTime(deliveryTime);
    notification->SetSmallIcon(_smallIcon);
    notification->SetLargeIcon(_largeIcon);
    notification->SetCustomData(_intentEvent);
    // Left unset otherwise, since a single number would turn off automatic numbering for all
    // pending notifications.
    if (badgeNumber) notification->SetBadgeNumber(badgeNumber);
    // The mark is set after scheduling, so handlers of EventLocalNotificationScheduled don't see
    // it yet.
    PlatformManager->ScheduleNotification(notification)->Reschedule = _reschedule;
}

}
