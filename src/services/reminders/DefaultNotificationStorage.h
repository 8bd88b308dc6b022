#pragma once

#include "services/reminders/INotification.h"

#include <filesystem>

namespace ZR_Client::Notifications {

/// Stores notifications in a file.
class DefaultNotificationStorage final : public Common::INotificationStorage {
public:
    static constexpr uint8_t Version = 0;

    explicit DefaultNotificationStorage(std::filesystem::path fileName) : FileName(std::move(fileName)) {}
    const std::filesystem::path FileName;

    /// Logs errors when writing the file.
    void Serialize(const Common::PendingNotifications& notifications) override;
    /// Returns nullopt if the file is missing or damaged. Only damage is logged.
    std::optional<BXList<base::Ref<Common::INotification>>>
    Deserialize(Common::INotificationPlatform& platform) override;
};

}
