/*
 * Keeps the pending notifications in one binary file between runs. Serialize packs them into a
 * buffer and writes that out in one go, and Deserialize has ReadNotification fill notifications
 * that the platform creates. The data has no field names, so ReadNotification must read the same
 * fields, with the same types and in the same order, as Serialize writes them. A failed write or
 * an unreadable file ends in the log and doesn't reach the caller as an exception.
 */
#include "services/reminders/DefaultNotificationStorage.h"

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/File.h"
#include "logging/AotLog.h"

namespace ZR_Client::Notifications {

using Aldermoor::Logging::AotLog;
using Common::INotification;

void DefaultNotificationStorage::Serialize(const Common::PendingNotifications& notifications) {
    base::BinaryWriter writer;
    writer.Write(Version);
    writer.Write(notifications, [&](const auto& pending) {
        const INotification& notification = *pending->Notification;
        writer.WriteNullable(notification.Id());
        writer.Write(notification.Title());
        writer.Write(notification.Body());
        writer.Write(notification.Subtitle());
        writer.Write(notification.Group());
        writer.WriteNullable(notification.BadgeNumber());
        writer.Write(notification.DeliveryTime().value_or(base::DateTime::MinValue).Ticks());
    });
    try {
        base::WriteFile(FileName, writer.Written());
    } catch (const base::IOException& error) {
        AotLog::Warning("Reminders can't be saved: {Error}", std::string(error.what()));
    }
}

static base::Ref<INotification> ReadNotification(base::BinaryReader& reader, Common::INotificationPlatform& platform) {
    const auto notification = platform.CreateNotification();
    std::optional<int32_t> number;
    reader.ReadNullable(number);
    // Without a stored ID, the notification keeps what the platform gave it at its creation.
    if (number) notification->SetId(number);
    notification->SetTitle(reader.Read<std::string>());
    notification->SetBody(reader.Read<std::string>());
    notification->SetSubtitle(reader.Read<std::string>());
    notification->SetGroup(reader.Read<std::string>());
    reader.ReadNullable(number);
    if (number) notification->SetBadgeNumber(number);
    // Ticks are a bare number, so the kind has to be given again: delivery times are local.
    notification->SetDeliveryTime(base::DateTime(reader.Read<int64_t>(), base::DateTimeKind::Local));
    return notification;
}

std::optional<BXList<base::Ref<INotification>>>
DefaultNotificationStorage::Deserialize(Common::INotificationPlatform& platform) {
    try {
        const base::Bytes content = base::ReadFile(FileName);
        base::BinaryReader reader(content);
        // It has to be read even so, because the list begins only after this byte.
        reader.Read<uint8_t>(); // the version, of which there is only one
        BXList<base::Ref<INotification>> notifications;
        reader.Read(notifications, [&] { return ReadNotification(reader, platform); });
        return notifications;
    } catch (const base::FileNotFoundException&) {
    } catch (const base::Exception& error) {
        AotLog::Warning("Saved reminders can't be read: {Error}", std::string(error.what()));
    }
    // Damage in the middle of the list leads here too: what was read up to then is dropped, so the
    // caller gets the whole list or none.
    return {};
}

}
