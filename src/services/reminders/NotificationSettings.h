#pragma once

#include "engine/assets/Asset.h"
#include "services/reminders/INotification.h"

// What designers decide of notifications. Their files lie in content/resources/settings/reminders.

namespace ZR_Client::Notifications {

class NotificationPlatformManager;

/// Queue: the platform gets them when the player leaves, not at once. ClearOnForegrounding: none is left when he comes
/// back. RescheduleAfterClearing: but those that are to count again are sent once more.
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
    /// The channel in the player's language.
    Common::NotificationChannel ToChannel() const;
    RECORD(NotificationChannelSettings)

private:
    std::string _id;
    std::string _name, _description; // text keys
    bool _showBadge = false, _showLights = false, _vibrates = false, _highPriority = false;
    BXList<int64_t> _vibrationPattern;
    PrivacyMode _privacy{};
};

/// A kind of notification. Each knows when there is something to tell.
class NotificationItem : public engine::Asset {
public:
    /// Schedules what the player is to hear if he leaves now.
    virtual void ScheduleLocal() = 0;

    const std::string& Body() const noexcept { return _body; } ///< a text key
    base::Ptr<NotificationPlatformManager> PlatformManager;    ///< while there is one
    RECORD(NotificationItem)

protected:
    /// Without texts of their own, they are those that designers chose.
    void Schedule(base::DateTime deliveryTime, const std::optional<std::string>& bodyOverride = {},
                  const std::optional<std::string>& titleOverride = {}, std::optional<int32_t> badgeNumber = {});

private:
    std::string _title, _body; // text keys
    std::string _intentEvent;
    std::string _smallIcon, _largeIcon; // pictures of the content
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
    std::string _defaultStorageId; // a file
    bool _storageEnabled = false;
    NotificationHandleMode _handleMode{};
    base::TimeSpan _minimumNotificationTime; // queued ones that come sooner are dropped
    bool _autoBadging = true;
    base::Ref<NotificationChannelSettings> _defaultChannel;
    BXList<base::Ref<NotificationChannelSettings>> _channelSettings;
    BXList<base::Ref<NotificationItem>> _notificationItems;
};

}
