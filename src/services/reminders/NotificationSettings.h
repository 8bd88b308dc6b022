#pragma once

#include "engine/assets/Asset.h"
#include "services/reminders/INotification.h"

// Settings for notifications, made by designers. The files are in content/resources/settings/reminders.

namespace ZR_Client::Notifications {

class NotificationPlatformManager;

/// Queue: notifications are sent to the platform when the player leaves, not immediately. ClearOnForegrounding: all
/// scheduled notifications are removed when the player returns. RescheduleAfterClearing: notifications marked for
/// rescheduling are then sent again.
FLAGS(NotificationHandleMode, int32_t, NoQueue = 0, Queue = 1, ClearOnForegrounding = 2, RescheduleAfterClearing = 4,
      QueueAndClear = 3, QueueClearAndReschedule = 7)

struct NotificationhandleModeUtils {
    static constexpr bool HasTargetFlag(NotificationHandleMode base, NotificationHandleMode flag) {
        return (base & flag) == flag;
    }
};

class NotificationChannelSettings final : public engine::Asset {
public:
    using PrivacyMode = Common::NotificationChannel::PrivacyMode;

    const std::string& Id() const noexcept { return _id; }
    const std::string& Name() const noexcept { return _name; }
    const std::string& Description() const noexcept { return _description; }
    bool ShowBadge() const noexcept { return _showBadge; }
    bool ShowLights() const noexcept { return _showLights; }
    bool Vibrates() const noexcept { return _vibrates; }
    bool HighPriority() const noexcept { return _highPriority; }
    const BXList<int64_t>& VibrationPattern() const noexcept { return _vibrationPattern; }
    PrivacyMode Privacy() const noexcept { return _privacy; }
    /// The channel, with texts in the player's language.
    Common::NotificationChannel ToChannel() const;
    RECORD(NotificationChannelSettings)

private:
    std::string _id;
    std::string _name, _description; // localisation keys
    bool _showBadge = false, _showLights = false, _vibrates = false, _highPriority = false;
    BXList<int64_t> _vibrationPattern;
    PrivacyMode _privacy{};
};

/// A type of notification, which decides when there is something to announce.
class NotificationItem : public engine::Asset {
public:
    /// Schedules the notifications for the case that the player leaves now.
    virtual void ScheduleLocal() = 0;

    const std::string& Body() const noexcept { return _body; } ///< a localisation key
    base::Ptr<NotificationPlatformManager> PlatformManager;    ///< null if there is none
    RECORD(NotificationItem)

protected:
    /// Uses the texts from the settings unless others are given.
    void Schedule(base::DateTime deliveryTime, const std::optional<std::string>& bodyOverride = {},
                  const std::optional<std::string>& titleOverride = {}, std::optional<int32_t> badgeNumber = {});

private:
    std::string _title, _body; // localisation keys
    std::string _intentEvent;
    std::string _smallIcon, _largeIcon; // images in the content
    bool _reschedule = false;
    base::Ref<NotificationChannelSettings> _channel;
};

class NotificationSettings final : public engine::Asset {
public:
    bool AutoBadging() const noexcept { return _autoBadging; }
    bool StorageEnabled() const noexcept { return _storageEnabled; }
    const std::string& DefaultStorageId() const noexcept { return _defaultStorageId; }
    NotificationHandleMode HandleMode() const noexcept { return _handleMode; }
    base::TimeSpan MinimumNotificationTime() const noexcept { return _minimumNotificationTime; }
    const base::Ref<NotificationChannelSettings>& DefaultChannel() const noexcept { return _defaultChannel; }
    const BXList<base::Ref<NotificationChannelSettings>>& ChannelSettings() const noexcept { return _channelSettings; }
    const BXList<base::Ref<NotificationItem>>& NotificationItems() const noexcept { return _notificationItems; }
    RECORD(NotificationSettings)

private:
    std::string _defaultStorageId; // the name of the file that stores scheduled notifications
    bool _storageEnabled = false;
    NotificationHandleMode _handleMode{};
    base::TimeSpan _minimumNotificationTime; // queued notifications that are due sooner are dropped
    bool _autoBadging = true;
    base::Ref<NotificationChannelSettings> _defaultChannel;
    BXList<base::Ref<NotificationChannelSettings>> _channelSettings;
    BXList<base::Ref<NotificationItem>> _notificationItems;
};

}
