#pragma once

#include "services/reminders/INotification.h"

#include <filesystem>

namespace ZR_Client::Notifications {

/// Keeps notifications in a file.
class DefaultNotificationStorage final : public Common::INotificationStorage {
public:
    static constexpr uint8_t Version = 0;

    explicit DefaultNotificationStorage(std::filesystem::path fileName) : FileName(std::move(fileName)) {}
    const std::filesystem::path FileName;

    /// A file that can't be written is logged.
    void Serialize(const Common::PendingNotifications& notifications) override;
    /// None for a file that is missing, and for a damaged one, which is logged.
    std::optional<BXList<base::Ref<Common::INotification>>>
    Deserialize(Common::INotificationPlatform& platform) override;
};

}
